#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

// A sound described as text (see docs/sounds.md), read into a plan that a worker can turn into samples.
namespace Engine {

// A value that may glide to another one, in equal ratios.
struct Glide {
    float From = 0.0f;
    float To = 0.0f;
    float Seconds = 0.0f;  // 0: over the whole length
};

struct SoundFilter {
    enum class Kind { LowPass, HighPass, BandPass } Kind;
    Glide Frequency;
    float Q = 0.7f;
};

// One oscillator, noise or string with its envelope.
struct SoundVoice {
    enum class Source { Sine, Triangle, Saw, Square, Pluck, White, Pink, Brown, Dust } Source = Source::Sine;
    float At = 0.0f;       // seconds
    float Length = -1.0f;  // seconds; negative: to the end, or as long as the note
    float Gain = 1.0f;
    float Pan = 0.0f;  // -1 left, 1 right

    float Attack = 0.002f;
    float Decay = 0.0f;  // seconds until it has fallen to a thousandth; 0: it stays
    float Sustain = 0.0f;
    float Release = 0.03f;
    bool IsSteady = false;  // goes on through the seam of a loop, without an envelope

    Glide Pitch{440.0f, 440.0f};
    float Ratio = 1.0f;  // for notes: multiplies the note's pitch
    float VibratoRate = 0.0f;
    float VibratoDepth = 0.0f;  // semitones
    float TremoloRate = 0.0f;
    float TremoloDepth = 0.0f;  // 0 to 1
    int Unison = 1;
    float Spread = 0.0f;  // cents
    float ModulationRatio = 0.0f;
    float ModulationIndex = 0.0f;
    float ModulationDecay = 0.0f;
    float Grains = 200.0f;  // of dust, each second
    float Drive = 0.0f;
    std::vector<SoundFilter> Filters;
};

struct SoundNote {
    float At = 0.0f;      // seconds from the beginning of the melody
    float Length = 0.0f;  // seconds
    float Pitch = 0.0f;
    float Gain = 1.0f;
};

struct SoundGroup;

// Notes played by an instrument: by all voices of a group.
struct SoundMelody {
    std::shared_ptr<const SoundGroup> Instrument;
    float At = 0.0f;
    float Gain = 1.0f;
    float Pan = 0.0f;
    std::vector<SoundNote> Notes;
};

struct SoundGroup {
    float At = 0.0f;
    float Gain = 1.0f;
    float Pan = 0.0f;
    // The whole group again and again: a rattle, a row of ticks.
    int Repeat = 1;
    float Every = 0.1f;       // seconds
    float EveryRatio = 1.0f;  // each pause against the one before
    float RepeatGain = 1.0f;
    float RepeatPitch = 0.0f;  // semitones

    std::vector<SoundFilter> Filters;
    float Drive = 0.0f;
    float EchoSeconds = 0.0f;
    float EchoFeedback = 0.0f;
    float EchoGain = 0.0f;
    float RoomGain = 0.0f;
    float RoomSeconds = 1.0f;
    float Chorus = 0.0f;

    std::vector<SoundVoice> Voices;
    std::vector<SoundMelody> Melodies;
    std::vector<SoundGroup> Groups;
};

struct SoundPlan {
    std::string Name;
    float Seconds = 0.0f;
    float Tail = 0.0f;        // seconds that ring on after the sound counts as ended, over whatever comes next
    float Loudness = -18.0f;  // decibels against full scale, as the ear weighs them, in the loudest moment
    bool IsLoop = false;      // what rings past the end goes on at the beginning
    SoundGroup Content;

    int LengthInSamples() const;  // without the tail
};

// Raises a format error that names the file and the line. Instruments is the text of the shared instruments, or empty.
std::shared_ptr<const SoundPlan> ReadSoundPlan(std::string name, std::string_view xml,
                                               std::string_view instruments = {});

// A note's frequency, "A4" or "C#5", or a plain number; 0 for anything else.
float PitchOf(std::string_view text);

}
