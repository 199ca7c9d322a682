#pragma once

#include <optional>
#include <string>

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

struct ApplyOptions {
    std::optional<int> SeedIndex;           // in place of the player's
    Models::Shared<Models::League> League;  // in place of the player's
};

// Finds, rolls, opens and pays reward boxes, and keeps the slots of the hub.
struct IBoxesService {
    virtual ~IBoxesService() = default;
    virtual Engine::Ready<Models::List<Models::Box>> ListAsync() = 0;
    virtual Engine::Ready<Models::Shared<Models::Box>> FindAsync(std::string boxId) = 0;
    // Rolls and writes nothing. Finishes at once; the same seed and player record give the same box.
    virtual Engine::Ready<Models::Shared<Models::BoxResult>> ApplyAsync(Models::Shared<Models::Box> box,
                                                                        ApplyOptions options = {}) = 0;
    virtual Engine::Ready<> PersistAsync(Models::Shared<Models::BoxResult> result, bool applyReward) = 0;
    virtual Engine::Ready<Models::Shared<Models::BoxRewardStepResult>> ChoiceAsync(
        Models::Shared<Models::BoxRewardStepResult> step, int index) = 0;
    virtual Engine::Ready<Models::Shared<Models::BoxResult>> ApplyChoiceAsync(
        Models::Shared<Models::BoxResult> result, Models::Shared<Models::BoxRewardStepResult> choice) = 0;
    // Takes the first reward of every choice that the player hasn't made and won't make any more. The first ones, which
    // have been made, stay open and pay nothing.
    virtual Engine::Ready<Models::Shared<Models::BoxResult>> DecideAsync(Models::Shared<Models::BoxResult> result,
                                                                         int madeChoices = 0) = 0;

    // These four do nothing, and give null, when the slot holds another box by now or none.
    virtual Engine::Ready<> ViewAsync(Models::Shared<Models::BoxSocket> socket) = 0;
    virtual Engine::Ready<> StartOpenAsync(Models::Shared<Models::BoxSocket> socket) = 0;
    virtual Engine::Ready<Models::Shared<Models::BoxResult>> CompleteOpenAsync(
        Models::Shared<Models::BoxSocket> socket) = 0;
    virtual Engine::Ready<Models::Shared<Models::IActivity>> AccelerateOpenAsync(
        Models::Shared<Models::BoxSocket> socket) = 0;
    virtual Engine::Ready<Models::List<Models::BoxSocket>> ListSocketsAsync() = 0;
    virtual Engine::Ready<> UpdateSocketsAsync() = 0;  // after a race
    // How many races bring the next box, as long as a slot is empty.
    virtual Engine::Ready<int> RacesUntilBoxAsync() = 0;

    // The first box that the player is owed, rolled; null when there is none.
    virtual Engine::Ready<Models::Shared<Models::BoxResultContext>> NextOwedAsync() = 0;
    // Pays an owed box without a screen.
    virtual Engine::Ready<> PersistOwedAsync(std::string boxId, Models::BoxSourceType sourceType) = 0;

    // The box whose result screen is open, to be paid at the next start if this one ends. In the same change it leaves
    // the owed ones. One that is pending already lies below it and is pending again when this one is reset; a slot's
    // box that is pending already, since it was paid for, stays so.
    virtual Engine::Ready<bool> HasPendingAsync() = 0;
    virtual Engine::Ready<> SetPendingAsync(std::string boxId, Models::BoxSourceType sourceType,
                                            std::string socketId) = 0;
    // Once it is paid: empties the slot that it came from.
    virtual Engine::Ready<> ResetPendingAsync(std::string boxId, Models::BoxSourceType sourceType,
                                              std::string socketId) = 0;
    virtual Engine::Ready<> IncrementBoxSerialNumberAsync() = 0;
    virtual Engine::Ready<> PersistPendingAsync() = 0;  // without its bonus step

    // The price of a reward in hard currency.
    virtual Engine::Ready<Models::Collectable> AsCollectableAsync(Models::Shared<Models::BoxRewardResult> result) = 0;
    virtual Engine::Ready<Models::BoxConvertType> AsConvertTypeAsync(
        Models::Shared<Models::BoxRewardResult> result) = 0;
};

}
