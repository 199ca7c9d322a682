/*
 * Moves between small scenes through Lumo::AsyncScenesService and checks the order of loading,
 * storing, rendering and recovering. The stage, the storage and the loading renderer all write
 * into one events list, and TakeEvents hands it over and empties it, so each comparison covers one
 * step of a test. Scenes are XML files written to a temporary folder; Begin builds the world from
 * them and starts in Root, BeginInHub goes on to Main. When Core can't render, the service falls
 * back to Main, and if that fails too the renderer shows the error.
 */
#include <gmock/gmock.h>

#include <fstream>

#include "base/scene_loaders.h"
#include "framework/async_scenes_service.h"
#include "framework/loading_service.h"
#include "support/temporary_folder.h"
#include "support/test_world.h"

using namespace Engine;
using namespace Tavren::Services;
using testing::ElementsAre;

namespace {

// What happened, in order. Progress reports are left out.
std::vector<std::string> events;

std::vector<std::string> TakeEvents() {
    return std::exchange(events, {});
}

struct Ticket {
    std::string Name;
};

}

// The scene's own screen. It does what its ticket says.
struct TestStage : Behaviour, Lumo::ISceneEntry, Lumo::ISceneEntryOf<Ticket> {
    VALUE(bool, _isBroken);
    void OnWake() override { events.push_back("wake " + Object().Scene()->Name()); }
    void OnDestroy() override { events.push_back("gone"); }
    Task<> RenderAsync() override {
        // This method is no coroutine, so the exception leaves the call itself and not through the
        // task; the service has to cope with both, as the other RenderAsync fails inside its task.
        if (_isBroken) throw IoException("The stage is broken.");
        events.push_back("plain");
        return {};
    }
    Task<> RenderAsync(std::shared_ptr<const Ticket> ticket) override {
        events.push_back(ticket->Name);
        co_await WaitFrame();
        // The name of the ticket picks the failure, a frame after the render began.
        if (ticket->Name == "forged") throw IoException("The ticket is forged.");
        if (ticket->Name == "returned") throw CanceledException();
    }
};
BEHAVIOUR(TestStage)

namespace {

struct TestStorage final : IBufferedStorageService {
    bool Persist() override {
        events.push_back("persist");
        return true;
    }
    void Inflate() override {}
};

struct TestRenderer final : Lumo::ILoadingRenderer {
    bool IsShown = true;
    std::vector<float> Progress;
    void Enable(const Lumo::ISceneReference* scene) override {
        IsShown = true;
        events.push_back("loading " + scene->Name());
    }
    void Disable(const Lumo::ISceneReference*) override {
        IsShown = false;
        events.push_back("hide");
    }
    void Report(const Lumo::FluentProgress& progress) override { Progress.push_back(progress.Value); }
    void RenderException(const std::exception_ptr& error) override {
        events.push_back("alert " + Describe(error).Message);
    }
};

// Its scene has no file in the temporary folder, so loading it must fail although the loader is
// registered.
struct NightLoader final : Lumo::ISceneLoader {
    struct Reference final : Lumo::ISceneReference {
        std::string Name() const override { return "Night"; }
        int Index() const override { return 3; }
    } Night;
    const Lumo::ISceneReference& Scene() const override { return Night; }
    Task<> OnBeforeLoadAsync(Lumo::ILoadingRenderer*) override { return {}; }
    Task<> OnAfterLoadAsync(Engine::Scene*, Lumo::ILoadingRenderer*) override { return {}; }
};

class ScenesTest : public testing::Test {
protected:
    ::Testing::TemporaryFolder Assets;
    TestStorage Storage;
    TestRenderer Renderer;
    std::optional<TestWorld> World;
    std::optional<Lumo::AsyncScenesService> Service;
    Lumo::IScenesService* Scenes = nullptr;

    void Write(const std::string& scene, const std::string& content) {
        std::ofstream(Assets.Path / "templates/scenes" / (scene + ".xml")) << "<Scene>" << content << "</Scene>";
    }
    void SetUp() override {
        std::filesystem::create_directories(Assets.Path / "templates/scenes");
        Write("Root", R"(<Object name="boot"/>)");
        Write("Main", R"(<Object name="other"/><TestStage name="Behaviour"/>)");
        // In Main the stage sits on Behaviour, in Core on Behaviours beside a Behaviour that has
        // none; the entry must be found either way.
        Write("Core", R"(<Object name="Behaviour"/><TestStage name="Behaviours"/>)");
    }
    // In the boot scene, as the game starts.
    void Begin() {
        // A second Begin in the same test replaces the earlier world, and so works with templates
        // that were rewritten in between.
        World.emplace(TestWorldOptions{.Assets = Assets.Path});
        World->Until(Engine::Scenes::LoadAsync("Root").Finished());
        Service.emplace(
            Many<Lumo::ISceneLoader>({std::make_shared<RootLoader>(Storage), std::make_shared<MainLoader>(Storage),
                                      std::make_shared<CoreLoader>(Storage), std::make_shared<NightLoader>()}),
            &Renderer);
        Scenes = &*Service;
        TakeEvents();
    }
    void BeginInHub() {
        Begin();
        World->Until(Scenes->OpenAsync<MainLoader>());
        TakeEvents();
    }
    void TearDown() override { World.reset(); }

    static std::vector<std::string> Loaded() {
        std::vector<std::string> names;
        for (const Scene* scene : Engine::Scenes::Loaded())
            names.push_back(scene->Name());
        return names;
    }
    static std::shared_ptr<const Ticket> Give(std::string name) {
        return std::make_shared<const Ticket>(Ticket{std::move(name)});
    }
};

TEST_F(ScenesTest, SwitchFromOneToTheOther) {
    Begin();
    const Task<> opening = Scenes->OpenAsync<MainLoader>();
    EXPECT_TRUE(Renderer.IsShown);
    // Whoever asks meanwhile isn't heard.
    EXPECT_TRUE(Scenes->OpenAsync<CoreLoader>(Give("late")).IsDone());
    World->Until(opening);
    // No trace of late or of Core: a request during a switch is dropped, not queued. Root has no
    // stage, so there is no gone either.
    EXPECT_THAT(TakeEvents(), ElementsAre("loading Main", "persist", "wake Main", "plain", "hide"));
    EXPECT_THAT(Loaded(), ElementsAre("Main"));
    EXPECT_EQ(Engine::Scenes::Active()->Name(), "Main");
    ASSERT_FALSE(Renderer.Progress.empty());
    // Progress may stand still but must not go back, and it ends at exactly 1.
    EXPECT_TRUE(std::ranges::is_sorted(Renderer.Progress));
    EXPECT_EQ(Renderer.Progress.back(), 1.0f);

    // The race writes everything down before it loads, and gets its argument.
    World->Until(Scenes->OpenAsync<CoreLoader>(Give("race")));
    // The new stage wakes before the old one goes, and only then is it rendered with its ticket.
    EXPECT_THAT(TakeEvents(), ElementsAre("loading Core", "persist", "wake Core", "gone", "race", "hide"));
    EXPECT_THAT(Loaded(), ElementsAre("Core"));
    // A null ticket leads to the RenderAsync without an argument.
    World->Until(Scenes->OpenAsync<MainLoader>(std::shared_ptr<const Ticket>()));
    EXPECT_THAT(TakeEvents(), ElementsAre("loading Main", "persist", "wake Main", "gone", "plain", "hide"));
}

TEST_F(ScenesTest, AFailedLoadLeavesThePlayerWhereHeWas) {
    BeginInHub();
    EXPECT_THROW(World->Until(Scenes->OpenAsync<NightLoader>()), ArgumentException);
    // NightLoader does nothing before loading, so there is no persist; hide takes the loading
    // screen away and the hub stays.
    EXPECT_THAT(TakeEvents(), ElementsAre("loading Night", "hide"));
    EXPECT_EQ(Engine::Scenes::Active()->Name(), "Main");
    World->Until(Scenes->OpenAsync<CoreLoader>(Give("race")));
    EXPECT_THAT(Loaded(), ElementsAre("Core"));
}

TEST_F(ScenesTest, ASceneThatCantRenderIsLeftForTheHub) {
    for (const char* ticket : {"forged", "returned"}) {
        BeginInHub();
        // The two tickets fail with different exceptions, so any will do; the caller hears of it
        // even though the hub has been loaded again.
        EXPECT_ANY_THROW(World->Until(Scenes->OpenAsync<CoreLoader>(Give(ticket))));
        EXPECT_THAT(TakeEvents(), ElementsAre("loading Core", "persist", "wake Core", "gone", ticket, "loading Main",
                                              "persist", "wake Main", "gone", "plain", "hide"));
        EXPECT_THAT(Loaded(), ElementsAre("Main"));
        // Also a hub that fails over what it was opened with.
        EXPECT_ANY_THROW(World->Until(Scenes->OpenAsync<MainLoader>(Give(ticket))));
        EXPECT_EQ(events.back(), "hide");
        EXPECT_THAT(Loaded(), ElementsAre("Main"));
        World.reset();
    }
}

TEST_F(ScenesTest, WithoutAnySceneThePlayerIsTold) {
    Write("Main", R"(<TestStage name="Behaviour" isBroken="true"/>)");
    Begin();
    EXPECT_THROW(World->Until(Scenes->OpenAsync<MainLoader>()), IoException);
    // When the hub itself is broken there is nothing to fall back to: one attempt, then the alert,
    // and no hide.
    EXPECT_THAT(TakeEvents(), ElementsAre("loading Main", "persist", "wake Main", "alert The stage is broken."));

    Write("Main", R"(<Object name="Behaviour"/>)");
    Begin();
    World->ExpectError("can't find scene entry Main");
    // The stage takes a Ticket and gets an int, so Core fails and the way back ends in a hub
    // without an entry.
    EXPECT_THROW(World->Until(Scenes->OpenAsync<CoreLoader>(std::make_shared<const int>(1))),
                 InvalidOperationException);
    // Here gone is the stage of Core leaving as Main loads; the alert names the hub's failure.
    EXPECT_THAT(TakeEvents(), ElementsAre("loading Core", "persist", "wake Core", "loading Main", "persist", "gone",
                                          "alert can't find scene entry Main"));
}

TEST_F(ScenesTest, ALoaderIsFoundByItsOwnClass) {
    struct UnknownLoader {};
    Begin();
    const Task<> opening = Scenes->OpenAsync<UnknownLoader>();
    // The failure is there at once, inside the task; its text says TLoader and not the name of the
    // class.
    ASSERT_TRUE(opening.IsFinished());
    EXPECT_EQ(Describe(opening.Failure()).Message, "can't find scene loader for TLoader");
    World->Until(Scenes->OpenAsync<MainLoader>());
    World->Until(Scenes->RecoverAsync(nullptr));  // there is nothing to recover from
    // RecoverAsync with null has added no event.
    EXPECT_THAT(TakeEvents(), ElementsAre("loading Main", "persist", "wake Main", "plain", "hide"));
}

}
