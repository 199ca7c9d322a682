/*
 * Tests the parameter tables that give out rewards (boxes, hunts, dice, roulette, wheel and daily
 * deals) and reports rows that contradict themselves or each other. Each check reads its table
 * through the Findings it is given and passes a condition, the row concerned and a message to
 * Require or Need. The code after a failed condition doesn't count on having been stopped, so it
 * tests pointers again before using them. The helpers in the unnamed namespaces look up cars,
 * count the pieces of a text or work out regular prices. Apart from the Findings, the checks share
 * no state.
 */
#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "data_rules/rules.h"
#include "engine/core/text.h"
#include "model/box.h"
#include "model/compact_text.h"
#include "model/daily.h"
#include "model/dice.h"
#include "model/event.h"
#include "model/find_by.h"
#include "model/hunt.h"
#include "model/progress.h"
#include "model/race.h"
#include "model/roulette.h"
#include "model/store.h"
#include "model/wheel.h"

using namespace Tavren::Models;

namespace Tavren::Data {

namespace {

// A grade takes precedence: CarId is looked up only when GradeType isn't set. A null car fails at
// once, so callers may pass the pointer unchecked.
bool IsGivenCar(const GameData& data, const Shared<CarPoolValue>& car) {
    if (!car) return false;
    return car->GradeType ? HasCarOf(data, *car->GradeType) : HasCar(data, car->CarId.value_or(""));
}

// Cars of this grade that boxes hold for a new player. Without one, a box would leave the step out.
bool HasFirstCarOf(const GameData& data, GradeType grade) {
    // The grade comes from the car rows and the unlocking from the leagues, so both tables are
    // searched. A car of the right grade that only a league above 0 cups unlocks doesn't count.
    return std::ranges::any_of(data.Params->Cars->Levels, [&](const auto& row) {
        return row->GradeType == grade && std::ranges::any_of(data.Params->Progress->Leagues, [&](const auto& league) {
                   return league->Cups == 0 &&
                          std::ranges::find(league->UnlocksCars, row->Id) != league->UnlocksCars.end();
               });
    });
}

// Commas plus one: "a,b,c" makes 3, and an empty text 0. Empty pieces count as well, so "a,b,"
// also makes 3. Callers compare this with the number of parsed values to notice a piece that
// yielded none.
std::size_t CountPieces(std::string_view text) {
    return text.empty() ? 0 : std::size_t(std::ranges::count(text, ',')) + 1;
}

// Boxes hold more cards from league to league, which makes the price of a bonus grow.
void CheckBonuses(Findings& findings) {
    const BoxesWrapper& boxes = *findings.Data.Params->Boxes;
    // Starting at 1 keeps the plain amount as the lower bound when no league has a larger factor.
    float mostCards = 1.0f;
    for (const Shared<League>& league : findings.Data.Params->Progress->Leagues)
        mostCards = std::max(mostCards, league->CardsFactor);
    for (const Shared<BoxStepsPool>& pool : boxes.Pools) {
        if (!pool->Reward) continue;
        // Only values that name a grade are compared, because the price is found by grade. A grade
        // without a convert row is passed over.
        for (const BoxPoolValue& value : findings.ValuesOf(*pool)) {
            if (!value.CarValue || !value.CarValue->GradeType) continue;
            const auto convert = std::ranges::find(boxes.Converts, *value.CarValue->GradeType, [](const auto& one) {
                return BoxConvertTypeExtensions::AsGradeType(one->ConvertType);
            });
            if (convert == boxes.Converts.end()) continue;
            // Rounds down twice, first the cards and then their price. With a HardValue of 1.5,
            // 2.9 cards become 2 and cost 3, which fits a MaxAdConvertValue of 3 but not one of 2.
            const auto isForAd = [&](float cards) {
                return std::floor(std::floor(cards) * (*convert)->HardValue) <= (*convert)->MaxAdConvertValue;
            };
            // Fails when the advertisement covers the plain amount but not the largest one. With
            // Max 10, HardValue 2, a limit of 30 and a factor of 2, the price goes from 20 to 40
            // and is reported. A bonus already above the limit at the plain amount passes, since
            // the leagues then don't differ in this.
            findings.Require(!isForAd(float(value.Max)) || isForAd(float(value.Max) * mostCards), pool.get(),
                             "an advertisement brings the bonus '" + pool->Id + "' only in lower leagues.");
        }
    }
}

void CheckBoxPools(Findings& findings, const BoxesWrapper& boxes) {
    std::set<std::string> ids;
    for (const Shared<BoxStepsPool>& pool : boxes.Pools) {
        // Both helpers put the id of the pool in front of the message, so the texts below are
        // written as the rest of a sentence.
        const auto require = [&](bool holds, const std::string& problem) {
            findings.Require(holds, pool.get(), "the pool '" + pool->Id + "' " + problem);
        };
        const auto need = [&](bool holds, const std::string& problem) {
            findings.Need(holds, pool.get(), "the pool '" + pool->Id + "' " + problem);
        };
        require(ids.insert(pool->Id).second, "is listed twice.");
        const std::vector<BoxPoolValue> values = findings.ValuesOf(*pool);
        need(!values.empty(), "has no values.");
        // A piece that can't be parsed shows only as a difference in number: three pieces in the
        // text but two values fail here.
        require(values.size() == CountPieces(pool->ValuesText), "has a value that can't be read: " + pool->ValuesText);
        // The sum is compared with 1 within 0.0001, because decimal rates such as 0.1 and 0.2
        // aren't exact as floats. A pool without values sums to 0 and is reported for that as
        // well.
        float total = 0.0f;
        for (const BoxPoolValue& value : values) {
            total += value.Rate;
            require(value.Min <= value.Max, "has a value whose least amount is above its most.");
            // The car is looked up only for values of type Car; the other types pass whatever
            // CarValue holds.
            need(value.Type != BoxRewardType::Car || IsGivenCar(findings.Data, value.CarValue),
                 "gives a car that isn't there: " + pool->ValuesText);
            // Only the upper end has to be above 0, so a range from 0 to 5 passes. The type None
            // is exempt, as it is meant to pay nothing.
            require(value.Type == BoxRewardType::None || value.Max > 0, "has a value that gives nothing.");
            require(!pool->Reward || !value.Choice,
                    "lets the player choose a bonus, which has to be earned as a whole.");
        }
        // Players read them as percents.
        require(std::fabs(total - 1.0f) < 0.0001f, "has rates that don't sum to 1.");
    }
}

void CheckBoxContents(Findings& findings, const BoxesWrapper& boxes) {
    std::set<std::string> ids;
    for (const Shared<Box>& box : boxes.Boxes) {
        const auto require = [&](bool holds, const std::string& problem) {
            findings.Require(holds, box.get(), "the box '" + box->Id + "' " + problem);
        };
        const auto need = [&](bool holds, const std::string& problem) {
            findings.Need(holds, box.get(), "the box '" + box->Id + "' " + problem);
        };
        require(ids.insert(box->Id).second, "is listed twice.");
        require(box->OpenTimeSeconds >= 0, "has a negative opening time.");
        // Either part is enough: a box may hold only currencies or only steps.
        require(!box->Collectables.empty() || !box->Steps.empty(), "is empty.");
        for (const BoxCollectable& range : box->Collectables) {
            require(range.Min <= range.Max, "pays a range whose least amount is above its most.");
            // Only those of the hunt are opened without being shown before.
            require(range.Type == CollectableType::Soft || range.Type == CollectableType::Hard ||
                        range.Type == CollectableType::Nitro || BoxTypeExtensions::AnyHunt(box->Type),
                    "pays another currency than coins, gems and nitro: the panel of its contents has no place for it.");
        }
        // Counts by index because the place of a step matters below, where a bonus pool is
        // accepted only at the end.
        for (std::size_t i = 0; i < box->Steps.size(); ++i) {
            const auto pool = FindBy(boxes.Pools, &BoxStepsPool::Id, box->Steps[i]);
            need(pool != nullptr, "asks for the pool '" + box->Steps[i] + "', which isn't there.");
            // An unknown pool has just been reported, so it is skipped here. In a box of three
            // steps, a pool with Reward passes only at i = 2. A box can therefore have no more
            // than one bonus step.
            if (pool) require(!pool->Reward || i + 1 == box->Steps.size(), "has a bonus step that isn't its last.");
        }
    }
}

void CheckBoxesOfRaces(Findings& findings, const BoxesWrapper& boxes) {
    int deck = 0;
    for (const Shared<BoxDynamicReward>& reward : boxes.Dynamics) {
        findings.Require(HasBox(findings.Data, reward->BoxId), reward.get(),
                         "races give '" + reward->BoxId + "', which is no box.");
        findings.Require(reward->Count >= 0, reward.get(), "a count is negative.");
        // Single counts may be 0 as long as the sum over all rows is positive, which is tested
        // after the loop.
        deck += reward->Count;
        // Joins three tables by id: the box this row gives, the pools its steps name, and the
        // values of those pools. Values without a grade pass. The others need a car of that grade
        // that is unlocked at 0 cups, since a new player may already receive this box.
        for (const Shared<Box>& box : boxes.Boxes)
            for (const Shared<BoxStepsPool>& pool : boxes.Pools)
                if (box->Id == reward->BoxId && std::ranges::find(box->Steps, pool->Id) != box->Steps.end())
                    for (const BoxPoolValue& value : findings.ValuesOf(*pool))
                        findings.Require(
                            !value.CarValue || !value.CarValue->GradeType ||
                                HasFirstCarOf(findings.Data, *value.CarValue->GradeType),
                            reward.get(),
                            "the first league has no car for the pool '" + pool->Id + "' of '" + box->Id + "'.");
    }
    findings.Require(deck > 0, &boxes, "races have no boxes to give.");
    bool hasTutorialBox = false;
    for (const Shared<BoxStaticReward>& reward : boxes.Statics) {
        // A row may be empty, meaning that the race gives no box of its own; only a row with
        // content must name a known box.
        findings.Require(reward->Empty() || HasBox(findings.Data, reward->BoxId), reward.get(),
                         "a race gives '" + reward->BoxId + "', which is no box.");
        // One match in the whole list is enough. The id has to contain "tutorial" in lower case,
        // and the race index may be 5 at most.
        hasTutorialBox |= reward->BoxId.find("tutorial") != std::string::npos && reward->RaceIndex <= 5;
    }
    findings.Require(hasTutorialBox, &boxes, "no early race gives a box with 'tutorial' in its id.");
}

}

void CheckBoxes(Findings& findings) {
    const BoxesWrapper& boxes = *findings.Data.Params->Boxes;
    CheckBoxPools(findings, boxes);
    CheckBoxContents(findings, boxes);
    CheckBoxesOfRaces(findings, boxes);
    const BoxConvertType order[] = {BoxConvertType::Common, BoxConvertType::Rare, BoxConvertType::Epic,
                                    BoxConvertType::Legendary, BoxConvertType::Surface};
    // The comparison covers length as well as order, so a missing, additional or swapped row
    // fails. CheckBonuses below also takes the first row whose type maps to the grade, and so
    // depends on this order.
    findings.Require(std::ranges::equal(boxes.Converts, order, {}, [](const auto& one) { return one->ConvertType; }),
                     &boxes,
                     "'converts' must be common, rare, epic, legendary, surface: the first that fits sets the price.");
    CheckBonuses(findings);
}

void CheckHunts(Findings& findings) {
    const HuntsWrapper& hunts = *findings.Data.Params->Hunts;
    // Filled while the boxes are walked and read afterwards with operator[], which yields 0 for a
    // type that never occurred. The checks on numbers then fail as they should.
    std::map<HuntBoxType, int> counts;
    for (const Shared<HuntValues>& value : hunts.Values) {
        ++counts[value->Type];
        const auto box = FindBy(findings.Data.Params->Boxes->Boxes, &Box::Id, value->Id);
        findings.Require(box != nullptr, value.get(), "'" + value->Id + "' is no box.");
        // An unknown id was reported just above, so it passes here and doesn't produce a second
        // message.
        findings.Require(!box || BoxTypeExtensions::AnyHunt(box->Type), value.get(),
                         "'" + value->Id + "' isn't a hunt box: what it pays would be reported as a box's.");
    }
    const HuntSettings& settings = *hunts.Settings;
    const auto require = [&](bool holds, const char* problem) { findings.Require(holds, &settings, problem); };
    require(counts[HuntBoxType::Special] >= 1, "no box is special.");
    require(counts[HuntBoxType::Idol] >= 1, "no box holds the idol.");
    // Needs at least 4 keys to collect and at least as many base boxes as keys. With a
    // KeysTargetCount of 5, four base boxes fail.
    require(counts[HuntBoxType::Base] >= settings.KeysTargetCount && settings.KeysTargetCount >= 4,
            "KeysTargetCount is below 4 or above the number of base boxes.");
    require(settings.EventDuration > 0 && settings.OpenBoxKeysAmount > 0, "a step has no time, or its boxes no price.");
    require(!settings.IdolsSteps.empty(), "there are no steps.");
    for (const HuntStep& step : settings.IdolsSteps) {
        // Max is exclusive here: 4 to 8 means at most 7 boxes. When Min equals Max, as in 5 to 5,
        // Max - 1 would fall below Min, so Min is taken instead.
        const int most = std::max(step.Min, step.Max - 1);
        require(step.Min >= 4 && most <= 15 && step.Min <= step.Max, "a step has fewer than 4 or more than 15 boxes.");
        // One box of the step isn't counted as a base box, so a step of at most 15 needs 14 of
        // them.
        require(most - 1 <= counts[HuntBoxType::Base], "a step needs more base boxes than there are.");
    }
}

void CheckDice(Findings& findings) {
    constexpr std::size_t BoardCells = 48;
    const DicesWrapper& dice = *findings.Data.Params->Dices;
    findings.Need(dice.Values.size() == BoardCells, &dice, "the board has 48 cells that pay.");
    for (const Shared<DiceCell>& cell : dice.Values) {
        const auto values = findings.ValuesOf(*cell);
        findings.Require(!values.empty() && values.size() == CountPieces(cell->ValuesText), cell.get(),
                         "this cell has a reward that can't be read: " + cell->ValuesText);
        // These rates are weights: the sum only has to be above 0, unlike the rates of box pools,
        // which must reach 1.
        float total = 0.0f;
        for (const DiceCellValue& value : values) {
            total += value.Rate;
            findings.Require(value.Min <= value.Max && value.Max > 0, cell.get(), "this cell may pay nothing.");
        }
        findings.Require(total > 0.0f, cell.get(), "this cell has no weights.");
    }
    // Starting at 0 forces the first reward to need at least one flag. The comparison is strict,
    // so two rewards at the same number fail too.
    int previous = 0;
    for (const Shared<DiceProgressReward>& reward : dice.Progress) {
        findings.Require(reward->Flags > previous, reward.get(), "the numbers of flags don't ascend.");
        previous = reward->Flags;
        findings.Require(reward->Reward != nullptr, reward.get(), "'" + reward->RewardText + "' is no reward.");
        if (reward->Reward && reward->Reward->BoxId)
            findings.Require(HasBox(findings.Data, *reward->Reward->BoxId), reward.get(),
                             "'" + *reward->Reward->BoxId + "' is no box.");
    }
    const DiceSettingsWrapper& settings = *dice.Settings;
    findings.Require(settings.DiceMaxCount > 0 && settings.SingleDiceRefreshSeconds > 0, &settings,
                     "dice never refill.");
    findings.Require(settings.PitStopRollsAmount > 0, &settings, "the pit stop has no throws.");
    for (const std::string& piece : Engine::Split(settings.FirstGameKeysCells, ',')) {
        // Cells are counted from 0, so a full board accepts 0 to 47. A piece that isn't a number
        // fails in the same way as one out of range.
        const auto cell = Engine::ParseInteger(piece);
        findings.Require(cell && *cell >= 0 && *cell < std::int64_t(dice.Values.size()), &settings,
                         "FirstGameKeysCells names a cell that isn't there.");
    }
}

namespace {

// After the first race the tutorial goes from the roulette to the next race, once the player can't spin any more.
void CheckFirstSpin(Findings& findings) {
    constexpr int Places = 6;
    const RouletteWrapper& roulette = *findings.Data.Params->Roulette;
    const RacesWrapper& races = *findings.Data.Params->Races;
    const auto first = FindBy(races.Ranks, &RaceRank::RequiredCups, 0);
    // Without a rank at 0 cups or any level there is nothing to compare. The caller reports
    // missing levels itself.
    if (!first || roulette.Levels.empty()) return;
    // Takes the best payout over places 1 to 6, since the rule must hold for the luckiest player.
    int most = 0;
    for (int place = 1; place <= Places; ++place)
        most = std::max(
            most,
            RaceExtensions::ResultCollectables(*first, nullptr, place, true).Safe(CollectableType::SimpleDumbbell));
    // The comparison is strict because having exactly the price would buy a second spin: with a
    // price of 10, a payout of 9 passes and 10 fails.
    findings.Require(roulette.Settings->FreeSpinDefaultCount == 1 && most < roulette.Levels.front()->BaseDumbbellsPrice,
                     first.get(),
                     "a new player must have exactly one spin after the first race, whatever the place: the free one.");
}

}

void CheckRoulette(Findings& findings) {
    constexpr std::size_t RingPlaces = 8;
    const RouletteWrapper& roulette = *findings.Data.Params->Roulette;
    float total = 0.0f;
    int winners = 0;
    findings.Need(roulette.Values.size() == RingPlaces, &roulette, "the ring has eight places.");
    for (std::size_t i = 0; i < roulette.Values.size(); ++i) {
        const RouletteValuePool& pool = *roulette.Values[i];
        // Index repeats the position in the list, counted from 0, so reordering the places means
        // renumbering them.
        findings.Require(pool.Index == int(i), &pool, "the index isn't the place in the list.");
        findings.Need(!pool.Values.empty(), &pool, "this place has no values.");
        findings.Require(pool.Values.size() == 1, &pool,
                         "a place has one value: what it shows is paid, and the chances sum to 1.");
        total += pool.WinRate;
        // Counts the places that can be won at all; ResultsCount is held against this number
        // below.
        winners += pool.WinRate > 0.0f ? 1 : 0;
    }
    // There is no tolerance here, unlike for box pools. Rates such as 0.5, 0.25 or 0.125 add up
    // exactly as floats, while other decimals may miss 1 by a rounding step and be reported.
    findings.Require(total == 1.0f, &roulette, "the chances don't sum to exactly 1.");
    const RouletteSettings& settings = *roulette.Settings;
    // Three results need at least three places with a rate above 0.
    findings.Need(settings.ResultsCount >= 1 && settings.ResultsCount <= winners, &settings,
                  "a spin has more results than places that can win.");
    findings.Require(settings.FreeSpinRefreshSeconds > 0 && settings.SkipTimerRefreshSeconds > 0, &settings,
                     "a refill has no time.");
    // Because a level holds only above its cups, a first level at 0 would leave a player with 0
    // cups without one; -1 covers them.
    findings.Need(!roulette.Levels.empty() && roulette.Levels.front()->RequiredCups < 0, &roulette,
                  "the first level isn't below 0 cups: a level holds above its cups only.");
    // The lowest int lets the first level be negative, as the check above demands.
    int previous = INT32_MIN;
    for (const Shared<RouletteLevel>& level : roulette.Levels) {
        findings.Require(level->RequiredCups > previous, level.get(), "the levels aren't sorted by cups.");
        previous = level->RequiredCups;
    }
    CheckFirstSpin(findings);
    // A scripted result needs a place that always shows it.
    for (const Shared<RouletteSpin>& spin : roulette.Spins)
        for (const RouletteResult& result : spin->Results)
            findings.Require(std::ranges::any_of(roulette.Values,
                                                 [&](const auto& pool) {
                                                     // Every value of the place must match in both
                                                     // surface and count, or the scripted result could
                                                     // show something else. A place without values would
                                                     // match anything, but it has already been reported
                                                     // above.
                                                     return std::ranges::all_of(pool->Values, [&](const auto& value) {
                                                         return value.Surface == result.Surface &&
                                                                value.Count == result.Count;
                                                     });
                                                 }),
                             spin.get(), "no place of the ring always shows one of these results.");
}

void CheckWheel(Findings& findings) {
    constexpr int FewestPools = 14;
    const WheelWrapper& wheel = *findings.Data.Params->Wheel;
    // The choice of rewards changes only where one begins or has just ended, so testing these cups
    // covers all those between them. 0 is always included for new players.
    std::set<int> edges{0};
    for (const Shared<WheelValuePool>& pool : wheel.Values) {
        const auto require = [&](bool holds, const std::string& problem) {
            findings.Require(holds, pool.get(), problem);
        };
        require(pool->Reward != nullptr, "'" + pool->RewardText + "' is no reward.");
        require(pool->WinRate > 0.0f, "this reward is never won.");
        if (pool->Reward && pool->Reward->BoxId)
            require(HasBox(findings.Data, *pool->Reward->BoxId), "this is no box.");
        if (pool->Reward && pool->Reward->CarValue)
            require(IsGivenCar(findings.Data, pool->Reward->CarValue), "there is no such car.");
        edges.insert(pool->MinRequiredCups);
        // The last cups still belong to the reward, so the change comes one later: 100 to 499 adds
        // the edges 100 and 500. A maximum of 0 or less adds no end.
        if (pool->MaxRequiredCups > 0) edges.insert(pool->MaxRequiredCups + 1);
    }
    for (const int cups : edges)
        findings.Need(
            std::ranges::count_if(
                wheel.Values, [&](const auto& pool) { return WheelExtensions::Available(*pool, cups); }) >= FewestPools,
            &wheel, "fewer than 14 rewards are there at " + std::to_string(cups) + " cups.");
}

namespace {

// "rare:12" is twelve of "rare", "box:epicBox" one of itself.
std::pair<std::string, int> GoodsOf(std::string_view text) {
    // Lower case makes texts from the shop and from the deals meet under the same key.
    const std::string value = Engine::ToLower(text);
    const std::size_t colon = value.find(':');
    // Without a colon, find returns npos and adding 1 wraps to 0, so the whole text is tried as a
    // number. If what follows the colon is no number, the whole text is the name and the count is
    // 1.
    const auto count = Engine::ParseInteger(std::string_view(value).substr(colon + 1));
    return count ? std::pair(value.substr(0, colon), int(*count)) : std::pair(value, 1);
}

// What one piece costs where no discount is promised: in the shop, and in the other deals.
class RegularPrices {
public:
    explicit RegularPrices(const ParamsWrapper& params) {
        for (const Shared<Lumo::Product>& product : params.Store->Products) {
            // The price of a bundle can't be split among its contents, so only products with a
            // single content set a regular price.
            if (product->Contents.size() != 1) continue;
            for (const Lumo::Requirement& price : product->Requirements) {
                // Requirements other than hard or soft currency are passed over, since deals are
                // compared within these two.
                const bool isHard = price.Type == Lumo::RequirementType::HardValue;
                if (isHard || price.Type == Lumo::RequirementType::SoftValue)
                    Add(product->Contents[0].Type + ":" + product->Contents[0].Value,
                        isHard ? PriceType::Hard : PriceType::Soft, CompactText::ParseInt(price.Value));
            }
        }
        for (const List<DailyPoolValue>& pool : DailyExtensions::AsPoolValues(*params.Daily))
            for (const Shared<DailyPoolValue>& deal : pool)
                if (deal->ProfitFactor == 0.0f && deal->PriceValue > 0)
                    Add(deal->Value, deal->PriceType, deal->PriceValue);
    }

    // Nothing for what is sold nowhere else.
    std::optional<float> Discount(const DailyPoolValue& deal) const {
        // If a piece regularly costs 10, a deal of "rare:12" for 90 gives 1 - 90 / 120 = 0.25. The
        // result is negative when the deal is dearer than usual. Prices in the other currency
        // don't count, because the price type is part of the key.
        const auto [goods, count] = GoodsOf(deal.Value);
        const auto price = _prices.find({goods, deal.PriceType});
        if (price == _prices.end()) return std::nullopt;
        return 1.0f - float(deal.PriceValue) / (price->second * float(count));
    }

private:
    void Add(std::string_view text, PriceType type, int price) {
        const auto [goods, count] = GoodsOf(text);
        const float each = float(price) / float(count);
        // Keeps the lowest price per piece: 12 for 120 gives 10, and a later 5 for 40 lowers it to
        // 8. A promised discount must hold against the cheapest regular offer.
        const auto [known, isNew] = _prices.try_emplace({goods, type}, each);
        if (!isNew) known->second = std::min(known->second, each);
    }

    // Price of one piece, by lower-case goods and currency.
    std::map<std::pair<std::string, PriceType>, float> _prices;
};

}

void CheckDaily(Findings& findings) {
    const DailyWrapper& daily = *findings.Data.Params->Daily;
    // Built once from the shop and all sockets before the loop, so a deal can be measured against
    // one in a later socket.
    const RegularPrices prices(*findings.Data.Params);
    int socket = 0;
    for (const List<DailyPoolValue>* pool :
         {&daily.Socket1, &daily.Socket2, &daily.Socket3, &daily.Socket4, &daily.Socket5, &daily.Socket6}) {
        ++socket;
        // Collected anew for each socket, because every socket needs a deal of its own at any
        // number of cups.
        std::set<int> edges{0};
        for (const Shared<DailyPoolValue>& deal : *pool) {
            const auto require = [&](bool holds, const std::string& problem) {
                findings.Require(holds, deal.get(), problem);
            };
            require(deal->Reward != nullptr, "'" + deal->Value + "' is no reward.");
            require(deal->DropWeight > 0, "this deal is never drawn.");
            const bool isPaid = deal->PriceType == PriceType::Soft || deal->PriceType == PriceType::Hard;
            // Works both ways: soft and hard deals need a price above 0, and deals of any other
            // type must not have one.
            require(isPaid == (deal->PriceValue > 0), "the price doesn't fit its type.");
            require(socket != 1 || deal->PriceType == PriceType::None, "the first deal is a gift.");
            // The promise may exceed the real discount by less than half a percent, which leaves
            // room for rounding. With a real 0.25, a promise of 0.25 passes and 0.3 is reported as
            // "25 %". Promising less passes, and goods without a regular price aren't compared.
            if (const std::optional<float> discount = deal->ProfitFactor > 0.0f ? prices.Discount(*deal) : std::nullopt)
                require(deal->ProfitFactor < *discount + 0.005f,
                        "the discount is " + std::to_string(std::lround(*discount * 100.0f)) + " %.");
            if (deal->Reward && deal->Reward->BoxId)
                require(HasBox(findings.Data, *deal->Reward->BoxId), "this is no box.");
            // Stricter than the wheel: a car given only by its id fails here, because a grade is
            // required.
            if (deal->Reward && deal->Reward->CarPoolValue)
                require(deal->Reward->CarPoolValue->GradeType &&
                            HasCarOf(findings.Data, *deal->Reward->CarPoolValue->GradeType),
                        "there is no such car.");
            // Negative minimums are raised to 0, as no test below 0 cups is needed.
            edges.insert(std::max(0, deal->MinRequiredCups));
            if (deal->MaxRequiredCups > 0) edges.insert(deal->MaxRequiredCups + 1);
        }
        for (const int cups : edges)
            findings.Need(std::ranges::any_of(*pool,
                                              [&](const auto& deal) {
                                                  // Both ends are inclusive, and a maximum below 1
                                                  // means no upper limit, matching how the edges were
                                                  // collected.
                                                  return deal->MinRequiredCups <= cups &&
                                                         (deal->MaxRequiredCups < 1 || cups <= deal->MaxRequiredCups);
                                              }),
                          &daily,
                          "deal " + std::to_string(socket) + " has nothing for " + std::to_string(cups) + " cups.");
    }
}

}
