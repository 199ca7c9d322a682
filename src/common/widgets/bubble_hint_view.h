#pragma once

#include <optional>

#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// A hint in a bubble, which whoever shows it hides again. See widgets/Bubble.xml for its look:
//   <BubbleHintView name="_hintView" template="hub/BubbleHint" active="false"/>
class BubbleHintView : public Lumo::InjectContextBehaviour {
public:
    // Without a position it stays where it is.
    void Initialize(std::string notes, std::optional<Engine::Vector2> position = std::nullopt);
    void Render() { Object().SetActive(true); }
    void Render(std::string notes, std::optional<Engine::Vector2> position = std::nullopt);
    void Hide() { Object().SetActive(false); }

private:
    FIELD(Engine::Text, _text);
};

class BubbleHintWithTitleView : public BubbleHintView {
public:
    using BubbleHintView::Initialize;
    void Initialize(std::string title, std::string notes);

private:
    FIELD(Engine::Text, _titleText);
};

}
