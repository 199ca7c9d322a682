#pragma once

#include <string>
#include <string_view>

#include "engine/input/input_event.h"
#include "engine/scene/behaviour.h"
#include "support/test_world.h"

// Somebody who plays: with one finger, through the same events as a window's.
//
//   Player player(world);
//   player.Tap("_playButton");                     by name; "SettingsOverlay/_closeButton" where there are several
//   player.Tap(*overlay->_nameInput);
//   player.Type("Ayrton");
//   player.Swipe("_cars", {-600, 0});
//
// What a player could not tap is refused with an error that says why.
class Player {
public:
    // What is meant: a name, an object, a behaviour or a point of the screen.
    class Target {
    public:
        Target(const char* name) : _name(name) {}
        Target(std::string name) : _name(std::move(name)) {}
        Target(Engine::SceneObject& object) : _object(&object) {}
        Target(Engine::Behaviour& behaviour) : _object(&behaviour.Object()) {}
        Target(Engine::Vector2 point) : _point(point) {}

    private:
        friend Player;
        std::string _name;
        Engine::SceneObject* _object = nullptr;
        Engine::Vector2 _point;
    };

    explicit Player(TestWorld& world) : _world(world) {}

    void Tap(const Target& target);
    void Hold(const Target& target, double seconds);
    // Comes to rest before the finger is lifted.
    void Drag(const Target& from, const Target& to, double seconds = 0.4);
    void DragBy(const Target& from, Engine::Vector2 way, double seconds = 0.4);
    // Is lifted while it moves, so that lists go on rolling.
    void Swipe(const Target& from, Engine::Vector2 way, double seconds = 0.12);
    void Wheel(const Target& over, float notches);
    void Type(std::string_view text);
    void Press(Engine::Key key);

    // The parts of the above. Before something is bought they look at it; only a bare point is tapped at once.
    void Down(const Target& target);
    void MoveTo(Engine::Vector2 point, double seconds = 0.0);
    void Up();

    // Empty when the player can tap it now.
    std::string WhyNot(const Target& target) const;
    // The topmost one of that name that is active; raises an error when there is none.
    Engine::SceneObject& Find(std::string_view name) const;

private:
    Engine::Vector2 PointOf(const Target& target) const;
    Engine::Vector2 Reach(const Target& target) const;
    void Feed(Engine::InputEvent event);
    void LookAt(const Target& target);

    TestWorld& _world;
    Engine::Vector2 _finger;
    const Engine::SceneObject* _tapped = nullptr;  // only compared
    double _tappedAt = -1.0;
};
