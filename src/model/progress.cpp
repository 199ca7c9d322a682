/*
 * Reads the research road from the parameters and answers questions about it. Lists that the
 * document holds as text are split, and the researches checked, in finishing steps that run on the
 * record once its fields are filled. Lookups then find a research by id or subject value, and
 * AsDefaultUnlockable turns it into the typed record of what a player has unlocked. The remaining
 * helpers pick what to draw for a milestone and work out a league's bonus.
 */
#include "model/progress.h"

#include <algorithm>

#include "model/compact_text.h"
#include "model/event.h"

namespace Tavren::Models {

RECORD(Research, "Tavren.Models.Meta.Research, Tavren.Models") {
    type.Field("researchId", &Research::Id).Field("researchType", &Research::Type);
    type.Field("subjectValue", &Research::SubjectValue);
}

RECORD(RankLevel, "Tavren.Models.Meta.RankLevel, Tavren.Models") {
    type.Field("level", &RankLevel::Level).Field("cups", &RankLevel::Cups);
    type.Field("renderType", &RankLevel::RenderType).Field("unlocksResearches", &RankLevel::UnlocksResearches);
    type.Field("unlocksRivals", &RankLevel::RivalsText);
    type.Finish([](RankLevel& rank) {
        // An empty text leaves the list unset, which is different from a list with no cars in it.
        if (!rank.RivalsText.empty()) rank.UnlocksRivals = CompactText::Pieces(rank.RivalsText);
    });
}

RECORD(Rank, "Tavren.Models.Meta.Rank, Tavren.Models") {
    type.Field("level", &Rank::Level).Field("cups", &Rank::Cups).Field("renderType", &Rank::RenderType);
    type.Field("researches", &Rank::Researches).Field("rivals", &Rank::Rivals);
}

RECORD(League, "Tavren.Models.Meta.League, Tavren.Models") {
    type.Field("type", &League::Type).Field("level", &League::Level).Field("requiredCups", &League::Cups);
    type.Field("playersFactor", &League::PlayersFactor).Field("softFactor", &League::SoftFactor);
    type.Field("cardsFactor", &League::CardsFactor).Field("unlocksCars", &League::CarsText);
    // The same as a list, for whoever reads the written document; the text is what counts.
    type.Field("UnlocksCars", &League::UnlocksCars, std::function([](const std::vector<std::string>& cars) {
                   // Written out from the list, but the reading function below ignores what it
                   // gets and returns an empty list.
                   return Engine::Any(Engine::AnyList(cars.begin(), cars.end()));
               }),
               std::function([](const Engine::Any&) { return std::vector<std::string>(); }));
    // Rebuilds the list from the text, so the two agree after reading whatever the document had
    // under "UnlocksCars".
    type.Finish([](League& league) { league.UnlocksCars = CompactText::Pieces(league.CarsText); });
}

RECORD(Banner, "Tavren.Models.Meta.Banner, Tavren.Models") {
    type.Field("cups", &Banner::Cups).Field("types", &Banner::Types);
}

RECORD(Training, "Tavren.Models.Meta.Training, Tavren.Models") {
    type.Field("type", &Training::Type).Field("cups", &Training::Cups);
}

RECORD(ProgressWrapper, "Tavren.Models.Params.ProgressWrapper, Tavren.Models") {
    type.Field("ranks", &ProgressWrapper::Ranks).Field("researches", &ProgressWrapper::Researches);
    type.Field("research", &ProgressWrapper::OtherResearches).Field("leagues", &ProgressWrapper::Leagues);
    type.Finish([](ProgressWrapper& progress) {
        // When both keys are present, "research" replaces "researches" entirely; the two aren't
        // merged.
        if (progress.OtherResearches) progress.Researches = std::move(*progress.OtherResearches);
        progress.OtherResearches.reset();
        // Runs after the lists are settled, so it checks the one that will be used. A single
        // incomplete research makes the whole group fail.
        for (const Shared<Research>& research : progress.Researches)
            if (research->Id.empty() || research->SubjectValue.empty())
                throw Engine::ArgumentException("A research needs an id and a subject value.");
    });
}

RECORD(UnlockableCar, "Tavren.Models.Meta.UnlockableCar, Tavren.Models") {
    // Adds the research id and type that every unlockable shares, under the same keys in each
    // record.
    DescribeBase(type);
    type.Field("carId", &UnlockableCar::CarId);
}

RECORD(UnlockableTrack, "Tavren.Models.Meta.UnlockableTrack, Tavren.Models") {
    DescribeBase(type);
    type.Field("trackId", &UnlockableTrack::TrackId);
}

RECORD(UnlockableCollectable, "Tavren.Models.Meta.UnlockableCollectable, Tavren.Models") {
    DescribeBase(type);
    type.Field("collectable", &UnlockableCollectable::Collectable);
}

RECORD(UnlockableBox, "Tavren.Models.Meta.UnlockableBox, Tavren.Models") {
    DescribeBase(type);
    type.Field("boxId", &UnlockableBox::BoxId);
}

RECORD(UnlockableSubject, "Tavren.Models.Meta.UnlockableSubject, Tavren.Models") {
    DescribeBase(type);
    type.Field("subjectValue", &UnlockableSubject::SubjectValue);
}

// Only the text of the rivals is a field of the document, so it has to be built from the list
// here: "a" and "b" become "a, b". The empty braces below hold the text's place until then.
RankLevel RankLevel::Create(int level, int cups, RankRenderType renderType, std::vector<std::string> unlocksResearches,
                            std::optional<std::vector<std::string>> unlocksRivals) {
    RankLevel rank{level, cups, renderType, std::move(unlocksResearches), {}, std::move(unlocksRivals)};
    if (rank.UnlocksRivals)
        for (const std::string& car : *rank.UnlocksRivals)
            rank.RivalsText += (rank.RivalsText.empty() ? "" : ", ") + car;
    return rank;
}

List<Research> ProgressWrapper::ResearchesByType(ResearchType type) const {
    List<Research> found;
    // The document's order is kept, and the new list shares the same research objects.
    std::ranges::copy_if(Researches, std::back_inserter(found), [&](const auto& r) { return r->Type == type; });
    return found;
}

Shared<Research> ProgressWrapper::FetchResearchById(std::string_view researchId) const {
    // Searching from the back lets a later research with the same id take the place of an earlier
    // one.
    const auto found = std::find_if(Researches.rbegin(), Researches.rend(),
                                    [&](const Shared<Research>& research) { return research->Id == researchId; });
    return found == Researches.rend() ? nullptr : *found;
}

// The type isn't compared: if a car and a track had the same subject value, the later of the two
// would be returned.
Shared<Research> ProgressWrapper::FetchResearchBySubjectValue(std::string_view subjectValue) const {
    const auto found = std::find_if(Researches.rbegin(), Researches.rend(), [&](const Shared<Research>& research) {
        return research->SubjectValue == subjectValue;
    });
    return found == Researches.rend() ? nullptr : *found;
}

// "Soft.500" gives 500 of Soft, while "Soft" alone gives nothing. The amount is checked against
// the range of an int before the cast, which could otherwise change it.
std::optional<Collectable> UnlockableCollectable::TryParseValue(const Research& research) {
    const std::vector<std::string> parts = Engine::Split(research.SubjectValue, '.');
    if (parts.size() < 2) return std::nullopt;
    const auto type = CompactText::FindEnum<CollectableType>(parts[0]);
    const auto amount = Engine::ParseInteger(parts[1]);
    if (!type || !amount || *amount < INT32_MIN || *amount > INT32_MAX) return std::nullopt;
    return Models::Collectable{*type, int(*amount)};
}

Shared<IUnlockable> ProgressExtensions::AsDefaultUnlockable(const Research& research) {
    switch (research.Type) {
        case ResearchType::Car:
            return std::make_shared<const UnlockableCar>(research.Id, research.Type, research.SubjectValue);
        case ResearchType::Track:
            return std::make_shared<const UnlockableTrack>(research.Id, research.Type, research.SubjectValue);
        // An amount that can't be read doesn't fail here: the unlockable is still made, with its
        // collectable left empty.
        case ResearchType::Collectable:
            return std::make_shared<const UnlockableCollectable>(research.Id, research.Type,
                                                                 UnlockableCollectable::TryParseValue(research));
        case ResearchType::Box:
            return std::make_shared<const UnlockableBox>(research.Id, research.Type, research.SubjectValue);
    }
    throw Engine::ArgumentOutOfRangeException("research");
}

ResearchRenderType ProgressExtensions::RenderType(const IResearchable* researchable) {
    // A null pointer passes through all three casts as null and ends up as None.
    if (dynamic_cast<const Rank*>(researchable)) return ResearchRenderType::Rank;
    if (dynamic_cast<const Event*>(researchable)) return ResearchRenderType::Event;
    if (dynamic_cast<const League*>(researchable)) return ResearchRenderType::League;
    return ResearchRenderType::None;
}

// In single precision: boxes repeat on every machine.
int LeagueExtensions::WithBonus(int amount, float factor) {
    // A factor of 1 or less adds nothing, so a league never lowers an amount. With 1.5, an amount
    // of 100 becomes 150.
    const float bonus = std::max(0.0f, factor - 1.0f);
    // Returning early also keeps large amounts exact: a float can't hold 16777217, for example.
    if (bonus == 0.0f) return amount;
    const float added = float(amount) * bonus;
    // The sum may exceed what an int holds, so it is limited to that range instead of overflowing.
    return Engine::SaturateToInt32(double(added + float(amount)));
}

Shared<Research> RankExtensions::Filtered(const Shared<Rank>& rank) {
    if (!rank) return nullptr;
    // The first research that isn't a track wins: a track, a box and a car, in that order, give
    // the box.
    const auto found = std::ranges::find_if(
        rank->Researches, [](const Shared<Research>& research) { return research->Type != ResearchType::Track; });
    return found == rank->Researches.end() ? nullptr : *found;
}

}
