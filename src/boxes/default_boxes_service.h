/*
 * Declares one box service whose methods are spread over several source files, as the notes in the
 * class show. A box becomes a result in ApplyAsync, and PersistAsync writes that result to the
 * player; PersistPendingAsync runs the same path for a box whose opening broke off. The class
 * holds nothing but references to other services, so what has to last, such as the pending record,
 * lives in the player's properties.
 */
#pragma once

#include "boxes/boxes_service.h"

namespace Lumo {
// Forward declarations are enough here, as the header uses these types only by reference. A source
// file that calls them has to include their headers.
class IAnalyticsService;
struct ILoggerService;
class IParamsService;
class ISerializeService;
struct IUserService;
}

namespace Tavren::Services {

class IActivityService;
struct ICarService;
struct IProgressService;

class DefaultBoxesService final : public IBoxesService {
public:
    static constexpr int StreaksCount = 3;  // races for a box

    DefaultBoxesService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                        IProgressService& progressService, ICarService& carService, Lumo::ILoggerService& loggerService,
                        Lumo::ISerializeService& serializeService, IActivityService& activityService,
                        Lumo::IAnalyticsService& analyticsService);

    // default_boxes_service.cpp
    Engine::Task<Models::List<Models::Box>> ListAsync() override;
    // The tasks take their strings by value: a coroutine may go on after its caller's text is
    // gone, and a reference or a view would then dangle.
    Engine::Task<Models::Shared<Models::Box>> FindAsync(std::string boxId) override;
    Engine::Task<Models::Shared<Models::BoxResult>> ApplyAsync(Models::Shared<Models::Box> box,
                                                               ApplyOptions options = {}) override;
    Engine::Task<Models::Shared<Models::BoxRewardStepResult>> ChoiceAsync(
        Models::Shared<Models::BoxRewardStepResult> step, int index) override;
    Engine::Task<Models::Shared<Models::BoxResult>> ApplyChoiceAsync(
        Models::Shared<Models::BoxResult> result, Models::Shared<Models::BoxRewardStepResult> choice) override;
    Engine::Task<Models::Collectable> AsCollectableAsync(Models::Shared<Models::BoxRewardResult> result) override;
    Engine::Task<Models::BoxConvertType> AsConvertTypeAsync(Models::Shared<Models::BoxRewardResult> result) override;

    // box_payout.cpp
    Engine::Task<> PersistAsync(Models::Shared<Models::BoxResult> result, bool applyReward) override;
    Engine::Task<Models::Shared<Models::BoxResult>> DecideAsync(Models::Shared<Models::BoxResult> result,
                                                                int madeChoices = 0) override;
    Engine::Task<Models::Shared<Models::BoxResultContext>> NextOwedAsync() override;
    Engine::Task<> PersistOwedAsync(std::string boxId, Models::BoxSourceType sourceType) override;
    // Ask this before PersistPendingAsync, which throws when no box is pending.
    Engine::Task<bool> HasPendingAsync() override;
    // There is room for one pending box, so a second call replaces the first record. It also takes
    // a matching box off the owed list.
    Engine::Task<> SetPendingAsync(std::string boxId, Models::BoxSourceType sourceType, std::string socketId) override;
    // Call it after the payment, because an interrupted box can be found only through this record.
    // For a box from a slot it empties the slot too.
    Engine::Task<> ResetPendingAsync() override;
    Engine::Task<> PersistPendingAsync() override;

    // box_sockets.cpp
    Engine::Task<> ViewAsync(Models::Shared<Models::BoxSocket> socket) override;
    Engine::Task<> StartOpenAsync(Models::Shared<Models::BoxSocket> socket) override;
    Engine::Task<Models::Shared<Models::BoxResult>> CompleteOpenAsync(
        Models::Shared<Models::BoxSocket> socket) override;
    Engine::Task<Models::Shared<Models::IActivity>> AccelerateOpenAsync(
        Models::Shared<Models::BoxSocket> socket) override;
    Engine::Task<Models::List<Models::BoxSocket>> ListSocketsAsync() override;
    Engine::Task<> UpdateSocketsAsync() override;
    Engine::Task<int> RacesUntilBoxAsync() override;
    Engine::Task<> IncrementBoxSerialNumberAsync() override;

private:
    // Saved games may hold boxes in their purchases, from before all owed ones stood in one place.
    Engine::Task<> AdoptBoxesAsync();
    // What a draw yields. FetchNextBox is const and gets the player as const, so it reports the
    // shortened deck here instead of storing it.
    struct NextBox {
        Models::Shared<Models::Box> Box;  // null: this race gives none
        bool IsStatic = false;
        std::vector<std::string> Rest;  // of the deck, once the box has been taken
    };
    NextBox FetchNextBox(const Models::Properties& player) const;
    // The lookups that take a view are plain functions and not tasks, so the caller's text
    // outlives the call.
    Models::Shared<Models::Box> FindBox(std::string_view boxId) const;  // null: unknown
    // The slot as it is now; a screen's copy may be older. Raises an invalid operation for an unknown one.
    Models::Shared<Models::BoxSocket> Stored(std::string_view socketId) const;
    Models::Shared<Models::BoxSocket> Latest(const Models::BoxSocket& socket) const;
    Engine::Task<> ReplaceSocketAsync(Models::Shared<Models::BoxSocket> socket);
    // ResetPendingAsync calls this only after it has found the slot among the player's.
    Engine::Task<> EmptySocketAsync(std::string socketId);

    // These are references, so each of the services has to outlive this one.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IProgressService& _progressService;
    ICarService& _carService;
    Lumo::ILoggerService& _loggerService;
    Lumo::ISerializeService& _serializeService;
    IActivityService& _activityService;
    Lumo::IAnalyticsService& _analyticsService;
};

}
