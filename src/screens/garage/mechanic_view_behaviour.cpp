/*
 * Picks what the mechanic does, at random among idle or working states, and shows the matching
 * tool. Idle and Work both end in Play, which first sets the tools and then fires an animator
 * trigger named after the state, as AsId spells it. The poof effect runs apart from this on its
 * own timer.
 */
#include "screens/garage/mechanic_view_behaviour.h"

#include <utility>

#include "engine/core/error.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"

namespace Tavren::Ui {

BEHAVIOUR(MechanicViewBehaviour)

using namespace Engine;

namespace {
constexpr double PoofDuration = 0.5;  // seconds
}

std::string_view CharacterStateExtensions::AsId(CharacterState type) {
    if (type == CharacterState::None) type = CharacterState::Idle;
    for (const EnumName& name : EnumNamesOf(type))
        if (name.Value == static_cast<long long>(type)) return name.Name;
    throw ArgumentOutOfRangeException("type");
}

MechanicViewBehaviour::MechanicViewBehaviour() = default;
MechanicViewBehaviour::~MechanicViewBehaviour() = default;

void MechanicViewBehaviour::Idle() {
    constexpr CharacterState States[] = {CharacterState::UseHeadphones, CharacterState::Idle};
    // Relies on Between leaving out its upper bound: with two states it must give 0 or 1.
    Play(States[SharedRandom::Between(0, int(std::size(States)))]);
}

void MechanicViewBehaviour::Work() {
    constexpr CharacterState States[] = {CharacterState::Work1, CharacterState::UseHammer, CharacterState::UseWeld};
    Play(States[SharedRandom::Between(0, int(std::size(States)))]);
}

void MechanicViewBehaviour::Play(CharacterState state) {
    for (SceneObject* tool : {_bookObject.Get(), _formulasObject.Get(), _wrenchObject.Get()})
        tool->SetActive(false);
    _hammerObject->SetActive(state == CharacterState::UseHammer);
    _weldingObject->SetActive(state == CharacterState::UseWeld);
    _headphonesObject->SetActive(state == CharacterState::UseHeadphones);
    // An Idle trigger still pending could pull the animator away from the new state. It is cleared
    // first because state may itself be Idle.
    _animator->ResetTrigger(CharacterStateExtensions::AsId(CharacterState::Idle));
    _animator->SetTrigger(CharacterStateExtensions::AsId(state));
}

void MechanicViewBehaviour::RenderPoof() {
    _poofFx->SetActive(true);
    _hiding = After(PoofDuration, [this] { _poofFx->SetActive(false); }).Until(*this);
}

}
