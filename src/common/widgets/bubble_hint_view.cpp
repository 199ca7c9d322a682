/*
 * Fills hint bubbles with text, optionally moves them, and shows them.
 */
#include "common/widgets/bubble_hint_view.h"

namespace Tavren::Ui {

BEHAVIOUR(BubbleHintView)
BEHAVIOUR(BubbleHintWithTitleView)

void BubbleHintView::Initialize(std::string notes, std::optional<Engine::Vector2> position) {
    _text->SetText(std::move(notes));
    if (position) Object().SetAnchoredPosition(*position);
}

void BubbleHintView::Render(std::string notes, std::optional<Engine::Vector2> position) {
    // Text and place are set before the bubble appears.
    Initialize(std::move(notes), position);
    Render();
}

void BubbleHintWithTitleView::Initialize(std::string title, std::string notes) {
    // Picks the base overload, which the using declaration keeps visible; the position stays
    // unchanged.
    Initialize(std::move(notes));
    _titleText->SetText(std::move(title));
}

}
