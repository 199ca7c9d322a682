/*
 * Shows the tiles of the dice board and what happens when the pilot stops on them. DiceCellBase
 * has the shared parts: the hint on a click, the pressed look, turning over and the wave. Tiles
 * add to it by overriding OnPilotStopAsync for their own animation or screen, and OnEdge for what
 * changes while they turn. The overrides of OnPilotStopAsync await the base one first and drop its
 * empty list. Rewards come back only from the pit stop; the others give an empty list.
 */
#include "screens/dice/dice_cells.h"

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "framework/haptic_service.h"
#include "framework/localization_service.h"
#include "model/params.h"
#include "model/player.h"
#include "model/unit_ref.h"
#include "screens/dice/dice_pilot_view.h"
#include "screens/dice/dice_pit_stop_overlay.h"
#include "services/analytics/haptic_clips.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceCellCollectable)
BEHAVIOUR(DiceCellFlags)
BEHAVIOUR(DiceCellFinish)
BEHAVIOUR(DiceCellDirection)
BEHAVIOUR(DiceCellCar)
BEHAVIOUR(DiceCellPitStop)

using namespace Models;
using Engine::Sequence;
using Engine::Tween;
using Services::AudioTrackType;

// ---- What all tiles do

void DiceCellBase::OnInjectComplete() {
    // Tiles without a button simply have no hint to ask for.
    if (_button)
        _button->ClickListener().Subscribe(*this, [this] { _onRenderHintSubject.Emit(_bubbleHintView.Get()); });
}

// For tiles that have a bubble. The base method is called by its qualified name: a virtual call
// would lead back to the override that called SetHint, without end. It also subscribes to the
// button, so an override that uses SetHint must not call the base method as well, or each click
// would emit twice.
void DiceCellBase::SetHint(const char* titleKey, const char* notesKey) {
    DiceCellBase::OnInjectComplete();
    const Lumo::ILocalizationService& texts = Context().Localization();
    _bubbleHintView->Initialize(texts.GetString(titleKey), texts.GetString(notesKey));
}

Engine::Task<List<DiceReward>> DiceCellBase::OnPilotStopAsync(Engine::Ref<DicePilotView>) {
    TilePressed(true);
    _audioTrackService->Play(AudioTrackType::LuckyRideMoveCell);
    Context().Haptic().Vibrate(Services::PropsCollisionClip());
    return List<DiceReward>();
}

void DiceCellBase::TilePressed(bool isPressed) {
    if (_pressedLayout) _pressedLayout->SetActive(isPressed);
}

// The width shrinks to nothing in 0.15 seconds, OnEdge changes the contents, and the width grows
// back in another 0.15.
void DiceCellBase::OnReset() {
    Sequence(*this)
        .Append(Tween::Scale(_root, {0.0f, 1.0f, 1.0f}, ResetDuration / 2))
        .Then(*this, [this] { OnEdge(); })
        .Append(Tween::Scale(_root, Engine::Vector3::One(), ResetDuration / 2));
}

void DiceCellBase::PressTileAnimation(bool withWaveFx, bool withSound) {
    if (withWaveFx) {
        _frameFxImage->Object().SetActive(true);
        // From sets the starting value anew, so a second wave begins at full size and colour,
        // wherever the last one left the frame.
        Tween::Scale(_frameFxImage, FrameZoomAmount, FrameZoomDuration).From(1.0f);
        Tween::Fade(_frameFxImage, 0.0f, FrameZoomDuration).From(Engine::Color::White());
    }
    if (withSound) _audioTrackService->Play(AudioTrackType::LuckyRideMoveCell);
    Context().Haptic().Vibrate(Services::PropsCollisionClip());
    Sequence(*this)
        .Append(Tween::Scale(_root, TileZoomOutAmount, TileZoomOutDuration))
        .Append(Tween::Scale(_root, 1.0f, TileZoomInDuration));
}

// ---- Rewards

void DiceCellCollectable::OnInjectComplete() {
    DiceCellBase::OnInjectComplete();
    // Remembered before SetAmountShown first moves the icon; later this is the only record of its
    // place beside the amount.
    _iconPlace = _rewardIcon->Object().AnchoredPosition();
}

// The reward is held by value, so it outlasts the wait for the icon. One without a collectable
// gets the icon of None and a bare x.
Engine::Task<> DiceCellCollectable::RenderAsync(Shared<DiceReward> reward) {
    const auto& collectable = reward->Collectable;
    _rewardIcon->SetSprite(
        co_await _assetsService->CollectableIconAsync(collectable ? collectable->Type : CollectableType::None));
    _rewardText->SetText(collectable ? Engine::Format("x{0}", collectable->Amount) : "x");
}

void DiceCellCollectable::Exchange(Shared<DiceReward> reward) {
    // Waits here for OnEdge, so the old reward stays visible until the tile is edge-on. Another
    // Exchange before then replaces it.
    _nextReward = std::move(reward);
    OnReset();
}

void DiceCellCollectable::SetAmountShown(bool isShown, bool atOnce) {
    // Making the tweens is enough to start them; the loop only ends them early when atOnce is set.
    // Without the amount, the icon goes to the zero position, grows to 1.15 and fades to 0.75,
    // while the text fades out.
    for (const Tween& change :
         {Tween::MoveAnchored(_rewardIcon, isShown ? _iconPlace : Engine::Vector2(), AmountDuration),
          Tween::Scale(_rewardIcon, isShown ? 1.0f : AloneScale, AmountDuration),
          Tween::Fade(_rewardIcon, isShown ? 1.0f : AloneAlpha, AmountDuration),
          Tween::Fade(_rewardText, isShown ? 1.0f : 0.0f, AmountDuration)})
        if (atOnce) change.Kill(true);
}

void DiceCellCollectable::OnEdge() {
    // Emptied as it is taken, so a later turn without Exchange does not render the same reward
    // again.
    if (_nextReward) Start(RenderAsync(std::exchange(_nextReward, nullptr)));
}

// ---- Flags

void DiceCellFlags::OnInjectComplete() {
    SetHint("dice.flags.title", "dice.flags.desc");
}

void DiceCellFlags::SetCurrentValue(int value) {
    _rewardText->SetText(Engine::Format("x{0}", value));
}

void DiceCellFinish::OnInjectComplete() {
    SetHint("dice.finish.title", "dice.finish.desc");
    // Unlike the flags tile, this amount comes from the settings and is written once.
    _rewardText->SetText(Engine::Format("x{0}", ParamsOf(Context().Params())->Dices->Settings->FinishFlagsAmount));
}

// ---- Side paths

void DiceCellDirection::OnInjectComplete() {
    SetHint("dice.direction.title", "dice.direction.desc");
    ResetValue();
}

void DiceCellDirection::SetAhead(float degrees) {
    _ahead->SetLocalAngles({0.0f, 0.0f, degrees});
}

// Undoes what PlayAnimationAsync leaves behind: an icon turned by 90 degrees and an active frame,
// enlarged and transparent. Runs at the start and whenever the tile turns over, so until then a
// used tile keeps its turned icon.
void DiceCellDirection::ResetValue() {
    _tileIcon->Object().SetLocalAngles({});
    _iconFrameImage->Object().SetLocalScale(Engine::Vector3::One());
    _iconFrameImage->Object().SetActive(false);
    _iconFrameImage->SetColor(Engine::Color::White());
    _overlayImage->SetColor(Engine::Color::White().WithAlpha(0.0f));
}

Engine::Task<List<DiceReward>> DiceCellDirection::OnPilotStopAsync(Engine::Ref<DicePilotView> pilot) {
    co_await DiceCellBase::OnPilotStopAsync(pilot);
    // The pilot is out of sight while the icon beneath it turns, and comes back only after the
    // whole sequence.
    pilot->Hide();
    co_await PlayAnimationAsync();
    pilot->Show();
    co_return List<DiceReward>();
}

// Not a coroutine: it starts the sequence and returns its task. The steps take 0.05 seconds for
// the flash and 0.1 each for growing, turning, shrinking and the frame, 0.45 in all; the joined
// fades run alongside.
Engine::Task<> DiceCellDirection::PlayAnimationAsync() {
    _audioTrackService->Play(AudioTrackType::LuckyRideDirectionActivate);
    return Sequence(*this)
        .Append(Tween::Fade(_overlayImage, 1.0f, FlashDuration))
        .Append(Tween::Scale(_tileIcon, ZoomAmount, ZoomInDuration))
        .Join(Tween::Fade(_overlayImage, 0.0f, FlashDuration))
        .Then(*this, [this] { _audioTrackService->Play(AudioTrackType::LuckyRideDirectionRotate); })
        .Append(Tween::Rotate(_tileIcon, {0.0f, 0.0f, 90.0f}, RotateDuration))
        .Append(Tween::Scale(_tileIcon, 1.0f, ZoomOutDuration))
        .Then(*this, [this] { _iconFrameImage->Object().SetActive(true); })
        .Append(Tween::Scale(_iconFrameImage, FrameZoomAmount, ZoomOutDuration))
        .Join(Tween::Fade(_iconFrameImage, 0.0f, ZoomOutDuration))
        .Finished();
}

void DiceCellCar::OnInjectComplete() {
    SetHint("dice.car.title", "dice.car.desc");
}

// The tile is released before the drive, since the pilot leaves it. AnimateTiles is started and
// not awaited, so the wave runs along with the drive. _subPath must not be empty, as back is read
// unchecked; the pilot ends on its last tile.
Engine::Task<List<DiceReward>> DiceCellCar::OnPilotStopAsync(Engine::Ref<DicePilotView> pilot) {
    co_await DiceCellBase::OnPilotStopAsync(pilot);
    co_await pilot->TransformToCar();
    _audioTrackService->Play(AudioTrackType::LuckyRideCar);
    TilePressed(false);
    Start(AnimateTiles());
    if (_subPath.back()) co_await pilot->FastMoveToAsync(_subPath.back()->Position(), PilotMoveDuration);
    co_await pilot->TransformToPilot();
    co_return List<DiceReward>();
}

Engine::Task<> DiceCellCar::AnimateTiles() {
    // The car's own tile counts as one more: with two tiles on the path a step is 0.2 seconds, so
    // the waves start at 0, 0.2 and 0.4 and the last wait ends with the 0.6 of the drive.
    const double step = PilotMoveDuration / double(_subPath.size() + 1);
    PressTileAnimation(true, false);
    co_await Engine::GameDelay(step);
    for (const Engine::Handle<DiceCellBase>& cell : _subPath) {
        // A tile that is gone ends the wave.
        if (!cell) co_return;
        cell->PressTileAnimation(true, false);
        co_await Engine::GameDelay(step);
    }
}

// ---- Pit stop

Engine::Task<List<DiceReward>> DiceCellPitStop::OnPilotStopAsync(Engine::Ref<DicePilotView> pilot) {
    // The result of the visit becomes the result of the stop, and Move appends it to the rewards
    // of the step.
    co_await DiceCellBase::OnPilotStopAsync(pilot);
    co_return co_await DicePitStopOverlay::VisitAsync(Context().Ui());
}

}
