#pragma once

#include "engine/core/latch.h"
#include "engine/motion/tween.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/event.h"

namespace Tavren::Services {
struct IPilotService;
struct ITracksService;
}

namespace Tavren::Ui {

// The player's power, with ultra nitro when that is on, beside what the track asks for, and the road that he is too
// weak on. Too little can be tapped: then it says what helps.
class MetaScoreNoticeView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr std::string_view MetaScoreFmt = "<sprite=4>{0}";
    static constexpr std::string_view MetaScoreAlertFmt = "<sprite=4>{0}<sprite=5>";

    void Render(Models::Shared<Models::Track> track, Models::Shared<Models::Chain> chainOpt);
    Engine::Task<> UpdateMetaScoreValue();

    int LastPilotMetascore() const { return _lastPilotMetascore; }  // 0 before there is one
    int LastRequiredMetaScore() const { return _lastRequiredMetaScore; }
    bool IsLowMetaScore() const { return _isLowMetaScore; }
    // An event that the player chose among the hints.
    Engine::Stream<Models::Shared<Models::EventContext>>& EventClickListener() { return _onEventClickSubject; }

private:
    void OnInjectComplete() override;
    Engine::Task<> OnMetaScoreClick();
    std::optional<Models::SurfaceType> WeakRoad(const Models::Pilot& pilot, const Models::TrackPool& pool) const;
    void AnimateSquash();

    FIELD(Engine::Button, _metascoreButton);
    FIELD(Engine::Text, _metascoreTitleText);
    FIELD(Engine::Text, _metascoreValueText);
    FIELD(Engine::Text, _requiredValueText);
    FIELD(Engine::Image, _metascoreBonusBgImage);
    INJECT(Services::ITracksService, _tracksService);
    INJECT(Services::IPilotService, _pilotService);

    Models::Shared<Models::Track> _lastRenderTrack;
    Models::Shared<Models::Chain> _lastRenderChain;
    int _lastPilotMetascore = 0;
    int _lastRequiredMetaScore = 0;
    bool _isLowMetaScore = false;
    Engine::Latch _openingHints;
    Engine::Tween _animationSequence;
    Engine::ReplaySubject<Models::Shared<Models::EventContext>> _onEventClickSubject;
};

}
