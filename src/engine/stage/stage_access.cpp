/*
 * Boils a material down to a 64-bit key that stands for its look, and brings the meshes of
 * renderers and trails up to date just before they are drawn. The key and the ribbon are kept in
 * the objects themselves.
 */
#include "engine/stage/stage_access.h"

#include <cstring>

#include "engine/core/task.h"

namespace Engine {

// A change made after the first call of a round shows in the key from the next round on.
std::uint64_t StageAccess::LookOf(const Material& material, std::int64_t round) {
    if (material._lookFrame == round) return material._lookKey;
    std::uint64_t key = 0x9E3779B97F4A7C15ull;
    const auto mix = [&key](std::uint64_t value) {
        key = (key ^ value) * 0xD6E8FEB86659FD93ull;
        key ^= key >> 32;
    };
    const auto mixColor = [&mix](const Color& color) {
        std::uint64_t halves[2];
        static_assert(sizeof(halves) == sizeof(Color));
        std::memcpy(halves, &color, sizeof(halves));
        mix(halves[0]);
        mix(halves[1]);
    };
    mix(std::uint64_t(material.Kind) << 2 | std::uint64_t(material.IsTwoSided) << 1 |
        std::uint64_t(material.CastsShadow));
    for (const Color& color : {material.Tint, material.LightTint, material.ShadeTint, material.Highlight,
                               material.Emission, material.OutlineColor})
        mixColor(color);
    for (const Color& color : material.Paints)
        mixColor(color);
    mixColor({material.OutlineWidth, material.Gloss, material.PictureScale.X, material.PictureScale.Y});
    mixColor({material.PictureOffset.X, material.PictureOffset.Y, material.Waves, 0.0f});
    // The picture counts by its address, so new content in the same picture leaves the key as it
    // was.
    mix(std::uint64_t(reinterpret_cast<std::uintptr_t>(material.Picture.get())));
    material._lookFrame = round;
    return material._lookKey = key;
}

const Mesh* StageAccess::Prepare(MeshRenderer& renderer) {
    if (renderer._isStale) {
        try {
            renderer.Resolve();
        } catch (...) {
            ReportUnhandled(std::current_exception());
        }
    }
    return renderer._materialList.empty() ? nullptr : renderer._loadedMesh.get();
}

const Mesh& StageAccess::Prepare(Trail& trail, Vector3 eye) {
    if (!trail._ribbon) trail._ribbon = Mesh::Create({}, "trail");
    // A trail that doesn't lie flat is built anew on each call, because its shape depends on the
    // eye.
    if (trail._isStale || !trail._liesFlat) trail._ribbon->Set(trail.Build(eye));
    trail._isStale = false;
    return *trail._ribbon;
}

}
