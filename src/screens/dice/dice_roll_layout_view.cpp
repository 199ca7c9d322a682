/*
 * Throws the die and fades its picture while the player has none. RollDiceAsync draws the number
 * first and then plays a turn that ends in the pose EndAngles gives for it, so the animation never
 * decides the result.
 */
#include "screens/dice/dice_roll_layout_view.h"

#include "engine/core/random.h"
#include "engine/motion/tween.h"
#include "framework/haptic_service.h"
#include "framework/user_service.h"
#include "model/player.h"
#include "model/properties.h"

namespace Tavren::Ui {

BEHAVIOUR(DiceRollLayoutView)

using namespace Models;
using Engine::Axis;
using Engine::Ease;
using Engine::Tween;
using Engine::Vector3;

void DiceRollLayoutView::OnInjectComplete() {
    Context().User().UpdateListener().Subscribe(*this, [this] { OnUserRefreshed(); });
}

void DiceRollLayoutView::OnUserRefreshed() {
    const bool hasDice = PlayerOf(Context().User())->Collectables.Safe(CollectableType::SimpleDice) > 0;
    _diceImage->SetColor(hasDice ? Engine::Color::White() : DisabledColor);
}

Vector3 DiceRollLayoutView::EndAngles(int number, int way) {
    static constexpr std::array<Vector3, MaxDiceValue> Angles{
        {{90, 0, 0}, {180, 0, 0}, {0, 0, -90}, {0, 0, 90}, {180, 0, 180}, {-90, 0, 0}}};
    Vector3 angles = Angles.at(std::size_t(number - MinDiceValue));
    // Ways 0 to 3 give -90, 0, 90 and 180 degrees, which replace the zero in the table.
    angles.Y = -90.0f + 90.0f * float(way);
    return angles;
}

Engine::Task<int> DiceRollLayoutView::RollDiceAsync() {
    const int number = Engine::SharedRandom::Between(MinDiceValue, MaxDiceValue + 1);
    // Adds a full turn in the angle's own direction, so that the die spins yet ends in the same
    // pose: -90 becomes -450, and 0 becomes 360.
    const auto further = [](float angle) { return angle < 0.0f ? angle - 360.0f : angle + 360.0f; };
    const Vector3 end = EndAngles(number, Engine::SharedRandom::Between(0, 4));
    _audioTrackService->Play(Services::AudioTrackType::LuckyRideDiceRoll);
    Context().Haptic().Vibrate(Lumo::DefaultTapClip());
    // Not awaited, so it runs beside the turn below. Both take 0.8 seconds: 0.1 up, 0.3 waiting
    // and 0.4 falling here, 0.4 turning and 0.4 shaking there. Change one and the number may be
    // returned before the die has landed.
    Engine::Sequence(*this)
        .Append(Tween::MoveLocal(_diceTransform, Axis::Y, JumpPositionY, JumpDuration).Ease(Ease::OutSine))
        .Interval(JumpInterval)
        .Then(*this, [this] { _audioTrackService->Play(Services::AudioTrackType::LuckyRideDiceFall); })
        .Append(Tween::MoveLocal(_diceTransform, Axis::Y, 0.0f, RotateDuration).Ease(Ease::OutBounce));
    co_await Engine::Sequence(*this)
        .Append(Tween::Turn(_diceTransform, {further(end.X), further(end.Y), further(end.Z)}, RotateDuration)
                    .Ease(Ease::OutQuad))
        .Append(Tween::ShakeRotation(_diceTransform, {.Strength = Vector3::One() * RotateForce}, RotateDuration))
        .Finished();
    co_return number;
}

}
