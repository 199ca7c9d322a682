/*
 * Draws one tab of the hub's bar and reports taps on it. A tap only emits the tab's type; the look
 * changes when SetActive is called with the type now shown. User updates switch the icon between
 * available and locked, and the badge methods ask the same IsAvailableAsync, so a locked page
 * shows neither count nor mark.
 */
#include "screens/hub/tab_item_view.h"

#include "engine/motion/tween.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HubTabItemView)
BEHAVIOUR(PilotTabItemView)
BEHAVIOUR(EventsTabItemView)
BEHAVIOUR(GarageTabItemView)
BEHAVIOUR(ShopTabItemView)

using namespace Engine;
using Models::TabType;

namespace {

struct Look {
    float FlexibleWidth;
    float IconScale;
    Vector2 IconOffset;
    float TitleAlpha;
    Vector2 TitleOffset;
    float Seconds;
    float TitleFadeSeconds;
};
// On activation the icon grows from 1.0 to 1.4 and the title rises from -80 to -40 while it fades
// in. The way back is quicker, with the title gone after 0.1 seconds.
constexpr Look ActiveLook{1.7f, 1.4f, {0.0f, 35.0f}, 1.0f, {0.0f, -40.0f}, 0.25f, 0.25f};
constexpr Look InactiveLook{1.0f, 1.0f, {0.0f, -5.0f}, 0.0f, {0.0f, -80.0f}, 0.15f, 0.1f};

}

TabItemView::TabItemView() = default;
TabItemView::~TabItemView() = default;

void TabItemView::OnInjectComplete() {
    _titleText->SetText(Context().Localization().GetString(TitleKey()));
    _button->AnswersItself();  // with the page that it opens, if it does
    _button->ClickListener().Subscribe(*this, [this] { _onClickSubject.Emit(Type()); });
    Context().User().UpdateListener().Subscribe(*this, [this] { return RefreshAvailability(); });
}

Task<bool> TabItemView::IsAvailableAsync() {
    const TabType type = Type();
    // These two are open from the start, so the progress service is not asked.
    if (type == TabType::Hub || type == TabType::Pilot) co_return true;
    co_return co_await _progressService->HasUnlockedTab(type);
}

Task<> TabItemView::RefreshAvailability() {
    const bool isAvailable = co_await IsAvailableAsync();
    _iconAvailable->SetActive(isAvailable);
    _iconUnavailable->SetActive(!isAvailable);
}

void TabItemView::SetActive(TabType type) {
    const bool isActive = type == Type();
    const Look& look = isActive ? ActiveLook : InactiveLook;
    _activeImage->Object().SetActive(isActive);
    _inactiveImage->Object().SetActive(!isActive);
    Object().Get<LayoutItem>()->SetFlexibleWidth(look.FlexibleWidth);
    Tween::Scale(_iconTransform, look.IconScale, look.Seconds);
    Tween::MoveAnchored(_iconTransform, look.IconOffset, look.Seconds);
    Tween::Fade(_titleText, look.TitleAlpha, look.TitleFadeSeconds);
    Tween::MoveAnchored(_titleText, look.TitleOffset, look.Seconds);
}

Task<> CountingTabItemView::UpdateBadgeAsync(int count, bool isVisible) {
    // A hidden badge skips the query, since the left side is tested first.
    isVisible = isVisible && co_await IsAvailableAsync();
    _badgeLayout->SetActive(isVisible && count > 0);
    _badgeText->SetText(std::to_string(count));
}

Task<> NewsTabItemView::UpdateBadgeAsync(int count, bool hasNews, bool isVisible) {
    // News displaces the count: with count 3 and news, the number is still written but its badge
    // stays hidden and the mark shows instead.
    co_await CountingTabItemView::UpdateBadgeAsync(count, isVisible && !hasNews);
    _newLayout->SetActive(isVisible && hasNews && co_await IsAvailableAsync());
}

}
