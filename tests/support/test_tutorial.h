/*
 * Replaces the tutorial with fixed answers: two public flags decide every query, playing and
 * tapping do nothing, and completed steps are written down for the test to check.
 */
#pragma once

#include <vector>

#include "services/tutorial/tutorial_service.h"

// Teaches nothing, and is as far as the test says.
struct TestTutorial final : Tavren::Services::ITutorialService {
    explicit TestTutorial(bool hasCompleted = true) : HasCompleted(hasCompleted) {}

    bool HasCompleted;
    bool HasAvailable = false;
    // In order of the calls, repeats included. Adding a step leaves HasCompleted as it was.
    std::vector<Tavren::Models::TutorialStep> Completed;

    Engine::Ready<bool> HasCompletedAsync() override { return HasCompleted; }
    // The same answer for every step, whichever is asked about.
    Engine::Ready<bool> HasCompletedAsync(Tavren::Models::TutorialStep) override { return HasCompleted; }
    Engine::Ready<bool> HasAvailableAsync(Tavren::Models::TutorialStep, Tavren::Models::TutorialStep) override {
        return HasAvailable;
    }
    void Play(Tavren::Models::Shared<Tavren::Models::TutorialStepContext>) override {}
    Engine::Task<> PlayAsync(Tavren::Models::Shared<Tavren::Models::TutorialStepContext>) override { return {}; }
    Engine::Task<> CloseAsync() override { return {}; }
    Engine::Ready<> TapAsync(Tavren::Models::TutorialStep) override { return {}; }
    Engine::Ready<> CompleteAsync(Tavren::Models::TutorialStep step) override {
        Completed.push_back(step);
        return {};
    }
};
