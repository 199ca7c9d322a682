#pragma once

#include <functional>
#include <string>

#include "engine/motion/tween.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"

namespace Tavren::Utils::UiUtils {

inline constexpr float RecountDuration = 0.5f;  // seconds
inline constexpr float ColorChangeDuration = 0.2f;
inline constexpr Engine::Color ResultColor{0.98f, 0.88f, 0.44f, 1.0f};  // of a number that has arrived

// Counts in a text: every step shows the number rounded down, at the place "{0}" of the format.
Engine::Tween Recount(Engine::Text& text, int origin, int target, float duration,
                      std::function<void(int)> callback = {}, std::string format = "{0}");
// Green while it goes up, red when it doesn't; the callback hears the target once more at the end.
void RecountTextWithColor(Engine::Text& text, int origin, int target, std::function<void(int)> callback = {},
                          std::string format = "{0}");

// Where the content must stand so that the child is at the viewport's origin.
Engine::Vector2 ChildPosition(const Engine::ScrollView& scrollView, const Engine::SceneObject& child);
void SnapTo(Engine::ScrollView& scrollView, const Engine::SceneObject& child);

}
