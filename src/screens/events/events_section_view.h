#pragma once

#include "screens/events/event_item_lock_view.h"
#include "screens/events/event_item_view.h"

namespace Tavren::Ui {

// What lies behind the cards of a section, piece by piece.
enum class EventsSectionBgType { None, Top, Bottom, Hr, Full, Lock };

// The events of one kind, under a title of their own. It is hidden while it has none.
class EventsSectionView final : public Lumo::InjectContextBehaviour {
public:
    Models::EventSortType Type() const { return _type; }
    Engine::SceneObject& Parent() const { return *_viewParent; }
    EventItemView& AddCard(const Engine::TemplateField<EventItemView>& source);
    EventItemLockView& AddLock(const Engine::TemplateField<EventItemLockView>& source);
    bool IsEmpty() const { return _cards.empty(); }
    void Render();   // with its ground
    void Dispose();  // removes the cards and what lies behind them

private:
    void OnInjectComplete() override;
    void AddGround(EventsSectionBgType type);

    VALUE(Models::EventSortType, _type, Models::EventSortType::Special);
    FIELD(Engine::Text, _separatorText);
    FIELD(Engine::SceneObject, _viewParent);
    FIELD(Engine::SceneObject, _bgParent);
    TEMPLATE_FIELD(Engine::SceneObject, _topBgLayout);
    TEMPLATE_FIELD(Engine::SceneObject, _bottomBgLayout);
    TEMPLATE_FIELD(Engine::SceneObject, _hrBgLayout);
    TEMPLATE_FIELD(Engine::SceneObject, _fullLayout);
    TEMPLATE_FIELD(Engine::SceneObject, _lockLayout);

    struct Card {
        Engine::SceneObject* Object;
        EventsSectionBgType Ground;
    };
    std::vector<Card> _cards;  // of this build
    std::vector<Engine::SceneObject*> _grounds;
};

}
