/*
 * Lets a developer open a chosen box on the spot or put it into one of the player's sockets.
 * OnEnable reads the boxes from the params and fills both dropdowns in the same order, so a
 * dropdown's index is also an index into _boxes. OpenAsync applies the box, closes the overlay
 * around this panel and then shows the result. AddToSocketAsync changes a copy of the sockets and
 * stores it with the player's properties.
 */
#include "screens/developer/develop_boxes_behaviour.h"

#include "base/overlay.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "framework/logger_service.h"
#include "framework/serialize_service.h"
#include "framework/user_service.h"
#include "model/box.h"
#include "model/box_result.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/boxes/boxes_service.h"
#include "services/boxes/boxes_ui_service.h"

namespace Tavren::Ui {

using namespace Models;
using Engine::Task;

BEHAVIOUR(DevelopBoxesBehaviour)

namespace {
constexpr int SeedsCount = 32767;
}

void DevelopBoxesBehaviour::OnInjectComplete() {
    _openButton->ClickListener().Subscribe(*this, &DevelopBoxesBehaviour::OpenAsync);
    _addToSocketButton->ClickListener().Subscribe(*this, &DevelopBoxesBehaviour::AddToSocketAsync);
}

void DevelopBoxesBehaviour::OnEnable() {
    // Read again on each enabling, together with the options, so the list and the dropdowns can't
    // drift apart.
    _boxes = ParamsOf(Context().Params())->Boxes->Boxes;
    std::vector<std::string> ids;
    for (const Shared<Box>& box : _boxes)
        ids.push_back(box->Id);
    _boxesDropdown->SetOptions(ids);
    _socketBoxesDropdown->SetOptions(std::move(ids));
    // Over a race that stands still, the box would close the screen that lets it go on.
    _openButton->SetInteractable(!_boxes.empty() && Engine::Time::Scale() > 0.0f);
    // With no boxes there is no valid index, and the at() calls in the handlers would throw.
    _addToSocketButton->SetInteractable(!_boxes.empty());
}

Task<> DevelopBoxesBehaviour::OpenAsync() {
    // A click that gets no turn ends here. The turn is a local, so it is held across the awaits
    // below until the coroutine is done.
    const auto turn = _opening.Take();
    if (!turn) co_return;
    const Shared<Box> box = co_await _boxesService->FindAsync(_boxes.at(_boxesDropdown->Index())->Id);
    const Shared<BoxResult> result =
        co_await _boxesService->ApplyAsync(box, {.SeedIndex = Engine::SharedRandom::Between(0, SeedsCount)});
    // The toggle is read only now, after the box has been applied, so its state at this moment
    // decides about the rewards.
    const Shared<BoxResultContext> context = BoxResultContext::Builder()
                                                 .Result(result)
                                                 .SourceType(BoxSourceType::DeveloperMenu)
                                                 .PersistRewards(_persistToggle->IsOn())
                                                 .Build();
    co_await Object().FindAbove<Services::OverlayBehaviour>()->CloseAsync();
    co_await _boxesUiService->OpenAsync(context, Lumo::OpenType::Single);
    Context().Logger().Info("[Result]: " + Context().Serialize().AsStringUnsafe(result));
}

Task<> DevelopBoxesBehaviour::AddToSocketAsync() {
    const Shared<Box> box = co_await _boxesService->FindAsync(_boxes.at(_socketBoxesDropdown->Index())->Id);
    if (!box) co_return;
    // Read after the box has been found, with no await before the update is built, so the change
    // starts from the current properties.
    const Shared<Properties> player = PlayerOf(Context().User());
    List<BoxSocket> sockets = player->BoxSockets;
    // Being empty is not enough: a socket with a StreakIndex other than 0 is passed over. If none
    // fits, an error is logged and the player stays unchanged.
    const auto free = std::ranges::find_if(
        sockets, [](const Shared<BoxSocket>& socket) { return socket->Empty() && socket->StreakIndex == 0; });
    if (free == sockets.end()) {
        Context().Logger().Error("[Develop]: Can't add box. Sockets full");
        co_return;
    }
    *free = BoxSocket::Builder(*free).SerialNumber(player->BoxSerialNumber + 1).Box(box).Viewed(true).Build();
    co_await Context().User().UpdateAsync(Properties::Builder(player).BoxSockets(std::move(sockets)).Build());
}

}
