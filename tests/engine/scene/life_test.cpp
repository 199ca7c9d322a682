/*
 * Puts small behaviours through changes of activity, parent and lifetime in a TestWorld and checks
 * which calls reach them and how long their memory stays usable. A Witness appends call names to
 * one string, which a test compares literally or hands to ExpectSound, where rules of order take
 * the place of an exact sequence. The world moves on only when a test runs frames, so checks on
 * both sides of world.Frames tell immediate effects from those that wait for the frame. A Sleeper
 * adds a suspended coroutine and a subscription, to see what they keep once the object is gone.
 */
#include <gtest/gtest.h>

#include "support/test_world.h"

using namespace Engine;

namespace {

// Writes down what it hears and does something at one of the calls.
struct Witness : Behaviour {
    // Names are parted by spaces, and the trailing space counts when a test compares the whole
    // string.
    std::string Heard;
    std::function<void(Witness&, const std::string&)> React;

    // The call is recorded before React runs, so a reaction finds its own call at the end of
    // Heard, and the record stays even if React throws.
    void Hear(const std::string& call) {
        Heard += call + " ";
        if (React) React(*this, call);
    }
    void OnWake() override { Hear("wake"); }
    void OnEnable() override { Hear("enable"); }
    void OnStart() override { Hear("start"); }
    void OnStep() override { Hear("step"); }
    void OnLateStep() override { Hear("late"); }
    void OnPhysicsStep() override { Hear("physics"); }
    void OnDisable() override { Hear("disable"); }
    void OnDestroy() override { Hear("destroy"); }
};

// What a behaviour heard so far must make sense, whatever was done in between.
void ExpectSound(const Witness& witness, const std::string& context) {
    // The flags replay the record from its beginning; an empty record passes, as for a behaviour
    // that was never active.
    bool isAwake = false;
    bool isEnabled = false;
    bool hasStarted = false;
    bool isDestroyed = false;
    std::istringstream calls(witness.Heard);
    for (std::string call; calls >> call;) {
        EXPECT_FALSE(isDestroyed) << call << " after destroy: " << context;
        if (call == "wake") {
            // std::exchange raises the flag and returns its former value, so a second wake fails
            // here.
            EXPECT_FALSE(std::exchange(isAwake, true)) << context;
        } else if (call == "enable") {
            EXPECT_TRUE(isAwake && !std::exchange(isEnabled, true)) << witness.Heard << context;
        } else if (call == "disable") {
            EXPECT_TRUE(std::exchange(isEnabled, false)) << witness.Heard << context;
        } else if (call == "start") {
            EXPECT_TRUE(isEnabled && !std::exchange(hasStarted, true)) << witness.Heard << context;
        } else if (call == "destroy") {
            // Destroy needs an earlier wake and no open enable: "wake enable destroy" fails, "wake
            // enable disable destroy" passes.
            EXPECT_TRUE(isAwake && !isEnabled) << witness.Heard << context;
            isDestroyed = true;
        } else {
            // Steps of the three kinds end up here and are sound only while enabled and after the
            // start.
            EXPECT_TRUE(isEnabled && hasStarted) << witness.Heard << context;
        }
    }
}

TEST(Life, CallsComeInTheirOrder) {
    TestWorld world;
    const Ref<SceneObject> object = SceneObject::Create("object");
    Witness& witness = object->Add<Witness>();
    // Waking and enabling happen inside Add when the object is active; the start waits for a
    // frame.
    EXPECT_EQ(witness.Heard, "wake enable ");
    world.Frames(2);  // the second frame reaches the first physics step
    EXPECT_EQ(witness.Heard, "wake enable start step late physics step late ");
    witness.Heard.clear();
    object->SetActive(false);
    object->SetActive(true);
    witness.SetEnabled(false);
    // A frame while disabled must add nothing to the record.
    world.Frames(1);
    object->Destroy();
    EXPECT_EQ(witness.Heard, "disable enable disable ");
    // Destroy only marks the end: the Ref still holds and "destroy" is heard in the next frame. No
    // second disable comes, as the witness was disabled already.
    EXPECT_TRUE(object);
    world.Frames(1);
    EXPECT_EQ(witness.Heard, "disable enable disable destroy ");
    EXPECT_FALSE(object);
}

TEST(Life, EnableAndDisableFollowTheAncestors) {
    TestWorld world;
    const Ref<SceneObject> top = SceneObject::Create("top");
    const Ref<SceneObject> middle = SceneObject::Create("middle", &*top);
    const Ref<SceneObject> low = SceneObject::Create("low", &*middle);
    middle->SetActive(false);
    Witness& witness = low->Add<Witness>();
    // Below a hidden ancestor even the wake is held back.
    EXPECT_EQ(witness.Heard, "");
    top->SetActive(false);
    // middle is now active itself, but top still hides the whole branch, so nothing may be heard
    // yet.
    middle->SetActive(true);
    EXPECT_EQ(witness.Heard, "");
    top->SetActive(true);
    EXPECT_EQ(witness.Heard, "wake enable ");
    const Ref<SceneObject> hidden = SceneObject::Create("hidden");
    hidden->SetActive(false);
    low->SetParent(&*hidden);
    EXPECT_EQ(witness.Heard, "wake enable disable ");
    // Without a parent, only the object's own state counts, so it is enabled again, with no second
    // wake.
    low->SetParent(nullptr);
    EXPECT_EQ(witness.Heard, "wake enable disable enable ");
}

TEST(Life, AnObjectMayChangeOrEndAnythingInAnyCall) {
    const std::vector<std::pair<std::string, std::function<void(SceneObject&)>>> deeds{
        {"hides", [](SceneObject& target) { target.SetActive(false); }},
        {"hides and shows",
         [](SceneObject& target) {
             target.SetActive(false);
             target.SetActive(true);
         }},
        {"shows", [](SceneObject& target) { target.SetActive(true); }},
        {"destroys", [](SceneObject& target) { target.Destroy(); }},
        {"destroys at once", [](SceneObject& target) { target.DestroyNow(); }},
        {"adds below and destroys at once",
         [](SceneObject& target) {
             SceneObject::Create("late", &target)->Add<Witness>();
             target.DestroyNow();
             target.Add<Witness>();
             SceneObject::Create("too late", &target)->Add<Witness>();
         }},
        {"moves away", [](SceneObject& target) { target.SetParent(nullptr); }},
    };
    // Eight calls, four targets and seven deeds make 224 cases, each in a world of its own.
    for (const std::string call : {"wake", "enable", "start", "step", "late", "physics", "disable", "destroy"})
        for (const std::string name : {"top", "actor", "below", "beside"})
            for (const auto& [deed, act] : deeds) {
                const std::string context = " (at " + call + " " + deed + " " + name + ")";
                bool hasActed = false;
                std::map<std::string, Ref<SceneObject>> objects;
                TestWorld world;
                const Ref<SceneObject> top = SceneObject::Create("top");
                // The branch is built hidden, so that no wake is heard before React is set below.
                top->SetActive(false);
                objects["top"] = top;
                // These Refs keep the witnesses' memory, so that their records can be read after
                // the objects are destroyed.
                std::vector<Ref<Witness>> witnesses;
                // "actor" has to come before "below", which looks it up as its parent.
                for (const std::string one : {"actor", "below", "beside"}) {
                    objects[one] = SceneObject::Create(one, one == "below" ? &*objects["actor"] : &*top);
                    witnesses.emplace_back(objects[one]->Add<Witness>());
                    witnesses.emplace_back(objects[one]->Add<Witness>());
                }
                witnesses[0]->React = [&](Witness&, const std::string& heard) {
                    // hasActed is raised before the deed runs, so a deed that causes the same call
                    // again, such as hiding and showing during "enable", doesn't recurse.
                    if (heard == call && !std::exchange(hasActed, true)) act(*objects[name]);
                };
                // From here on the script reaches the eight calls: showing wakes and enables, the
                // frames bring start and steps, hiding disables, and the end destroys. It goes on
                // unchanged even if the deed has already destroyed top.
                top->SetActive(true);
                world.Frames(3);
                top->SetActive(false);
                world.Frames(1);
                top->SetActive(true);
                world.Frames(2);
                top->Destroy();
                world.Frames(1);
                objects.clear();
                world.Frames(1);
                for (const Ref<Witness>& witness : witnesses)
                    ExpectSound(*witness, context);
                // Guards against a case that passes only because its call never came.
                EXPECT_TRUE(hasActed) << context;
            }
}

TEST(Life, AFailureKeepsNobodyElseFromTheirTurn) {
    TestWorld world;
    world.ExpectError("Witness::OnWake");
    world.ExpectError("Witness::OnStep");
    const Ref<SceneObject> object = SceneObject::Create("object");
    object->SetActive(false);
    Witness& failing = object->Add<Witness>();
    Witness& other = object->Add<Witness>();
    failing.React = [](Witness& self, const std::string& call) {
        // The second condition holds in the first step alone, where the record ends with "start
        // step"; it also shows that a failed wake doesn't stop the later calls.
        if (call == "wake" || (call == "step" && self.Heard.ends_with("start step ")))
            throw InvalidOperationException("no");
    };
    object->SetActive(true);
    world.Frames(1);
    EXPECT_EQ(other.Heard, "wake enable start step late ");
}

struct Sleeper : Behaviour {
    int Passed = 0;
    Subject<int> Stream;
    int Sum = 0;

    Task<> WaitFor(Task<> signal) {
        // signal is a parameter by value, so the coroutine's own frame holds it while waiting.
        co_await signal;
        ++Passed;
        // In the test that completes the signal, the object is long destroyed here, so these three
        // lines check that a late flow can still call into it.
        Object().SetActive(true);
        Object().Destroy();
        SceneObject::Create("child", &Object());
    }
    void OnWake() override {
        // The subscription belongs to this behaviour and ends with it, although Stream itself
        // stays usable.
        Stream.Subscribe(*this, [this](int value) { Sum += value; });
    }
};

TEST(Life, FlowsAndRefsOutliveTheirObject) {
    TestWorld world;
    const Completion<> signal;
    Ref<Sleeper> sleeper = SceneObject::Create("object")->Add<Sleeper>();
    const Handle<Sleeper> weak = sleeper;
    Sleeper& raw = *sleeper;
    Start(sleeper->WaitFor(signal.Task()));
    sleeper->Object().Destroy();
    // Between Destroy and the end of the frame the handler still listens, so this 1 is counted and
    // the later 10 is not.
    sleeper->Stream.Emit(1);
    EXPECT_TRUE(sleeper);
    EXPECT_TRUE(weak);
    world.Frames(1);
    // The Ref tests false, yet the next lines still read through it: it tells of the object's
    // life, not of the memory.
    EXPECT_FALSE(sleeper);
    EXPECT_FALSE(weak);
    sleeper->Stream.Emit(10);
    EXPECT_EQ(sleeper->Sum, 1);

    sleeper = nullptr;
    world.Frames(2);
    EXPECT_EQ(raw.Passed, 0);  // the flow alone keeps the memory
    // The flow resumes inside Succeed, as Passed is checked with no frame in between.
    signal.Succeed();
    EXPECT_EQ(raw.Passed, 1);
    world.Frames(1);
    EXPECT_EQ(weak.Get(), nullptr);
}

TEST(Life, AHandlerThatWaitsKeepsItsObjectAndWhatItHolds) {
    TestWorld world;
    const Completion<> signal;
    const Task<> signaled = signal.Task();
    std::string heard;
    Subject<std::string> stream;
    const Handle<Sleeper> sleeper = SceneObject::Create("object")->Add<Sleeper>();
    stream.Subscribe(
        *sleeper,
        [sleeper = sleeper.Get(), signaled, &heard, held = std::string(100, 'a')](const std::string& value) -> Task<> {
            co_await signaled;
            ++sleeper->Passed;
            heard = held + value;
        });
    stream.Emit(std::string(100, 'b'));
    sleeper->Object().Destroy();
    world.Frames(3);
    signal.Succeed();
    EXPECT_EQ(heard, std::string(100, 'a') + std::string(100, 'b'));
}

TEST(Life, TheWorldsEndDropsFlowsAndWhatRefsKeep) {
    struct Ring : Behaviour {
        Ref<Ring> Other;
    };
    // Declared outside the block, so it outlives the world it points into.
    Ref<Ring> kept;
    {
        // Declared first and so destroyed last in the block, after the completion and the local
        // Ref.
        TestWorld world;
        const Completion<> never;
        Ref<Sleeper> sleeper = SceneObject::Create("object")->Add<Sleeper>();
        Start(sleeper->WaitFor(never.Task()));
        kept = SceneObject::Create("a")->Add<Ring>();
        kept->Other = SceneObject::Create("b")->Add<Ring>();
        // The two rings now hold each other, a cycle that counting references alone would not
        // release.
        kept->Other->Other = kept;
        world.Frames(2);
    }
    EXPECT_FALSE(kept);
    EXPECT_EQ(CountRunningFlows(), 0);
}

}
