#pragma once

#include <memory>
#include <vector>

#include "engine/draw/device.h"
#include "engine/stage/gpu_mesh.h"
#include "engine/stage/material.h"

namespace Engine {

class IWorldDrawing;

// The light of one picture.
struct StageLight {
    Vector3 ToSun = Vector3(0.45f, 0.75f, -0.5f).Normalized();
    Color Sun = Color::Hex(0xFFF6E0FF);
    Color Above = Color::Hex(0x808BA3FF);
    Color Below = Color::Hex(0x6F6A70FF);
    Color SkyTop = Color::Hex(0x5CB3EEFF);
    Color Horizon = Color::Hex(0xD3EEF8FF);
    Color SkyBottom = Color::Hex(0xD3EEF8FF);
    float Stars = 0.0f;
    float FogStart = 0.0f;
    float FogEnd = 1.0f;
    float FogStrength = 0.0f;
    float ShadowStrength = 0.0f;
    float ShadowDistance = 70.0f;
    // Without them, shadows are only seen in some columns of the picture, and fade beside them.
    bool HasSmoothShadows = true;
    float ShadowMiddle = 0.0f;
    float ShadowWidth = 1e6f;
};

// Who looks, and where to.
struct StageView {
    Matrix4 ToClip;
    Vector3 Eye;
    Quaternion Rotation;
    bool HasSky = false;
    // What shadows must cover, as corners in the world: the near four, then the far four.
    std::array<Vector3, 8> Seen;
    int ShadowPixels = 4096;  // at most; small pictures need few
};

// Draws one picture of the 3D world: collects what is seen, joins what looks the same, and sends it to the card.
class StagePainter {
public:
    StagePainter();
    ~StagePainter();

    void Begin(const StageView& view, const StageLight& light);
    bool Sees(Vector3 center, float radius) const;
    // Also what isn't seen, when its shadow may be.
    bool NeedsShadowOf(Vector3 center, float radius) const;

    // The mesh and the material must last until Finish.
    void Add(const Mesh& mesh, std::size_t part, const Material& material, const Matrix4& place, std::uint32_t tint,
             bool isSeen, bool castsShadow);
    void Add(IWorldDrawing& drawing, Vector3 place);
    // Draws to the target, whose area is cleared already.
    void Finish(const RenderTarget& target, PixelRect area);
    // Covers a whole picture.
    MeshBuffer& ScreenTriangle();

private:
    struct Item {
        const Engine::Mesh* Mesh;
        const Engine::Material* Material;
        std::uint64_t Look;
        std::uint32_t Part;
        bool IsMirrored;
        float Distance;
        Vector3 Center;
        float Radius;
        Engine::Instance Instance;
    };
    struct Blended {
        float Distance;
        std::uint32_t Item;
        IWorldDrawing* Drawing;
    };
    struct Order {
        std::uint64_t Key;
        std::uint32_t Item;
    };
    // Shadows are sharpest near the eye: the map holds two pictures side by side, of what is near and of all the rest.
    struct ShadowRange {
        Vector3 Center;
        float Radius = 0.0f;
        Vector2 Middle;  // in the map
        Matrix4 ToClip;
        Matrix4 ToMap;
    };
    struct Group {
        std::uint32_t First;
        std::uint32_t Count;
        float Distance;
    };

    // From one distance to another, along the view from its near end.
    void AddShadowRange(float from, float to, const Quaternion& toSunSpace);
    bool CastsInto(const ShadowRange& range, Vector3 center, float radius) const;
    void DrawShadows();
    void DrawSolid();
    void DrawOutlines();
    void DrawSky();
    void DrawBlended(const RenderTarget& target, PixelRect area);
    void Draw(ShaderProgram& program, MeshBuffer& buffer, const Item& item, const DrawState& state);
    void UseMaterial(const Item& item);
    void SetLight(ShaderProgram& program);
    static bool AreAlike(const Item& a, const Item& b);
    // Sorts by look and shape; each group can be drawn at once.
    void MakeGroups(const std::vector<Order>& orders);

    std::int64_t _round = 0;
    StageView _view;
    StageLight _light;
    std::array<Vector3, 6> _wallNormals;
    std::array<float, 6> _wallDistances;
    std::vector<ShadowRange> _shadows;  // none without shadows
    int _shadowPixels = 0;              // what is used of the map's height

    std::vector<Item> _items;
    std::vector<Order> _solid;
    std::vector<Order> _casters;
    std::vector<Blended> _blended;
    std::vector<Order> _sorted;
    std::vector<Group> _groups;
    std::vector<Instance> _instances;

    // With and without shadows, picture, smooth shadows and waves.
    std::array<std::shared_ptr<ShaderProgram>, 16> _programs;
    std::array<bool, 16> _isLit{};      // knows this picture's light
    ShaderProgram* _program = nullptr;  // with the material of this look
    std::uint64_t _shownLook = 0;
    std::shared_ptr<ShaderProgram> _shadowProgram;
    std::shared_ptr<ShaderProgram> _outlineProgram;
    std::shared_ptr<ShaderProgram> _skyProgram;
    std::unique_ptr<MeshBuffer> _screen;  // one triangle over everything
    std::unique_ptr<RenderTarget> _shadowMap;
};

}
