#pragma once

#include "base/audio_track_service.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IPilotService;
}

namespace Tavren::Ui {

// One of the pilot's four skills.
class MetaScoreItemView final : public Engine::Behaviour {
public:
    void Render(std::string title, int value);
    Engine::Text& ValueText() const { return *_valueText; }

private:
    FIELD(Engine::Text, _titleText);
    FIELD(Engine::Text, _valueText);
};

// How strong the pilot is: the sum and the four skills that make it.
class MetaScoreView final : public Lumo::InjectContextBehaviour {
public:
    static constexpr float ScaleEffectValue = 1.2f;
    static constexpr float ScaleDuration1 = 0.15f;  // seconds to there
    static constexpr float ScaleDuration2 = 0.2f;   // and back
    static constexpr std::string_view MetascoreValueFormat = "<sprite=4>{0}";

    // Null: the player's pilot.
    Engine::Task<> RenderAsync(Models::Shared<Models::Pilot> pilot = nullptr);
    // Finishes when everything that grew has been counted up.
    Engine::Task<> RenderUpgradeAsync(Models::Shared<Models::Pilot> before, Models::Shared<Models::Pilot> after);
    void SetScore(int score);  // the sum alone
    Engine::SceneObject& GetParamContainer(Models::SurfaceType type) const;
    Engine::Text& GetParamText(Models::SurfaceType type) const;
    // Changes a text at the height of a jump of what it stands in.
    static Engine::Task<> UpgradeTextWithPunch(Engine::SceneObject& container, Engine::Text& text, std::string newText);

private:
    void Celebrate(Services::AudioTrackType track);
    MetaScoreItemView& ItemOf(Models::SurfaceType type) const;

    FIELD(Engine::Text, _valueText);
    FIELD(MetaScoreItemView, _plainView);
    FIELD(MetaScoreItemView, _offroadView);
    FIELD(MetaScoreItemView, _icyView);
    FIELD(MetaScoreItemView, _rainyView);
    INJECT(Services::IPilotService, _pilotService);
    INJECT(Services::IAudioTrackService, _audioTrackService);
};

}
