/*
 * Answers how a game value looks, as a picture name, a colour or a text format. A value is turned
 * into its enum text, Find picks the child object of that name with the right kind of look, and a
 * member of that look is returned. Track, car and skill pictures are instead file names put
 * together here and checked for existence. What is not found is handled in one of three ways: a
 * safe picture or white, the look of a default value, or an argument error through Needed.
 */
#include "common/shared_assets_service.h"

#include "common/looks.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "engine/draw/sprite_loading.h"
#include "framework/utils/string_extensions.h"
#include "model/box.h"
#include "model/car.h"
#include "model/event.h"
#include "model/product.h"
#include "model/progress.h"
#include "model/track.h"

namespace Tavren::Services {

BEHAVIOUR(SharedAssetsService)
BEHAVIOUR(SurfaceLook)
BEHAVIOUR(GradeLook)
BEHAVIOUR(LeagueLook)
BEHAVIOUR(BoxLook)
BEHAVIOUR(CurrencyLook)
BEHAVIOUR(EventLook)
BEHAVIOUR(OfferLook)

using namespace Models;
using Engine::Color;
using Engine::EnumText;
template <class T>
using Ready = Engine::Ready<T>;

namespace {

// Filled in two steps: the service sets the sprite number and the colour, and the caller sets the
// text.
constexpr std::string_view SurfaceFmt = "<sprite={0}><uppercase><color={1}>{2}</color></uppercase>";

// A kind of event shows before its reward, and that before its grade.
std::string EventName(VisualType type, CollectableType reward) {
    // These three kinds keep their own look whatever they pay out: Dice with Hard gives "Dice".
    // Another kind with Hard gives "Hard", and with Tickets it gives its own name.
    const bool isGraded = type != VisualType::FortuneWheel && type != VisualType::Dice && type != VisualType::Daily;
    if (isGraded && (reward == CollectableType::Soft || reward == CollectableType::Hard)) return EnumText(reward);
    return EnumText(type);
}

template <class TLook>
const TLook& Needed(const TLook* look) {
    if (!look) throw Engine::ArgumentOutOfRangeException("type");
    return *look;
}

}

// Walks the direct children in order on each call. A child with the right name but another kind of
// look is passed over, so a currency and an event may both have a line called "Soft". The pointer
// belongs to the child object and must not be kept beyond it.
template <class TLook>
const TLook* SharedAssetsService::Find(std::string_view name) const {
    for (const Engine::SceneObject* line : Object().Children())
        if (line->Name() == name)
            if (const TLook* look = line->Get<TLook>()) return look;
    return nullptr;
}

// The member pointer chooses which picture of the look is read, so one function serves different
// looks. The safe picture stands in for a missing line only; an attribute left empty is returned
// as it is.
template <class TLook>
std::string SharedAssetsService::PictureOf(std::string_view name, Engine::Value<std::string> TLook::* picture) const {
    const TLook* look = Find<TLook>(name);
    return look ? look->*picture : _safeImage;
}

template <class TLook>
Color SharedAssetsService::ColorOf(std::string_view name, Engine::Value<Color> TLook::* color) const {
    const TLook* look = Find<TLook>(name);
    return look ? (look->*color).Get() : Color::White();
}

// For names built from ids or grades, which may have no file behind them.
std::string SharedAssetsService::FileOrSafe(std::string name) const {
    return Engine::Sprites::Exists(name) ? name : _safeImage.Get();
}

// --- tracks, cars, boxes, surfaces

Ready<std::string> SharedAssetsService::TrackPreviewIconAsync(std::string trackId) {
    // The file is looked up under the id that NonReplicatedId returns, not under the raw track id.
    return FileOrSafe("tracks/" + TrackExtensions::NonReplicatedId(trackId));
}

Ready<std::string> SharedAssetsService::CarResearchIconWithBuffAsync(std::string carBaseId) {
    return FileOrSafe("cars/" + carBaseId);
}

Ready<std::string> SharedAssetsService::BoxIconAsync(BoxType type) {
    // Hunt boxes share the line called after BoxType::Hunt, so they need no lines of their own.
    // Other boxes without a line get the unknown box, not the general safe picture.
    const BoxLook* look = Find<BoxLook>(EnumText(BoxTypeExtensions::AnyHunt(type) ? BoxType::Hunt : type));
    return look ? look->icon : _unknownBox;
}

Ready<std::string> SharedAssetsService::SurfaceIconAsync(SurfaceType type) {
    return PictureOf(EnumText(type), &SurfaceLook::icon);
}

Ready<Color> SharedAssetsService::SurfaceTextColorAsync(SurfaceType type) {
    return ColorOf(EnumText(type), &SurfaceLook::textColor);
}

Ready<std::string> SharedAssetsService::SurfaceTextFormatAsync(SurfaceType type) {
    // Result can be read at once, since the colour comes from a look already in the scene and
    // nothing is waited for.
    return SurfaceTextFormatAsync(type, SurfaceTextColorAsync(type).Result());
}

Ready<std::string> SharedAssetsService::SurfaceTextFormatAsync(SurfaceType type, Color color) {
    // The last argument puts a literal "{0}" back where {2} stood, so the result is again a format
    // with one gap for the caller's text. A surface whose enum value is 2 begins with
    // "<sprite=2>". The sprite number is the enum value itself, so reordering SurfaceType would
    // change the icons.
    return Engine::Format(SurfaceFmt, int(type), Utils::StringExtensions::AsHex(color), "{0}");
}

// --- grades

Ready<std::string> SharedAssetsService::GradeCardAsync(GradeType type) {
    return PictureOf(EnumText(type), &GradeLook::card);
}
Ready<std::string> SharedAssetsService::GradeGradientBgAsync(GradeType type) {
    // Unlike the card and the shine, a gradient has no fallback: a grade without a line throws.
    return Needed(Find<GradeLook>(EnumText(type))).gradient.Get();
}
Ready<std::string> SharedAssetsService::GradeCardShineAsync(GradeType type) {
    return PictureOf(EnumText(type), &GradeLook::shine);
}
Ready<Color> SharedAssetsService::GradeColorAsync(GradeType type) {
    return ColorOf(EnumText(type), &GradeLook::color);
}
Ready<Color> SharedAssetsService::GradeTextColorAsync(GradeType type) {
    return ColorOf(EnumText(type), &GradeLook::textColor);
}
Ready<Color> SharedAssetsService::GradeLockedColorAsync(GradeType type) {
    return ColorOf(EnumText(type), &GradeLook::lockedColor);
}
Ready<std::string> SharedAssetsService::GradeCarCardAsync(std::optional<GradeType> type) {
    // No grade and a grade without a line end in the same neutral card.
    const GradeLook* look = type ? Find<GradeLook>(EnumText(*type)) : nullptr;
    return look ? look->carCard : _noGradeCarCard;
}

// --- leagues

Ready<std::string> SharedAssetsService::LeagueResearchAsync(LeagueType type, int level) {
    const LeagueLook* look = Find<LeagueLook>(EnumText(type));
    if (!look) return _safeImage.Get();
    const std::vector<std::string>& badges = look->badges;
    // A single badge serves the league at any level, so the level is not checked here.
    if (badges.size() == 1) return badges.front();
    // With four badges, levels 0 to 3 pick one each, and 4 or -1 gives the safe picture. An empty
    // list ends there too.
    return level >= 0 && level < int(badges.size()) ? badges[std::size_t(level)] : _safeImage;
}
const LeagueLook& SharedAssetsService::LookOf(LeagueType type) const {
    const LeagueLook* look = Find<LeagueLook>(EnumText(type));
    // A league without a line borrows the look of Wood. The line for Wood must therefore exist, or
    // this throws.
    return look ? *look : Needed(Find<LeagueLook>(EnumText(LeagueType::Wood)));
}
Ready<std::string> SharedAssetsService::LeaguePatternTexture(LeagueType type) {
    return LookOf(type).pattern.Get();
}
Ready<std::string> SharedAssetsService::LeagueGradient(LeagueType type) {
    return LookOf(type).gradient.Get();
}
Ready<Color> SharedAssetsService::LeagueShineColor(LeagueType type) {
    // The league colours do not go through LookOf: without a line they are white, while pattern
    // and gradient come from Wood.
    return ColorOf(EnumText(type), &LeagueLook::shineColor);
}
Ready<Color> SharedAssetsService::LeagueBackgroundColor(LeagueType type) {
    return ColorOf(EnumText(type), &LeagueLook::backgroundColor);
}
Ready<Color> SharedAssetsService::LeagueLockColor(LeagueType type) {
    return ColorOf(EnumText(type), &LeagueLook::lockColor);
}
Ready<std::string> SharedAssetsService::LeagueStarsMaterial(LeagueType) {
    // One material for all leagues, so the type is ignored.
    return _leagueStars.Get();
}

// --- currencies

Ready<std::string> SharedAssetsService::CollectableIconAsync(CollectableType type) {
    return PictureOf(EnumText(type), &CurrencyLook::icon);
}
Ready<std::string> SharedAssetsService::CollectableRewardIcon(CollectableType type) {
    return PictureOf(EnumText(type), &CurrencyLook::reward);
}
Ready<std::string> SharedAssetsService::CollectableBigIcon(CollectableType type) {
    return PictureOf(EnumText(type), &CurrencyLook::big);
}
Ready<std::string> SharedAssetsService::IndexedCollectableIconAsync(CollectableType type, int index) {
    const CurrencyLook* look = Find<CurrencyLook>(EnumText(type));
    // The look is tested before its list is read. Index 0 is the smallest pack, and an index below
    // 0 or past the end gives the safe picture.
    const bool hasPack = look && index >= 0 && index < int(look->packs->size());
    return hasPack ? look->packs.Get()[std::size_t(index)] : _safeImage;
}

// --- events

Ready<std::string> SharedAssetsService::EventBackgroundSprite(VisualType type, CollectableType reward) {
    return PictureOf(EventName(type, reward), &EventLook::background);
}
Ready<std::string> SharedAssetsService::EventBackgroundResearchSprite(VisualType type, CollectableType reward) {
    return PictureOf(EventName(type, reward), &EventLook::roadBackground);
}
Ready<std::string> SharedAssetsService::EventStarsMaterial(VisualType type, CollectableType reward) {
    // From here on the event values are required: a missing line throws, while the two backgrounds
    // above fall back to the safe picture.
    return Needed(Find<EventLook>(EventName(type, reward))).stars.Get();
}
Ready<Color> SharedAssetsService::EventShineColor(VisualType type, CollectableType reward) {
    return Needed(Find<EventLook>(EventName(type, reward))).shineColor.Get();
}
Ready<Color> SharedAssetsService::EventRewardTextColor(VisualType type, CollectableType reward) {
    return Needed(Find<EventLook>(EventName(type, reward))).rewardTextColor.Get();
}
Ready<Color> SharedAssetsService::EventRaceTextColor(VisualType type, CollectableType reward) {
    return Needed(Find<EventLook>(EventName(type, reward))).raceTextColor.Get();
}
Ready<Color> SharedAssetsService::EventTimerColor(VisualType type, CollectableType reward) {
    return Needed(Find<EventLook>(EventName(type, reward))).timerColor.Get();
}

// --- the pilot's skills

std::string SharedAssetsService::SkillAt(const std::string& skill, GradeType grade, bool isLocked) const {
    // "skills/icy" with Epic becomes "skills/icy_epic", or "skills/icy_locked" when locked,
    // whatever the grade. A combination without a file gives the safe picture.
    return FileOrSafe(skill + "_" + (isLocked ? "locked" : Engine::ToLower(EnumText(grade))));
}
Ready<std::string> SharedAssetsService::PilotMetaScoreShieldIcon(GradeType type, bool isLock) {
    return SkillAt(_shield, type, isLock);
}
Ready<std::string> SharedAssetsService::PilotMetaScoreSurfaceIcon(SurfaceType surfaceType, GradeType type,
                                                                  bool isLock) {
    const SurfaceLook* look = Find<SurfaceLook>(EnumText(surfaceType));
    // Two fallbacks: a surface without a line gives the safe picture here, and a missing file
    // gives it in SkillAt.
    return look ? SkillAt(look->skill, type, isLock) : _safeImage;
}

// --- the shop

Ready<std::string> SharedAssetsService::SpecialTypeIconAsync(SpecialType type) {
    return type == SpecialType::NoAds ? _noAdsIcon : _safeImage;
}

const OfferLook& SharedAssetsService::LookOf(OfferType type) const {
    const OfferLook* look = Find<OfferLook>(EnumText(type));
    // Offers without a line share the one called after OfferType::Unknown, which must therefore
    // exist.
    return look ? *look : Needed(Find<OfferLook>(EnumText(OfferType::Unknown)));
}
Ready<Color> SharedAssetsService::CellBackgroundColorAsync(OfferType type) {
    return LookOf(type).backgroundColor.Get();
}
Ready<Color> SharedAssetsService::CellBottomStripesColorAsync(OfferType type) {
    return LookOf(type).stripesColor.Get();
}
Ready<Color> SharedAssetsService::TimerBackgroundColorAsync(OfferType type) {
    return LookOf(type).timerColor.Get();
}
Ready<std::optional<std::string>> SharedAssetsService::BackgroundGlowImageAsync(OfferType type) {
    const std::string& glow = LookOf(type).glow;
    // An empty glow becomes no value, so callers can tell "no glow" from a picture name.
    return glow.empty() ? std::nullopt : std::optional(glow);
}

}
