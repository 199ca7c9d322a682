#include "common/shared_assets_service.h"

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/utils/string_extensions.h"
#include "model/box.h"
#include "model/car.h"
#include "model/event.h"
#include "model/product.h"
#include "model/progress.h"
#include "model/track.h"

namespace Tavren::Services {

BEHAVIOUR(SharedAssetsService)

using namespace Models;
using Engine::Color;
using Engine::EnumText;
template <class T>
using Task = Engine::Task<T>;
using Index = std::optional<int>;

namespace {

constexpr std::string_view SurfaceFmt = "<sprite={0}><uppercase><color={1}>{2}</color></uppercase>";

template <class E>
Index UpTo(E value, E last) {
    return value >= E(0) && value <= last ? Index(int(value)) : std::nullopt;
}

Index ByGrade(GradeType type) {
    return UpTo(type, GradeType::Legendary);
}

Index ByLeague(LeagueType type) {
    return UpTo(type, LeagueType::Champion);
}

// The lowest two leagues share a look, and so do platinum and the champions.
Index ByLeagueShine(LeagueType type) {
    if (type == LeagueType::Champion) return 3;
    const Index league = ByLeague(type);
    return league ? Index(std::max(*league - 1, 0)) : league;
}

// A kind of event shows before its reward, and that before its grade.
Index ByEvent(VisualType type, CollectableType reward) {
    switch (type) {
        case VisualType::FortuneWheel:
            return 8;
        case VisualType::Dice:
            return 5;
        case VisualType::Daily:
            return 4;
        default:
            break;
    }
    if (reward == CollectableType::Hard) return 7;
    if (reward == CollectableType::Soft) return 6;
    return UpTo(type, VisualType::Legendary);
}

int Needed(Index index) {
    if (!index) throw Engine::ArgumentOutOfRangeException("type");
    return *index;
}

Color ParseColor(std::string_view text) {
    Color color;
    Engine::Detail::ParseValue(text, color);
    return color;
}

}

const std::string& SharedAssetsService::NameAt(const Names& names, Index index) const {
    if (!index) return _safeImage;
    if (*index >= int(names.size())) throw Engine::ArgumentOutOfRangeException("index");
    return names[std::size_t(*index)];
}

Color SharedAssetsService::ColorAt(const Names& names, Index index) {
    if (!index) return Color::White();
    if (*index >= int(names.size())) throw Engine::ArgumentOutOfRangeException("index");
    return ParseColor(names[std::size_t(*index)]);
}

std::optional<std::string> SharedAssetsService::Find(const Names& pairs, std::string_view key) {
    for (const std::string& pair : pairs) {
        const std::size_t colon = pair.find(':');
        if (Engine::ToLower(std::string_view(pair).substr(0, colon)) == Engine::ToLower(key))
            return pair.substr(colon + 1);
    }
    return std::nullopt;
}

// --- tracks, cars, boxes, surfaces

Task<std::string> SharedAssetsService::TrackPreviewIconAsync(std::string trackId) {
    const std::string id = Engine::ToLower(TrackExtensions::NonReplicatedId(trackId));
    for (const std::string& icon : _trackPreviewRoundedIcons.Get())
        if (Engine::ToLower(icon).find(id) != std::string::npos) return icon;
    return _safeImage.Get();
}

Task<std::string> SharedAssetsService::CarResearchIconWithBuffAsync(std::string carBaseId) {
    return Find(_carResearchIcons, carBaseId).value_or(_safeImage);
}

Task<std::string> SharedAssetsService::BoxIconAsync(BoxType type) {
    const Index index = UpTo(type, BoxType::HuntSpecial);
    return NameAt(_boxSprites, index ? std::min(*index + 1, 9) : 0);
}

Task<std::string> SharedAssetsService::SurfaceIconAsync(SurfaceType type) {
    const Index index = UpTo(type, SurfaceType::Rainy);
    constexpr int order[] = {2, 1, 0, 3};
    return NameAt(_surfaceTypeIcons, index ? Index(order[*index]) : index);
}

Task<Color> SharedAssetsService::SurfaceTextColorAsync(SurfaceType type) {
    const Index index = UpTo(type, SurfaceType::Rainy);
    constexpr int order[] = {0, 2, 1, 3};
    return ColorAt(_surfaceTextColors, index ? Index(order[*index]) : index);
}

Task<std::string> SharedAssetsService::SurfaceTextFormatAsync(SurfaceType type) {
    return SurfaceTextFormatAsync(type, SurfaceTextColorAsync(type).Result());
}

Task<std::string> SharedAssetsService::SurfaceTextFormatAsync(SurfaceType type, Color color) {
    return Engine::Format(SurfaceFmt, int(type), Utils::StringExtensions::AsHex(color), "{0}");
}

// --- grades

Task<std::string> SharedAssetsService::GradeCardAsync(GradeType type) {
    return NameAt(_gradeCardSprites, ByGrade(type));
}
Task<std::string> SharedAssetsService::GradeGradientBgAsync(GradeType type) {
    return NameAt(_gradeGradientBgSprites, Needed(ByGrade(type)));
}
Task<std::string> SharedAssetsService::GradeCardShineAsync(GradeType type) {
    return NameAt(_gradeCardShineSprites, ByGrade(type));
}
Task<Color> SharedAssetsService::GradeColorAsync(GradeType type) {
    return ColorAt(_gradeColors, ByGrade(type));
}
Task<Color> SharedAssetsService::GradeTextColorAsync(GradeType type) {
    return ColorAt(_gradeTextColors, ByGrade(type));
}
Task<Color> SharedAssetsService::GradeLockedColorAsync(GradeType type) {
    return ColorAt(_gradeLockedColors, ByGrade(type));
}
Task<std::string> SharedAssetsService::GradeCarCardAsync(std::optional<GradeType> type) {
    return NameAt(_gradeCarCardSprites, type ? ByGrade(*type).value_or(4) : 4);
}

// --- leagues

Task<std::string> SharedAssetsService::LeagueResearchAsync(LeagueType type, int level) {
    const auto ofLevel = [level](int first, int last) {
        return level >= 0 && first + level <= last ? Index(first + level) : std::nullopt;
    };
    Index index = ByLeague(type);
    if (type == LeagueType::Platinum) index = ofLevel(4, 6);
    if (type == LeagueType::Diamond) index = ofLevel(7, 10);
    if (type == LeagueType::Master) index = ofLevel(11, 16);
    if (type == LeagueType::Champion) index = 17;
    return NameAt(_leagueResearchSprites, index);
}
Task<std::string> SharedAssetsService::LeaguePatternTexture(LeagueType type) {
    return NameAt(_leaguePatternTextures, ByLeague(type).value_or(0));
}
Task<std::string> SharedAssetsService::LeagueGradient(LeagueType type) {
    return NameAt(_leagueGradientSprites, ByLeague(type).value_or(0));
}
Task<Color> SharedAssetsService::LeagueShineColor(LeagueType type) {
    return ColorAt(_leagueShineColors, ByLeagueShine(type));
}
Task<Color> SharedAssetsService::LeagueBackgroundColor(LeagueType type) {
    return ColorAt(_leagueBackgroundColors, ByLeague(type));
}
Task<Color> SharedAssetsService::LeagueLockColor(LeagueType type) {
    return ColorAt(_leagueLockColors, ByLeague(type));
}
Task<std::string> SharedAssetsService::LeagueStarsMaterial(LeagueType type) {
    return NameAt(_leagueStarsMaterials, ByLeagueShine(type).value_or(0));
}

// --- currencies

Task<std::string> SharedAssetsService::CollectableIconAsync(CollectableType type) {
    return Find(_collectableIcons, EnumText(type)).value_or(_safeImage);
}
Task<std::string> SharedAssetsService::CollectableRewardIcon(CollectableType type) {
    return Find(_collectableRewardSprites, EnumText(type)).value_or(_safeImage);
}
Task<std::string> SharedAssetsService::CollectableBigIcon(CollectableType type) {
    return Find(_collectableBigIcons, EnumText(type)).value_or(_safeImage);
}
Task<std::string> SharedAssetsService::IndexedCollectableIconAsync(CollectableType type, int index) {
    const std::string name = EnumText(type);
    if (const auto found = Find(_indexedCollectableIcons, name + std::to_string(index))) return *found;
    if (index == 0)
        for (const std::string& pair : _indexedCollectableIcons.Get())
            if (pair.starts_with(name) && std::isdigit(static_cast<unsigned char>(pair[name.size()])))
                return pair.substr(pair.find(':') + 1);
    return _safeImage.Get();
}

// --- events

Task<std::string> SharedAssetsService::EventBackgroundSprite(VisualType type, CollectableType reward) {
    return NameAt(_eventBackgroundSprites, ByEvent(type, reward));
}
Task<std::string> SharedAssetsService::EventBackgroundResearchSprite(VisualType type, CollectableType reward) {
    return NameAt(_eventBackgroundResearchSprites, ByEvent(type, reward));
}
Task<std::string> SharedAssetsService::EventStarsMaterial(VisualType type, CollectableType reward) {
    return NameAt(_eventStarsMaterials, Needed(ByEvent(type, reward)));
}
Task<Color> SharedAssetsService::EventShineColor(VisualType type, CollectableType reward) {
    return ColorAt(_eventShineColors, Needed(ByEvent(type, reward)));
}
Task<Color> SharedAssetsService::EventRewardTextColor(VisualType type, CollectableType reward) {
    return ColorAt(_eventRewardTextColors, Needed(ByEvent(type, reward)));
}
Task<Color> SharedAssetsService::EventRaceTextColor(VisualType type, CollectableType reward) {
    return ColorAt(_eventRaceTextColors, Needed(ByEvent(type, reward)));
}
Task<Color> SharedAssetsService::EventTimerColor(VisualType type, CollectableType reward) {
    return ColorAt(_eventTimerColors, Needed(ByEvent(type, reward)));
}

// --- the pilot's skills

Task<std::string> SharedAssetsService::PilotMetaScoreShieldIcon(GradeType type, bool isLock) {
    const Index grade = ByGrade(type);
    return NameAt(_rouletteShieldIcons, isLock ? Index(0) : grade ? Index(*grade + 1) : grade);
}
Task<std::string> SharedAssetsService::PilotMetaScoreSurfaceIcon(SurfaceType surfaceType, GradeType type, bool isLock) {
    const Index grade = isLock ? Index(-1) : ByGrade(type);
    const bool isKnown = surfaceType >= SurfaceType::Any && surfaceType <= SurfaceType::Rainy;
    return NameAt(_rouletteSurfaceIcons,
                  grade && isKnown ? Index((int(surfaceType) + 1) * 5 + *grade + 1) : std::nullopt);
}

// --- the shop

Task<std::string> SharedAssetsService::SpecialTypeIconAsync(SpecialType type) {
    return NameAt(_purchaseSpecialTypeIcons, type == SpecialType::NoAds ? Index(0) : std::nullopt);
}

namespace {
std::string OfferColor(const std::vector<std::string>& pairs, std::optional<std::string> found) {
    if (found) return *found;
    if (pairs.empty()) throw Engine::InvalidOperationException("Offers have no colours.");
    return pairs.front().substr(pairs.front().find(':') + 1);
}
}

Task<Color> SharedAssetsService::CellBackgroundColorAsync(OfferType type) {
    return ParseColor(OfferColor(_cellBackgroundColors, Find(_cellBackgroundColors, EnumText(type))));
}
Task<Color> SharedAssetsService::CellBottomStripesColorAsync(OfferType type) {
    return ParseColor(OfferColor(_cellBottomStripesColors, Find(_cellBottomStripesColors, EnumText(type))));
}
Task<Color> SharedAssetsService::TimerBackgroundColorAsync(OfferType type) {
    return ParseColor(OfferColor(_timerBackgroundColors, Find(_timerBackgroundColors, EnumText(type))));
}
Task<std::optional<std::string>> SharedAssetsService::BackgroundGlowImageAsync(OfferType type) {
    return Find(_backgroundGlowImages, EnumText(type));
}

}
