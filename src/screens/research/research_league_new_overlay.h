#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "engine/motion/timeline_player.h"
#include "engine/ui/control.h"
#include "model/screens.h"
#include "screens/research/research_league_panels.h"

namespace Tavren::Ui {

// The player has got into a higher league.
class ResearchLeagueNewOverlay final : public Services::BaseOverlay<Models::ResearchLeagueNewContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::ResearchLeagueNewContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnActionClick();

    FIELD(Engine::Button, _actionButton);  // the whole screen
    FIELD(Engine::Text, _tapText);
    FIELD(ResearchLeagueInfoView, _infoView);
    FIELD(ResearchLeagueUnlockView, _unlockView);
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
