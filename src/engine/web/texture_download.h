#pragma once

#include "engine/draw/picture_file.h"
#include "engine/web/download_handler.h"

namespace Engine {

// Makes a texture of the PNG file that arrives.
class TextureDownload final : public DownloadHandler {
public:
    // A readable one keeps its pixels for the processor.
    explicit TextureDownload(bool isReadable = false) : _isReadable(isReadable) {}

    const std::shared_ptr<Texture>& Result() const { return _texture; }  // null until it has come
    const Picture& Pixels() const { return _picture; }                   // empty unless it is readable

    void Decode(std::string& bytes) override;
    void Finish() override;
    std::string Description() const override;

private:
    const bool _isReadable;
    Picture _picture;
    std::shared_ptr<Texture> _texture;
};

}
