#include "services/analytics/feel_haptic_service.h"

#include <map>
#include <typeindex>

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/logger_service.h"
#include "framework/settings_service.h"
#include "framework/utils/rich_host.h"
#include "platform/haptics.h"
#include "services/analytics/haptic_clips.h"

namespace Tavren::Services {

using Lumo::HapticClipPtr;
using Options = std::shared_ptr<const Lumo::IAccumulateOptions>;

enum class FeelHapticClipType { Emphasis, Constant, Preset, Clip };

// Frequencies and amplitudes are between 0 and 1.
struct FeelHapticClipImpl {
    FeelHapticClipType Type = FeelHapticClipType::Emphasis;
    float Frequency = 0.0f;
    float Amplitude = 0.0f;
    float Duration = 0.0f;  // seconds
    int PresetType = -1;
    std::string_view ClipName;  // of an authored clip
};

namespace {

FeelHapticClipImpl Emphasis(float frequency, float amplitude) {
    return {.Frequency = frequency, .Amplitude = amplitude};
}
FeelHapticClipImpl Authored(std::string_view name) {
    return {.Type = FeelHapticClipType::Clip, .ClipName = name};
}

const FeelHapticClipImpl* PatternOf(const Lumo::IHapticClip& clip) {
    static const std::map<std::type_index, FeelHapticClipImpl> patterns = {
        {typeid(CarCollisionClip), Emphasis(0.7f, 0.5f)},
        {typeid(PropsCollisionClip), Emphasis(0.16f, 0.16f)},
        {typeid(NitroActiveClip), Emphasis(0.3f, 0.2f)},
        {typeid(ReCountClip), Emphasis(0.36f, 0.24f)},
        {typeid(Lumo::DefaultCollapseClip), Emphasis(0.4f, 0.8f)},
        {typeid(Lumo::DefaultTapClip), Emphasis(0.3f, 0.15f)},
        {typeid(Lumo::DefaultFailureClip), Authored("Beep1")},
        {typeid(Lumo::DefaultSelectionClip), Authored("Button1")},
        {typeid(Lumo::DefaultSuccessClip), Authored("Body1")},
    };
    const auto found = patterns.find(typeid(clip));
    return found != patterns.end() ? &found->second : nullptr;
}

// None has been authored yet.
std::string ClipData(std::string_view name) {
    throw Engine::InvalidOperationException("There is no authored clip " + std::string(name) + ".");
}

}

HapticClipPtr DefaultAccumulateOptions::Fold(const std::vector<HapticClipPtr>& buffer) const {
    HapticClipPtr strongest;
    for (const HapticClipPtr& clip : buffer)
        if (!strongest || clip->Priority() >= strongest->Priority()) strongest = clip;
    return strongest;
}

Engine::Task<> FeelHapticService::InitializeAsync() {
    if (!std::exchange(_isInitialized, true)) _device.Initialize();
    return {};
}

void FeelHapticService::Acquire() {
    _device.Initialize();
}
void FeelHapticService::Release() {
    _device.Release();
}

bool FeelHapticService::Enabled() const {
    return Utils::RichHost::IsApple() && _settingsService.VibrationEnabled();
}

void FeelHapticService::Vibrate(HapticClipPtr clip) {
    Engine::Start(VibrateAsync(std::move(clip), {}));
}

Engine::Task<> FeelHapticService::VibrateAsync(HapticClipPtr clip, Engine::CancellationToken token) {
    if (!Enabled()) return {};
    if (_vibration) {
        _loggerService.Verbose("[Vibrate]: Ignoring... " + clip->Id() + ". Vibrate task in progress.");
        return _vibration->Task();
    }
    const Engine::Completion<> vibration;
    _vibration = vibration;
    Engine::Start(PlayAsync(std::move(clip), std::move(token)));
    return vibration.Task();
}

Engine::Task<> FeelHapticService::PlayAsync(HapticClipPtr clip, Engine::CancellationToken token) {
    const Engine::ScopeGuard finish([this] {
        const Engine::Completion<> ended = *_vibration;
        _vibration.reset();
        ended.Succeed();
    });
    try {
        if (const FeelHapticClipImpl* pattern = PatternOf(*clip)) {
            _loggerService.Verbose("[Vibrate]: Vibrating... " + clip->Id());
            co_await StoppedAfter(*pattern, std::move(token));
        } else {
            _loggerService.Warning("[Vibrate]: Mapped clip for " + clip->Id() + " is null.");
        }
    } catch (const std::exception& error) {
        _loggerService.Warning(Engine::Format("[Haptics]: Exception({0}). {1}", clip->Id(), error.what()));
    }
}

Engine::Task<> FeelHapticService::StoppedAfter(FeelHapticClipImpl pattern, Engine::CancellationToken token) {
    const Engine::Task<Engine::Unit> stopped = _device.PlaybackStoppedListener().Next();
    switch (pattern.Type) {
        case FeelHapticClipType::Emphasis:
            _device.PlayEmphasis(pattern.Amplitude, pattern.Frequency);
            break;
        case FeelHapticClipType::Constant:
            _device.PlayConstant(pattern.Amplitude, pattern.Frequency, pattern.Duration);
            break;
        case FeelHapticClipType::Preset:
            _device.PlayPreset(pattern.PresetType);
            break;
        case FeelHapticClipType::Clip:
            _device.PlayClip(ClipData(pattern.ClipName));
            break;
    }
    const Engine::ScopeGuard forget(token.Register([this] { _device.Stop(); }));
    co_await stopped;
}

void FeelHapticService::Accumulate(HapticClipPtr clip, Options options) {
    Engine::Start(AccumulateAsync(std::move(clip), std::move(options), {}));
}

Engine::Task<> FeelHapticService::AccumulateAsync(HapticClipPtr clip, Options options,
                                                  Engine::CancellationToken token) {
    if (!Enabled()) return {};
    if (!_burst) {
        _burst = Burst{clip->Id(), {}};
        if (!options) options = std::make_shared<const DefaultAccumulateOptions>();
        Engine::Start(FoldAsync(std::move(clip), std::move(options), std::move(token)));
    } else if (_burst->ClipId == clip->Id()) {
        _burst->Buffer.push_back(std::move(clip));
    } else {
        _loggerService.Verbose("[Vibrate]: Ignoring... " + clip->Id() + ". Another accumulation in progress...");
    }
    return {};
}

Engine::Task<> FeelHapticService::FoldAsync(HapticClipPtr first, Options options, Engine::CancellationToken token) {
    const Engine::ScopeGuard finish([this] { _burst.reset(); });
    co_await Engine::WaitFrame();
    const HapticClipPtr folded = options->Fold(_burst->Buffer);
    const HapticClipPtr chosen = folded ? folded : first;
    _loggerService.Verbose(Engine::Format("[Vibrate]: Folded {0} to {1}", _burst->Buffer.size(), chosen->Id()));
    co_await VibrateAsync(chosen, std::move(token));
}

}
