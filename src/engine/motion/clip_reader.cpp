/*
 * Turns the XML of a clip into ClipData and raises an error at the element where something doesn't
 * fit. ClipReader::Read walks the elements in file order: tracks get their slopes and are merged
 * by AddTrack, calls are sorted in by AddCall, and a Play copies both from another clip. Length,
 * wrap and the joints of repeating tracks come last, because they build on what was read before.
 */
#include "engine/motion/clip_reader.h"

#include <algorithm>

#include "engine/core/error.h"
#include "engine/core/text.h"
#include "engine/motion/clip_binding.h"
#include "engine/motion/clip_sound.h"
#include "engine/motion/curve.h"
#include "engine/scene/fields.h"

namespace Engine {

namespace {

// "scale.x" changes one component only.
void SplitComponent(std::string& value, std::uint8_t& mask) {
    const std::size_t dot = value.rfind('.');
    // Only a single letter after the last dot counts: "scale.x" becomes "scale" with mask 0b0001,
    // and "color.g" becomes "color" with 0b0010. Other names stay whole and keep their mask.
    if (dot == std::string::npos || dot + 2 != value.size()) return;
    for (const std::string_view letters : {"xyzw", "rgba"}) {
        const std::size_t component = letters.find(value[dot + 1]);
        if (component == std::string_view::npos) continue;
        mask = std::uint8_t(1u << component);
        value.resize(dot);
        return;
    }
}

// Like a curve in each component, and level outside the keys.
void Smoothen(ClipTrack& track) {
    for (int component = 0; component < 4; ++component) {
        std::vector<CurveKey> keys;
        for (const ClipKey& key : track.Keys)
            keys.push_back({key.Time, key.Value[component]});
        const std::vector<CurveKey> smooth = SmoothKeys(std::move(keys));
        for (std::size_t i = 0; i < smooth.size(); ++i) {
            track.Keys[i].SlopeIn[component] = smooth[i].SlopeIn;
            track.Keys[i].SlopeOut[component] = smooth[i].SlopeOut;
        }
    }
    // AddTrack may put another track's keys next to these. With level outer slopes a smooth
    // stretch between the two doesn't overshoot.
    track.Keys.front().SlopeIn = {};
    track.Keys.back().SlopeOut = {};
}

// What repeats passes its ends as smoothly as any other key, unless it jumps back there.
void JoinEnds(ClipTrack& track, const Clip& clip) {
    if (clip.Wrap() == ClipWrap::Once || track.Keys.size() < 2) return;
    ClipKey& first = track.Keys.front();
    ClipKey& last = track.Keys.back();
    const ClipKey& second = track.Keys[1];
    const ClipKey& lastButOne = track.Keys[track.Keys.size() - 2];
    // One that is shorter than its clip rests in between, and one that goes to and fro turns back.
    const bool isPassing = clip.Wrap() == ClipWrap::Loop && first.Time <= 0.0f && last.Time >= clip.Length();
    for (std::size_t i = 0; i < 4; ++i) {
        if (clip.Wrap() == ClipWrap::Loop && first.Value[i] != last.Value[i]) continue;
        // The last and the first key are one key at time 0 here, with a neighbour on each side. A
        // loop of 2 seconds with keys at 0, 0.5, 1.5 and 2 gives the times -0.5, 0 and 0.5.
        const std::vector<CurveKey> seam = SmoothKeys({{lastButOne.Time - last.Time, lastButOne.Value[i]},
                                                       {0.0f, first.Value[i]},
                                                       {second.Time, second.Value[i]}});
        first.SlopeOut[i] = last.SlopeIn[i] = isPassing ? seam[1].SlopeOut : 0.0f;
    }
}

}

std::shared_ptr<const Clip> ClipReader::Read(const MotionFile& file, pugi::xml_node node, std::string path) {
    ClipReader reader(file);
    ClipData& clip = *reader._clip;
    // Must come before path is moved away. Without a slash, npos + 1 wraps to 0 and the whole path
    // is the name.
    clip._name = path.substr(path.rfind('/') + 1);
    clip._path = std::move(path);
    for (const pugi::xml_node child : node.children()) {
        const std::string_view element = child.name();
        if (element == "Track")
            reader.ReadTrack(child);
        else if (element == "Call" || element == "Sound")
            reader.ReadCall(child);
        else if (element == "Play")
            reader.ReadPlay(child);
        else if (child.type() == pugi::node_element && element != "Way")
            file.Fail(child, "there is no such part of a clip: expected Track, Call, Sound or Play.");
    }
    // Without a length of its own the clip lasts until its last key or call: keys up to 0.4 and a
    // call at 0.6 give 0.6. Calls are sorted, so the last one is the latest.
    float length = clip.Calls.empty() ? 0.0f : clip.Calls.back().Time;
    for (const ClipTrack& track : clip.Tracks)
        length = std::max(length, track.Keys.back().Time);
    clip._length = file.Number(node, "length", length);
    if (clip._length < 0.0f) file.Fail(node, "a clip can't end before it begins.");
    const std::string wrap = file.Text(node, "wrap", "Once");
    long long value = 0;
    if (!TryParseEnum(EnumNamesOf(ClipWrap()), wrap, value))
        file.Fail(node, "wrap=\"" + wrap + "\": expected Once, Loop or Mirror.");
    clip._wrap = ClipWrap(value);
    // Only now, since JoinEnds needs the length and the wrap, and the tracks with all the keys
    // that were merged into them.
    for (ClipTrack& track : clip.Tracks)
        JoinEnds(track, clip);
    return reader._clip;
}

void ClipReader::ReadTrack(pugi::xml_node node) {
    _file.Allow(node, {"node", "value", "add", "keys"});
    if (node.attribute("add") && node.attribute("value")) _file.Fail(node, "a track has a value or adds to one.");
    ClipTrack track;
    track.Node = _file.Text(node, "node");
    track.IsAdded = bool(node.attribute("add"));
    track.Value = _file.Required(node, track.IsAdded ? "add" : "value");
    // Comes before the keys, because ReadKey goes by the bare name to understand "active" and
    // colours.
    SplitComponent(track.Value, track.Mask);
    std::size_t count = 0;
    for (const std::string& text : Split(_file.Required(node, "keys"), ','))
        track.Keys.push_back(ReadKey(node, text, track, count));
    track.IsText = count == 0;
    if (track.IsText && (track.IsAdded || FindPlaceValue(track.Value)))
        _file.Fail(node, "\"" + track.Value + "\" takes numbers.");
    // Keys at the same time are allowed and make a jump. Sample and KeyAt need the keys sorted.
    for (std::size_t i = 1; i < track.Keys.size(); ++i)
        if (track.Keys[i].Time < track.Keys[i - 1].Time) _file.Fail(node, "the keys must stand in the order of time.");
    Smoothen(track);
    AddTrack(node, std::move(track));
}

// "0.25 1.2 OutBack": the time, the value or its components, and how it gets there.
ClipKey ClipReader::ReadKey(pugi::xml_node node, const std::string& text, const ClipTrack& track, std::size_t& count) {
    std::vector<std::string> words;
    for (std::string& word : Split(Trim(text), ' '))
        if (!word.empty()) words.push_back(std::move(word));
    // Fail raises, and the lines below count on that when they read the time.
    const auto fail = [&] {
        _file.Fail(node, "\"" + std::string(Trim(text)) +
                             "\" is no key: expected \"time value\" and perhaps an ease or Step.");
    };
    const std::optional<double> time = words.size() < 2 ? std::nullopt : ParseNumber(words[0]);
    if (!time || !(*time >= 0.0)) fail();
    ClipKey key;
    key.Time = float(*time);
    long long ease = 0;
    // The last word is an ease only if a value is left before it: "0.5 Step" holds the text
    // "Step", while "0.5 Hello Step" holds "Hello".
    if (words.size() > 2 && words.back() == "Step") {
        key.How = ClipKey::Arrival::Step;
        words.pop_back();
    } else if (words.size() > 2 && !ParseNumber(words.back()) &&
               TryParseEnum(EnumNamesOf(Ease::Linear), words.back(), ease)) {
        key.How = ClipKey::Arrival::Eased;
        key.Ease = Ease(ease);
        words.pop_back();
    }
    for (std::size_t i = 1; i < words.size(); ++i)
        key.Text += (i > 1 ? " " : "") + words[i];

    std::vector<float> numbers;
    for (std::size_t i = 1; i < words.size(); ++i)
        if (const std::optional<double> number = ParseNumber(words[i]); number && std::isfinite(*number))
            numbers.push_back(float(*number));
    // One word that isn't a finite number makes the whole key a text, unless its value has names
    // for numbers.
    if (numbers.size() + 1 != words.size()) {
        numbers.clear();
        // The values with names for their numbers.
        if (track.Value == "active" && (key.Text == "true" || key.Text == "false")) {
            numbers = {key.Text == "true" ? 1.0f : 0.0f};
            // Replaces any ease that was given, so the object is switched at the key and not on
            // the way to it.
            key.How = ClipKey::Arrival::Step;
        } else if (track.Value.ends_with("olor")) {
            Color color;
            try {
                Detail::ParseValue(key.Text, color);
            } catch (const Error& error) {
                _file.Fail(node, error.Message());
            }
            numbers = {color.R, color.G, color.B, color.A};
        }
    }
    // The first key decides how many numbers the others need: "0 1, 1 2 3" fails with one against
    // two, and so does a text among numbers.
    if (numbers.size() > 4 || (!track.Keys.empty() && numbers.size() != count)) fail();
    count = numbers.size();
    // One number goes to all four places, so "scale" changes evenly and "scale.y" finds it at the
    // component that its mask picks. Two or three numbers are filled up with 0.
    for (std::size_t i = 0; i < 4 && count > 0; ++i)
        key.Value[i] = count == 1 ? numbers[0] : i < count ? numbers[i] : 0.0f;
    return key;
}

// Clips inside a clip can bring tracks for one value; they follow each other.
void ClipReader::AddTrack(pugi::xml_node node, ClipTrack track) {
    for (ClipTrack& present : _clip->Tracks) {
        if (present.Node != track.Node || present.Value != track.Value || present.Mask != track.Mask ||
            present.IsAdded != track.IsAdded)
            continue;
        // A new track must lie wholly before or after the keys merged so far; touching at one
        // moment is allowed. From an end at 1 with value 0 to a smooth start at 2 with value 1,
        // the value passes 0.5 at 1.5.
        const bool isLater = track.Keys.front().Time >= present.Keys.back().Time;
        const bool isEarlier = track.Keys.back().Time <= present.Keys.front().Time;
        if ((!isLater && !isEarlier) || present.IsText != track.IsText)
            _file.Fail(node, "two tracks change \"" + track.Value + "\" of \"" + track.Node + "\" at the same time.");
        present.Keys.insert(isLater ? present.Keys.end() : present.Keys.begin(), track.Keys.begin(), track.Keys.end());
        return;
    }
    _clip->Tracks.push_back(std::move(track));
}

void ClipReader::AddCall(ClipCall call) {
    std::vector<ClipCall>& calls = _clip->Calls;
    // Calls at the same time keep the order in which they were added. CallBetween and the length
    // of the clip rely on the sorting.
    const auto place = std::upper_bound(calls.begin(), calls.end(), call.Time,
                                        [](float time, const ClipCall& other) { return time < other.Time; });
    calls.insert(place, std::move(call));
}

void ClipReader::ReadCall(pugi::xml_node node) {
    ClipCall call;
    call.Time = _file.Number(node, "at", 0.0f);
    if (!(call.Time >= 0.0f)) _file.Fail(node, "nothing happens before the start.");
    if (std::string_view(node.name()) == "Sound") {
        _file.Allow(node, {"at", "clip", "volume"});
        call.Sound = _file.Required(node, "clip");
        if (!IsClipSound(call.Sound)) _file.Fail(node, "there is no sound \"" + call.Sound + "\".");
        call.Volume = _file.Number(node, "volume", 1.0f);
    } else {
        _file.Allow(node, {"at", "node", "action", "number"});
        call.Node = _file.Text(node, "node");
        call.Action = _file.Required(node, "action");
        call.Number = _file.Number(node, "number", 0.0f);
    }
    AddCall(std::move(call));
}

// Another clip, as if its tracks stood here.
void ClipReader::ReadPlay(pugi::xml_node node) {
    _file.Allow(node, {"at", "node", "clip", "speed"});
    const float at = _file.Number(node, "at", 0.0f);
    const float speed = _file.Number(node, "speed", 1.0f);
    if (!(at >= 0.0f) || !(speed > 0.0f)) _file.Fail(node, "a clip inside a clip plays forwards, from 0 on.");
    const std::string prefix = _file.Text(node, "node");
    // Leaves out the slash when either side is empty: an empty path under "Panel" is "Panel"
    // itself.
    const auto under = [&prefix](const std::string& path) {
        return prefix.empty() || path.empty() ? prefix + path : prefix + "/" + path;
    };
    // Only tracks and calls are taken over, not the length or the wrap. The loops below change
    // copies, because the loaded clip is shared.
    const std::shared_ptr<const Clip> other = Clip::Load(_file.Required(node, "clip"));
    for (ClipTrack track : ClipData::Of(*other).Tracks) {
        track.Node = under(track.Node);
        for (ClipKey& key : track.Keys) {
            // With at = 0.5 and speed 2, a key at 3 moves to 0.5 + 1.5 = 2. Slopes are per second,
            // so twice the speed makes them twice as steep.
            key.Time = at + key.Time / speed;
            for (int i = 0; i < 4; ++i) {
                key.SlopeIn[i] *= speed;
                key.SlopeOut[i] *= speed;
            }
        }
        AddTrack(node, std::move(track));
    }
    for (ClipCall call : ClipData::Of(*other).Calls) {
        call.Node = under(call.Node);
        call.Time = at + call.Time / speed;
        AddCall(std::move(call));
    }
}

std::shared_ptr<const Clip> Clip::Load(std::string_view path) {
    return LoadOnce<Clip>(path, [](const MotionFile& file, std::string name) {
        const pugi::xml_node top = file.Top("Clip");
        // ClipReader::Read doesn't check the attributes of the node it gets, so its callers here
        // do.
        file.Allow(top, {"length", "wrap"});
        return ClipReader::Read(file, top, std::move(name));
    });
}

std::shared_ptr<const Clip> Clip::Read(std::string_view xml, std::string name) {
    const MotionFile file(name, std::string(xml));
    const pugi::xml_node top = file.Top("Clip");
    file.Allow(top, {"length", "wrap"});
    return ClipReader::Read(file, top, std::move(name));
}

// The old list is dropped first, so an empty text gives an empty list. Repeated blanks are passed
// over.
void ParseValue(std::string_view paths, std::vector<ClipRef>& clips) {
    clips.clear();
    for (const std::string& path : Split(paths, ' '))
        if (!path.empty()) clips.push_back(Clip::Load(path));
}

}
