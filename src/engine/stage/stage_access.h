#pragma once

#include "engine/stage/mesh_renderer.h"
#include "engine/stage/particles.h"
#include "engine/stage/trail.h"

namespace Engine {

// The stage's own way into what it draws.
struct StageAccess {
    // Changes with anything that can be seen of the material. Worked out once for each round, which is a picture.
    static std::uint64_t LookOf(const Material& material, std::int64_t round);

    // Null when there is nothing to draw; what is wrong is reported once.
    static const Mesh* Prepare(MeshRenderer& renderer);
    static const Mesh& Prepare(Trail& trail, Vector3 eye);
    static const std::shared_ptr<Material>& MaterialOf(Trail& trail) { return trail.ShownMaterial(); }

    static void Advance(Particles& effect) { effect.Advance(); }
    static const std::shared_ptr<Material>& MaterialOf(Particles& effect) { return effect.ShownMaterial(); }
    template <class Visit>
    static void VisitPieces(const Particles& effect, const Quaternion& toCamera, Visit visit) {
        const Color end = effect._endColor;
        for (const Particles::Piece& piece : effect._pieces) {
            const Color color = end.A > 0.0f ? Lerp(piece.Color, end, piece.Age / piece.Life) : piece.Color;
            visit(effect.PlaceOf(piece, toCamera), PackColor(color));
        }
    }
};

}
