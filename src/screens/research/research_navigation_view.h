#pragma once

#include "common/assets_service.h"
#include "common/widgets/context_button_behaviour.h"
#include "engine/motion/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "model/progress.h"

namespace Tavren::Ui {

// Where the player's own place lies, seen from the part of the road in view.
enum class ScrollType { None, Up, Down };
ENUM_NAMES(ScrollType, None, Up, Down)

// The league whose part of the road is in view.
class ResearchNavigationInfoView final : public ContextButtonBehaviour {
public:
    void Render(Models::Shared<Models::League> league);  // null changes nothing

private:
    Engine::Task<> RenderAsync(Models::Shared<Models::League> league);

    FIELD(Engine::Image, _leagueImage);
    FIELD(Engine::Text, _leagueTitleText);
    FIELD(Engine::Text, _leagueNotesText);
    INJECT(Services::IAssetsService, _assetsService);
};

// What floats over the road: the way back to the hub, the way back to the player's place, and the league in view.
class ResearchNavigationView final : public Lumo::InjectContextBehaviour {
public:
    Engine::Stream<Engine::Unit>& BackListener() { return _backSubject; }
    Engine::Stream<Engine::Unit>& ScrollListener() { return _topSubject; }
    Engine::Stream<Engine::Unit>& InfoListener() { return _infoSubject; }

    // The league in view, and the one that it takes the place of; null when there is none.
    void Render(Models::Shared<Models::League> current, Models::Shared<Models::League> next);
    void SetActive(bool isActive);  // without it, nothing here can be tapped
    void RenderScroll(ScrollType type);

private:
    void OnInjectComplete() override;

    FIELD(Engine::Button, _backButton);
    FIELD(Engine::Button, _scrollButton);
    FIELD(Engine::SceneObject, _upIcon);
    FIELD(Engine::SceneObject, _downIcon);
    FIELD(Engine::Animator, _animator);
    FIELD(ResearchNavigationInfoView, _currentView);
    FIELD(ResearchNavigationInfoView, _nextView);
    bool _isActive = false;
    Engine::Subject<Engine::Unit> _backSubject;
    Engine::Subject<Engine::Unit> _topSubject;
    Engine::Subject<Engine::Unit> _infoSubject;
};

// What a league's part of the road lies on.
class ResearchBackgroundView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float PatternWidth = 300.0f;
    static constexpr float PatternHeight = 500.0f;

    Models::LeagueType Type() const { return _type; }
    void Render(float height, float posY);

private:
    VALUE(Models::LeagueType, _type, Models::LeagueType::Wood);
    FIELD(Engine::RawImage, _pattern);
};

}
