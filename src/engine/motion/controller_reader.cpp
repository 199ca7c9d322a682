/*
 * Turns the XML of an animator controller into its data in two passes over the children of the top
 * element. The first pass collects switches and states, the second the ways between them, since a
 * way names both and is stored with the index of its state. The reader fills one shared data
 * object and hands it out only when both passes are through; a mistake raises an error before
 * that. Loading by path goes through the store of LoadOnce, while reading from text parses anew at
 * each call.
 */
#include <algorithm>

#include "engine/core/text.h"
#include "engine/motion/clip_reader.h"

namespace Engine {

// Gives the index that AnimatorWay::To holds, or -1 for an unknown name. The order of States must
// therefore stay as it is once ways have been read.
int ControllerData::FindState(std::string_view name) const {
    for (std::size_t i = 0; i < States.size(); ++i)
        if (States[i].Name == name) return int(i);
    return -1;
}

class ControllerReader {
public:
    static std::shared_ptr<const AnimatorController> Read(const MotionFile& file, std::string path) {
        ControllerReader reader(file);
        // Set before the states are read, because ReadState builds the path of a state's own clip
        // from it.
        reader._controller->_path = std::move(path);
        const pugi::xml_node top = file.Top("Controller");
        file.Allow(top, {});
        for (const pugi::xml_node node : top.children())
            reader.ReadName(node);
        if (reader._controller->States.empty()) file.Fail(top, "a controller needs a state.");
        // Ways lead to states that may stand further down.
        std::size_t state = 0;
        // The counter fits because ReadName has pushed exactly one state for each State element,
        // in the same order.
        for (const pugi::xml_node node : top.children())
            if (std::string_view(node.name()) == "State")
                reader._controller->States[state++].Ways = reader.ReadWays(node);
            else if (std::string_view(node.name()) == "Any")
                reader._controller->AnyWays = reader.ReadWays(node);
        return reader._controller;
    }

private:
    explicit ControllerReader(const MotionFile& file) : _file(file) {}

    void ReadName(pugi::xml_node node) {
        const std::string_view element = node.name();
        if (element == "Switch") {
            _file.Allow(node, {"name", "on"});
            // Only the text "true" switches it on; a missing "on" leaves it off.
            _controller->Switches.push_back({_file.Required(node, "name"), _file.Text(node, "on") == "true"});
        } else if (element == "State") {
            ReadState(node);
        } else if (node.type() == pugi::node_element && element != "Any") {
            // Nodes that are no elements, such as XML comments, pass without an error. Any is left
            // to the second pass.
            _file.Fail(node, "there is no such part of a controller: expected Switch, State or Any.");
        }
    }

    void ReadState(pugi::xml_node node) {
        _file.Allow(node, {"name", "clip", "speed", "length", "wrap"});
        AnimatorState state{.Name = _file.Required(node, "name"), .Speed = _file.Number(node, "speed", 1.0f)};
        // Asked before the state is added, or it would find itself. FindState returns the first
        // match, so a second state of the same name could not be reached.
        if (_controller->FindState(state.Name) >= 0) _file.Fail(node, "there is another state of this name.");
        const std::string clip = _file.Text(node, "clip");
        // The attribute goes before content inside the element. With neither, the state keeps the
        // clip it has by default.
        if (!clip.empty())
            state.Clip = Clip::Load(clip);
        else if (node.child("Track") || node.child("Call") || node.child("Sound") || node.child("Play"))
            state.Clip = ClipReader::Read(_file, node, _controller->Path() + "/" + state.Name);
        _controller->States.push_back(std::move(state));
    }

    std::vector<AnimatorWay> ReadWays(pugi::xml_node parent) {
        std::vector<AnimatorWay> ways;
        for (const pugi::xml_node node : parent.children("Way")) {
            _file.Allow(node, {"to", "when", "fade"});
            AnimatorWay way{.To = _controller->FindState(_file.Required(node, "to")),
                            .Fade = _file.Number(node, "fade", 0.0f)};
            if (way.To < 0) _file.Fail(node, "there is no state \"" + _file.Text(node, "to") + "\".");
            // With a switch Show, when="!Show end" sets IsAtEnd and adds one condition: Show, no
            // trigger, Value false. Doubled spaces yield empty words, which are skipped.
            for (std::string word : Split(_file.Required(node, "when"), ' ')) {
                if (word.empty()) continue;
                if (word == "end")
                    way.IsAtEnd = true;
                else
                    way.When.push_back(ReadCondition(node, std::move(word)));
            }
            ways.push_back(std::move(way));
        }
        return ways;
    }

    // "Show" and "!Show" ask for a switch; every other name is a trigger.
    AnimatorWay::Condition ReadCondition(pugi::xml_node node, std::string word) {
        // front() needs a word that isn't empty, which ReadWays makes sure of.
        const bool isOff = word.front() == '!';
        if (isOff) word.erase(0, 1);
        const std::vector<ControllerData::Switch>& switches = _controller->Switches;
        const bool isSwitch = std::any_of(switches.begin(), switches.end(),
                                          [&word](const ControllerData::Switch& one) { return one.Name == word; });
        if (isOff && !isSwitch) _file.Fail(node, "there is no switch \"" + word + "\".");
        std::vector<std::string>& triggers = _controller->Triggers;
        // A trigger is declared just by being used, and is listed once however many ways ask for
        // it.
        if (!isSwitch && std::find(triggers.begin(), triggers.end(), word) == triggers.end()) triggers.push_back(word);
        return {.Name = std::move(word), .IsTrigger = !isSwitch, .Value = !isOff};
    }

    const MotionFile& _file;
    std::shared_ptr<ControllerData> _controller = std::make_shared<ControllerData>();
};

std::shared_ptr<const AnimatorController> AnimatorController::Load(std::string_view path) {
    // The lambda captures nothing, so that it converts to the plain function pointer that LoadOnce
    // takes.
    return LoadOnce<AnimatorController>(
        path, [](const MotionFile& file, std::string name) { return ControllerReader::Read(file, std::move(name)); });
}

std::shared_ptr<const AnimatorController> AnimatorController::Read(std::string_view xml, std::string name) {
    return ControllerReader::Read(MotionFile(name, std::string(xml)), name);
}

}
