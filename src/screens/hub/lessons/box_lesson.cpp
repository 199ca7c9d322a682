/*
 * Points at a tutorial box in the hub's row, and once its overlay is open, at the button that
 * opens it. The same path serves the lesson and, for players with the smart tutorial, a hint
 * outside it that uses the Outside steps. Only the lesson's last tap completes a step; the other
 * taps are just reported.
 */
#include <algorithm>

#include "engine/scene/world.h"
#include "model/box.h"
#include "screens/boxes/box_socket_info_overlay.h"
#include "screens/hub/lessons/main_tutorial_behaviour.h"
#include "services/boxes/boxes_service.h"
#include "services/tutorial/tutorial_service.h"

// The first box of the hub's row.
namespace Tavren::Scenes {

using namespace Models;
using Engine::Task;

namespace {
constexpr double Delay = 0.05;  // seconds, for the row to follow the player

// A box that already has an activity no longer counts, so the hand doesn't come back to it.
bool HoldsTutorialBox(const Shared<BoxSocket>& socket) {
    return socket->Box && socket->Box->Id.find("tutorial") != std::string::npos && socket->StreakIndex == 0 &&
           !socket->Activity;
}
}

Task<bool> MainTutorialBehaviour::TryBoxTutorial() {
    co_await Engine::Delay(Delay);
    // The hub may have gone or the player turned to another tab during the delay, so both are
    // checked before anything else is used.
    if (!IsAlive() || _tabsBehaviour->CurrentTab() != TabType::Hub) co_return false;
    const List<BoxSocket> sockets = co_await _boxesService->ListSocketsAsync();
    const auto socket = std::ranges::find_if(sockets, HoldsTutorialBox);
    if (socket == sockets.end()) co_return false;
    const bool isLesson = co_await _tutorialService->HasAvailableAsync(Step::TapToCarConfirm, Step::TapToOpenBox);
    if (!isLesson && !IsSmart()) co_return false;

    const Screens screens(Context().Ui());
    if (const auto* view = _hubBehaviour->BoxSocketsListView().GetView(**socket); view && screens.AreNone())
        co_return co_await ShowAsync(At(view->ActionButton(), isLesson ? Step::TapToBox : Step::OutsideTapToBox));
    // Only() wants exactly one overlay, so anything lying over the box's info keeps the hand away.
    if (const auto* box = screens.Only<Ui::BoxSocketInfoOverlay>())
        co_return co_await ShowAsync(isLesson ? LastAt(box->OpenButton(), Step::TapToOpenBox)
                                              : At(box->OpenButton(), Step::OutsideTapToOpenBox));
    co_return false;
}

}
