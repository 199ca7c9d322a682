/*
 * Makes a texture in two steps: Decode unpacks the picture on a worker thread, then Finish builds
 * the texture from it on the main thread.
 */
#include "engine/web/texture_download.h"

namespace Engine {

void TextureDownload::Decode(std::string& bytes) {
    _picture = ReadPicture(std::as_bytes(std::span(bytes)));
}

void TextureDownload::Finish() {
    _texture = MakeTexture(_picture);
    if (!_isReadable) _picture = {};
}

std::string TextureDownload::Description() const {
    return _texture ? "Texture(" + std::to_string(_texture->Width()) + "x" + std::to_string(_texture->Height()) + ")"
                    : "";
}

}
