/*
 * Runs the sandbox loader against a renderer that only notes each reported value, and checks how
 * long it takes.
 */
#include "screens/developer/sandbox_loader.h"

#include <gtest/gtest.h>

#include "framework/loading_service.h"
#include "support/test_world.h"

namespace {

struct Bar final : Lumo::ILoadingRenderer {
    std::vector<float> Progress;
    void Enable(const Lumo::ISceneReference*) override {}
    void Disable(const Lumo::ISceneReference*) override {}
    void Report(const Lumo::FluentProgress& progress) override { Progress.push_back(progress.Value); }
    void RenderException(const std::exception_ptr&) override {}
};

TEST(SandboxLoader, FillsTheBarWithinASecond) {
    Bar bar;
    TestWorld world;
    Tavren::Services::SandboxLoader loader;
    const Engine::Task<> loaded = loader.OnAfterLoadAsync(nullptr, &bar);
    world.Seconds(0.9);
    EXPECT_FALSE(loaded.IsDone());
    world.Seconds(0.2);
    EXPECT_TRUE(loaded.IsDone());
    // Fifty steps of 0.02, beginning at 0: the last is 49 / 50 = 0.98, so a full bar isn't
    // reported.
    ASSERT_EQ(bar.Progress.size(), 50u);
    EXPECT_FLOAT_EQ(bar.Progress.front(), 0.0f);
    EXPECT_FLOAT_EQ(bar.Progress.back(), 0.98f);
}

}
