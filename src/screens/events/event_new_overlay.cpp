/*
 * Fills the overlay that presents a newly opened event. It looks up the event, lists its rewards
 * with the same function as the card, and takes the last as the best. That one decides the large
 * reward view and, if it is a collectable, the colours, stars and background. The action button is
 * only reported through a subject; whoever opened the overlay closes it and moves on.
 */
#include "screens/events/event_new_overlay.h"

#include "common/assets_service.h"
#include "engine/scene/template.h"
#include "framework/localization_service.h"
#include "framework/ui_service.h"
#include "screens/events/event_info_overlay.h"
#include "screens/events/event_item_data_view.h"
#include "services/events/events_service.h"
#include "services/events/wheel_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventNewOverlay)

using namespace Models;
using Engine::Task;

EventNewOverlay::EventNewOverlay() = default;
EventNewOverlay::~EventNewOverlay() = default;

void EventNewOverlay::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { _onActionSubject.Emit(); });
}

Task<> EventNewOverlay::RenderAsync(Shared<EventSocket> socket) {
    const Shared<Event> event = co_await _eventsService->FindAsync(socket);
    // Without an event the overlay keeps its unrendered state, and the info button gets no
    // handler.
    if (!event) co_return;
    const List<EventReward> rewards =
        co_await EventItemDataView::FindRewardsAsync(*_eventsService, *_wheelService, socket);
    const Shared<EventReward> best = rewards.empty() ? nullptr : rewards.back();
    // Boxes and cars carry no collectable type, so they are styled as None, and so is an empty
    // reward list.
    const CollectableType bestType = best && best->Collectable ? best->Collectable->Type : CollectableType::None;
    _titleText->SetText(Context().Localization().GetString(EventExtensions::TitleKey(*event)));
    _notesText->SetText(Context().Localization().GetString(EventExtensions::NotesKey(*event)));
    _highlighter->SetActive(event->VisualType == VisualType::Dice);
    // Subscribed here and not in OnInjectComplete, because the handler needs the socket.
    _infoButton->ClickListener().Subscribe(*this, [this, socket]() -> Task<> {
        co_await Context().Ui().OpenOverlayAsync<EventInfoOverlay>(socket, Lumo::OpenType::Stack);
    });
    RenderChains(event->VisualType, rewards);
    // Render reads the reward's type without a check, so an empty list must skip it. The style is
    // applied either way.
    if (best) _rewardsLayout->Render(event->VisualType, best);
    _rewardsLayout->ApplyStyle(event->VisualType, bestType);
    // The assets are awaited last, so texts and rewards are already set while they load.
    _starsEffect->SetMaterial(
        Engine::Material::Load(co_await _assetsService->EventStarsMaterial(event->VisualType, bestType)));
    _bgImage->SetSprite(co_await _assetsService->EventBackgroundSprite(event->VisualType, bestType));
}

void EventNewOverlay::RenderChains(VisualType type, const List<EventReward>& rewards) {
    const bool isGame = PaysByLuck(type);
    for (std::size_t i = 0; i < rewards.size(); ++i) {
        // The first place is tested before the last. Four rewards give start, middle, middle, end;
        // two give start, end; a single one gives just a start. Events that pay by luck have no
        // order, so each reward uses the base view under its own parent.
        const auto& source = isGame                    ? _baseView
                             : i == 0                  ? _startView
                             : i == rewards.size() - 1 ? _endView
                                                       : _middleView;
        source.Copy((isGame ? _baseParent : _chainsParent).Get())->Render(rewards[i], false);
    }
}

}
