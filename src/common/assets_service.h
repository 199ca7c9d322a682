#pragma once

#include <optional>
#include <string>

#include "engine/core/math.h"
#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

// The look of each value of the game, in one place. Sprites, textures and materials are given by their names.
struct IAssetsService {
    using Sprite = std::string;
    using Texture = std::string;
    using Material = std::string;
    using Color = Engine::Color;

    virtual ~IAssetsService() = default;
    virtual Engine::Task<Sprite> TrackPreviewIconAsync(std::string trackId) = 0;
    virtual Engine::Task<Sprite> CarResearchIconWithBuffAsync(std::string carBaseId) = 0;
    virtual Engine::Task<Sprite> BoxIconAsync(Models::BoxType type) = 0;
    virtual Engine::Task<Sprite> SurfaceIconAsync(Models::SurfaceType type) = 0;
    virtual Engine::Task<Color> SurfaceTextColorAsync(Models::SurfaceType type) = 0;
    // A format: its {0} takes the surface's name.
    virtual Engine::Task<std::string> SurfaceTextFormatAsync(Models::SurfaceType type) = 0;
    virtual Engine::Task<std::string> SurfaceTextFormatAsync(Models::SurfaceType type, Color color) = 0;
    virtual Engine::Task<Sprite> GradeCardAsync(Models::GradeType type) = 0;
    virtual Engine::Task<Sprite> GradeGradientBgAsync(Models::GradeType type) = 0;
    virtual Engine::Task<Sprite> GradeCardShineAsync(Models::GradeType type) = 0;
    virtual Engine::Task<Color> GradeColorAsync(Models::GradeType type) = 0;
    virtual Engine::Task<Color> GradeTextColorAsync(Models::GradeType type) = 0;
    virtual Engine::Task<Color> GradeLockedColorAsync(Models::GradeType type) = 0;
    virtual Engine::Task<Sprite> GradeCarCardAsync(std::optional<Models::GradeType> type) = 0;
    virtual Engine::Task<Sprite> LeagueResearchAsync(Models::LeagueType type, int level) = 0;
    virtual Engine::Task<Texture> LeaguePatternTexture(Models::LeagueType type) = 0;
    virtual Engine::Task<Sprite> LeagueGradient(Models::LeagueType type) = 0;
    virtual Engine::Task<Color> LeagueShineColor(Models::LeagueType type) = 0;
    virtual Engine::Task<Color> LeagueBackgroundColor(Models::LeagueType type) = 0;
    virtual Engine::Task<Color> LeagueLockColor(Models::LeagueType type) = 0;
    virtual Engine::Task<Material> LeagueStarsMaterial(Models::LeagueType type) = 0;
    virtual Engine::Task<Sprite> CollectableIconAsync(Models::CollectableType type) = 0;
    virtual Engine::Task<Sprite> CollectableRewardIcon(Models::CollectableType type) = 0;
    virtual Engine::Task<Sprite> CollectableBigIcon(Models::CollectableType type) = 0;
    virtual Engine::Task<Sprite> EventBackgroundSprite(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Task<Sprite> EventBackgroundResearchSprite(Models::VisualType type,
                                                               Models::CollectableType reward) = 0;
    virtual Engine::Task<Material> EventStarsMaterial(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Task<Color> EventShineColor(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Task<Color> EventRewardTextColor(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Task<Color> EventRaceTextColor(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Task<Color> EventTimerColor(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Task<Sprite> PilotMetaScoreShieldIcon(Models::GradeType type, bool isLock) = 0;
    virtual Engine::Task<Sprite> PilotMetaScoreSurfaceIcon(Models::SurfaceType surfaceType, Models::GradeType type,
                                                           bool isLock) = 0;
    virtual Engine::Task<Sprite> SpecialTypeIconAsync(Models::SpecialType type) = 0;
    virtual Engine::Task<Sprite> IndexedCollectableIconAsync(Models::CollectableType type, int index) = 0;
    virtual Engine::Task<Color> CellBackgroundColorAsync(Models::OfferType type) = 0;
    virtual Engine::Task<Color> CellBottomStripesColorAsync(Models::OfferType type) = 0;
    virtual Engine::Task<Color> TimerBackgroundColorAsync(Models::OfferType type) = 0;
    virtual Engine::Task<std::optional<Sprite>> BackgroundGlowImageAsync(Models::OfferType type) = 0;
};

}
