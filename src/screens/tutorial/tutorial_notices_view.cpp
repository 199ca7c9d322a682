/*
 * Shows the text of a tutorial step in the panel that fits its notice type and hides the others.
 * TutorialNoticesView switches the panels, then hands the step to the visible one, which fetches
 * its text by the step's key. The common base works out the height; enemy talk skips that part.
 */
#include "screens/tutorial/tutorial_notices_view.h"

#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(TutorialBubbleView)
BEHAVIOUR(TutorialProTipView)
BEHAVIOUR(TutorialTalkView)
BEHAVIOUR(TutorialNoticesView)

using namespace Models;
using Notice = TutorialNoticeType;
using Utils::GameObjectExtensions::LoopBounce;
using Utils::GameObjectExtensions::ShowBounce;

void TutorialNoticeView::Render(const TutorialStepContext& context) {
    float height = context.VerticalPosition;
    // Zero means that the step names no height, so it is derived from the button. Any other value
    // is used as it is.
    if (height == 0.0f) {
        const Engine::Button* focus = context.FocusButton.Get();
        const float above = (focus ? Engine::Screen::PositionOf(focus->Object()).Y : 0.0f) + NoticeOffset;
        // It stands there with its lower edge, and can be read even above a button at the top of the screen.
        const float own = _rectTransform->Size().Y;
        // The pivot term turns the lower edge into the anchored point. On a screen 1920 high, with
        // a panel of 300, a pivot of 0.5 and a button at 1700, above is 2100 and is cut to 1620;
        // adding 150 gives 1770, and the panel ends exactly at the top.
        height = std::min(above, Engine::Screen::Height() - own) + own * _rectTransform->Rect().Pivot.Y;
    }
    _rectTransform->SetAnchoredPosition({0.0f, height});
}

std::string TutorialNoticeView::TextOf(const TutorialStepContext& context) const {
    return Context().Localization().GetString(TutorialStepContextExtensions::FetchKey(context));
}

void TutorialBubbleView::Render(const TutorialStepContext& context) {
    TutorialNoticeView::Render(context);
    _noticeText->SetText(TextOf(context));
}

void TutorialProTipView::Render(const TutorialStepContext& context) {
    TutorialNoticeView::Render(context);
    _noticeText->SetText(TextOf(context));
}

void TutorialTalkView::Render(const TutorialStepContext& context) {
    const bool isEnemy = context.NoticeType == Notice::EnemyTalk;
    const bool canBeTapped = context.AreaType != TutorialAreaType::None;
    if (!isEnemy) TutorialNoticeView::Render(context);
    _enemyObject->SetActive(isEnemy);
    _tapText->Object().SetActive(canBeTapped);
    // The height is read back and passed through, so only the width changes.
    _bubbleRect->SetSize({isEnemy ? EnemyWidth : PilotWidth, _bubbleRect->Size().Y});
    ShowBounce(_bubbleObject);
    _noticeText->SetText(TextOf(context));
    if (!canBeTapped) return;
    LoopBounce(_tapText);
}

void TutorialNoticesView::Render(const TutorialStepContext& context) {
    const Notice type = context.NoticeType;
    // Every panel is set on each render, so one from the previous step disappears even when this
    // step has no notice.
    _proTipView->Object().SetActive(type == Notice::ProTip);
    _bubbleView->Object().SetActive(type == Notice::Bubble);
    _talkView->Object().SetActive(type == Notice::Talk || type == Notice::EnemyTalk);
    if (type != Notice::None) RenderNotice(context);
}

void TutorialNoticesView::RenderNotice(const TutorialStepContext& context) {
    switch (context.NoticeType) {
        case Notice::None:
            return;
        case Notice::Bubble:
            return _bubbleView->Render(context);
        case Notice::ProTip:
            return _proTipView->Render(context);
        case Notice::Talk:
        case Notice::EnemyTalk:
            return _talkView->Render(context);
    }
    // Reached only by a value outside the enumeration, as each named type returns above.
    throw Engine::ArgumentOutOfRangeException("NoticeType");
}

}
