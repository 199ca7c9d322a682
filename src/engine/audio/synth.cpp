/*
 * Turns a plan into 16-bit samples. Synth walks the tree of groups and adds the voices, one after
 * another, into a Track of floats; a group or instrument with effects fills a Track of its own,
 * which is processed as a whole and then mixed into the outer one. RenderSound measures the
 * finished Track, scales it to the loudness the plan asks for, limits and rounds it. In a loop,
 * sound past the end wraps to the beginning, and steady voices and effects run twice so that the
 * kept run starts settled. The unwanted flag is polled on the way, and a half-made Track is
 * dropped.
 */
#include "engine/audio/synth.h"

#include "engine/audio/audio_clip.h"
#include "engine/core/math.h"

namespace Engine {

namespace {

constexpr float Rate = float(AudioClip::SampleRate);
// Pitches, filters and envelopes are worked out anew once in so many samples.
constexpr int Block = 32;
// exp(Thousandth * t / d) is 1 at t = 0 and 0.001 at t = d, so every decay time here means the
// time to fall by 60 decibels.
constexpr float Thousandth = -6.9077553f;  // natural logarithm

// Of a phase in turns. Good to a hundred-thousandth, which nobody hears, and many times as fast as the exact one.
float SineOf(float turns) {
    float x = turns - std::floor(turns + 0.5f);             // -0.5 to 0.5
    // Mirrors the outer quarters inward, as a sine has the same value on both sides of its crest:
    // 0.4 becomes 0.1 and -0.4 becomes -0.1. The series below is only accurate this close to zero.
    x = x > 0.25f ? 0.5f - x : x < -0.25f ? -0.5f - x : x;  // to a quarter turn around zero
    const float y = x * x;
    // The Taylor series of sin(2 pi x) up to the ninth power, nested so that it needs no powers.
    return x * (6.2831853f + y * (-41.341702f + y * (81.605249f + y * (-76.705860f + y * 42.058694f))));
}

class NoiseSource {
public:
    // A state of zero would stay zero for good under the shifts below; the added 1 keeps a seed of
    // 0 from causing that.
    explicit NoiseSource(std::uint32_t seed) : _state(seed * 2654435761u + 1u) {}
    float Next() {
        _state ^= _state << 13;
        _state ^= _state >> 17;
        _state ^= _state << 5;
        // Read as a signed number, the state covers -1 to 1. The largest ones round to exactly 1
        // as floats, which Scatter has to allow for.
        return float(std::int32_t(_state)) * (1.0f / 2147483648.0f);
    }

private:
    std::uint32_t _state;
};

// Two channels of the length of the sound.
struct Track {
    std::vector<float> Left;
    std::vector<float> Right;
    bool IsLoop;

    // Both channels start silent and have the same length, which Mix relies on.
    Track(int length, bool isLoop) : Left(std::size_t(length)), Right(std::size_t(length)), IsLoop(isLoop) {}
    int Length() const { return int(Left.size()); }
    float Seconds() const { return float(Length()) / Rate; }
    // What goes past the end of a loop sounds at its beginning.
    void Add(int at, float left, float right) {
        // Expects at to be zero or more. In a loop of 1000 samples, 2300 lands on 300; without a
        // loop it is dropped.
        if (at >= Length()) {
            if (!IsLoop) return;
            at %= Length();
        }
        Left[std::size_t(at)] += left;
        Right[std::size_t(at)] += right;
    }
};

// A state variable filter: it stays calm while its frequency moves.
class Filter {
public:
    // A glide without a time of its own takes the seconds given here. The filter must be tuned at
    // once, because its callers tune it again only if its frequency moves.
    Filter(const SoundFilter& settings, float seconds)
        : _settings(settings), _seconds(settings.Frequency.Seconds > 0.0f ? settings.Frequency.Seconds : seconds) {
        Tune(0.0f);
    }
    void Tune(float time) {
        const Glide& glide = _settings.Frequency;
        // Equal steps in time give equal ratios: from 100 to 400 Hz, the halfway point is 200.
        const float ratio = glide.From == glide.To ? 1.0f : std::pow(glide.To / glide.From, Clamp01(time / _seconds));
        // The tangent grows without bound towards half the sample rate, so the frequency stops
        // short of it.
        const float g = std::tan(Pi * std::min(glide.From * ratio, Rate * 0.45f) / Rate);
        _damping = 1.0f / _settings.Q;
        _a1 = 1.0f / (1.0f + g * (g + _damping));
        _a2 = g * _a1;
        _a3 = g * _a2;
    }
    // Takes one sample and moves the state on, so samples must come in order and each channel
    // needs its own Filter. v1 is the band around the frequency and v2 what lies below it; the
    // high part is what remains of the input without them. Tune changes only the coefficients, not
    // the state, so it may be called in mid-sound.
    float operator()(float in) {
        const float v3 = in - _second;
        const float v1 = _a1 * _first + _a2 * v3;
        const float v2 = _second + _a2 * _first + _a3 * v3;
        _first = 2.0f * v1 - _first;
        _second = 2.0f * v2 - _second;
        switch (_settings.Kind) {
            case SoundFilter::Kind::LowPass:
                return v2;
            case SoundFilter::Kind::BandPass:
                // The damping brings the peak of the band to a gain of 1, whatever Q is.
                return v1 * _damping;
            case SoundFilter::Kind::HighPass:
                return in - _damping * v1 - v2;
        }
        return in;
    }

private:
    SoundFilter _settings;
    float _seconds;
    float _damping = 1.0f;
    float _a1 = 0.0f;
    float _a2 = 0.0f;
    float _a3 = 0.0f;
    float _first = 0.0f;
    float _second = 0.0f;
};

// The result stays within 1 / (1 + drive). With a drive of 1, a quiet 0.1 is pushed to 0.7 and
// comes out at about 0.3. A drive of 0 still bends the value, which is why callers skip the call
// then.
float Saturate(float value, float drive) {
    const float pushed = value * (1.0f + drive * 6.0f);
    return std::tanh(pushed) / (1.0f + drive);
}

// Rounds the corner that a saw or square makes at the end of its turn, so that it doesn't whistle.
float Corner(float phase, float step) {
    // Just after the jump this goes from -1 back to 0, and in the last step before it from 0 up to
    // 1. Taken from a saw, it makes both sides of the jump meet at 0. With a step of zero neither
    // branch is taken, so nothing is divided by zero.
    if (phase < step) {
        const float t = phase / step;
        return t + t - t * t - 1.0f;
    }
    if (phase > 1.0f - step) {
        const float t = (phase - 1.0f) / step;
        return t * t + t + t + 1.0f;
    }
    return 0.0f;
}

float WaveOf(enum SoundVoice::Source source, float phase, float step) {
    switch (source) {
        case SoundVoice::Source::Triangle:
            // A triangle has no jumps, only bends, so it needs no Corner.
            return 1.0f - 4.0f * std::fabs(phase - 0.5f);
        case SoundVoice::Source::Saw:
            return 2.0f * phase - 1.0f - Corner(phase, step);
        case SoundVoice::Source::Square: {
            // The square also jumps down in the middle of its turn. Shifting the phase by half a
            // turn puts that jump at zero, where Corner expects it, and the opposite sign fits its
            // direction.
            const float half = phase < 0.5f ? phase + 0.5f : phase - 0.5f;
            return (phase < 0.5f ? 1.0f : -1.0f) + Corner(phase, step) - Corner(half, step);
        }
        default:
            return SineOf(phase);
    }
}

// The note that an instrument plays, or the neutral one for a voice that stands alone.
struct Note {
    float At = 0.0f;       // seconds
    float Length = -1.0f;  // seconds; negative: to the end
    float Pitch = 0.0f;    // 0: the voice's own
    // Collects the pitch steps of repeated groups; it applies to a note's pitch and a voice's own
    // alike.
    float PitchRatio = 1.0f;
    float Gain = 1.0f;
    float Pan = 0.0f;
};

class Synth {
public:
    Synth(const SoundPlan& plan, const std::atomic<bool>* isUnwanted) : _plan(plan), _isUnwanted(isUnwanted) {}

    // The track includes the tail. The neutral note leaves length and pitch to the voices.
    Track Run() {
        Track track(int((_plan.Seconds + _plan.Tail) * Rate), _plan.IsLoop);
        AddGroup(_plan.Content, {}, track);
        return track;
    }
    // Relaxed order is enough, as no other data is handed over with the flag. Without a flag the
    // work is never unwanted.
    bool IsUnwanted() const { return _isUnwanted && _isUnwanted->load(std::memory_order_relaxed); }

private:
    static bool HasEffects(const SoundGroup& group) {
        return !group.Filters.empty() || group.Drive > 0.0f || group.EchoGain > 0.0f || group.RoomGain > 0.0f ||
               group.Chorus > 0.0f;
    }

    void AddGroup(const SoundGroup& group, const Note& around, Track& out) {
        // The group's own gain and pan wait for Mix, while those of around go into the voices
        // right away. Passing inside here instead would count the group's gain twice. Gain that
        // comes in through around therefore also decides how hard the drive works.
        if (HasEffects(group)) {
            Track own(out.Length(), out.IsLoop);
            AddParts(group, around, own);
            AddEffects(group, own);
            Mix(own, group.Gain, group.Pan, out);
            return;
        }
        Note inside = around;
        inside.Gain *= group.Gain;
        inside.Pan += group.Pan;
        AddParts(group, inside, out);
    }

    void AddParts(const SoundGroup& group, const Note& around, Track& out) {
        Note note = around;
        note.At += group.At;
        // With Every at 0.1 and EveryRatio at 0.5, the rounds start at 0, 0.1, 0.15 and 0.175
        // seconds. Gain and pitch build up in the same way, each round upon the one before.
        float every = group.Every;
        for (int round = 0; round < group.Repeat && !IsUnwanted(); ++round) {
            for (const SoundVoice& voice : group.Voices)
                AddVoice(voice, note, out);
            for (const SoundGroup& inner : group.Groups)
                AddGroup(inner, note, out);
            for (const SoundMelody& melody : group.Melodies)
                AddMelody(melody, note, out);
            note.At += every;
            every *= group.EveryRatio;
            note.Gain *= group.RepeatGain;
            note.PitchRatio *= std::exp2(group.RepeatPitch / 12.0f);
        }
    }

    // Takes the voices, effects, gain and pan of the instrument; its start, repeats, inner groups
    // and inner melodies have no say here. The instrument must not be null.
    void AddMelody(const SoundMelody& melody, const Note& around, Track& out) {
        const SoundGroup& instrument = *melody.Instrument;
        const auto play = [&](Track& to, float gain, float pan) {
            for (const SoundNote& each : melody.Notes) {
                if (IsUnwanted()) return;
                const Note note{
                    around.At + melody.At + each.At, each.Length, each.Pitch, around.PitchRatio, each.Gain * gain, pan};
                for (const SoundVoice& voice : instrument.Voices)
                    AddVoice(voice, note, to);
            }
        };
        const float gain = around.Gain * melody.Gain;
        const float pan = around.Pan + melody.Pan;
        // Without effects, the instrument's gain and pan go straight into the notes; otherwise Mix
        // applies them, once, after the effects.
        if (!HasEffects(instrument)) return play(out, gain * instrument.Gain, pan + instrument.Pan);
        // The effects of an instrument hear all its notes together.
        Track own(out.Length(), out.IsLoop);
        play(own, gain, pan);
        AddEffects(instrument, own);
        Mix(own, instrument.Gain, instrument.Pan, out);
    }

    static void Mix(const Track& from, float gain, float pan, Track& to) {
        // Panning only turns the far side down: at 0.5 the left keeps half and the right all of
        // its gain, and in the centre both are at full. AddVoice follows the same rule.
        const float left = gain * Clamp(1.0f - pan, 0.0f, 1.0f);
        const float right = gain * Clamp(1.0f + pan, 0.0f, 1.0f);
        for (std::size_t i = 0; i < from.Left.size(); ++i) {
            to.Left[i] += from.Left[i] * left;
            to.Right[i] += from.Right[i] * right;
        }
    }

    // What goes on through the seam of a loop must fit into it a whole number of times.
    static float Fit(float frequency, const Track& out) {
        // In a loop of 2 seconds, 440.3 Hz would make 880.6 turns, so it becomes 440.5 Hz with
        // 881. Slow ones get at least one turn, and zero stays zero.
        return frequency <= 0.0f ? 0.0f : std::max(std::round(frequency * out.Seconds()), 1.0f) / out.Seconds();
    }

    // Settles the timing first, then fills a buffer with the raw source, shapes it and adds it to
    // the track. An empty right buffer means that both sides share the left one.
    void AddVoice(const SoundVoice& voice, const Note& note, Track& out) {
        const bool isSteady = voice.IsSteady && out.IsLoop;
        const float start = isSteady ? 0.0f : note.At + voice.At;
        const int first = int(start * Rate);
        if (first >= out.Length() && !out.IsLoop) return;

        // The voice's own length wins over the note's; if both are negative, it lasts to the end.
        // In a loop that is the whole length wherever it starts, since the rest wraps round.
        float held = voice.Length >= 0.0f ? voice.Length : note.Length;
        const float rest = out.Seconds() - (out.IsLoop ? 0.0f : start);
        if (held < 0.0f || isSteady) held = rest;
        float total = held + voice.Release;
        // A voice that falls to silence is cut a little after its decay, at about a
        // four-thousandth of its level, to save the work on samples nobody hears.
        if (voice.Decay > 0.0f && voice.Sustain <= 0.0f) total = std::min(total, voice.Attack + voice.Decay * 1.2f);
        if (!out.IsLoop) total = std::min(total, rest);
        const int length = isSteady ? out.Length() : int(total * Rate);
        // Below this point the buffers hold at least one sample, which FillNoise needs for its
        // modulo.
        if (length <= 0) return;

        const float pitch = (note.Pitch > 0.0f ? note.Pitch : voice.Pitch.From) * voice.Ratio * note.PitchRatio;
        std::vector<float> left(std::size_t(isSteady ? 2 * length : length));
        std::vector<float> right;
        switch (voice.Source) {
            case SoundVoice::Source::White:
            case SoundVoice::Source::Pink:
            case SoundVoice::Source::Brown:
            case SoundVoice::Source::Dust:
                FillNoise(voice, length, left);
                break;
            case SoundVoice::Source::Pluck:
                FillPluck(pitch, voice.Decay, left);
                break;
            default:
                FillTone(voice, isSteady ? Fit(pitch, out) : pitch, held, isSteady ? &out : nullptr, left, right);
        }
        // Each channel goes through separately, so each has filters with a state of their own.
        Shape(voice, held, isSteady ? &out : nullptr, left);
        if (!right.empty()) Shape(voice, held, isSteady ? &out : nullptr, right);

        // A steady voice ran twice: the second time its filters had settled.
        const float gain = voice.Gain * note.Gain;
        const float pan = Clamp(note.Pan + voice.Pan, -1.0f, 1.0f);
        const float leftGain = gain * std::min(1.0f - pan, 1.0f);
        const float rightGain = gain * std::min(1.0f + pan, 1.0f);
        const std::vector<float>& other = right.empty() ? left : right;
        // For a steady voice this is one whole length, so only the second run is kept; for others
        // it is 0.
        const int skip = int(left.size()) - length;
        for (int i = 0; i < length; ++i)
            out.Add(first + i, left[std::size_t(skip + i)] * leftGain, other[std::size_t(skip + i)] * rightGain);
    }

    void FillTone(const SoundVoice& voice, float pitch, float held, const Track* loop, std::vector<float>& left,
                  std::vector<float>& right) const {
        const float slideSeconds = voice.Pitch.Seconds > 0.0f ? voice.Pitch.Seconds : held;
        // In octaves, so 440 to 220 Hz is -1. Only the ratio of the two ends counts, so a melody's
        // note slides by the same interval from its own pitch. A loop gets no slide, as its end
        // wouldn't meet its beginning.
        const float slide = loop ? 0.0f : std::log2(voice.Pitch.To / voice.Pitch.From);
        const float vibrato = loop ? Fit(voice.VibratoRate, *loop) : voice.VibratoRate;
        if (voice.Unison > 1) right.resize(left.size());
        for (int string = 0; string < voice.Unison; ++string) {
            // Three strings sit at -1, 0 and 1. With a Spread of 20, the outer two are 20 cents
            // below and above the middle one.
            const float side = voice.Unison > 1 ? 2.0f * float(string) / float(voice.Unison - 1) - 1.0f : 0.0f;
            float own = pitch * std::exp2(side * voice.Spread / 1200.0f);
            if (loop) own = Fit(own, *loop);
            // Strings starting in step would add up to one sharp peak, so each begins elsewhere in
            // its turn.
            float phase = float(string) * 0.381966f;
            phase -= std::floor(phase);
            float modulator = 0.0f;
            // Strings out of step add in power, not in height, so the root of their number keeps
            // the voice as loud as a single one.
            const float loudness = 1.0f / std::sqrt(float(voice.Unison));
            const float leftGain = loudness * (1.0f - 0.5f * side);
            const float rightGain = loudness * (1.0f + 0.5f * side);
            float step = 0.0f;
            float index = 0.0f;
            for (std::size_t i = 0; i < left.size(); ++i) {
                if (i % Block == 0) {
                    const float time = float(i) / Rate;
                    // Slide and vibrato are both in octaves, so they can be added before exp2
                    // makes one ratio of them.
                    const float bend =
                        slide * Clamp01(time / slideSeconds) + voice.VibratoDepth / 12.0f * SineOf(vibrato * time);
                    step = own * (bend == 0.0f ? 1.0f : std::exp2(bend)) / Rate;
                    index = voice.ModulationIndex *
                            (voice.ModulationDecay > 0.0f ? std::exp(Thousandth * time / voice.ModulationDecay) : 1.0f);
                }
                float shifted = phase;
                if (index > 0.0f) {
                    // The index is in radians, the phase in turns. Only the shifted copy is
                    // modulated; phase itself runs on evenly, so the pitch doesn't drift.
                    shifted += index / (2.0f * Pi) * SineOf(modulator);
                    shifted -= std::floor(shifted);
                    modulator += step * voice.ModulationRatio;
                    modulator -= std::floor(modulator);
                }
                const float value = WaveOf(voice.Source, shifted, step);
                if (right.empty()) {
                    left[i] = value;
                } else {
                    left[i] += value * leftGain;
                    right[i] += value * rightGain;
                }
                phase += step;
                phase -= std::floor(phase);
            }
        }
    }

    // Single grains, together as strong as white noise.
    static void Scatter(float grains, NoiseSource& noise, std::vector<float>& out) {
        const float size = float(out.size());
        const int count = std::max(int(std::min(grains, Rate) * size / Rate), 1);
        // Fewer grains have to be stronger: with one in every 100 samples, each is ten times as
        // strong, and the mean power stays that of white noise.
        const float loudness = std::sqrt(size / float(count));
        for (int i = 0; i < count; ++i) {
            const std::size_t at = std::size_t((noise.Next() * 0.5f + 0.5f) * size);
            // Next can return exactly 1, which would place the grain one past the end.
            out[std::min(at, out.size() - 1)] += noise.Next() * loudness;
        }
    }

    // A steady noise repeats after the loop's length.
    void FillNoise(const SoundVoice& voice, int period, std::vector<float>& out) {
        // Each noise voice gets the next seed, so two of them don't sound alike, yet a plan always
        // renders the same. The order in which voices are added therefore matters to the result.
        NoiseSource noise(++_noises);
        // Holds one period only; a steady voice reads it twice, so the filters of its second run
        // carry on across the seam.
        std::vector<float> white(std::size_t(std::min(period, int(out.size()))));
        if (voice.Source == SoundVoice::Source::Dust)
            Scatter(voice.Grains, noise, white);
        else
            for (float& value : white)
                value = noise.Next();
        float slow = 0.0f, middle = 0.0f, quick = 0.0f;
        for (std::size_t i = 0; i < out.size(); ++i) {
            const float value = white[i % white.size()];
            switch (voice.Source) {
                case SoundVoice::Source::Pink:
                    // Three leaky sums with long, middling and short memories, added up with a
                    // little of the plain noise, give roughly the slope of pink noise.
                    slow = 0.99765f * slow + value * 0.0990460f;
                    middle = 0.96300f * middle + value * 0.2965164f;
                    quick = 0.57000f * quick + value * 1.0526913f;
                    out[i] = (slow + middle + quick + value * 0.1848f) * 0.3f;
                    break;
                case SoundVoice::Source::Brown:
                    // The leak keeps the running sum from wandering off.
                    slow = 0.996f * slow + value * 0.07f;
                    out[i] = slow;
                    break;
                default:
                    out[i] = value;
            }
        }
    }

    // A string: a burst of noise that runs round and loses its edge.
    void FillPluck(float pitch, float decay, std::vector<float>& out) const {
        const float period = Rate / Clamp(pitch, 20.0f, Rate * 0.25f);
        constexpr float softness = 0.35f;
        // One trip round the string must take exactly one period: whole samples in the delay line,
        // 0.35 in the averaging and the rest in the allpass. For a period of 100.25 that is 99,
        // 0.35 and 0.9. Holding back 0.2 keeps the allpass's share from getting close to zero.
        const int delay = std::max(int(period - softness - 0.2f), 2);
        const float rest = period - softness - float(delay);
        const float allpass = (1.0f - rest) / (1.0f + rest);
        // The loss of one trip, so that all trips within the decay make a thousandth: 2 seconds at
        // 100 Hz are 200 trips, each keeping about 0.966.
        const float keep = std::exp(Thousandth / (std::max(decay, 0.05f) * Rate / period));

        std::vector<float> string(std::size_t(delay), 0.0f);
        NoiseSource noise(std::uint32_t(pitch * 16.0f));
        float mean = 0.0f;
        float soft = 0.0f;
        for (float& value : string)
            mean += (value = soft = 0.5f * soft + 0.5f * noise.Next());
        // The averaging lets a constant offset pass, so it would go round with the string; it is
        // taken out beforehand.
        for (float& value : string)
            value -= mean / float(delay);
        float last = 0.0f, lastIn = 0.0f, lastOut = 0.0f;
        std::size_t place = 0;
        for (float& value : out) {
            const float now = string[place];
            value = now * 2.0f;
            // Mixing neighbours dulls the high overtones a bit more on every trip, as on a real
            // string.
            const float damped = (now * (1.0f - softness) + last * softness) * keep;
            last = now;
            lastOut = allpass * (damped - lastOut) + lastIn;
            lastIn = damped;
            string[place] = lastOut;
            place = place + 1 == string.size() ? 0 : place + 1;
        }
    }

    // Drive, filters, tremolo and envelope.
    static void Shape(const SoundVoice& voice, float held, const Track* loop, std::vector<float>& samples) {
        // Drive comes before the filters, so that they can soften the overtones it adds.
        if (voice.Drive > 0.0f)
            for (float& value : samples)
                value = Saturate(value, voice.Drive);
        for (const SoundFilter& settings : voice.Filters)
            ApplyFilter(settings, held, samples);
        if (voice.TremoloDepth > 0.0f) {
            const float step = (loop ? Fit(voice.TremoloRate, *loop) : voice.TremoloRate) / Rate;
            // A quarter turn is the crest of the sine, so the tremolo starts at full level and
            // only ever dips.
            float phase = 0.25f;
            for (float& value : samples) {
                value *= 1.0f - voice.TremoloDepth * 0.5f * (1.0f - SineOf(phase));
                phase += step;
                phase -= std::floor(phase);
            }
        }
        if (loop) return;
        const int attack = std::max(int(voice.Attack * Rate), 1);
        const int release = int(held * Rate);
        const float fall = voice.Decay > 0.0f ? std::exp(Thousandth / (voice.Decay * Rate)) : 1.0f;
        const float fade = std::exp(Thousandth / (std::max(voice.Release, 0.002f) * Rate));
        // A pluck falls by itself.
        const float floor = voice.Decay > 0.0f && voice.Source != SoundVoice::Source::Pluck ? voice.Sustain : 1.0f;
        // The part of the level that decays. With a Sustain of 0.4 it starts at 0.6 and shrinks
        // towards 0; without a decay it is 0 and the level stays at 1.
        float above = 1.0f - floor;
        float ending = 1.0f;
        const int length = int(samples.size());
        for (int i = 0; i < length; ++i) {
            float level = floor + above;
            if (i < attack) {
                const float rise = float(i) / float(attack);
                level *= rise * rise * (3.0f - 2.0f * rise);
            } else {
                // The fall begins only once the attack is over, so a slow attack still reaches
                // full level.
                above *= fall;
            }
            if (i > release) ending *= fade;
            // Whatever is cut off here ends softly.
            const float last = std::min(float(length - i) / 88.0f, 1.0f);
            samples[std::size_t(i)] *= level * ending * last;
        }
    }

    static void ApplyFilter(const SoundFilter& settings, float seconds, std::vector<float>& samples) {
        Filter filter(settings, seconds);
        const bool isMoving = settings.Frequency.From != settings.Frequency.To;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            if (isMoving && i % Block == 0) filter.Tune(float(i) / Rate);
            samples[i] = filter(samples[i]);
        }
    }

    // Runs once more before a loop, so that it begins with what its end leaves behind.
    template <class Effect>
    static void Run(Track& track, Effect effect) {
        // A loop takes an extra first round whose output is discarded: it only fills the effect's
        // memory. The track stays untouched until the second round, which thus reads the same
        // input. The effect has to keep its state outside, across both rounds.
        for (int round = track.IsLoop ? 0 : 1; round < 2; ++round) {
            for (std::size_t i = 0; i < track.Left.size(); ++i) {
                float left = track.Left[i];
                float right = track.Right[i];
                effect(left, right);
                if (round == 0) continue;
                track.Left[i] = left;
                track.Right[i] = right;
            }
        }
    }

    void AddEffects(const SoundGroup& group, Track& track) const {
        if (IsUnwanted()) return;
        // The order is part of the sound: each effect works on what the one before it left, and
        // the room comes last.
        if (group.Drive > 0.0f) {
            Run(track, [&](float& left, float& right) {
                left = Saturate(left, group.Drive);
                right = Saturate(right, group.Drive);
            });
        }
        for (const SoundFilter& settings : group.Filters) {
            Filter forLeft(settings, track.Seconds());
            Filter forRight(settings, track.Seconds());
            const bool isMoving = settings.Frequency.From != settings.Frequency.To;
            int at = 0;
            Run(track, [&](float& left, float& right) {
                if (isMoving && at % Block == 0) {
                    // The count runs on through both rounds of a loop; the modulo sends a glide
                    // back to its beginning for the second.
                    forLeft.Tune(float(at % track.Length()) / Rate);
                    forRight.Tune(float(at % track.Length()) / Rate);
                }
                ++at;
                left = forLeft(left);
                right = forRight(right);
            });
        }
        if (group.Chorus > 0.0f) AddChorus(group.Chorus, track);
        if (group.EchoGain > 0.0f) AddEcho(group, track);
        if (group.RoomGain > 0.0f) AddRoom(group, track);
    }

    static void AddChorus(float gain, Track& track) {
        // The longest delay, 18 milliseconds, has to stay below 2048 samples.
        std::vector<float> leftLine(2048), rightLine(2048);
        std::size_t at = 0;
        const float step = (track.IsLoop ? Fit(0.7f, track) : 0.7f) / Rate;
        float phase = 0.0f;
        const auto read = [&](const std::vector<float>& line, float turn) {
            const float delay = (0.014f + 0.004f * SineOf(turn)) * Rate;
            const std::size_t whole = std::size_t(delay);
            const float rest = delay - float(whole);
            // Blends two neighbouring samples, since the delay is rarely whole; jumping between
            // whole ones would crackle. Adding the size first keeps the unsigned index from going
            // below zero.
            return line[(at + 2048 - whole) % 2048] * (1.0f - rest) + line[(at + 2047 - whole) % 2048] * rest;
        };
        Run(track, [&](float& left, float& right) {
            leftLine[at] = left;
            rightLine[at] = right;
            left += gain * read(rightLine, phase);
            right += gain * read(leftLine, phase + 0.5f);
            phase += step;
            phase -= std::floor(phase);
            at = (at + 1) % 2048;
        });
    }

    // Jumps from side to side.
    static void AddEcho(const SoundGroup& group, Track& track) {
        const std::size_t delay = std::max(std::size_t(group.EchoSeconds * Rate), std::size_t(1));
        std::vector<float> leftLine(delay), rightLine(delay);
        std::size_t at = 0;
        Run(track, [&](float& left, float& right) {
            // Read before writing: the slot holds what went in one delay ago.
            const float fromLeft = leftLine[at];
            const float fromRight = rightLine[at];
            // A click is heard on the left after one delay, on the right after two, and on the
            // left again after three, weakened by the feedback. The feedback must stay below 1 for
            // the echo to die away.
            leftLine[at] = (left + right) * 0.5f + fromRight * group.EchoFeedback;
            rightLine[at] = fromLeft;
            left += fromLeft * group.EchoGain;
            right += fromRight * group.EchoGain;
            at = (at + 1) % delay;
        });
    }

    // Eight delays that feed each other: a room of that many seconds.
    static void AddRoom(const SoundGroup& group, Track& track) {
        constexpr int lines = 8;
        // The lengths share no common factor, so the echoes of different lines seldom coincide and
        // don't ring as one tone.
        constexpr int lengths[lines] = {1123, 1361, 1567, 1789, 2053, 2311, 2677, 2969};
        std::vector<float> line[lines];
        std::size_t place[lines] = {};
        float keep[lines];
        float dull[lines] = {};
        for (int i = 0; i < lines; ++i) {
            line[i].resize(std::size_t(lengths[i]));
            // A longer line loses more on each pass, so that all of them fade at the same pace.
            keep[i] = std::exp(Thousandth * float(lengths[i]) / (std::max(group.RoomSeconds, 0.05f) * Rate));
        }
        Run(track, [&](float& left, float& right) {
            float out[lines];
            for (int i = 0; i < lines; ++i) {
                // Softens each line on every pass, so high tones die away sooner than low ones.
                dull[i] += 0.55f * (line[i][place[i]] - dull[i]);
                out[i] = dull[i] * keep[i];
            }
            // Kept before the room is added, or its output would be fed back in on top of the
            // lines' own loop.
            const float inLeft = left;
            const float inRight = right;
            left += group.RoomGain * (out[0] - out[2] + out[4] - out[6]);
            right += group.RoomGain * (out[1] - out[3] + out[5] - out[7]);
            // Sums and differences at distances 1, 2 and 4 spread each line over all eight. This
            // multiplies the energy by 8, and the factor 0.35355339, one over the root of 8, takes
            // it back, so only keep and dull make the room fade.
            for (int width = 1; width < lines; width *= 2) {
                for (int i = 0; i < lines; ++i) {
                    if (i & width) continue;
                    const float sum = out[i] + out[i + width];
                    out[i + width] = out[i] - out[i + width];
                    out[i] = sum;
                }
            }
            for (int i = 0; i < lines; ++i) {
                line[i][place[i]] = out[i] * 0.35355339f + (i % 2 == 0 ? inLeft : inRight) * 0.5f;
                place[i] = place[i] + 1 == line[i].size() ? 0 : place[i] + 1;
            }
        });
    }

    // Held by reference, so the plan must outlive the Synth.
    const SoundPlan& _plan;
    const std::atomic<bool>* _isUnwanted;
    std::uint32_t _noises = 0;
};

// The loudest third of a second, weighed as the ear does: low notes count less and bright ones more. In decibels.
float LoudnessOf(const Track& track) {
    Filter lowLeft({SoundFilter::Kind::HighPass, {100.0f, 100.0f}, 0.6f}, 1.0f);
    // Copied before any sample has passed, so both sides start with the same tuning and an empty
    // state.
    Filter lowRight = lowLeft;
    Filter highLeft({SoundFilter::Kind::HighPass, {1800.0f, 1800.0f}, 0.7f}, 1.0f);
    Filter highRight = highLeft;
    const std::size_t window = std::size_t(Rate * 0.3f);
    std::vector<float> energy(track.Left.size());
    double sum = 0.0;
    double loudest = 0.0;
    for (std::size_t i = 0; i < energy.size(); ++i) {
        const float left = lowLeft(track.Left[i]);
        const float right = lowRight(track.Right[i]);
        const float brightLeft = left + 0.6f * highLeft(left);
        const float brightRight = right + 0.6f * highRight(right);
        energy[i] = 0.5f * (brightLeft * brightLeft + brightRight * brightRight);
        sum += energy[i];
        // Takes out the sample that leaves the window, so the sum needs no second loop. It is a
        // double because float rounding would pile up over so many additions and subtractions.
        if (i >= window) sum -= energy[i - window];
        loudest = std::max(loudest, sum);
    }
    // Divides by the full window even if the sound is shorter, so short sounds measure quieter.
    // The tiny addend makes silence -120 decibels instead of the logarithm of zero.
    return float(10.0 * std::log10(loudest / double(window) + 1e-12));
}

// Leaves quiet samples alone and bends the loudest ones below full scale.
float Limit(float value) {
    constexpr float knee = 0.7f;
    const float size = std::fabs(value);
    if (size <= knee) return value;
    // The curve leaves the knee with a slope of 1, so there is no kink, and levels off at 0.97: a
    // value of 1 becomes about 0.92.
    return std::copysign(knee + (0.97f - knee) * std::tanh((size - knee) / (0.97f - knee)), value);
}

}

SoundSamples RenderSound(const SoundPlan& plan, const std::atomic<bool>* isUnwanted) {
    Synth synth(plan, isUnwanted);
    Track track = synth.Run();
    // Voices may have been left out by now, so nothing of the track can be used.
    if (synth.IsUnwanted()) return {};

    const float loudness = LoudnessOf(track);
    // Silence stays silent instead of being blown up. Otherwise -30 decibels measured and -18
    // wanted give a gain of about 4.
    const float gain = loudness < -100.0f ? 0.0f : std::pow(10.0f, (plan.Loudness - loudness) / 20.0f);
    SoundSamples samples;
    // One audible difference, measured after the gain, is enough for stereo; otherwise the left
    // channel stands for both.
    for (std::size_t i = 0; i < track.Left.size() && !samples.IsStereo; ++i)
        samples.IsStereo = std::fabs(track.Left[i] - track.Right[i]) * gain > 1e-3f;
    samples.Values.reserve(track.Left.size() * (samples.IsStereo ? 2 : 1));
    // The last 400 samples fade out to avoid a click; a loop must keep its level at the seam.
    const std::size_t ending = plan.IsLoop ? 0 : 400;
    for (std::size_t i = 0; i < track.Left.size(); ++i) {
        const std::size_t left = track.Left.size() - i;
        const float fade = left < ending ? float(left) / float(ending) : 1.0f;
        const auto write = [&](float value) {
            // Limit comes before the scaling, so the result always fits 16 bits.
            samples.Values.push_back(std::int16_t(std::lround(Limit(value * gain) * fade * 32767.0f)));
        };
        write(track.Left[i]);
        if (samples.IsStereo) write(track.Right[i]);
    }
    return samples;
}

}
