/*
 * Animates numbers in texts and works out scroll positions. RecountTextWithColor starts a colour
 * tween beside Recount and, when the count completes, tweens the text to its resting colour.
 */
#include "framework/utils/ui_utils.h"

#include "engine/core/format.h"
#include "framework/utils/rich_colors.h"

namespace Tavren::Utils {

using namespace Engine;

// The step keeps a reference to the text, not a copy, so the text must live as long as the tween
// runs.
Tween UiUtils::Recount(Text& text, int origin, int target, float duration, std::function<void(int)> callback,
                       std::string format) {
    // By the part of the way, so that large numbers end exactly.
    return Tween::Value(
        text, 0.0f, 1.0f, duration,
        [&text, origin, target, callback = std::move(callback), format = std::move(format)](float part) {
            const double way = double(target) - double(origin);
            // Rounds down in both directions: halfway from 10 to 5 is 7.5 and shows 7.
            const int count = SaturateToInt32(std::floor(double(origin) + way * double(part)));
            text.SetText(Format(format, count));
            if (callback) callback(count);
        });
}

void UiUtils::RecountTextWithColor(Text& text, int origin, int target, std::function<void(int)> callback,
                                   std::string format) {
    Tween::Color(text, target > origin ? RichColors::GreenProgress : RichColors::RedProgress, ColorChangeDuration);
    // The callback is copied here and not moved, as the completion handler needs it, too.
    Recount(text, origin, target, RecountDuration, callback, std::move(format))
        .OnComplete(text, [&text, target, callback] {
            Tween::Color(text, ResultColor, ColorChangeDuration);
            if (callback) callback(target);
        });
}

Vector2 UiUtils::ChildPosition(const ScrollView& scrollView, const SceneObject& child) {
    // Child and viewport offsets add up, and the content moves the opposite way: a viewport at (0,
    // -100) and a child at (50, -300) give (-50, 400).
    const Vector3 place = scrollView.Viewport().LocalPosition() + child.LocalPosition();
    return {-place.X, -place.Y};
}

void UiUtils::SnapTo(ScrollView& scrollView, const SceneObject& child) {
    scrollView.SnapTo(child);
}

}
