#pragma once

#include "model/box.h"

namespace Tavren::Models {

// Skill points for one surface.
struct BoxSurfaceRewardResult {
    SurfaceType Type = SurfaceType::Plain;
    int Value = 0;

    static void Describe(Engine::Description<BoxSurfaceRewardResult>& type);
};

struct BoxRewardResult {
    BoxRewardType Type = BoxRewardType::None;
    Shared<CarRewardResult> Car;
    Shared<BoxSurfaceRewardResult> Surface;

    static void Describe(Engine::Description<BoxRewardResult>& type);
};

// One step of an opened box: a reward, or two to choose from.
struct BoxRewardStepResult {
    std::string Id;  // a GUID; a choice replaces the step with its id
    Shared<BoxStepsPool> Pool;
    Shared<BoxRewardResult> Reward;
    List<BoxRewardResult> Choices;

    static void Describe(Engine::Description<BoxRewardStepResult>& type);
};

// A rolled box.
struct BoxResult {
    Shared<Models::Box> Box;
    int SeedIndex = 0;  // it was rolled with
    CompositeCollectable Collectables;
    List<BoxRewardStepResult> Steps;

    static void Describe(Engine::Description<BoxResult>& type);
};

// Which feature gave a box.
enum class BoxSourceType { Unknown, Socket, Research, Store, Event, Dices, Hunts, DeveloperMenu, FortuneWheel, Daily };
ENUM_NAMES(BoxSourceType, Unknown, Socket, Research, Store, Event, Dices, Hunts, DeveloperMenu, FortuneWheel, Daily)

// How a box came to be opened.
enum class BoxOpenType { Instant, TimerEnd, HardSpeedUp, AdsSpeedUp };
ENUM_NAMES(BoxOpenType, Instant, TimerEnd, HardSpeedUp, AdsSpeedUp)

// What the opening of a box starts with.
struct BoxResultContext {
    BoxOpenType OpenType = BoxOpenType::Instant;
    BoxSourceType SourceType = BoxSourceType::Unknown;
    Shared<BoxResult> Result;
    bool PersistRewards = true;  // false only shows it
    std::string SocketId;        // of a box from a slot

    class Builder;
};
BUILDER(BoxResultContext, OpenType, SourceType, Result, PersistRewards, SocketId)

// A box whose result screen is open, to be paid at the next start when this run ends before it is.
struct PendingBoxIndex {
    std::string Id;
    BoxSourceType SourceType = BoxSourceType::Unknown;
    std::string SocketId;
    int PaidChoices = 0;  // how many of its choices the player has made and got

    static void Describe(Engine::Description<PendingBoxIndex>& type);
};

// A box that the player has and hasn't seen opened yet. Whoever gives one adds it in the change that takes its price or
// notes what it was given for; the opening makes it pending. What is left over is opened in the hub after the next
// start.
struct OwedBox {
    std::string Id;  // of the box
    BoxSourceType SourceType = BoxSourceType::Unknown;

    static void Describe(Engine::Description<OwedBox>& type);
};

// One of the hub's slots. Races fill it; its box opens on a timer.
struct BoxSocket {
    std::string Id;       // "socket0" to "socket3"
    bool Viewed = false;  // the player has seen its box
    int StreakIndex = 0;  // races counted towards the next box
    std::optional<int> Seed;
    std::optional<int> SerialNumber;  // of its box, for analytics
    Shared<Models::Box> Box;
    Shared<IActivity> Activity;  // the timer as it stood when it was last touched

    bool Empty() const { return !Box && !Activity; }

    class Builder;
    static void Describe(Engine::Description<BoxSocket>& type);
};
BUILDER(BoxSocket, Id, Viewed, StreakIndex, Seed, SerialNumber, Box, Activity)

namespace BoxSocketExtensions {
Shared<BoxSocket> IncrementStreak(const BoxSocket& socket);
Shared<BoxSocket> View(const BoxSocket& socket);
}

// Subject of a slot's timer.
struct BoxOpenRequest {
    Shared<BoxSocket> Socket;

    static void Describe(Engine::Description<BoxOpenRequest>& type);
};

}
