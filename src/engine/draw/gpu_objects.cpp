/*
 * Makes the OpenGL objects behind textures, render targets and mesh buffers when they are first
 * needed. Constructing them or calling MeshBuffer::Set only stores settings and bytes.
 * DeviceAccess::Id then runs Prepare, which creates the object, uploads what waits and hands out
 * its name. An id of 0 means that the object doesn't exist yet. A render target prepares its own
 * textures on the way, and the destructors hand the names to ReleaseLater.
 */
#include <algorithm>
#include <cstring>

#include "engine/draw/gl_context.h"

namespace Engine {

namespace {

// Inner is how the card stores a pixel. Outer and Type describe the pixels as they are handed
// over, and Bytes is the size of one of those.
struct Format {
    GLint Inner;
    GLenum Outer;
    GLenum Type;
    int Bytes;
};
// Rgba leaves the switch and shares the return at the end with any value that isn't listed.
Format ToGl(PixelFormat format) {
    switch (format) {
        case PixelFormat::Alpha:
            return {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1};
        case PixelFormat::HalfFloat:
            return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8};
        case PixelFormat::Depth:
            return {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, 4};
        case PixelFormat::Rgba:
            break;
    }
    return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4};
}

// Making and filling textures happens on a slot that no program uses.
constexpr int WorkSlot = 15;

// Works on whatever is bound to this kind on the active unit, so the caller has to bind the
// texture and choose the unit first.
void SetUp(GLenum kind, const TextureSettings& settings) {
    const bool isMipmapped = settings.Filter == TextureFilter::Mipmaps;
    const GLint magnify = settings.Filter == TextureFilter::Nearest ? GL_NEAREST : GL_LINEAR;
    glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, magnify);
    glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, isMipmapped ? GL_LINEAR_MIPMAP_LINEAR : magnify);
    // Such a texture has only level 0, so its chain of levels is declared to end there.
    if (!isMipmapped) glTexParameteri(kind, GL_TEXTURE_MAX_LEVEL, 0);
    // Indexed by the number of the enumerator, so the order here must follow that of the enum.
    static constexpr GLint edges[] = {GL_CLAMP_TO_EDGE, GL_REPEAT, GL_MIRRORED_REPEAT};
    glTexParameteri(kind, GL_TEXTURE_WRAP_S, edges[int(settings.Edge)]);
    glTexParameteri(kind, GL_TEXTURE_WRAP_T, edges[int(settings.Edge)]);
    // Only the red channel is stored. Spreading it makes a shader read the same value four times:
    // a byte of 128 arrives as about 0.5 in red, green, blue and alpha.
    if (settings.Format == PixelFormat::Alpha) {
        const GLint all[] = {GL_RED, GL_RED, GL_RED, GL_RED};
        glTexParameteriv(kind, GL_TEXTURE_SWIZZLE_RGBA, all);
    }
    // A shader's shadow lookup then gets the result of the comparison, not the depth: 1 where its
    // reference is no greater than what is stored.
    if (settings.ComparesDepth) {
        glTexParameteri(kind, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(kind, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
}

}

// Doesn't touch OpenGL. The pixels stay here until Prepare uploads them.
Texture::Texture(TextureSettings settings, std::vector<std::byte> pixels)
    : _settings(settings), _pixels(std::move(pixels)) {
    _settings.Width = std::max(_settings.Width, 1);
    _settings.Height = std::max(_settings.Height, 1);
    const std::size_t needed = std::size_t(_settings.Width) * std::size_t(_settings.Height) *
                               std::size_t(std::max(_settings.Layers, 1)) * std::size_t(ToGl(_settings.Format).Bytes);
    // Too few pixels are filled up with zeros and too many are cut off: 2 by 2 in Rgba takes 16
    // bytes. An empty vector stays empty, because it tells Prepare that no pixels were given.
    if (!_pixels.empty()) _pixels.resize(needed);
}

Texture::~Texture() {
    ReleaseLater(GpuKind::Texture, _id);
}

// The first call makes the texture. Later ones do nothing but renew the mipmaps when they are out
// of date.
void Texture::Prepare() const {
    GlContext& context = GlContext::Get();
    const GLenum kind = DeviceAccess::Kind(*this);
    if (_id == 0) {
        const Format format = ToGl(_settings.Format);
        glGenTextures(1, &_id);
        context.BindTexture(WorkSlot, kind, _id);
        // The calls that follow act on the active unit, so it is set here whatever was active
        // before.
        glActiveTexture(GL_TEXTURE0 + WorkSlot);
        SetUp(kind, _settings);
        // A new texture holds whatever was in that memory before.
        if (_pixels.empty() && _settings.Format != PixelFormat::Depth && _settings.Layers == 0)
            _pixels.resize(std::size_t(_settings.Width) * std::size_t(_settings.Height) * std::size_t(format.Bytes));
        // Still null for a depth or layered texture made without pixels. OpenGL then reserves the
        // memory and leaves its contents undefined.
        const void* pixels = _pixels.empty() ? nullptr : _pixels.data();
        if (_settings.Layers > 0)
            glTexImage3D(kind, 0, format.Inner, _settings.Width, _settings.Height, _settings.Layers, 0, format.Outer,
                         format.Type, pixels);
        else
            glTexImage2D(kind, 0, format.Inner, _settings.Width, _settings.Height, 0, format.Outer, format.Type,
                         pixels);
        _pixels = {};
        _needsMipmaps = true;
    }
    // Write and drawing into a render target change level 0 alone and raise the flag. The smaller
    // levels are made from it here, before the id is handed out.
    if (_needsMipmaps && _settings.Filter == TextureFilter::Mipmaps) {
        context.BindTexture(WorkSlot, kind, _id);
        glActiveTexture(GL_TEXTURE0 + WorkSlot);
        glGenerateMipmap(kind);
    }
    _needsMipmaps = false;
}

// The stride is the width in pixels of the picture that the source rows come from, or 0 when they
// follow each other directly. Copying 10 columns out of a picture 64 wide takes 64. The layer
// counts only for a layered texture.
void Texture::Write(PixelRect where, const void* pixels, int layer, int stride) {
    // Only a texture that has its memory can be written in part.
    Prepare();
    const Format format = ToGl(_settings.Format);
    const GLenum kind = DeviceAccess::Kind(*this);
    GlContext::Get().BindTexture(WorkSlot, kind, _id);
    glActiveTexture(GL_TEXTURE0 + WorkSlot);
    glPixelStorei(GL_UNPACK_ROW_LENGTH, stride);
    if (_settings.Layers > 0)
        glTexSubImage3D(kind, 0, where.X, where.Y, layer, where.Width, where.Height, 1, format.Outer, format.Type,
                        pixels);
    else
        glTexSubImage2D(kind, 0, where.X, where.Y, where.Width, where.Height, format.Outer, format.Type, pixels);
    // This setting belongs to the whole context, and the uploads in Prepare count on rows without
    // gaps.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
    _needsMipmaps = true;
}

// One layer already makes an array. Binding, uploading and the shader's sampler must all agree on
// this kind.
GLenum DeviceAccess::Kind(const Texture& texture) {
    return texture._settings.Layers > 0 ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
}

GLuint DeviceAccess::Id(const Texture& texture) {
    texture.Prepare();
    return texture._id;
}

// Only a target without multisampling gets textures. Otherwise Prepare makes renderbuffers, which
// can't be read in a shader.
RenderTarget::RenderTarget(RenderTargetSettings settings) : _settings(settings) {
    _settings.Width = std::max(_settings.Width, 1);
    _settings.Height = std::max(_settings.Height, 1);
    TextureSettings texture;
    texture.Width = _settings.Width;
    texture.Height = _settings.Height;
    texture.Filter = _settings.Filter;
    if (_settings.HasColor && _settings.Samples <= 1) {
        texture.Format = _settings.Format;
        _color = std::make_shared<Texture>(texture);
    }
    // Comes after the colour, since both use the same settings object and the colour texture must
    // not compare depths.
    if (_settings.HasDepth && _settings.ReadsDepth && _settings.Samples <= 1) {
        texture.Format = PixelFormat::Depth;
        texture.ComparesDepth = true;
        _depth = std::make_shared<Texture>(texture);
    }
}

// The textures aren't released here: they are shared and go with their last owner.
RenderTarget::~RenderTarget() {
    ReleaseLater(GpuKind::Framebuffer, _id);
    ReleaseLater(GpuKind::Renderbuffer, _colorBuffer);
    ReleaseLater(GpuKind::Renderbuffer, _depthBuffer);
}

void RenderTarget::Prepare() const {
    if (_id != 0) return;
    GlContext& context = GlContext::Get();
    // 0 means no multisampling. Asking for 8 where the card can do 4 gives 4, and asking for 1
    // gives 0.
    const GLsizei samples = _settings.Samples > 1 ? std::min(_settings.Samples, context.MaxSamples) : 0;
    // Attaches to the framebuffer that is bound, so it may only be called after BindTarget. Colour
    // and depth get the same number of samples, or the framebuffer would be incomplete.
    const auto addBuffer = [&](unsigned& buffer, GLenum format, GLenum place) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, _settings.Width, _settings.Height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
    };
    // Asking for the ids also makes the textures, which need their memory before they are
    // attached.
    const GLuint colorId = _color ? DeviceAccess::Id(*_color) : 0;
    const GLuint depthId = _depth ? DeviceAccess::Id(*_depth) : 0;
    glGenFramebuffers(1, &_id);
    context.BindTarget(_id, context.Viewport);
    // A target without colour is told to draw and read no colour buffer, because the default names
    // an attachment that it doesn't have.
    if (_color)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colorId, 0);
    else if (_settings.HasColor)
        addBuffer(_colorBuffer, GLenum(ToGl(_settings.Format).Inner), GL_COLOR_ATTACHMENT0);
    else
        glDrawBuffer(GL_NONE), glReadBuffer(GL_NONE);
    if (_depth)
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D, depthId, 0);
    else if (_settings.HasDepth)
        addBuffer(_depthBuffer, GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
}

// The flag goes up after Prepare, since making the framebuffer asks for the texture's id and that
// lowers it again.
GLuint DeviceAccess::Id(const RenderTarget& target) {
    target.Prepare();
    if (target._color) target._color->_needsMipmaps = true;  // whoever asks draws to it
    return target._id;
}

// Part 0 holds the vertices, part 1 the indices and part 2 the instances. The layouts are told to
// OpenGL once, when the vertex array is made.
MeshBuffer::MeshBuffer(VertexLayout vertices, VertexLayout instances)
    : _vertices(std::move(vertices)), _instances(std::move(instances)) {}

MeshBuffer::~MeshBuffer() {
    ReleaseLater(GpuKind::VertexArray, _id);
    for (const Part& part : _parts)
        ReleaseLater(GpuKind::Buffer, part.Id);
}

// Counts what was set last, even before its upload. An incomplete vertex at the end is left out:
// 100 bytes with a stride of 12 give 8.
std::size_t MeshBuffer::VertexCount() const {
    return _vertices.Stride > 0 ? _parts[0].Size / std::size_t(_vertices.Stride) : 0;
}

// Replaces the whole part. The bytes are copied, so the caller may drop them at once, and of
// several calls before the next Prepare only the last is uploaded.
void MeshBuffer::Set(int index, std::span<const std::byte> bytes) {
    Part& part = _parts[index];
    part.Size = bytes.size();
    part.Waiting.assign(bytes.begin(), bytes.end());
    part.IsWaiting = true;
}

// Changes bytes within the present size and never enlarges the part. With a size of 100, 16 bytes
// at offset 90 would end at 106, so nothing is written.
void MeshBuffer::Write(int index, std::size_t offset, std::span<const std::byte> bytes) {
    Part& part = _parts[index];
    if (bytes.empty() || offset + bytes.size() > part.Size) return;
    // The waiting copy is uploaded later as a whole and would overwrite a change made on the card
    // now.
    if (part.IsWaiting) {
        std::memcpy(part.Waiting.data() + offset, bytes.data(), bytes.size());
        return;
    }
    GlContext::Get();
    // Indices go through this binding too, because the other one would change the vertex array
    // that is bound. The buffer exists by now: a part that has a size and isn't waiting has been
    // through Prepare.
    glBindBuffer(GL_ARRAY_BUFFER, part.Id);
    glBufferSubData(GL_ARRAY_BUFFER, GLintptr(offset), GLsizeiptr(bytes.size()), bytes.data());
}

void MeshBuffer::Prepare() {
    GlContext& context = GlContext::Get();
    const bool isNew = _id == 0;
    if (isNew) {
        glGenVertexArrays(1, &_id);
        for (Part& part : _parts)
            glGenBuffers(1, &part.Id);
    }
    // The vertex array must be bound before the indices are uploaded, or their buffer would end up
    // in that of another mesh.
    if (isNew || _parts[0].IsWaiting || _parts[1].IsWaiting || _parts[2].IsWaiting) context.BindBuffer(_id);
    for (Part& part : _parts) {
        if (!part.IsWaiting) continue;
        // The vertex array keeps the binding of its indices, so nothing else may be bound there.
        const GLenum place = &part == &_parts[1] ? GL_ELEMENT_ARRAY_BUFFER : GL_ARRAY_BUFFER;
        glBindBuffer(place, part.Id);
        // The first 1000 bytes get a room of exactly 1000. Setting 1200 makes it 1800, and 500
        // would keep that, but 400 is less than a quarter and brings it down to 600.
        if (part.Size > part.Room || part.Size * 4 < part.Room) {
            // With room to grow after the first time.
            part.Room = part.Room > 0 ? part.Size + part.Size / 2 : part.Size;
        }
        // New memory each time: the card may still read the old one.
        glBufferData(place, GLsizeiptr(part.Room), nullptr, GL_DYNAMIC_DRAW);
        // What lies behind Size in the room stays undefined.
        glBufferSubData(place, 0, GLsizeiptr(part.Size), part.Waiting.data());
        // Clearing keeps the memory for the next Set, except when it is more than a million bytes.
        part.Waiting.clear();
        if (part.Waiting.capacity() > 1'000'000) part.Waiting.shrink_to_fit();
        part.IsWaiting = false;
    }
    // The vertex array refers to buffers by name, and new memory doesn't change the name, so one
    // description is enough.
    if (!isNew) return;
    // Each attribute remembers the buffer that is bound when it is described. A divisor of 0 moves
    // on with every vertex, 1 with every instance. Both layouts share one set of locations, so the
    // same location in both would keep only the instances.
    const auto describe = [](const VertexLayout& layout, unsigned buffer, unsigned divisor) {
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        for (const VertexAttribute& attribute : layout.Attributes) {
            const GLuint place = GLuint(attribute.Location);
            // With a buffer bound, OpenGL takes this pointer as a distance in bytes from its
            // start.
            const void* offset = reinterpret_cast<const void*>(std::intptr_t(attribute.Offset));
            glEnableVertexAttribArray(place);
            glVertexAttribDivisor(place, divisor);
            switch (attribute.Type) {
                case AttributeType::Float:
                    glVertexAttribPointer(place, attribute.Components, GL_FLOAT, GL_FALSE, layout.Stride, offset);
                    break;
                case AttributeType::Half:
                    glVertexAttribPointer(place, attribute.Components, GL_HALF_FLOAT, GL_FALSE, layout.Stride, offset);
                    break;
                // Normalized: 255 reaches the shader as 1.0.
                case AttributeType::UnitByte:
                    glVertexAttribPointer(place, attribute.Components, GL_UNSIGNED_BYTE, GL_TRUE, layout.Stride,
                                          offset);
                    break;
                // Signed and normalized: 32767 becomes 1.0 and -32767 becomes -1.0.
                case AttributeType::UnitShort:
                    glVertexAttribPointer(place, attribute.Components, GL_SHORT, GL_TRUE, layout.Stride, offset);
                    break;
                // These stay whole numbers, so the shader has to declare an integer input. 255
                // arrives as 255.
                case AttributeType::WholeByte:
                    glVertexAttribIPointer(place, attribute.Components, GL_UNSIGNED_BYTE, layout.Stride, offset);
                    break;
                case AttributeType::WholeInt:
                    glVertexAttribIPointer(place, attribute.Components, GL_INT, layout.Stride, offset);
                    break;
            }
        }
    };
    describe(_vertices, _parts[0].Id, 0);
    describe(_instances, _parts[2].Id, 1);
    // Done even when no indices were set yet, so that a later upload finds the buffer in its
    // place.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, _parts[1].Id);
}

GLuint DeviceAccess::Id(MeshBuffer& buffer) {
    buffer.Prepare();
    return buffer._id;
}

}
