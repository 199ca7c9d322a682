#include "engine/draw/renderer_2d.h"

#include <algorithm>
#include <array>

#include "engine/draw/frame_output.h"
#include "engine/draw/quad_builder.h"

namespace Engine {

namespace {

VertexLayout QuadLayout() {
    return {sizeof(QuadVertex),
            {{0, AttributeType::Float, 2, offsetof(QuadVertex, Position)},
             {1, AttributeType::Float, 2, offsetof(QuadVertex, Uv)},
             {2, AttributeType::Float, 4, offsetof(QuadVertex, Local)},
             {3, AttributeType::Float, 4, offsetof(QuadVertex, Radius)},
             {4, AttributeType::UnitByte, 4, offsetof(QuadVertex, Color)},
             {5, AttributeType::UnitByte, 4, offsetof(QuadVertex, Layer)}}};
}

constexpr std::size_t MaxMasks = 4;

// The corners of one list, as they are on the card.
struct Segment {
    std::uint64_t List = 0;
    std::uint64_t Version = 0;
    std::uint32_t Generation = 0;
    float Scale = 0.0f;
    float Alpha = 0.0f;
    Transform2D Place;
    ClipArea View;
    OpenAreas Before;
    OpenAreas After;
    QuadBuilder::Result Built;
    bool IsNew = true;  // changed since the last upload
};

}

struct Renderer2D::Data {
    std::vector<std::unique_ptr<Segment>> Segments;
    std::vector<const Segment*> Uploaded;
    std::vector<std::size_t> UploadedSizes;
    std::vector<QuadVertex> All;
    MeshBuffer Buffer{QuadLayout()};
    std::size_t IndexedQuads = 0;
    std::array<std::unique_ptr<RenderTarget>, MaxMasks> Masks;

    // What is being drawn to.
    const FrameOutput* Output = nullptr;
    Matrix4 ToClip;
    std::size_t OpenMasks = 0;
    int DrawingMask = -1;  // the level of the mask that is being drawn; the canvas otherwise
    int TooDeep = 0;       // open masks beyond what there is room for: they don't mask anything
    bool IsSkipping = false;

    void Build(std::span<const PlacedList> lists, float scale, bool snaps);
    bool BuildOnce(std::span<const PlacedList> lists, float scale, bool snaps);
    void Upload();
    void Run(const DrawCommand& command, std::size_t firstQuad);
    void UseTarget();
    void DrawQuads(const DrawCommand& command, std::size_t firstQuad);
    void BeginMask();
};

Renderer2D::Renderer2D() : _data(std::make_unique<Data>()) {}
Renderer2D::~Renderer2D() = default;

// False when sprites or the atlas changed meanwhile.
bool Renderer2D::Data::BuildOnce(std::span<const PlacedList> lists, float scale, bool snaps) {
    PictureAtlas& atlas = PictureAtlas::Get();
    const std::uint32_t generation = atlas.Generation();
    ClipArea view;
    ClipArea canvas;
    if (Output) {
        const PixelRect& inside = Output->Canvas;
        const PixelRect& whole = Output->View;
        view.Min = {float(whole.X - inside.X), float(whole.Y - inside.Y)};
        view.Max = view.Min + Vector2{float(whole.Width), float(whole.Height)};
        if (whole != inside) canvas = {{}, {float(inside.Width), float(inside.Height)}};
    }
    QuadBuilder builder(scale, snaps, view, canvas);
    OpenAreas open;
    bool isComplete = true;
    for (std::size_t i = 0; i < lists.size(); ++i) {
        const PlacedList& placed = lists[i];
        const auto& list = DrawListAccess::Of(*placed.List);
        // A list that was in another place the last time keeps its corners.
        if (i >= Segments.size() || Segments[i]->List != list.Id) {
            const auto known = std::find_if(Segments.begin() + std::ptrdiff_t(std::min(i, Segments.size())),
                                            Segments.end(), [&](const auto& other) { return other->List == list.Id; });
            if (known != Segments.end())
                std::swap(Segments[i], *known);
            else
                Segments.insert(Segments.begin() + std::ptrdiff_t(i), std::make_unique<Segment>());
        }
        Segment& segment = *Segments[i];
        if (segment.List == list.Id && segment.Version == list.Version && segment.Generation == generation &&
            segment.Scale == scale && segment.Alpha == placed.Alpha && segment.Place == placed.Place &&
            segment.View == view && segment.Before == open && segment.Built.IsComplete) {
            open = segment.After;
            continue;
        }
        segment.List = list.Id;
        segment.Version = list.Version;
        segment.Generation = generation;
        segment.Scale = scale;
        segment.Alpha = placed.Alpha;
        segment.Place = placed.Place;
        segment.View = view;
        segment.Before = open;
        builder.Build(*placed.List, placed.Place, placed.Alpha, open, segment.Built);
        segment.After = open;
        segment.IsNew = true;
        isComplete = isComplete && segment.Built.IsComplete;
    }
    Segments.resize(lists.size());
    return isComplete && atlas.Generation() == generation;
}

void Renderer2D::Data::Build(std::span<const PlacedList> lists, float scale, bool snaps) {
    // Twice is the rule when there are new sprites; more only when the atlas started again.
    for (int round = 0; round < 4 && !BuildOnce(lists, scale, snaps); ++round)
        PictureAtlas::Get().DrawMissing();
    Upload();
}

void Renderer2D::Data::Upload() {
    std::size_t total = 0;
    bool isSame = Segments.size() == Uploaded.size();
    std::size_t changed = 0;
    for (std::size_t i = 0; i < Segments.size(); ++i) {
        const std::size_t size = Segments[i]->Built.Vertices.size();
        isSame = isSame && Uploaded[i] == Segments[i].get() && UploadedSizes[i] == size;
        if (Segments[i]->IsNew) changed += size;
        total += size;
    }
    if (isSame && changed == 0) return;

    if (isSame && changed * 2 < total) {
        std::size_t first = 0;
        for (const auto& segment : Segments) {
            const std::vector<QuadVertex>& vertices = segment->Built.Vertices;
            if (segment->IsNew) Buffer.WriteVertices(first * sizeof(QuadVertex), std::as_bytes(std::span(vertices)));
            first += vertices.size();
            segment->IsNew = false;
        }
        return;
    }
    All.clear();
    All.reserve(total);
    Uploaded.clear();
    UploadedSizes.clear();
    for (const auto& segment : Segments) {
        const std::vector<QuadVertex>& vertices = segment->Built.Vertices;
        All.insert(All.end(), vertices.begin(), vertices.end());
        Uploaded.push_back(segment.get());
        UploadedSizes.push_back(vertices.size());
        segment->IsNew = false;
    }
    Buffer.SetVertices(std::span<const QuadVertex>(All));
    if (total / 4 > IndexedQuads) {
        IndexedQuads = std::max<std::size_t>(total / 2, 256);
        std::vector<std::uint32_t> indices;
        indices.reserve(IndexedQuads * 6);
        for (std::uint32_t corner = 0; corner < IndexedQuads * 4; corner += 4)
            for (const std::uint32_t next : {0u, 1u, 2u, 0u, 2u, 3u})
                indices.push_back(corner + next);
        Buffer.SetIndices(indices);
    }
}

void Renderer2D::Data::UseTarget() {
    if (DrawingMask >= 0)
        Device::SetTarget(*Masks[std::size_t(DrawingMask)]);
    else
        Device::SetTarget(*Output->Target, Output->View);
}

void Renderer2D::Data::DrawQuads(const DrawCommand& command, std::size_t firstQuad) {
    if (command.Count == 0) return;
    // Masks that are open while another one is drawn are those around it.
    const std::size_t masks = DrawingMask >= 0 ? std::size_t(DrawingMask) : OpenMasks;
    const bool isMasked = masks > 0;
    static std::shared_ptr<ShaderProgram> programs[8];
    const int variant = (command.Texture ? 1 : 0) | (isMasked ? 2 : 0) | (DrawingMask >= 0 ? 4 : 0);
    std::shared_ptr<ShaderProgram>& program = programs[variant];
    if (!program) {
        std::vector<std::string> switches;
        if (command.Texture) switches.emplace_back("PICTURE");
        if (isMasked) switches.emplace_back("MASKED");
        if (DrawingMask >= 0) switches.emplace_back("TO_MASK");
        program = ShaderProgram::Load("quads", switches);
    }
    program->Set("uToClip", ToClip);
    if (command.Texture)
        program->Set("uPicture", command.Texture);
    else
        program->Set("uAtlas", PictureAtlas::Get().Pages());
    if (isMasked) {
        const bool isInverted = command.IsMaskInverted && DrawingMask < 0;
        const std::shared_ptr<Texture>& mask = Masks[masks - 1]->Color();
        program->Set("uMask", mask);
        program->Set("uMaskAround", masks > 1 ? Masks[masks - 2]->Color() : mask);
        program->Set("uMaskUse", !isInverted ? Vector3{1, 0, 0} : masks > 1 ? Vector3{-1, 1, 0} : Vector3{-1, 0, 1});
        const PixelRect area = DrawingMask >= 0 ? Masks[masks - 1]->Area() : Output->View;
        program->Set("uMaskPlace", Color{float(area.X), float(area.Y), float(area.Width), float(area.Height)});
    }
    DrawState state;
    state.Blend = Blend::Over;
    Device::Draw(*program, Buffer, state, (firstQuad + command.First) * 6, std::size_t(command.Count) * 6);
}

void Renderer2D::Data::BeginMask() {
    if (OpenMasks == MaxMasks) {
        ++TooDeep;
        IsSkipping = true;
        return;
    }
    std::unique_ptr<RenderTarget>& mask = Masks[OpenMasks];
    if (!mask || mask->Width() != Output->View.Width || mask->Height() != Output->View.Height) {
        RenderTargetSettings settings;
        settings.Width = Output->View.Width;
        settings.Height = Output->View.Height;
        settings.Format = PixelFormat::Alpha;
        settings.HasDepth = false;
        mask = std::make_unique<RenderTarget>(settings);
    }
    DrawingMask = int(OpenMasks);
    UseTarget();
    Device::Clear(Color::Clear(), std::nullopt, std::nullopt);
}

void Renderer2D::Data::Run(const DrawCommand& command, std::size_t firstQuad) {
    if (IsSkipping && command.Kind != CommandKind::ShowMasked) return;
    switch (command.Kind) {
        case CommandKind::Quads:
            DrawQuads(command, firstQuad);
            break;
        case CommandKind::Foreign: {
            if (DrawingMask >= 0) break;
            const ClipArea& clip = command.Clip;
            const int left = int(std::lround(clip.Min.X));
            const int bottom = int(std::lround(clip.Min.Y));
            const int right = int(std::lround(clip.Max.X));
            const int top = int(std::lround(clip.Max.Y));
            UseTarget();
            const PixelRect clipped =
                Overlap(Output->View, {Output->Canvas.X + left, Output->Canvas.Y + bottom, right - left, top - bottom});
            Device::SetClip(clipped);
            (*command.Foreign)({*Output, command.Transform, command.Area, command.Alpha, clipped});
            UseTarget();
            break;
        }
        case CommandKind::BeginMask:
            BeginMask();
            break;
        case CommandKind::ShowMasked:
            if (std::exchange(IsSkipping, false)) break;
            DrawingMask = -1;
            ++OpenMasks;
            UseTarget();
            break;
        case CommandKind::EndMask:
            if (TooDeep > 0)
                --TooDeep;
            else if (OpenMasks > 0)
                --OpenMasks;
            break;
    }
}

void Renderer2D::Draw(const FrameOutput& output, std::span<const PlacedList> lists) {
    Data& data = *_data;
    data.Output = &output;
    data.OpenMasks = 0;
    data.DrawingMask = -1;
    data.TooDeep = 0;
    data.IsSkipping = false;
    data.ToClip = {};
    data.ToClip.M[0] = 2.0f / float(output.View.Width);
    data.ToClip.M[5] = 2.0f / float(output.View.Height);
    data.ToClip.M[12] = float(output.Canvas.X - output.View.X) * data.ToClip.M[0] - 1.0f;
    data.ToClip.M[13] = float(output.Canvas.Y - output.View.Y) * data.ToClip.M[5] - 1.0f;
    data.Build(lists, output.PixelsPerUnit, true);
    data.UseTarget();

    // Neighbours that are drawn in the same way go to the card together, also from list to list.
    DrawCommand merged;
    std::size_t first = 0;
    const auto flush = [&] {
        if (merged.Count > 0) data.Run(merged, 0);
        merged = {};
    };
    for (const auto& segment : data.Segments) {
        for (const DrawCommand& command : segment->Built.Commands) {
            if (command.Kind != CommandKind::Quads) {
                flush();
                data.Run(command, first);
                continue;
            }
            const std::uint32_t start = std::uint32_t(first) + command.First;
            if (merged.Count > 0 && merged.First + merged.Count == start && merged.Texture == command.Texture &&
                merged.IsMaskInverted == command.IsMaskInverted) {
                merged.Count += command.Count;
                continue;
            }
            flush();
            merged = command;
            merged.First = start;
        }
        first += segment->Built.Vertices.size() / 4;
    }
    flush();
    data.Output = nullptr;
}

void Renderer2D::DrawInWorld(std::span<const PlacedList> lists, const Matrix4& toClip, const DrawState& state,
                             float pixelsPerUnit) {
    Data& data = *_data;
    // In steps, so that a canvas that comes nearer isn't built anew in each frame.
    const float scale = std::exp2(std::ceil(std::log2(Clamp(pixelsPerUnit, 0.05f, 8.0f))));
    data.Build(lists, scale, false);
    Matrix4 toUnits;
    toUnits.M[0] = toUnits.M[5] = 1.0f / scale;
    const Matrix4 fromPixels = toClip * toUnits;
    DrawState over = state;
    over.Blend = Blend::Over;
    std::size_t first = 0;
    bool isMask = false;
    for (const auto& segment : data.Segments) {
        for (const DrawCommand& command : segment->Built.Commands) {
            if (command.Kind == CommandKind::BeginMask) isMask = true;
            if (command.Kind == CommandKind::ShowMasked) isMask = false;
            if (command.Kind != CommandKind::Quads || isMask) continue;
            const std::shared_ptr<ShaderProgram> program = command.Texture
                                                               ? ShaderProgram::Load("quads", {"PICTURE", "WORLD"})
                                                               : ShaderProgram::Load("quads", {"WORLD"});
            program->Set("uToClip", fromPixels);
            if (command.Texture)
                program->Set("uPicture", command.Texture);
            else
                program->Set("uAtlas", PictureAtlas::Get().Pages());
            Device::Draw(*program, data.Buffer, over, (first + command.First) * 6, std::size_t(command.Count) * 6);
        }
        first += segment->Built.Vertices.size() / 4;
    }
}

}
