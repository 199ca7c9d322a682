/*
 * Turns a tap on the 3D hub into a change of tab. Each step watches the pointer: a press is
 * remembered, and its release, if near enough, sends a ray through the camera. The collider that
 * the ray hits decides the page. Choosing another tab switches off the camera and both colliders.
 */
#include "screens/hub/hub_navigation_behaviour.h"

#include "common/tabs_service.h"
#include "engine/input/input.h"
#include "engine/physics/physics.h"
#include "screens/hub/tabs_behaviour.h"

namespace Tavren::Ui {

BEHAVIOUR(HubNavigationBehaviour)

using namespace Engine;
using Models::TabType;

namespace {
constexpr float TapReach = 40.0f;  // canvas units that a finger may slip
}

HubNavigationBehaviour::HubNavigationBehaviour() = default;
HubNavigationBehaviour::~HubNavigationBehaviour() = default;

void HubNavigationBehaviour::OnInjectComplete() {
    _tabsBehaviour->OnClickListener().Subscribe(*this, [this](const Models::TabOptions& options) {
        const bool isHub = options.Type == TabType::Hub;
        _camera->SetEnabled(isHub);  // the other pages cover everything
        _carCollider->SetEnabled(isHub);
        _pilotCollider->SetEnabled(isHub);
    });
}

void HubNavigationBehaviour::OnStep() {
    const Vector2 point = Input::PointerPosition();
    // Comes before the check for the release, so a press and release within one step still count
    // as a tap.
    if (Input::PointerWentDown()) _press = Input::IsPointerOverUi() ? std::nullopt : std::optional(point);
    if (!Input::PointerWentUp()) return;
    const std::optional<Vector2> press = std::exchange(_press, std::nullopt);
    // A press at (100, 100) and a release at (130, 120) lie about 36 units apart and count; a
    // release at (130, 130), about 42, is a drag.
    if (press && (point - *press).Length() <= TapReach && !Input::IsPointerOverUi()) Start(CastAsync(point));
}

Task<> HubNavigationBehaviour::CastAsync(Vector2 point) {
    const std::optional<RayHit> hit = Physics::Raycast(_camera->RayThrough(point));
    if (!hit) co_return;
    if (hit->Collider == _pilotCollider.Get()) {
        co_await _tabsService->SelectAsync({.Type = TabType::Pilot});
    } else if (hit->Collider == _carCollider.Get()) {
        _audioTrackService->Play(Services::AudioTrackType::CarHorn);
        co_await _tabsService->SelectAsync({.Type = TabType::Garage});
    }
}

}
