/*
 * Declares the one class behind the boxes interface, whose methods are split over three sources:
 * rolling and pricing, payout, and the slots of the hub. They share no state of their own but work
 * through the same injected services, with the player record as the common ground. A maintainer
 * who changes how a box is paid or a slot is emptied therefore has to look at all three groups.
 */
#pragma once

#include "services/boxes/boxes_service.h"

namespace Lumo {
// Forward declarations are enough here, because the class holds these services by reference; a
// source that calls one needs its full header.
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

    // Takes references only, so the services have to outlive this object.
    DefaultBoxesService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                        IProgressService& progressService, ICarService& carService, Lumo::ILoggerService& loggerService,
                        Lumo::ISerializeService& serializeService, IActivityService& activityService,
                        Lumo::IAnalyticsService& analyticsService);

    // default_boxes_service.cpp
    Engine::Ready<Models::List<Models::Box>> ListAsync() override;
    // The id comes by value because a coroutine keeps its own copy of such a parameter; a
    // reference could dangle once the call is suspended.
    Engine::Ready<Models::Shared<Models::Box>> FindAsync(std::string boxId) override;
    // A default argument of a virtual method is taken from the static type of the caller's object,
    // so this one has to stay equal to the one in IBoxesService.
    Engine::Ready<Models::Shared<Models::BoxResult>> ApplyAsync(Models::Shared<Models::Box> box,
                                                                ApplyOptions options = {}) override;
    // Comes before ApplyChoiceAsync: this one makes the decided step, that one puts it into the
    // result. Neither saves anything.
    Engine::Ready<Models::Shared<Models::BoxRewardStepResult>> ChoiceAsync(
        Models::Shared<Models::BoxRewardStepResult> step, int index) override;
    Engine::Ready<Models::Shared<Models::BoxResult>> ApplyChoiceAsync(
        Models::Shared<Models::BoxResult> result, Models::Shared<Models::BoxRewardStepResult> choice) override;
    Engine::Ready<Models::Collectable> AsCollectableAsync(Models::Shared<Models::BoxRewardResult> result) override;
    Engine::Ready<Models::BoxConvertType> AsConvertTypeAsync(Models::Shared<Models::BoxRewardResult> result) override;

    // box_payout.cpp
    Engine::Ready<> PersistAsync(Models::Shared<Models::BoxResult> result, bool applyReward) override;
    // The default for madeChoices has to match the interface too.
    Engine::Ready<Models::Shared<Models::BoxResult>> DecideAsync(Models::Shared<Models::BoxResult> result,
                                                                 int madeChoices = 0) override;
    Engine::Ready<Models::Shared<Models::BoxResultContext>> NextOwedAsync() override;
    Engine::Ready<> PersistOwedAsync(std::string boxId, Models::BoxSourceType sourceType) override;
    Engine::Ready<bool> HasPendingAsync() override;
    Engine::Ready<> SetPendingAsync(std::string boxId, Models::BoxSourceType sourceType, std::string socketId) override;
    Engine::Ready<> ResetPendingAsync(std::string boxId, Models::BoxSourceType sourceType,
                                      std::string socketId) override;
    Engine::Ready<> PersistPendingAsync() override;

    // box_sockets.cpp
    Engine::Ready<> ViewAsync(Models::Shared<Models::BoxSocket> socket) override;
    Engine::Ready<> StartOpenAsync(Models::Shared<Models::BoxSocket> socket) override;
    Engine::Ready<Models::Shared<Models::BoxResult>> CompleteOpenAsync(
        Models::Shared<Models::BoxSocket> socket) override;
    Engine::Ready<Models::Shared<Models::IActivity>> AccelerateOpenAsync(
        Models::Shared<Models::BoxSocket> socket) override;
    Engine::Ready<Models::List<Models::BoxSocket>> ListSocketsAsync() override;
    Engine::Ready<> UpdateSocketsAsync() override;
    Engine::Ready<int> RacesUntilBoxAsync() override;
    Engine::Ready<> IncrementBoxSerialNumberAsync() override;

private:
    // Saved games may hold boxes in their purchases, from before all owed ones stood in one place.
    Engine::Ready<> AdoptBoxesAsync();
    // What one draw decided. The method that makes it is const and gets the player record as an
    // argument, so the remaining deck travels back in here for the caller to save.
    struct NextBox {
        Models::Shared<Models::Box> Box;  // null: this race gives none
        bool IsStatic = false;
        std::vector<std::string> Rest;  // of the deck, once the box has been taken
    };
    NextBox FetchNextBox(const Models::Properties& player) const;
    // A string_view will do here, unlike in the coroutines, because the search is over before the
    // caller's string can go away.
    Models::Shared<Models::Box> FindBox(std::string_view boxId) const;  // null: unknown
    // The slot as it is now; a screen's copy may be older. Raises an invalid operation for an unknown one.
    Models::Shared<Models::BoxSocket> Stored(std::string_view socketId) const;
    Models::Shared<Models::BoxSocket> Latest(const Models::BoxSocket& socket) const;
    Engine::Ready<> ReplaceSocketAsync(Models::Shared<Models::BoxSocket> socket);
    Engine::Ready<> EmptySocketAsync(std::string socketId);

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
