#pragma once

#include "base/audio_track_service.h"
#include "common/widgets/bubble_hint_view.h"
#include "engine/ui/control.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "framework/inject_context_behaviour.h"
#include "model/dice.h"

namespace Tavren::Services {
struct IAssetsService;
}

// The tiles of the dice board. They only show: what they pay is decided and saved before the pilot moves.
namespace Tavren::Ui {

class DicePilotView;

class DiceCellBase : public Lumo::InjectContextBehaviour {
public:
    static constexpr float FrameZoomAmount = 2.0f;
    static constexpr float FrameZoomDuration = 0.2f;
    static constexpr float TileZoomOutAmount = 0.8f;
    static constexpr float TileZoomOutDuration = 0.1f;
    static constexpr float TileZoomInDuration = 0.2f;
    static constexpr float ResetDuration = 0.3f;

    int CellIndex = 0;  // on the board's track
    Engine::Vector3 Position() const { return _root->Position(); }
    // The bubble that explains the tile, when the player asks for it.
    Engine::Stream<Engine::Ref<BubbleHintView>>& RenderHintListener() { return _onRenderHintSubject; }

    // The pilot has come to rest here. Gives what is won only now, in a screen of the tile's own.
    virtual Engine::Task<Models::List<Models::DiceReward>> OnPilotStopAsync(Engine::Ref<DicePilotView> pilot);
    void OnPilotLeave() { TilePressed(false); }
    void OnReset();  // turns over
    void PressTileAnimation(bool withWaveFx, bool withSound);
    void TilePressed(bool isPressed);

protected:
    void OnInjectComplete() override;
    virtual void OnEdge() {}  // halfway through turning over nothing of it is seen
    void SetHint(const char* titleKey, const char* notesKey);

    FIELD(Engine::SceneObject, _root);
    INJECT(Services::IAudioTrackService, _audioTrackService);

private:
    OPTIONAL_FIELD(Engine::SceneObject, _pressedLayout);
    OPTIONAL_FIELD(Engine::Button, _button);
    OPTIONAL_FIELD(BubbleHintWithTitleView, _bubbleHintView);
    FIELD(Engine::Image, _frameFxImage);

    Engine::Subject<Engine::Ref<BubbleHintView>> _onRenderHintSubject;
};

class DiceCellCollectable final : public DiceCellBase {
public:
    int RewardIndex = 0;  // in the table of rewards
    Engine::Task<> RenderAsync(Models::Shared<Models::DiceReward> reward);
    // Turns over to another one.
    void Exchange(Models::Shared<Models::DiceReward> reward);
    // Says how much it pays, or shows only what. At once or in a moment.
    void SetAmountShown(bool isShown, bool atOnce);

private:
    static constexpr float AloneScale = 1.15f;
    static constexpr float AloneAlpha = 0.75f;
    static constexpr float AmountDuration = 0.2f;  // seconds in which the picture makes room

    void OnInjectComplete() override;
    void OnEdge() override;

    FIELD(Engine::Image, _rewardIcon);
    FIELD(Engine::Text, _rewardText);
    INJECT(Services::IAssetsService, _assetsService);
    Models::Shared<Models::DiceReward> _nextReward;
    Engine::Vector2 _iconPlace;  // above the amount
};

// Its flags grow in number each time the pilot passes.
class DiceCellFlags final : public DiceCellBase {
public:
    void SetCurrentValue(int value);

private:
    void OnInjectComplete() override;
    FIELD(Engine::Text, _rewardText);
};

class DiceCellFinish final : public DiceCellBase {
private:
    void OnInjectComplete() override;
    FIELD(Engine::Text, _rewardText);
};

// Sends the pilot onto a side path.
class DiceCellDirection final : public DiceCellBase {
public:
    static constexpr float ZoomInDuration = 0.1f;
    static constexpr float ZoomOutDuration = 0.1f;
    static constexpr float ZoomAmount = 1.3f;
    static constexpr float RotateDuration = 0.1f;
    static constexpr float FlashDuration = 0.05f;

    void SetAhead(float degrees);  // where the main path goes on, against the clock from upwards
    Engine::Task<Models::List<Models::DiceReward>> OnPilotStopAsync(Engine::Ref<DicePilotView> pilot) override;

private:
    void OnInjectComplete() override;
    void OnEdge() override { ResetValue(); }
    void ResetValue();
    Engine::Task<> PlayAnimationAsync();

    FIELD(Engine::SceneObject, _ahead);
    FIELD(Engine::Image, _tileIcon);
    FIELD(Engine::Image, _overlayImage);
    FIELD(Engine::Image, _iconFrameImage);
};

// Drives the pilot across the board, over tiles that all pay.
class DiceCellCar final : public DiceCellBase {
public:
    static constexpr float PilotMoveDuration = 0.6f;

    void SetSubPath(std::vector<Engine::Handle<DiceCellBase>> path) { _subPath = std::move(path); }
    Engine::Task<Models::List<Models::DiceReward>> OnPilotStopAsync(Engine::Ref<DicePilotView> pilot) override;

private:
    void OnInjectComplete() override;
    Engine::Task<> AnimateTiles();

    std::vector<Engine::Handle<DiceCellBase>> _subPath;
};

class DiceCellPitStop final : public DiceCellBase {
public:
    Engine::Task<Models::List<Models::DiceReward>> OnPilotStopAsync(Engine::Ref<DicePilotView> pilot) override;

private:
    void OnInjectComplete() override { SetHint("dice.pit_stop.title", "dice.pit_stop.desc"); }
};

}
