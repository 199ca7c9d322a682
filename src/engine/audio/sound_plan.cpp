/*
 * Turns the XML text of a sound into a SoundPlan, a tree of groups with voices, melodies and
 * further groups. Each element gets a Reader that hands out its attributes and remembers which
 * were asked for, so Finish can reject the others; it must therefore come after the last Take.
 * ReadGroup calls itself for nested groups, and melodies find their instruments in a map that the
 * whole sound shares. What is out of range fails here with the element concerned.
 */
#include "engine/audio/sound_plan.h"

#include <set>

#include "engine/audio/audio_clip.h"
#include "engine/core/error.h"
#include "engine/core/text.h"
#include "engine/core/xml_file.h"

namespace Engine {

namespace {

constexpr float MostSeconds = 300.0f;

using Instruments = std::map<std::string, std::shared_ptr<const SoundGroup>, std::less<>>;

class PlanReader {
public:
    PlanReader(std::string file, std::string_view xml) : _file(std::move(file), std::string(xml)) {}

    void ReadInstruments(Instruments& instruments) {
        for (const pugi::xml_node node : _file.Top().children("Instrument"))
            ReadInstrument(node, instruments);
    }

    // The map comes by value: a sound may add instruments or replace shared ones of the same name
    // for itself alone.
    SoundPlan ReadSound(std::string name, Instruments instruments) {
        const pugi::xml_node top = _file.Top();
        if (std::string_view(top.name()) != "Sound") _file.Fail(top, "A sound file begins with <Sound>.");
        // Must stand before ReadGroup, where melodies look their instruments up.
        _instruments = std::move(instruments);
        SoundPlan plan;
        plan.Name = std::move(name);
        // The same reader goes on to ReadGroup, whose Finish would reject seconds, tail, loudness
        // and loop if they weren't taken here first.
        Reader read(_file, top);
        read.Take("seconds", plan.Seconds);
        read.Take("tail", plan.Tail);
        read.Take("loudness", plan.Loudness);
        read.Take("loop", plan.IsLoop);
        // Put as a negated range so that NaN, which fails every comparison, is turned down too.
        if (!(plan.Seconds > 0.0f && plan.Seconds <= MostSeconds))
            _file.Fail(top, "A sound needs its seconds, up to 300.");
        if (plan.Tail < 0.0f || plan.Tail > 30.0f) _file.Fail(top, "A tail has 0 to 30 seconds.");
        if (plan.Tail > 0.0f && plan.IsLoop)
            _file.Fail(top, "A loop has no tail: what rings on goes to its beginning.");
        plan.Content = ReadGroup(read);
        return plan;
    }

private:
    // The attributes of one element. Whatever nobody took is a mistake.
    class Reader {
    public:
        Reader(const XmlFile& file, pugi::xml_node node) : File(file), Node(node) {}

        // Leaves the value alone when the attribute is missing, so the defaults of the plan's
        // types stay in force. The other Takes build on this one.
        bool Take(const char* name, std::string& value) {
            const pugi::xml_attribute attribute = Node.attribute(name);
            if (!attribute) return false;
            _taken.insert(name);
            value = attribute.value();
            return true;
        }
        // Goes through the list form, so a note will do for a number: "A4" gives 440.
        bool Take(const char* name, float& value) {
            std::vector<float> numbers;
            if (!Take(name, numbers, 1, 1)) return false;
            value = numbers[0];
            return true;
        }
        void Take(const char* name, int& value) {
            float number = 0.0f;
            // Cuts the fraction off: 2.9 becomes 2.
            if (Take(name, number)) value = int(number);
        }
        void Take(const char* name, bool& value) {
            std::string text;
            if (!Take(name, text)) return;
            if (text != "true" && text != "false") File.Fail(Node, std::string(name) + " is true or false.");
            value = text == "true";
        }
        bool Take(const char* name, std::vector<float>& numbers, std::size_t least, std::size_t most) {
            std::string text;
            if (!Take(name, text)) return false;
            for (const std::string& word : Split(Trim(text), ' ')) {
                if (word.empty()) continue;
                // The number is tried first, so that a plain 0 is valid although PitchOf uses 0
                // for "no note".
                const std::optional<double> number = ParseNumber(word);
                const float pitch = number ? 0.0f : PitchOf(word);
                if (!number && pitch == 0.0f) File.Fail(Node, "\"" + word + "\" is neither a number nor a note.");
                numbers.push_back(number ? float(*number) : pitch);
            }
            if (numbers.size() < least || numbers.size() > most)
                File.Fail(Node, std::string(name) + " has the wrong count of numbers.");
            return true;
        }
        bool Take(const char* name, Glide& glide) {
            std::vector<float> numbers;
            if (!Take(name, numbers, 1, 3)) return false;
            // "300" stays at 300 with a third value of 0, while "C4 C5 0.02" goes from about 261.6
            // to 523.3 with 0.02 as its third.
            glide = {numbers[0], numbers.size() > 1 ? numbers[1] : numbers[0], numbers.size() > 2 ? numbers[2] : 0.0f};
            if (glide.From <= 0.0f || glide.To <= 0.0f) File.Fail(Node, std::string(name) + " must be above 0.");
            return true;
        }
        void Take(const char* name, float& first, float& second) {
            std::vector<float> numbers;
            if (!Take(name, numbers, 1, 2)) return;
            first = numbers[0];
            // With a single number the second keeps its default.
            if (numbers.size() > 1) second = numbers[1];
        }
        void TakeFilters(std::vector<SoundFilter>& filters, float& drive) {
            using Kind = enum SoundFilter::Kind;
            // One q serves all the filters of an element.
            float q = 0.7f;
            Take("q", q);
            Glide frequency;
            // The filters are listed as high pass, band pass, low pass, whatever the order of the
            // attributes in the file.
            if (Take("highpass", frequency)) filters.push_back({Kind::HighPass, frequency, q});
            if (Take("bandpass", frequency)) filters.push_back({Kind::BandPass, frequency, q});
            if (Take("lowpass", frequency)) filters.push_back({Kind::LowPass, frequency, q});
            Take("drive", drive);
        }
        // Catches misspelt names, and also attributes in the wrong place, such as grains on a Tone
        // or seconds on an inner Group.
        void Finish() const {
            for (const pugi::xml_attribute attribute : Node.attributes())
                if (!_taken.contains(attribute.name()))
                    File.Fail(Node, "has no attribute " + std::string(attribute.name()) + ".");
        }

        const XmlFile& File;
        pugi::xml_node Node;

    private:
        std::set<std::string, std::less<>> _taken;
    };

    void ReadInstrument(pugi::xml_node node, Instruments& instruments) {
        Reader read(_file, node);
        std::string name;
        if (!read.Take("name", name)) _file.Fail(node, "An instrument needs a name.");
        // The group is read before its name is entered, so a melody inside can't find the
        // instrument it belongs to, and none can contain itself. A later one of the same name
        // takes the place of the earlier, but melodies already read keep theirs.
        instruments[name] = std::make_shared<SoundGroup>(ReadGroup(read));
    }

    // From the beginning of what it stands in.
    void ReadStart(Reader& read, float& at) {
        read.Take("at", at);
        if (!(at >= 0.0f && at <= MostSeconds)) _file.Fail(read.Node, "at is 0 to 300 seconds.");
    }

    // The last round must begin somewhere, too.
    void CheckRounds(const SoundGroup& group, pugi::xml_node node) {
        // The upper limit also bounds the loop below.
        if (group.Repeat < 1 || group.Repeat > 1000) _file.Fail(node, "repeat is 1 to 1000.");
        if (!(group.Every > 0.0f && group.EveryRatio > 0.0f)) _file.Fail(node, "every is above 0.");
        // Adds up the pauses before the last round. Three rounds with every="0.006 0.9" have two,
        // 0.006 and 0.0054, so the last begins at 0.0114 seconds.
        float at = 0.0f;
        float pause = group.Every;
        for (int round = 1; round < group.Repeat; ++round, pause *= group.EveryRatio)
            at += pause;
        // A ratio above 1 can drive the sum to infinity, which fails here as well.
        if (!(at <= MostSeconds)) _file.Fail(node, "is repeated for more than 300 seconds.");
    }

    // Reads the attributes first and the children after Finish. Voices, groups and melodies go to
    // lists of their own, so only the order within each kind is kept.
    SoundGroup ReadGroup(Reader& read) {
        SoundGroup group;
        ReadStart(read, group.At);
        read.Take("gain", group.Gain);
        read.Take("pan", group.Pan);
        read.Take("repeat", group.Repeat);
        read.Take("every", group.Every, group.EveryRatio);
        read.Take("repeatGain", group.RepeatGain);
        read.Take("repeatPitch", group.RepeatPitch);
        read.TakeFilters(group.Filters, group.Drive);
        std::vector<float> echo;
        if (read.Take("echo", echo, 3, 3)) {
            group.EchoSeconds = echo[0];
            group.EchoFeedback = echo[1];
            group.EchoGain = echo[2];
            if (echo[0] < 0.001f || echo[1] < 0.0f || echo[1] > 0.95f)
                _file.Fail(read.Node, "An echo has at least 0.001 seconds and a feedback of 0 to 0.95.");
        }
        read.Take("room", group.RoomGain, group.RoomSeconds);
        read.Take("chorus", group.Chorus);
        read.Finish();
        CheckRounds(group, read.Node);

        // Order matters for instruments: a melody finds only those that stand before it. One
        // defined in an inner group remains known after that group ends, as the map belongs to the
        // reader.
        for (const pugi::xml_node child : read.Node.children()) {
            const std::string_view kind = child.name();
            Reader part(_file, child);
            if (kind == "Tone" || kind == "Noise" || kind == "Pluck")
                group.Voices.push_back(ReadVoice(part, kind));
            else if (kind == "Group")
                group.Groups.push_back(ReadGroup(part));
            else if (kind == "Melody")
                group.Melodies.push_back(ReadMelody(part));
            else if (kind == "Instrument")
                ReadInstrument(child, _instruments);
            else if (child.type() == pugi::node_element)
                _file.Fail(child, "is no part of a sound.");
        }
        return group;
    }

    SoundVoice ReadVoice(Reader& read, std::string_view kind) {
        using Source = enum SoundVoice::Source;
        SoundVoice voice;
        if (kind == "Pluck") {
            voice.Source = Source::Pluck;
            // A default of its own for plucks, set before decay is taken so that the attribute
            // still wins.
            voice.Decay = 2.0f;
        } else if (kind == "Noise") {
            voice.Source = Source::White;
            Choose(read, "color",
                   {{"white", Source::White}, {"pink", Source::Pink}, {"brown", Source::Brown}, {"dust", Source::Dust}},
                   voice.Source);
        } else {
            Choose(read, "wave",
                   {{"sine", Source::Sine},
                    {"triangle", Source::Triangle},
                    {"saw", Source::Saw},
                    {"square", Source::Square}},
                   voice.Source);
        }
        ReadStart(read, voice.At);
        // Checked only when given, so the default length needn't lie in this range.
        if (read.Take("length", voice.Length) && !(voice.Length > 0.0f && voice.Length <= MostSeconds))
            _file.Fail(read.Node, "length is above 0 and at most 300 seconds.");
        read.Take("gain", voice.Gain);
        read.Take("pan", voice.Pan);
        read.Take("attack", voice.Attack);
        read.Take("decay", voice.Decay);
        read.Take("sustain", voice.Sustain);
        read.Take("release", voice.Release);
        read.Take("steady", voice.IsSteady);
        // Each kind asks only for what it uses; the rest stays untaken, and Finish reports it.
        if (kind == "Noise") read.Take("grains", voice.Grains);
        if (kind != "Noise") {
            read.Take("pitch", voice.Pitch);
            read.Take("ratio", voice.Ratio);
            read.Take("vibrato", voice.VibratoRate, voice.VibratoDepth);
            read.Take("unison", voice.Unison);
            read.Take("spread", voice.Spread);
            std::vector<float> modulation;
            // "2 1 0.02" is ratio 2, index 1 and decay 0.02. Without the third number the decay is
            // 0.
            if (read.Take("fm", modulation, 2, 3)) {
                voice.ModulationRatio = modulation[0];
                voice.ModulationIndex = modulation[1];
                voice.ModulationDecay = modulation.size() > 2 ? modulation[2] : 0.0f;
            }
            if (voice.Unison < 1 || voice.Unison > 16) _file.Fail(read.Node, "unison is 1 to 16.");
        }
        read.Take("tremolo", voice.TremoloRate, voice.TremoloDepth);
        read.TakeFilters(voice.Filters, voice.Drive);
        read.Finish();
        return voice;
    }

    // A missing attribute keeps the source that the caller has set; an unknown word is an error.
    void Choose(Reader& read, const char* name,
                std::initializer_list<std::pair<std::string_view, enum SoundVoice::Source>> choices,
                enum SoundVoice::Source& source) {
        std::string text;
        if (!read.Take(name, text)) return;
        for (const auto& [choice, value] : choices) {
            if (text != choice) continue;
            source = value;
            return;
        }
        _file.Fail(read.Node, "\"" + text + "\" is no " + name + ".");
    }

    // "C4 E4 G4:2 . [C4 E4 G4]:4 C5!": a note lasts a beat or as many as it says, a point is a rest, brackets sound
    // together, ! is louder and ? softer. A bar line | only helps the eye.
    SoundMelody ReadMelody(Reader& read) {
        SoundMelody melody;
        std::string instrument;
        std::string notes;
        float tempo = 120.0f;
        float transpose = 0.0f;
        float hold = 1.0f;
        int repeat = 1;
        read.Take("instrument", instrument);
        ReadStart(read, melody.At);
        read.Take("gain", melody.Gain);
        read.Take("pan", melody.Pan);
        read.Take("tempo", tempo);
        read.Take("transpose", transpose);
        read.Take("hold", hold);
        read.Take("repeat", repeat);
        read.Take("notes", notes);
        read.Finish();
        const auto found = _instruments.find(instrument);
        if (found == _instruments.end()) _file.Fail(read.Node, "There is no instrument \"" + instrument + "\".");
        melody.Instrument = found->second;
        if (!(tempo > 0.0f)) _file.Fail(read.Node, "tempo is above 0.");

        // Seconds per beat: 60 / 120 = 0.5 at the default tempo.
        const float beat = 60.0f / tempo;
        // Twelve semitones double the pitch; transpose="2" multiplies it by about 1.122.
        const float shift = std::exp2(transpose / 12.0f);
        float at = 0.0f;
        // The text is read anew in each round while at runs on, so a round begins where the last
        // one ended. At tempo 6000 a beat is 0.01 seconds, and "C4! [E4 G4]:0.5? A4" puts C4 at 0,
        // E4 and G4 at 0.01 and A4 at 0.015.
        for (int round = 0; round < repeat; ++round) {
            std::vector<float> chord;
            bool isInChord = false;
            std::string_view rest = notes;
            while (!rest.empty()) {
                const std::size_t start = rest.find_first_not_of(" \t\r\n");
                if (start == std::string_view::npos) break;
                rest.remove_prefix(start);
                // The last token has no space after it; find_first_of then gives npos, and min
                // makes that the end of the text.
                std::size_t end = std::min(rest.find_first_of(" \t\r\n"), rest.size());
                std::string_view token = rest.substr(0, end);
                rest.remove_prefix(end);
                if (token == "|") continue;
                if (token.starts_with('[')) {
                    isInChord = true;
                    chord.clear();
                    token.remove_prefix(1);
                }
                const std::size_t close = token.find(']');
                // The name ends at the first mark: "G4]:0.5?" is G4.
                const std::size_t mark = token.find_first_of(":!?]");
                const std::string_view name = token.substr(0, mark);
                const float pitch = PitchOf(name);
                // Plain numbers pass as pitches too, so "440" is a note. A point has pitch 0 but
                // is let through as a rest.
                if (pitch == 0.0f && name != ".") _file.Fail(read.Node, "\"" + std::string(token) + "\" is no note.");
                if (!isInChord) chord.clear();
                // A rest adds nothing. Alone it leaves the chord empty, so that below only the
                // time moves on.
                if (pitch > 0.0f) chord.push_back(pitch * shift);
                // Inside brackets the notes gather until the token with the closing one. The
                // length and loudness of that token then count for the whole chord.
                if (isInChord && close == std::string_view::npos) continue;
                isInChord = false;

                float gain = 1.0f;
                if (token.find('!') != std::string_view::npos) gain = 1.4f;
                // Comes second, so ? wins over ! when a token has both.
                if (token.find('?') != std::string_view::npos) gain = 0.6f;
                float beats = 1.0f;
                if (const std::size_t colon = token.find(':'); colon != std::string_view::npos) {
                    std::string_view number = token.substr(colon + 1);
                    // Lets the loudness follow the length, as in "C4:2!".
                    number = number.substr(0, number.find_first_of("!?"));
                    const std::optional<double> parsed = ParseNumber(number);
                    if (!parsed || *parsed <= 0.0)
                        _file.Fail(read.Node, "\"" + std::string(token) + "\" has no length.");
                    beats = float(*parsed);
                }
                for (const float note : chord)
                    melody.Notes.push_back({at, beats * beat * hold, note, gain});
                at += beats * beat;
            }
            // Checked after each round, so a large repeat fails early and doesn't fill the list
            // first.
            if (!(at <= MostSeconds)) _file.Fail(read.Node, "lasts more than 300 seconds.");
        }
        return melody;
    }

    XmlFile _file;
    Instruments _instruments;
};

}

// Gives a frequency for a number or for a note such as "C#4": a capital letter, perhaps # or b,
// and one digit for the octave. 0 means that the text is neither, which no valid note can yield.
float PitchOf(std::string_view text) {
    if (const std::optional<double> number = ParseNumber(text)) return float(*number);
    if (text.size() < 2) return 0.0f;
    // The place of a letter in this string is its semitone above C: C 0, D 2, E 4, F 5, G 7, A 9,
    // B 11. The spaces stand for the black keys, so a space as first letter is turned away below.
    const std::size_t letter = std::string_view("C D EF G A B").find(text[0]);
    if (letter == std::string_view::npos || text[0] == ' ') return 0.0f;
    int semitone = int(letter);
    text.remove_prefix(1);
    // May leave the octave: Cb4 has semitone -1 and comes out as B3.
    if (text[0] == '#') ++semitone;
    if (text[0] == 'b') --semitone;
    if (text[0] == '#' || text[0] == 'b') text.remove_prefix(1);
    if (text.size() != 1 || text[0] < '0' || text[0] > '9') return 0.0f;
    // Counts semitones from A4. A4 gives 0 and thus 440, C4 gives -9 and about 261.6, C5 gives 3
    // and about 523.3.
    return 440.0f * std::exp2(float((text[0] - '4') * 12 + semitone - 9) / 12.0f);
}

int SoundPlan::LengthInSamples() const {
    // Counts the seconds alone, without the tail, and drops a part of a sample.
    return int(Seconds * float(AudioClip::SampleRate));
}

std::shared_ptr<const SoundPlan> ReadSoundPlan(std::string name, std::string_view xml, std::string_view instruments) {
    Instruments shared;
    if (!instruments.empty()) PlanReader("instruments.xml", instruments).ReadInstruments(shared);
    // Made before name is moved away in the next line.
    const std::string file = name + ".xml";
    return std::make_shared<SoundPlan>(PlanReader(file, xml).ReadSound(std::move(name), std::move(shared)));
}

}
