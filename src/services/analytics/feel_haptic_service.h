/*
 * Declares the haptic service and the default way to fold a burst of clips into one. Clips come in
 * through Vibrate or Accumulate, each with an awaitable twin that takes a cancellation token.
 * Between calls the service keeps at most one playing vibration and one open burst, both in
 * optionals that are empty when there is none. It is also a bootstrap step, so it has an
 * InitializeAsync and a level besides its haptic methods.
 */
#pragma once

#include <optional>

#include "framework/bootstrap_service.h"
#include "framework/haptic_service.h"

namespace Lumo {
struct ILoggerService;
struct ISettingsService;
}
namespace Platform {
class IHapticsDevice;
}

namespace Tavren::Services {

// Declared only, which is enough for the by-value parameter of StoppedAfter below. Code that
// defines or calls that method needs the full type.
struct FeelHapticClipImpl;

// The strongest clip of a burst, and of equally strong ones the last.
class DefaultAccumulateOptions final : public Lumo::IAccumulateOptions {
public:
    explicit DefaultAccumulateOptions(std::string id = "default-accumulator", int frameCount = 0)
        : _id(std::move(id)), _frameCount(frameCount) {}
    // The reference points into this object and lasts no longer than it does.
    const std::string& Id() const override { return _id; }
    int FrameCount() const override { return _frameCount; }
    Lumo::HapticClipPtr Fold(const std::vector<Lumo::HapticClipPtr>& buffer) const override;

private:
    std::string _id;
    int _frameCount;
};

// Only phones of one make vibrate, and only while the player wants it.
class FeelHapticService final : public Lumo::IHapticService, public Lumo::IBootstrapService {
public:
    FeelHapticService(Lumo::ISettingsService& settingsService, Lumo::ILoggerService& loggerService,
                      Platform::IHapticsDevice& device)
        : _settingsService(settingsService), _loggerService(loggerService), _device(device) {}

    using IHapticService::Accumulate;
    using IHapticService::Vibrate;
    bool Enabled() const override;
    // Declaring this overload hides the base class's other Vibrate overloads. The using lines
    // above bring them back, for Accumulate too.
    void Vibrate(Lumo::HapticClipPtr clip) override;
    Engine::Task<> VibrateAsync(Lumo::HapticClipPtr clip, Engine::CancellationToken token) override;
    void Accumulate(Lumo::HapticClipPtr clip, std::shared_ptr<const Lumo::IAccumulateOptions> options) override;
    Engine::Task<> AccumulateAsync(Lumo::HapticClipPtr clip, std::shared_ptr<const Lumo::IAccumulateOptions> options,
                                   Engine::CancellationToken token) override;
    void Acquire() override;
    void Release() override;

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return int(Lumo::InitializeLevelType::User); }

private:
    // What has come since the first clip of a burst, until its one vibration has ended.
    struct Burst {
        // Kept beside the buffer, so the burst still has an id when the buffer is empty.
        std::string ClipId;
        std::vector<Lumo::HapticClipPtr> Buffer;
    };

    Engine::Task<> PlayAsync(Lumo::HapticClipPtr clip, Engine::CancellationToken token);
    Engine::Task<> StoppedAfter(FeelHapticClipImpl pattern, Engine::CancellationToken token);
    Engine::Task<> FoldAsync(Lumo::HapticClipPtr first, std::shared_ptr<const Lumo::IAccumulateOptions> options,
                             Engine::CancellationToken token);

    // The three references are not owned, so what they refer to must outlive the service.
    Lumo::ISettingsService& _settingsService;
    Lumo::ILoggerService& _loggerService;
    Platform::IHapticsDevice& _device;
    bool _isInitialized = false;
    std::optional<Engine::Completion<>> _vibration;  // the one that plays
    std::optional<Burst> _burst;
};

}
