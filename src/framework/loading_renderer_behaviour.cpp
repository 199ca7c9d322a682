/*
 * Drives the loading screen: its bar, its version line, its fade and the alerts that can cover it.
 * Enable and Disable frame a scene switch, and Report moves the bar in between. The alerts fill in
 * their texts and then all go through ShowAlert, which also brings the screen back if it was
 * fading. Most of it works before Initialize, because the version and the localized texts have
 * fallbacks for a missing context. A small service at the end finds the screen by its tag and
 * passes progress on.
 */
#include "framework/loading_renderer_behaviour.h"

#include "engine/core/container.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/scene/world.h"
#include "framework/context.h"
#include "framework/environment_service.h"
#include "framework/localization_service.h"
#include "platform/application.h"
#include "platform/build_settings.h"
#include "platform/publisher_sdk.h"
#include "platform/system_dialog.h"

namespace Lumo {

BEHAVIOUR(LoadingRendererBehaviour)

namespace {

// Where the detail begins: smaller and gray.
constexpr std::string_view ErrorFmt = "{0}\n\n<size=36><color=\"grey\">{1}</size></color>";

bool IsApple() {
    // Every device that isn't an iPhone counts as the other store, both for the name shown and for
    // the link opened.
    return Platform::Settings().Device == Platform::DeviceType::Iphone;
}

void SetPercentage(Engine::Text& text, float value) {
    // Takes 0 to 1 and rounds halves to the even number: 0.125 is 12.5 percent and shows 12, while
    // 0.375 is 37.5 and shows 38.
    text.SetText(Engine::Format("Loading...{0}%", Engine::RoundHalfEven(double(value * 100.0f))));
}

}

void LoadingRendererBehaviour::OnWake() {
    // If the claim fails, the object stays without click handlers and its views aren't touched.
    if (!Claim(*this)) return;
    _alertParent->SetActive(false);
    _versionText->Object().SetActive(false);
    SetPercentage(*_sliderValueText, 0.0f);
    _alertActionButton->ClickListener().Subscribe(*this, &LoadingRendererBehaviour::OnAction);
    _alertSupportButton->ClickListener().Subscribe(*this, &LoadingRendererBehaviour::OnSupport);
}

void LoadingRendererBehaviour::Initialize(Engine::Container& container) {
    _container = &container;
    _context = &container.Get<IContext>();
}

void LoadingRendererBehaviour::Enable(const ISceneReference*) {
    // Before Initialize the bar and the version line stay as they are, and only the layout is
    // shown.
    if (_context) {
        _loadingSlider->SetValue(0.0f);
        SetPercentage(*_sliderValueText, 0.0f);
        _versionText->SetText(FetchVersionSafe());
        _versionText->Object().SetActive(true);
    }
    _alertParent->SetActive(false);
    ShowLayout();
}

// It fades: what loads at once would make it flash. The new scene can be operated already.
void LoadingRendererBehaviour::Disable(const ISceneReference*) {
    _alertParent->SetActive(false);
    _parentLayout->SetCatchesTaps(false);
    // A fade that is still running must not work on the same alpha as the new one.
    _fade.Kill();
    _fade = Engine::Tween::Fade(_parentLayout, 0.0f, FadeDuration).Unscaled().OnComplete(*this, [this] {
        _parentLayout->Object().SetActive(false);
    });
}

void LoadingRendererBehaviour::ShowLayout() {
    // Must come first: a running fade would go on lowering the alpha and at its end switch the
    // layout off under the new content.
    _fade.Kill();
    _parentLayout->SetAlpha(1.0f);
    _parentLayout->SetCatchesTaps(true);
    _parentLayout->Object().SetActive(true);
}

void LoadingRendererBehaviour::Report(const FluentProgress& progress) {
    _loadingSlider->SetValue(progress.Value);
    SetPercentage(*_sliderValueText, progress.Value);
}

std::string LoadingRendererBehaviour::FetchVersionSafe() const {
    // Without a context only the bare game version is known.
    if (!_context) return std::string(Platform::GameVersion());
    const IEnvironmentService& environment = _context->Environment();
    // A develop build 1.2.0 with debug gives "1.2.0-develop+debug", a master build without it
    // "1.2.0-master".
    return environment.Version() + "-" + Engine::ToLower(Engine::EnumText(environment.Type())) +
           (environment.Debug() ? "+debug" : "");
}

std::string LoadingRendererBehaviour::Localized(std::string_view key, std::string_view fallback) const {
    if (!_context) return std::string(fallback);
    // Before the texts are loaded, the service gives the key back.
    const std::string text = _context->Localization().GetString(key);
    // A missing "support" comes back as "support" and so becomes the fallback. A translation that
    // is spelled just like its key is replaced as well.
    return text.empty() || text == key ? std::string(fallback) : text;
}

void LoadingRendererBehaviour::RenderException(const std::exception_ptr& error) {
    const Engine::ErrorText described = Engine::Describe(error);
    // Only the first 64 letters of a long message are kept, so that it fits the alert. An error
    // without a message still gets a readable line.
    const std::string message =
        described.Message.empty() ? "Unknown error" : Engine::FirstLetters(described.Message, ErrorLength);
    // Gives, for example, "IoError: disk full...", then an empty line and the version, so that a
    // screenshot tells which build failed.
    const std::string detail = described.Kind + ": " + message + "...\n\n" + FetchVersionSafe();

    _alertTitleText->SetText(Localized("error_alert.title", "ERROR"));
    _alertMessageText->SetText(Engine::Format(
        ErrorFmt, Localized("error_alert.unexpectedError", "Some unexpected error occurred.\nPlease, try again later."),
        detail));
    _alertSupportText->SetText(Localized("support", "SUPPORT"));
    // An error offers only support. RequestUpdate switches this button on again, since both share
    // one alert.
    _alertActionButton->Object().SetActive(false);
    ShowAlert(AlertRenderType::Exception);
}

void LoadingRendererBehaviour::RequestUpdate() {
    const std::string store = IsApple() ? "App Store" : "Google Play";
    _alertTitleText->SetText(Engine::ToUpper(Localized("update_alert.title", "Update")));
    // The translation is itself the format, so it needs {0} where the store's name belongs: "A new
    // version is available in Google Play."
    _alertMessageText->SetText(
        Engine::Format(Localized("update_alert.messageFmt", "A new version is available in {0}."), store));
    _alertActionText->SetText(Engine::ToUpper(Localized("update_alert.action", "Update")));
    _alertSupportText->SetText(Engine::ToUpper(Localized("support", "Support")));
    _alertActionButton->Object().SetActive(true);
    ShowAlert(AlertRenderType::Update);
}

void LoadingRendererBehaviour::RenderUnsaved(const std::string& reason) {
    // The texts are fixed English here and ask neither the context nor the localization; only the
    // reason comes from the caller.
    _alertTitleText->SetText("Nothing is saved");
    _alertMessageText->SetText(Engine::Format(
        ErrorFmt,
        "The game can't write to your disk, so all that you win would be gone. Start it again when there is room.",
        reason));
    _alertSupportText->SetText("Support");
    _alertActionButton->Object().SetActive(false);
    ShowAlert(AlertRenderType::Exception);
}

void LoadingRendererBehaviour::ShowAlert(AlertRenderType type) {
    // OnAction reads this to decide whether a click may open the store.
    _lastRenderType = type;
    // An alert may come while the screen is hidden or fading, so the layout is brought back before
    // the alert is switched on.
    ShowLayout();
    _alertParent->SetActive(true);
    _alertSupportButton->Object().SetActive(true);
    // One short pulse: from 1.0 to 1.1 and back, 0.075 seconds each way. Unscaled, so it also runs
    // while game time is stopped.
    Engine::Tween::Scale(_alertContent, ScaleOffset, RenderDuration).From(1.0f).Unscaled().OnComplete(*this, [this] {
        Engine::Tween::Scale(_alertContent, 1.0f, RenderDuration).Ease(Engine::Ease::InOutSine).Unscaled();
    });
}

void LoadingRendererBehaviour::OnAction() {
    // The store is opened only from the update alert, whatever the button's state.
    if (_lastRenderType != AlertRenderType::Update) return;
    const Platform::BuildSettings& settings = Platform::Settings();
    // If the link can't be opened, a system dialog answers the click, so that it doesn't seem
    // dead.
    if (!Platform::Application::OpenUrl(IsApple() ? settings.AppleStoreLink : settings.OtherStoreLink))
        Platform::SystemDialog::Open(
            {.Title = "Update",
             .Message = "This copy names no shop. Look for the new version where you got this one."});
}

void LoadingRendererBehaviour::OnSupport() {
    // Before Initialize there is no container, and later it may hold no publisher SDK; both cases
    // end at the platform's own support page.
    if (Platform::IPublisherSdk* sdk = _container ? _container->TryGet<Platform::IPublisherSdk>() : nullptr)
        sdk->OpenSupportPage("");
    else
        Platform::Application::OpenSupportPage();
}

void LazyBehaviourLoadingService::Report(const FluentProgress& progress) {
    if (!_cachedRenderer) {
        // Searched again at each report until a screen is found. Progress that comes before there
        // is a world or a tagged view is dropped.
        const Engine::SceneObject* view = Engine::World::Exists() ? Engine::FindByTag(ViewTag) : nullptr;
        if (!view) return;
        _cachedRenderer = view->Get<ILoadingRenderer>();
    }
    if (_cachedRenderer) _cachedRenderer->Report(progress);
}

}
