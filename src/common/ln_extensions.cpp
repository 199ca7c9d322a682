/*
 * Turns game values into texts by building a key and asking the localization service for it. Keys
 * are written out in a switch, made from the lowercased enum name, or put together from a base key
 * and an ending such as ".title". Surfaces and activities raise an error for values they do not
 * know, while boxes, grades, currencies and specials fall back to an "unknown" text. A new enum
 * value therefore needs both its text and, where there is a switch, its case here.
 */
#include "common/ln_extensions.h"

#include "engine/core/text.h"
#include "framework/localization_service.h"
#include "model/activity.h"
#include "model/box.h"
#include "model/product.h"
#include "model/progress.h"

namespace Tavren::Services::LnExtensions {

using namespace Models;

namespace {

// The base key shared by surface titles, boost titles and box rewards. An unknown surface throws
// here, before any text is asked for.
std::string SurfaceKey(SurfaceType type) {
    switch (type) {
        case SurfaceType::Plain:
            return "surface_plain";
        case SurfaceType::OffRoad:
            return "surface_offroad";
        case SurfaceType::Icy:
            return "surface_icy";
        case SurfaceType::Rainy:
            return "surface_rainy";
        default:
            throw Engine::ArgumentOutOfRangeException("type");
    }
}

// Empty for what has no name.
std::string CollectableKey(CollectableType type) {
    switch (type) {
        case CollectableType::Soft:
            return "collectable_soft";
        case CollectableType::Hard:
            return "collectable_hard";
        case CollectableType::Cups:
            return "collectable_cups";
        case CollectableType::Nitro:
            return "collectable_nitro";
        case CollectableType::Tickets:
            return "collectable_tickets";
        case CollectableType::SimpleDumbbell:
            return "collectable_dumbbell";
        case CollectableType::GoldenDumbbell:
            return "collectable_g_dumbbell";
        case CollectableType::Flags:
            return "collectable_flags";
        case CollectableType::SimpleDice:
            return "collectable_dice";
        case CollectableType::MagicDice:
            return "collectable_m_dice";
        case CollectableType::Keys:
            return "collectable_keys";
        // Does not throw, unlike SurfaceKey: the empty key tells Named to use the "unknown" text.
        default:
            return "";
    }
}

// Joins key and ending: "collectable_keys" with ".title" asks for "collectable_keys.title". With
// an empty key the ending is dropped, so titles and notes both become plain "unknown".
std::string Named(const ILocalizationService& texts, const std::string& key, std::string_view ending) {
    return texts.GetString(key.empty() ? "unknown" : key + std::string(ending));
}

}

std::string ActivityTitle(const ILocalizationService& texts, ActivityType type) {
    switch (type) {
        case ActivityType::OpenBox:
            return texts.GetString("open_box");
        // None is a valid value with a text of its own; only values outside these two throw.
        case ActivityType::None:
            return texts.GetString("unknown");
        default:
            throw Engine::ArgumentOutOfRangeException("type");
    }
}

std::string SurfaceTitle(const ILocalizationService& texts, SurfaceType type) {
    return texts.GetString(SurfaceKey(type));
}

std::string SurfaceBoostTitle(const ILocalizationService& texts, SurfaceType type) {
    // Icy asks for "surface_icy.boost", so each surface needs this second text beside its title.
    return texts.GetString(SurfaceKey(type) + ".boost");
}

std::string LeagueTitle(const ILocalizationService& texts, LeagueType type) {
    // The key follows the enum name: Wood gives "league_wood". Renaming a league in the enum
    // changes the key that is looked up.
    return texts.GetString(Engine::ToLower("league_" + Engine::EnumText(type)));
}

std::string BoxTitle(const ILocalizationService& texts, BoxType type) {
    switch (type) {
        case BoxType::Wooden:
            return texts.GetString("wooden_box");
        case BoxType::Silver:
            return texts.GetString("silver_box");
        case BoxType::Epic:
            return texts.GetString("epic_box");
        case BoxType::Legendary:
            return texts.GetString("legendary_box");
        case BoxType::Daily:
            return texts.GetString("daily_box");
        // The three surface boxes use keys that begin like those of SurfaceKey but end in a grade,
        // so the two sets must not collide.
        case BoxType::SurfaceRare:
            return texts.GetString("surface_rare");
        case BoxType::SurfaceEpic:
            return texts.GetString("surface_epic");
        case BoxType::SurfaceLegendary:
            return texts.GetString("surface_legendary");
        case BoxType::Festival:
            return texts.GetString("festival_box");
        default:
            // Hunt boxes are recognised as a group and share one title. What is left gets
            // "unknown_box" rather than an error.
            return texts.GetString(BoxTypeExtensions::AnyHunt(type) ? "hunt_special_box" : "unknown_box");
    }
}

std::string BoxNotes(const ILocalizationService& texts, BoxType type) {
    return texts.GetString(BoxTypeExtensions::AnySurface(type) ? "box_notes.surface" : "box_notes.default");
}

std::string BoxRewardTitle(const ILocalizationService& texts, BoxRewardType type) {
    // Has to be answered first: it stands for no single surface, and SurfaceTitle has texts for
    // single surfaces only.
    if (type == BoxRewardType::AnySurface) return texts.GetString("any_surface");
    return SurfaceTitle(texts, BoxRewardTypeExtensions::AsSurfaceType(type));
}

std::string PlaceEnding(const ILocalizationService& texts, int place) {
    return texts.GetString(place == 1 ? "st" : place == 2 ? "nd" : place == 3 ? "rd" : "th");
}

std::string GradeTitle(const ILocalizationService& texts, std::optional<GradeType> type) {
    // The emptiness test must come first, as the value is read right after it. The range test
    // relies on the enum order, with Common lowest and Legendary highest: Epic gives "epic", while
    // no grade or one outside the range gives "unknown".
    const bool isKnown = type && *type >= GradeType::Common && *type <= GradeType::Legendary;
    return texts.GetString(isKnown ? Engine::ToLower(Engine::EnumText(*type)) : "unknown");
}

std::string CollectableTitle(const ILocalizationService& texts, CollectableType type) {
    return Named(texts, CollectableKey(type), ".title");
}

std::string CollectableNotes(const ILocalizationService& texts, CollectableType type) {
    return Named(texts, CollectableKey(type), ".notes");
}

std::string SpecialTitle(const ILocalizationService& texts, SpecialType type) {
    // NoAds gives "no_ads.title". Other specials pass an empty key, which Named answers with
    // "unknown".
    return Named(texts, type == SpecialType::NoAds ? "no_ads" : "", ".title");
}

std::string SpecialNotes(const ILocalizationService& texts, SpecialType type) {
    return Named(texts, type == SpecialType::NoAds ? "no_ads" : "", ".notes");
}

}
