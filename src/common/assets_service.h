/*
 * Maps values of the game's model, such as a grade, a league or a surface, to the names and
 * colours that screens draw them with. It is a pure interface without state, so a screen depends
 * on the question and not on where the answer is kept. Sprite, Texture and Material are all the
 * same string type, so the compiler won't notice when a name of one kind is used as another.
 */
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

    // Virtual, so that an implementation can be destroyed through a pointer to this interface.
    virtual ~IAssetsService() = default;
    // The Async ending makes no difference to callers: LeagueGradient returns a Ready just as
    // BoxIconAsync does.
    virtual Engine::Ready<Sprite> TrackPreviewIconAsync(std::string trackId) = 0;
    virtual Engine::Ready<Sprite> CarResearchIconWithBuffAsync(std::string carBaseId) = 0;
    virtual Engine::Ready<Sprite> BoxIconAsync(Models::BoxType type) = 0;
    virtual Engine::Ready<Sprite> SurfaceIconAsync(Models::SurfaceType type) = 0;
    virtual Engine::Ready<Color> SurfaceTextColorAsync(Models::SurfaceType type) = 0;
    // A format: its {0} takes the surface's name.
    virtual Engine::Ready<std::string> SurfaceTextFormatAsync(Models::SurfaceType type) = 0;
    // Here the caller brings the colour, while the overload above has only the surface to go by.
    virtual Engine::Ready<std::string> SurfaceTextFormatAsync(Models::SurfaceType type, Color color) = 0;
    virtual Engine::Ready<Sprite> GradeCardAsync(Models::GradeType type) = 0;
    virtual Engine::Ready<Sprite> GradeGradientBgAsync(Models::GradeType type) = 0;
    virtual Engine::Ready<Sprite> GradeCardShineAsync(Models::GradeType type) = 0;
    virtual Engine::Ready<Color> GradeColorAsync(Models::GradeType type) = 0;
    virtual Engine::Ready<Color> GradeTextColorAsync(Models::GradeType type) = 0;
    virtual Engine::Ready<Color> GradeLockedColorAsync(Models::GradeType type) = 0;
    // An empty optional is a valid argument, so an implementation also needs a card for a car
    // without a grade. The other grade lookups require one.
    virtual Engine::Ready<Sprite> GradeCarCardAsync(std::optional<Models::GradeType> type) = 0;
    // The answer depends on the level as well as the league, so anyone who keeps it has to keep it
    // by both.
    virtual Engine::Ready<Sprite> LeagueResearchAsync(Models::LeagueType type, int level) = 0;
    virtual Engine::Ready<Texture> LeaguePatternTexture(Models::LeagueType type) = 0;
    virtual Engine::Ready<Sprite> LeagueGradient(Models::LeagueType type) = 0;
    virtual Engine::Ready<Color> LeagueShineColor(Models::LeagueType type) = 0;
    virtual Engine::Ready<Color> LeagueBackgroundColor(Models::LeagueType type) = 0;
    virtual Engine::Ready<Color> LeagueLockColor(Models::LeagueType type) = 0;
    virtual Engine::Ready<Material> LeagueStarsMaterial(Models::LeagueType type) = 0;
    virtual Engine::Ready<Sprite> CollectableIconAsync(Models::CollectableType type) = 0;
    virtual Engine::Ready<Sprite> CollectableRewardIcon(Models::CollectableType type) = 0;
    virtual Engine::Ready<Sprite> CollectableBigIcon(Models::CollectableType type) = 0;
    // The event lookups take the look and the reward together. An answer for one reward must not
    // be reused for another, even if the look is the same.
    virtual Engine::Ready<Sprite> EventBackgroundSprite(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Ready<Sprite> EventBackgroundResearchSprite(Models::VisualType type,
                                                                Models::CollectableType reward) = 0;
    virtual Engine::Ready<Material> EventStarsMaterial(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Ready<Color> EventShineColor(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Ready<Color> EventRewardTextColor(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Ready<Color> EventRaceTextColor(Models::VisualType type, Models::CollectableType reward) = 0;
    virtual Engine::Ready<Color> EventTimerColor(Models::VisualType type, Models::CollectableType reward) = 0;
    // The locked state is an argument and not remembered here, so a screen has to ask again when
    // the lock changes.
    virtual Engine::Ready<Sprite> PilotMetaScoreShieldIcon(Models::GradeType type, bool isLock) = 0;
    virtual Engine::Ready<Sprite> PilotMetaScoreSurfaceIcon(Models::SurfaceType surfaceType, Models::GradeType type,
                                                            bool isLock) = 0;
    virtual Engine::Ready<Sprite> SpecialTypeIconAsync(Models::SpecialType type) = 0;
    // The index is a plain int, so the signature rules out neither a negative one nor one past the
    // last icon.
    virtual Engine::Ready<Sprite> IndexedCollectableIconAsync(Models::CollectableType type, int index) = 0;
    virtual Engine::Ready<Color> CellBackgroundColorAsync(Models::OfferType type) = 0;
    virtual Engine::Ready<Color> CellBottomStripesColorAsync(Models::OfferType type) = 0;
    virtual Engine::Ready<Color> TimerBackgroundColorAsync(Models::OfferType type) = 0;
    // The lookup may succeed and still give no sprite, so test the optional before using the name.
    // The other sprite lookups give a plain name.
    virtual Engine::Ready<std::optional<Sprite>> BackgroundGlowImageAsync(Models::OfferType type) = 0;
};

}
