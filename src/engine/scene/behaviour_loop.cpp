/*
 * Decides which behaviours get their start and their steps, and in which order. An enabled
 * behaviour waits in _starting until StartPending has called OnStart, then joins a list for each
 * step it may override, and Run walks one such list. The bits in _listed say where it stands, so
 * it is never listed twice, and lists are cleaned while they are walked instead of when something
 * is disabled. What a class doesn't override is learnt from the first calls and remembered in
 * _known.
 */
#include "engine/scene/behaviour_loop.h"

#include "engine/scene/access.h"

namespace Engine {

namespace {
// The bit after those of the three steps, 1, 2 and 4, in the same _listed.
constexpr std::uint8_t startBit = 8;

bool IsEarlier(const Behaviour* a, const Behaviour* b) {
    return BehaviourAccess::Order(*a) < BehaviourAccess::Order(*b);
}
}

void BehaviourLoop::Add(Behaviour& behaviour) {
    if (behaviour._hasStarted) return AddToSteps(behaviour);
    if (behaviour._listed & startBit) return;
    behaviour._listed |= startBit;
    _starting.push_back(&behaviour);
}

void BehaviourLoop::AddToSteps(Behaviour& behaviour) {
    for (int step = 0; step < StepCount; ++step) {
        const std::uint8_t bit = std::uint8_t(1 << step);
        // One that was disabled and enabled again before the next Run still has its bit and its
        // old place.
        if (!(behaviour._steps & bit) || (behaviour._listed & bit)) continue;
        behaviour._listed |= bit;
        _lists[step].Joining.push_back(&behaviour);
    }
}

bool BehaviourLoop::Wants(const Behaviour& behaviour, std::uint8_t bit) {
    return behaviour._isRunning && (behaviour._steps & bit);
}

void BehaviourLoop::Run(Step step) {
    List& list = _lists[step];
    if (!list.Joining.empty()) {
        // Present is already in order, so only the newcomers are sorted and then merged in. Those
        // enabled during the walk below land in Joining and wait for the next Run, which keeps
        // Present from growing under the loop.
        std::ranges::sort(list.Joining, IsEarlier);
        std::vector<Behaviour*> all;
        all.reserve(list.Present.size() + list.Joining.size());
        std::ranges::merge(list.Present, list.Joining, std::back_inserter(all), IsEarlier);
        list.Present = std::move(all);
        list.Joining.clear();
    }
    const std::uint8_t bit = std::uint8_t(1 << step);
    std::size_t kept = 0;
    for (std::size_t i = 0; i < list.Present.size(); ++i) {
        Behaviour& behaviour = *list.Present[i];
        if (Wants(behaviour, bit)) BehaviourAccess::Step(behaviour, step);
        // Asked again, because the step may have disabled the behaviour or, as the base version,
        // cleared its bit. kept never passes i, so no entry is overwritten before its turn.
        if (Wants(behaviour, bit))
            list.Present[kept++] = &behaviour;
        else
            behaviour._listed &= std::uint8_t(~bit);
    }
    list.Present.resize(kept);
}

void BehaviourLoop::StartPending() {
    // OnStart may enable others, which fill _starting anew; they start in the same call.
    while (!_starting.empty()) {
        std::vector<Behaviour*> starting = std::exchange(_starting, {});
        std::ranges::sort(starting, IsEarlier);
        for (Behaviour* behaviour : starting)
            behaviour->_listed &= std::uint8_t(~startBit);
        for (Behaviour* behaviour : starting) {
            // It may have been disabled by one that started before it. It then stays unstarted,
            // and the next enable queues it again.
            if (!behaviour->_isRunning || behaviour->_hasStarted) continue;
            behaviour->_hasStarted = true;
            if (const auto known = _known.find(typeid(*behaviour)); known != _known.end())
                behaviour->_steps = known->second;
            BehaviourAccess::Start(*behaviour);
            if (behaviour->_isRunning) AddToSteps(*behaviour);
        }
    }
}

void BehaviourLoop::LeaveStep(Behaviour& behaviour, Step step) {
    const std::uint8_t bit = std::uint8_t(1 << step);
    behaviour._steps &= std::uint8_t(~bit);
    // Starts from 7, all three steps. A class without OnLateStep loses bit 2 and is left with 5,
    // which StartPending gives to its later behaviours.
    _known.try_emplace(typeid(behaviour), std::uint8_t(7)).first->second &= std::uint8_t(~bit);
}

void BehaviourLoop::Prune() {
    const auto isGone = [](const Behaviour* behaviour) { return !behaviour->IsAlive(); };
    for (List& list : _lists) {
        std::erase_if(list.Present, isGone);
        std::erase_if(list.Joining, isGone);
    }
    std::erase_if(_starting, isGone);
}

}
