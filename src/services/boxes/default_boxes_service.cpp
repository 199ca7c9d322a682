/*
 * Looks up boxes, rolls them, settles the choices of a rolled box and prices its rewards in hard
 * currency. The boxes and the prices come from the params, the seed and the owned cars from the
 * player record, and nothing here writes that record. A rolled result goes from ApplyAsync to the
 * caller; a pick in it passes through ChoiceAsync and then ApplyChoiceAsync, which gives a changed
 * copy of the result.
 */
#include "services/boxes/default_boxes_service.h"

#include <algorithm>

#include "framework/logger_service.h"
#include "model/find_by.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/boxes/box_roll.h"
#include "services/garage/car_service.h"
#include "services/progress/progress_service.h"

namespace Tavren::Services {

using namespace Models;

DefaultBoxesService::DefaultBoxesService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                                         IProgressService& progressService, ICarService& carService,
                                         Lumo::ILoggerService& loggerService, Lumo::ISerializeService& serializeService,
                                         IActivityService& activityService, Lumo::IAnalyticsService& analyticsService)
    : _userService(userService),
      _paramsService(paramsService),
      _progressService(progressService),
      _carService(carService),
      _loggerService(loggerService),
      _serializeService(serializeService),
      _activityService(activityService),
      _analyticsService(analyticsService) {}

Engine::Ready<List<Box>> DefaultBoxesService::ListAsync() {
    co_return ParamsOf(_paramsService)->Boxes->Boxes;
}

// Gives null for an unknown id, so callers inside the class can decide what that means; FindAsync
// turns it into an error.
Shared<Box> DefaultBoxesService::FindBox(std::string_view boxId) const {
    return FindBy(ParamsOf(_paramsService)->Boxes->Boxes, &Box::Id, boxId);
}

Engine::Ready<Shared<Box>> DefaultBoxesService::FindAsync(std::string boxId) {
    Shared<Box> box = FindBox(boxId);
    if (!box) throw Engine::InvalidOperationException("There is no box with the id '" + boxId + "'.");
    co_return box;
}

// A league or seed in the options wins over the player's own, so a box can be rolled for another
// state without touching the record. The progress service is asked only when the options bring no
// league.
Engine::Ready<Shared<BoxResult>> DefaultBoxesService::ApplyAsync(Shared<Box> box, ApplyOptions options) {
    if (!box) throw Engine::ArgumentNullException("box");
    const Shared<Properties> player = PlayerOf(_userService);
    const Shared<League> league = options.League ? options.League : co_await _progressService.CurrentLeagueAsync();
    BoxRoll roll(ParamsOf(_paramsService), player->Cars, league, _carService,
                 options.SeedIndex.value_or(player->BoxSeedIndex));
    const Shared<BoxResult> result = co_await roll.RollAsync(box);
    _loggerService.Debug(AsRollLog(*result));
    co_return result;
}

Engine::Ready<Shared<BoxRewardStepResult>> DefaultBoxesService::ChoiceAsync(Shared<BoxRewardStepResult> step,
                                                                            int index) {
    // A step without choices is decided already and comes back as it is, whatever the index.
    if (step->Choices.empty()) co_return step;
    if (index < 0 || std::size_t(index) >= step->Choices.size()) throw Engine::ArgumentOutOfRangeException("index");
    // The picked reward becomes the step's result and the choices are left empty, which marks the
    // step as decided. The id has to stay, since ApplyChoiceAsync finds the step by it.
    co_return Share(BoxRewardStepResult{step->Id, step->Pool, step->Choices[std::size_t(index)], {}});
}

Engine::Ready<Shared<BoxResult>> DefaultBoxesService::ApplyChoiceAsync(Shared<BoxResult> result,
                                                                       Shared<BoxRewardStepResult> choice) {
    if (result->Steps.empty() || !choice) co_return result;
    // Changes a copy, so whoever still holds the shared result keeps seeing its open step.
    BoxResult decided = *result;
    decided.SeedIndex = PlayerOf(_userService)->BoxSeedIndex;
    // The decided step replaces the open one but goes to the end: steps 1, 2, 3 with a choice for
    // 2 become 1, 3, 2.
    std::erase_if(decided.Steps, [&](const auto& step) { return step->Id == choice->Id; });
    decided.Steps.push_back(choice);
    co_return Share(std::move(decided));
}

Engine::Ready<Collectable> DefaultBoxesService::AsCollectableAsync(Shared<BoxRewardResult> result) {
    const Shared<ParamsWrapper> params = ParamsOf(_paramsService);
    // Multiplies the value of the first matching convert row by the count: 2.5 for 4 units gives
    // 10. Saturating keeps a huge product from overflowing the int.
    const auto price = [&](auto isMeant, bool nonExistent, int count) {
        const List<BoxConvertValue>& converts = params->Boxes->Converts;
        const auto convert = std::ranges::find_if(converts, [&](const auto& c) { return isMeant(c->ConvertType); });
        if (convert == converts.end()) throw Engine::InvalidOperationException("This reward has no price.");
        const float value = (*convert)->AsHardValue(nonExistent) * float(count);
        return Collectable{CollectableType::Hard, Engine::SaturateToInt32(double(value))};
    };
    if (BoxRewardTypeExtensions::IsSurfaceType(result->Type))
        co_return price([](BoxConvertType type) { return type == BoxConvertType::Surface; }, false,
                        result->Surface->Value);
    // Other types, and a car reward without its car, are worth 0 instead of raising an error.
    if (result->Type != BoxRewardType::Car || !result->Car) co_return Collectable{CollectableType::Hard, 0};

    const std::string& carId = result->Car->Car->Id;
    const Shared<CarLevel> row = CarExtensions::FindAnyLevel(params->Cars->Levels, carId);
    if (!row) throw Engine::InvalidOperationException("There is no car with the id '" + carId + "'.");
    const bool isOwned =
        std::ranges::any_of(PlayerOf(_userService)->Cars, [&](const auto& car) { return car->Id == carId; });
    // Prices only the units that this reward added: a count that goes from 10 to 25 is paid for
    // 15.
    co_return price([&](BoxConvertType type) { return BoxConvertTypeExtensions::AsGradeType(type) == row->GradeType; },
                    !isOwned, result->Car->UpdatedCount - result->Car->PreviousCount);
}

// Raises an error for a reward that is neither surface nor car, where AsCollectableAsync gives 0.
Engine::Ready<BoxConvertType> DefaultBoxesService::AsConvertTypeAsync(Shared<BoxRewardResult> result) {
    if (BoxRewardTypeExtensions::IsSurfaceType(result->Type)) co_return BoxConvertType::Surface;
    if (result->Type != BoxRewardType::Car)
        throw Engine::InvalidOperationException("No such box convert type for given box reward result with " +
                                                Engine::EnumText(result->Type) + " type");
    const Shared<CarLevelDetails> levels = co_await _carService.DescribeLevelAsync(result->Car->Car);
    switch (levels->Current->GradeType) {
        case GradeType::Common:
            co_return BoxConvertType::Common;
        case GradeType::Rare:
            co_return BoxConvertType::Rare;
        case GradeType::Epic:
            co_return BoxConvertType::Epic;
        case GradeType::Legendary:
            co_return BoxConvertType::Legendary;
    }
    // Reached only by a grade outside the four cases, so a new grade raises an error until it has
    // its own case.
    throw Engine::ArgumentOutOfRangeException("result");
}

}
