/*
 * Declares the loading screen and a service that reports progress to it from elsewhere. The screen
 * keeps pointers to the container and context it gets in Initialize, and one handle for its fade.
 * Until then it can still show alerts, with fallback texts. The service holds only a handle to the
 * screen and looks for it when it has something to report.
 */
#pragma once

#include "engine/motion/tween.h"
#include "engine/ui/canvas.h"
#include "engine/ui/control.h"
#include "engine/ui/text.h"
#include "engine/ui/value_controls.h"
#include "framework/loading_service.h"
#include "framework/single_instance.h"

namespace Engine {
class Container;
}

namespace Lumo {

struct IContext;

// Only Update gives the action button a task; Exception leaves support as the one way on.
enum class AlertRenderType { Exception, Update };

// The one loading screen, and the alerts with which the start can end.
class LoadingRendererBehaviour final : public Engine::Behaviour,
                                       public ILoadingRenderer,
                                       public SingleInstance<LoadingRendererBehaviour> {
public:
    static constexpr std::size_t ErrorLength = 64;  // letters of an error's message that are shown
    // How far an alert grows before it settles back to 1. RenderDuration counts for each way, so
    // the whole pulse takes 0.15 seconds.
    static constexpr float ScaleOffset = 1.1f;
    static constexpr float RenderDuration = 0.075f;  // seconds
    static constexpr float FadeDuration = 0.25f;

    // Keeps the address of the container and of its context, so both must outlive this screen or
    // its last use of them.
    void Initialize(Engine::Container& container);
    bool Initialized() const { return _context != nullptr; }

    // The scene is ignored, here and in Disable: the screen looks the same for each.
    void Enable(const ISceneReference* scene) override;
    void Disable(const ISceneReference* scene) override;
    void Report(const FluentProgress& progress) override;
    void RenderException(const std::exception_ptr& error) override;
    void RequestUpdate();                           // this version is too old
    void RenderUnsaved(const std::string& reason);  // all would be played for nothing
    std::string FetchVersionSafe() const;

private:
    void OnWake() override;
    std::string Localized(std::string_view key, std::string_view fallback) const;
    void ShowLayout();
    void ShowAlert(AlertRenderType type);
    void OnAction();
    void OnSupport();

    FIELD(Engine::CanvasGroup, _parentLayout);
    FIELD(Engine::Text, _sliderValueText);
    FIELD(Engine::Text, _versionText);
    FIELD(Engine::Slider, _loadingSlider);
    // Switched on and off as a whole, while _alertContent is the part that the pulse scales.
    FIELD(Engine::SceneObject, _alertParent);
    FIELD(Engine::SceneObject, _alertContent);
    FIELD(Engine::Text, _alertTitleText);
    FIELD(Engine::Text, _alertMessageText);
    FIELD(Engine::Button, _alertActionButton);
    FIELD(Engine::Button, _alertSupportButton);
    FIELD(Engine::Text, _alertActionText);
    FIELD(Engine::Text, _alertSupportText);

    Engine::Container* _container = nullptr;
    // Null until Initialize; methods that need it check for that.
    IContext* _context = nullptr;
    AlertRenderType _lastRenderType = AlertRenderType::Exception;
    // Kept so that a later show or hide can stop a fade under way.
    Engine::Tween _fade;
};

// Finds the loading screen when there is something to tell.
class LazyBehaviourLoadingService final : public ILoadingService {
public:
    static constexpr std::string_view ViewTag = "Loading";

    void Report(const FluentProgress& progress) override;

private:
    Engine::Handle<ILoadingRenderer> _cachedRenderer;
};

}
