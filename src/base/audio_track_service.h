/*
 * Gives the game's sounds their names and declares how they are played by name, and how the race
 * scene's own sounds are switched as a group. The names tie it together: a track finds the clip
 * that is called the same, so Tap1 needs a clip "Tap1", and renaming one means renaming the other.
 * Some code uses the text itself, as main.cpp does with "MainAmbiance2", where the compiler won't
 * notice a rename.
 */
#pragma once

#include "framework/audio_service.h"

namespace Tavren::Services {

// Every sound that the game plays by name; the clips carry the same names.
enum class AudioTrackType {
    // Numbered from 0 by position. An entry put in the middle shifts the numbers of all that
    // follow, while the names stay.
    MainAmbiance1,
    MainAmbiance2,
    Tap1,
    TapUnavailable,
    CollectableSubtract1,
    RaceStart,
    // The countdown runs downwards, so the numbers rise as the seconds fall: Countdown3 is 6,
    // Countdown1 is 8 and CountdownStart is 9.
    Countdown3,
    Countdown2,
    Countdown1,
    CountdownStart,
    CarHorn,
    Congrats,
    Counting,
    NitroStart,
    NitroStop,
    NitroLoop,
    PilotLevelUpFirst,
    PilotLevelUpInitial,
    PilotLevelUpLast,
    PilotLevelUpOther,
    BoxAppear,
    BoxIdle,
    BoxOpen,
    BoxResultCard,
    CarTransformIn,
    CarTransformOut,
    RouletteStart,
    RouletteLoop,
    RouletteTick,
    RouletteSelect1,
    RouletteSelect2,
    RouletteSelect3,
    LuckyRideDiceRoll,
    LuckyRideDiceFall,
    LuckyRideMoveCell,
    LuckyRideRewardsAppear,
    LuckyRideRewardsCount,
    LuckyRideCar,
    LuckyRideDirectionActivate,
    LuckyRideDirectionRotate,
    HuntBoxExplode,
    HuntBoxShake,
    HuntBoxTap,
    HuntKeyFly,
    ChoiceOpen,
    ChoiceTap,
    FortuneWheelSpinStart,
    FortuneWheelSpinClick,
    Overtake,
    Overtaken
};
// Repeats the enumerators by hand, in the same order. A new track has to be added to both lists,
// or it has no name to find its clip by.
ENUM_NAMES(AudioTrackType, MainAmbiance1, MainAmbiance2, Tap1, TapUnavailable, CollectableSubtract1, RaceStart,
           Countdown3, Countdown2, Countdown1, CountdownStart, CarHorn, Congrats, Counting, NitroStart, NitroStop,
           NitroLoop, PilotLevelUpFirst, PilotLevelUpInitial, PilotLevelUpLast, PilotLevelUpOther, BoxAppear, BoxIdle,
           BoxOpen, BoxResultCard, CarTransformIn, CarTransformOut, RouletteStart, RouletteLoop, RouletteTick,
           RouletteSelect1, RouletteSelect2, RouletteSelect3, LuckyRideDiceRoll, LuckyRideDiceFall, LuckyRideMoveCell,
           LuckyRideRewardsAppear, LuckyRideRewardsCount, LuckyRideCar, LuckyRideDirectionActivate,
           LuckyRideDirectionRotate, HuntBoxExplode, HuntBoxShake, HuntBoxTap, HuntKeyFly, ChoiceOpen, ChoiceTap,
           FortuneWheelSpinStart, FortuneWheelSpinClick, Overtake, Overtaken)

struct IAudioTrackService {
    virtual ~IAudioTrackService() = default;
    // The clip named like the track; null when there is none.
    virtual Engine::Task<Lumo::AudioClipPtr> LoadClipAsync(AudioTrackType type) = 0;

    // IAudioService's calls for clips, by name.
    virtual void Play(AudioTrackType type, float volume = 1.0f) = 0;
    virtual void Loop(AudioTrackType type, float volume = 1.0f) = 0;
    // Playing hands back no handle, so a caller can name only the track, not one of two playings
    // of it.
    virtual void Stop(AudioTrackType type) = 0;
    virtual bool Active(AudioTrackType type) const = 0;
};

// The race scene's own sounds: engines, tyres, crowd.
struct ICoreAudioService {
    virtual ~ICoreAudioService() = default;
    virtual bool Enabled() const = 0;
    virtual void SetEnabled(bool isEnabled) = 0;
};

}
