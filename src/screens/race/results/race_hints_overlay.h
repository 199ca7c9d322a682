#pragma once

#include "base/overlay.h"
#include "model/event.h"
#include "model/screens.h"
#include "screens/events/event_item_view.h"
#include "screens/race/preview/low_meta_score_view.h"

namespace Tavren::Services {
struct IEventsService;
struct IOffersService;
struct IProgressService;
struct IStoreApplyService;
}

namespace Tavren::Ui {

// What a race asks for, and the event that pays it.
class RaceHintsOverlay final : public Services::BaseOverlay<Models::RaceHintsContext> {
public:
    // The race of the event that the player chose; also for those who come later.
    Engine::Stream<Models::Shared<Models::EventContext>>& EventClickListener() { return _onEventClickSubject; }
    // The player wants nothing of it.
    Engine::Stream<Engine::Unit>& DismissListener() { return _onDismissSubject; }
    Engine::Task<> RenderAsync(Models::Shared<Models::RaceHintsContext> args) override;
    bool IsEmpty() const { return _isEmpty; }  // nothing helps

private:
    using SocketPtr = Models::Shared<Models::EventSocket>;

    Engine::Task<> OnCloseClick() override;
    Engine::Task<SocketPtr> FindEventAsync(Models::RaceHintType type) const;  // the one that helps most, or null
    Engine::Task<> RenderEvent(SocketPtr socket);
    Engine::Task<bool> RenderOffers();
    Engine::Task<> ApplyPurchase(Models::Shared<Models::Product> product);

    FIELD(LowMetaScoreView, _lowMetaScoreView);
    FIELD(Engine::SceneObject, _eventLayout);
    FIELD(Engine::SceneObject, _eventParent);
    TEMPLATE_FIELD(EventItemView, _eventTemplate);
    FIELD(Engine::SceneObject, _offerLayout);
    FIELD(Engine::SceneObject, _offersParent);
    INJECT(Services::IEventsService, _eventsService);
    INJECT(Services::IOffersService, _offersService);
    INJECT(Services::IProgressService, _progressService);
    INJECT(Services::IStoreApplyService, _applyService);

    bool _isEmpty = false;
    Engine::Subject<Engine::Unit> _onDismissSubject;
    Engine::ReplaySubject<Models::Shared<Models::EventContext>> _onEventClickSubject;
};

}
