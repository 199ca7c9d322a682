#pragma once

#include "base/audio_track_service.h"
#include "engine/motion/animator.h"
#include "engine/ui/control.h"
#include "framework/inject_context_behaviour.h"

namespace Tavren::Ui {

// The button of every screen: a tap can be felt and heard, and is told to whoever listens.
//
//   <ContextButtonBehaviour name="_playButton" template="widgets/Button" controller="ui/ContextButtonController"
//                           idleBouncing="true"/>
class ContextButtonBehaviour : public Lumo::InjectContextBehaviour {
public:
    // Every tap, also those from before somebody began to listen.
    Engine::Stream<Engine::Unit>& ClickListener() { return _onClickSubject; }
    // Also of one that hasn't woken yet.
    Engine::Button& ActionButton() const { return _button ? *_button : *Object().Get<Engine::Button>(); }
    void SetInteractable(bool isInteractable) { _button->SetInteractable(isInteractable); }
    void SetActive(bool isActive) { Object().SetActive(isActive); }
    void SetBounce(bool isBouncing);  // for one with a controller

protected:
    void OnInjectComplete() override;
    // Whoever overrides it without calling it has a button that is neither felt nor heard, and tells nobody.
    virtual Engine::Task<> OnButtonClick();

private:
    void ShowIdle(Engine::Animator& animator);

    VALUE(bool, _idleBouncing, false);  // calls for attention while nobody presses it
    VALUE(bool, _idleUpDown, false);    // the same, more quietly
    VALUE(Services::AudioTrackType, _audioTrackType, Services::AudioTrackType::Tap1);
    VALUE(Engine::ControllerRef, _controller);  // none: it moves as its button does
    OPTIONAL_FIELD(Engine::Button, _button);    // none: the one on its own object
    INJECT(Services::IAudioTrackService, _audioTrackService);

    Engine::ReplaySubject<Engine::Unit> _onClickSubject;
};

}
