#pragma once

#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/tutorial.h"

namespace Tavren::Ui {

// A panel with the text of a step.
class TutorialNoticeView : public Lumo::InjectContextBehaviour {
public:
    static constexpr float NoticeOffset = 400.0f;  // above the button that the step is about

    // Places it.
    virtual void Render(const Models::TutorialStepContext& context);

protected:
    std::string TextOf(const Models::TutorialStepContext& context) const;

private:
    FIELD(Engine::SceneObject, _rectTransform);
};

class TutorialBubbleView final : public TutorialNoticeView {
public:
    void Render(const Models::TutorialStepContext& context) override;

private:
    FIELD(Engine::Text, _noticeText);
};

class TutorialProTipView final : public TutorialNoticeView {
public:
    void Render(const Models::TutorialStepContext& context) override;

private:
    FIELD(Engine::Text, _noticeText);
};

// What the player's pilot says, or somebody who wants to beat them.
class TutorialTalkView final : public TutorialNoticeView {
public:
    static constexpr float EnemyWidth = 640.0f;  // of the bubble
    static constexpr float PilotWidth = 530.0f;

    void Render(const Models::TutorialStepContext& context) override;

private:
    FIELD(Engine::Text, _noticeText);
    FIELD(Engine::Text, _tapText);
    FIELD(Engine::SceneObject, _bubbleRect);
    FIELD(Engine::SceneObject, _enemyObject);
    FIELD(Engine::SceneObject, _bubbleObject);
};

class TutorialNoticesView final : public Engine::Behaviour {
public:
    void Render(const Models::TutorialStepContext& context);
    void RenderNotice(const Models::TutorialStepContext& context);

private:
    FIELD(TutorialBubbleView, _bubbleView);
    FIELD(TutorialProTipView, _proTipView);
    FIELD(TutorialTalkView, _talkView);
};

}
