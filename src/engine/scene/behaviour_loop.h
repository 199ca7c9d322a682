#pragma once

#include <typeindex>

#include "engine/scene/behaviour.h"

namespace Engine {

// The steps of all running behaviours, in the order in which they were made. A behaviour that overrides none of them
// costs nothing after its first frame.
class BehaviourLoop {
public:
    enum Step : std::uint8_t { Frame, Late, Physics, StepCount };

    // Enabled ones; the lists drop those that no longer are by themselves.
    void Add(Behaviour& behaviour);
    void Run(Step step);
    // Starts who was enabled and has not started yet, also those that come while it does.
    void StartPending();
    void LeaveStep(Behaviour& behaviour, Step step);
    // Drops the destroyed ones, before their memory goes.
    void Prune();

private:
    struct List {
        std::vector<Behaviour*> Present;
        std::vector<Behaviour*> Joining;
    };
    void AddToSteps(Behaviour& behaviour);
    static bool Wants(const Behaviour& behaviour, std::uint8_t bit);

    std::array<List, StepCount> _lists;
    std::vector<Behaviour*> _starting;
    // Which steps a class overrides, as far as known from its earlier behaviours.
    std::unordered_map<std::type_index, std::uint8_t> _known;
};

}
