#pragma once

#include "base/audio_track_service.h"
#include "engine/core/clock.h"
#include "engine/physics/rigidbody.h"
#include "engine/stage/mesh_renderer.h"
#include "screens/dice/filmed_view.h"

namespace Tavren::Ui {

// A real die: what it shows is where it comes to rest.
class DicePitStopView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr double LongestThrow = 8.0;  // seconds of game time; then the upper face counts
    static constexpr float HighlightOnDuration = 0.01f;
    static constexpr float HighlightOffDuration = 0.75f;
    static constexpr float HighlightDelay = 0.1f;
    static constexpr Engine::Color BaseColor{0.12f, 0.22f, 0.54f, 1.0f};
    static constexpr Engine::Color BaseEmissionColor{0.19f, 0.26f, 0.61f, 1.0f};
    static constexpr Engine::Color HighlightColor{1.0f, 0.6f, 0.0f, 1.0f};

    // From a place on the table; gives the face on top. Canceled when the die goes.
    Engine::Task<int> RollAsync(float throwForce, float rollForce, Engine::Vector3 origin);
    Engine::Task<> HighlightTopFaceAsync();

private:
    void OnInjectComplete() override;
    void OnStep() override;
    void OnDestroy() override;
    Engine::Task<> PlayClips();
    int FindTopFace() const;
    void ColorFace(std::size_t face, float highlight);

    LIST_FIELD(Engine::SceneObject, _faces);     // a mark on each, from 1
    FIELD(Engine::MeshRenderer, _meshRenderer);  // its material 0 is the body, the others colour the faces
    INJECT(Services::IAudioTrackService, _audioTrackService);

    Engine::Rigidbody* _rigidbody = nullptr;  // beside it
    Engine::Completion<> _source;
    bool _isRolling = false;
    double _thrownAt = 0.0;
    int _topFace = 1;
};

// The table with both dice.
class DicePitStopRollLayoutView final : public FilmedView {
public:
    static constexpr float TimeScale = 2.5f;
    static constexpr float ThrowForceMin = 3.0f;
    static constexpr float ThrowForceMax = 4.0f;
    static constexpr float RollForceMin = 6.0f;
    static constexpr float RollForceMax = 8.0f;

    Engine::Task<std::pair<int, int>> RollDices();
    Engine::Task<> HighlightTopFacesAsync();

private:
    static Engine::Task<int> Throw(DicePitStopView& die, Engine::Vector3 min, Engine::Vector3 max);

    FIELD(DicePitStopView, _dice1View);
    FIELD(DicePitStopView, _dice2View);
    VALUE(Engine::Vector3, _dice1Min, {-1.5f, 1.5f, -3.5f});
    VALUE(Engine::Vector3, _dice1Max, {-1.0f, 2.5f, -4.5f});
    VALUE(Engine::Vector3, _dice2Min, {1.0f, 1.5f, -3.5f});
    VALUE(Engine::Vector3, _dice2Max, {1.5f, 2.5f, -4.5f});
};

}
