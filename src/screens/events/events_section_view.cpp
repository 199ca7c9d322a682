/*
 * Fills one section of a page: cards and locks are copied from templates into one parent, and
 * background pieces are laid behind them under another. AddCard and AddLock note which background
 * each copy needs, and Render later turns those notes into pieces, in the order of adding. Render
 * adds to the pieces already there, so Dispose has to come before the next build.
 */
#include "screens/events/events_section_view.h"

#include "engine/scene/template.h"
#include "framework/localization_service.h"

namespace Tavren::Ui {

BEHAVIOUR(EventsSectionView)

using namespace Models;

namespace {

const char* TitleKey(EventSortType type) {
    switch (type) {
        case EventSortType::LuckyRide:
            return "lucky_ride";
        case EventSortType::FortuneWheel:
            return "fortune_wheel";
        case EventSortType::Daily:
            return "daily_events";
        case EventSortType::Special:
            return "special_events";
        case EventSortType::Permanent:
            return "permanent_events";
    }
    throw Engine::ArgumentOutOfRangeException("type", Engine::EnumText(type));
}

}

void EventsSectionView::OnInjectComplete() {
    // The title depends on the section's type alone, so it is written once here and not on each
    // build.
    _separatorText->SetText(Context().Localization().GetString(TitleKey(_type)));
}

EventItemView& EventsSectionView::AddCard(const Engine::TemplateField<EventItemView>& source) {
    EventItemView* card = source.Copy(_viewParent.Get()).Pointer();
    _cards.push_back({&card->Object(), EventsSectionBgType::Full});
    return *card;
}

EventItemLockView& EventsSectionView::AddLock(const Engine::TemplateField<EventItemLockView>& source) {
    EventItemLockView* card = source.Copy(_viewParent.Get()).Pointer();
    _cards.push_back({&card->Object(), EventsSectionBgType::Lock});
    return *card;
}

void EventsSectionView::Render() {
    // An empty section hides itself and gets no ground at all, not even Top and Bottom.
    Object().SetActive(!_cards.empty());
    if (_cards.empty()) return;
    AddGround(EventsSectionBgType::Top);
    for (const Card& card : _cards) {
        // Compares addresses, which works because the loop takes references. Two full cards give
        // Top, Full, Hr, Full, Bottom.
        if (&card != &_cards.front()) AddGround(EventsSectionBgType::Hr);
        AddGround(card.Ground);
    }
    AddGround(EventsSectionBgType::Bottom);
}

void EventsSectionView::AddGround(EventsSectionBgType type) {
    const auto add = [this](const Engine::TemplateField<Engine::SceneObject>& source) {
        Engine::SceneObject* ground = source.Copy(_bgParent.Get()).Pointer();
        ground->SetActive(true);
        _grounds.push_back(ground);
    };
    switch (type) {
        case EventsSectionBgType::None:
            return;
        case EventsSectionBgType::Top:
            return add(_topBgLayout);
        case EventsSectionBgType::Bottom:
            return add(_bottomBgLayout);
        case EventsSectionBgType::Hr:
            return add(_hrBgLayout);
        case EventsSectionBgType::Full:
            return add(_fullLayout);
        case EventsSectionBgType::Lock:
            return add(_lockLayout);
    }
}

void EventsSectionView::Dispose() {
    // Cards and grounds are separate copies, so both lists are destroyed, then cleared so that no
    // pointer to a destroyed object stays behind.
    for (const Card& card : _cards)
        card.Object->DestroyNow();
    for (Engine::SceneObject* ground : _grounds)
        ground->DestroyNow();
    _cards.clear();
    _grounds.clear();
}

}
