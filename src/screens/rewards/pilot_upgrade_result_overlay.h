/*
 * Declares the overlay for a pilot upgrade, whose context holds the score before and after. The
 * score view does the drawing and the counting, while this class sets the order of timeline, sound
 * and taps around it.
 */
#pragma once

#include "base/audio_track_service.h"
#include "base/overlay.h"
#include "engine/motion/timeline_player.h"
#include "engine/ui/control.h"
#include "model/screens.h"
#include "screens/parts/meta_score_view.h"

namespace Tavren::Ui {

// The pilot got better: what grew is counted up.
class PilotUpgradeResultOverlay final : public Services::BaseOverlay<Models::PilotUpgradeResultContext> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::PilotUpgradeResultContext> args) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> OnActionClick();

    FIELD(Engine::Button, _actionButton);  // the whole screen
    // Rendered with the old score first, then taken to the new one.
    FIELD(MetaScoreView, _metascoreLayout);
    FIELD(Engine::SceneObject, _tapLayout);
    FIELD(Engine::TimelinePlayer, _playableDirector);
    VALUE(Engine::ClipRef, _renderPlayable);
    VALUE(Engine::ClipRef, _hidePlayable);
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
