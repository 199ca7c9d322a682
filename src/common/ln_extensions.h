#pragma once

#include <optional>
#include <string>

#include "model/forward.h"

namespace Lumo {
struct ILocalizationService;
}

// One name for each thing, on every screen. Values that have none raise an argument error, where nothing else is said.
namespace Tavren::Services::LnExtensions {

using Lumo::ILocalizationService;

std::string ActivityTitle(const ILocalizationService& texts, Models::ActivityType type);
std::string SurfaceTitle(const ILocalizationService& texts, Models::SurfaceType type);
std::string SurfaceBoostTitle(const ILocalizationService& texts, Models::SurfaceType type);
std::string LeagueTitle(const ILocalizationService& texts, Models::LeagueType type);
std::string BoxTitle(const ILocalizationService& texts, Models::BoxType type);
std::string BoxNotes(const ILocalizationService& texts, Models::BoxType type);
std::string BoxRewardTitle(const ILocalizationService& texts, Models::BoxRewardType type);
std::string PlaceEnding(const ILocalizationService& texts, int place);  // "rd"
// "Unknown" for what has no name.
std::string GradeTitle(const ILocalizationService& texts, std::optional<Models::GradeType> type);
std::string CollectableTitle(const ILocalizationService& texts, Models::CollectableType type);
std::string CollectableNotes(const ILocalizationService& texts, Models::CollectableType type);
std::string SpecialTitle(const ILocalizationService& texts, Models::SpecialType type);
std::string SpecialNotes(const ILocalizationService& texts, Models::SpecialType type);

}
