/*
 * Throws physical dice and reads the result from how they lie. RollAsync pushes the body and waits
 * on _source, which OnStep completes once the die rests or has rolled too long; the highest face
 * mark then gives the number. The table throws both dice under a raised time scale and returns the
 * pair. Highlighting uses the _topFace of the latest roll, so it belongs after one.
 */
#include "screens/dice/dice_pit_stop_view.h"

#include <algorithm>

#include "engine/core/random.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "framework/audio_service.h"
#include "framework/haptic_service.h"

namespace Tavren::Ui {

BEHAVIOUR(DicePitStopView)
BEHAVIOUR(DicePitStopRollLayoutView)

using Engine::Vector3;
using Engine::SharedRandom::Between;
using Services::AudioTrackType;

// ---- A die

void DicePitStopView::OnInjectComplete() {
    _rigidbody = Object().Get<Engine::Rigidbody>();
    // Starts at 1 to leave the body's material alone, and gives the faces the same colours that a
    // highlight fades back to.
    for (std::size_t face = 1; face <= _faces.size(); ++face)
        ColorFace(face, 0.0f);
}

Engine::Task<int> DicePitStopView::RollAsync(float throwForce, float rollForce, Vector3 origin) {
    // One value serves both push and spin, so a harder throw also turns faster. A throwForce of 3
    // to 4 becomes 2 to 5.
    const float noise = Between(-1.0f, 1.0f);
    // Each roll needs a fresh completion; one that has already succeeded would end the wait below
    // at once.
    _source = {};
    Object().SetActive(false);
    Object().SetLocalPosition(origin);
    Object().SetLocalRotation(Engine::SharedRandom::Rotation());
    Object().SetActive(true);
    Start(PlayClips());
    _rigidbody->AddImpulse(Vector3::Forward() * (throwForce + noise));
    const Vector3 turn{Between(0.0f, 1.0f), Between(0.0f, 1.0f), Between(0.0f, 1.0f)};
    _rigidbody->AddTorqueImpulse(turn * (rollForce + noise));
    _thrownAt = Engine::Time::Game();
    _isRolling = true;
    co_await _source.Task();
    _topFace = FindTopFace();
    co_return _topFace;
}

void DicePitStopView::OnStep() {
    if (!_isRolling) return;
    // The limit catches a die that won't settle. At the table's TimeScale of 2.5, 8 seconds of
    // game time pass in about 3.2 real ones.
    if (!_rigidbody->IsAtRest() && Engine::Time::Game() - _thrownAt < LongestThrow) return;
    _isRolling = false;
    _source.Succeed();
}

void DicePitStopView::OnDestroy() {
    // Ends the wait of a RollAsync that is still under way, as no further step will complete it.
    _source.Cancel();
}

int DicePitStopView::FindTopFace() const {
    // Compares heights in the world, whatever way the die is turned. If the third mark is highest,
    // its index 2 gives face 3.
    const auto top = std::ranges::max_element(_faces.All(), {}, [](const auto* face) { return face->Position().Y; });
    return int(top - _faces.begin()) + 1;
}

Engine::Task<> DicePitStopView::PlayClips() {
    Context().Haptic().Vibrate(Lumo::DefaultTapClip());
    const Lumo::AudioClipPtr roll = co_await _audioTrackService->LoadClipAsync(AudioTrackType::LuckyRideDiceRoll);
    co_await Context().Audio().PlayAsync(roll, 1.0f);
    // The die may be gone after the waits above, so its members may be used only after this check.
    if (IsAlive()) _audioTrackService->Play(AudioTrackType::LuckyRideDiceFall);
}

void DicePitStopView::ColorFace(std::size_t face, float highlight) {
    Engine::Material& material = _meshRenderer->OwnMaterial(face);
    material.SetColor("_Color", Lerp(BaseColor, HighlightColor, highlight));
    material.SetColor("_EmissionColor", Lerp(BaseEmissionColor, HighlightColor, highlight));
}

Engine::Task<> DicePitStopView::HighlightTopFaceAsync() {
    // The face is copied, so a new roll that changes _topFace can't move the highlight to another
    // face halfway.
    const auto color = [this, face = std::size_t(_topFace)](float highlight) { ColorFace(face, highlight); };
    co_await Engine::Tween::Value(*this, 0.0f, 1.0f, HighlightOnDuration, color).Finished();
    co_await Engine::GameDelay(HighlightDelay);
    co_await Engine::Tween::Value(*this, 1.0f, 0.0f, HighlightOffDuration, color).Ease(Engine::Ease::Linear).Finished();
}

// ---- The table

Engine::Task<int> DicePitStopRollLayoutView::Throw(DicePitStopView& die, Vector3 min, Vector3 max) {
    const Vector3 origin{Between(min.X, max.X), Between(min.Y, max.Y), Between(min.Z, max.Z)};
    return die.RollAsync(Between(ThrowForceMin, ThrowForceMax), Between(RollForceMin, RollForceMax), origin);
}

Engine::Task<std::pair<int, int>> DicePitStopRollLayoutView::RollDices() {
    Engine::Time::SetScale(TimeScale);
    // The time scale applies to the whole game, so it has to go back to 1 however this coroutine
    // ends.
    const Engine::ScopeGuard restore([] { Engine::Time::SetScale(1.0f); });
    const Engine::Task<int> first = Throw(*_dice1View, _dice1Min, _dice1Max);
    const Engine::Task<int> second = Throw(*_dice2View, _dice2Min, _dice2Max);
    // Both dice have settled before either result is read, which keeps the scale raised until the
    // slower one is done.
    co_await first.Settled();
    co_await second.Settled();
    co_return std::pair(first.Result(), second.Result());
}

Engine::Task<> DicePitStopRollLayoutView::HighlightTopFacesAsync() {
    // Started but not awaited yet, so that the two dice light up together.
    const Engine::Task<> first = _dice1View->HighlightTopFaceAsync();
    co_await _dice2View->HighlightTopFaceAsync();
    co_await first;
}

}
