/*
 * Answers requests for pictures, materials, formats and colours with fixed values, so that screens
 * can be built in tests without choosing real artwork. The methods load nothing and keep no state,
 * so they can be called in any order and as often as wanted. Nearly all ignore their arguments;
 * only the surface icon depends on what is asked for. A test can therefore check that a picture or
 * colour was set, but mostly not that it was the right one.
 */
#pragma once

#include "engine/core/text.h"
#include "hub/assets_service.h"

// The same look for nearly everything.
class SilentAssets final : public Tavren::Services::IAssetsService {
    using Color = Engine::Color;

public:
    // The string is built by hand so that the return starts from a string, not a literal: C++
    // applies at most one user-defined conversion by itself.
    Engine::Task<Sprite> TrackPreviewIconAsync(std::string) override { return std::string("icons/gift"); }
    // Has a name of its own, so a car's research picture can be told from the gift used nearly
    // everywhere else.
    Engine::Task<Sprite> CarResearchIconWithBuffAsync(std::string) override { return std::string("loading/car"); }
    Engine::Task<Sprite> BoxIconAsync(Tavren::Models::BoxType) override { return std::string("icons/gift"); }
    // The name is made from the enum's text: one that reads OffRoad would give
    // "icons/surface_off_road". Renaming an enum value therefore changes the path, and a new value
    // needs a picture to match if the path is to be loaded.
    Engine::Task<Sprite> SurfaceIconAsync(Tavren::Models::SurfaceType type) override {
        return "icons/surface_" + Engine::ToSnakeCase(Engine::EnumText(type));
    }
    Engine::Task<Color> SurfaceTextColorAsync(Tavren::Models::SurfaceType) override { return Color::White(); }
    // Both overloads give the same text, which has no placeholder in it, so a value or colour put
    // through it leaves no trace.
    Engine::Task<std::string> SurfaceTextFormatAsync(Tavren::Models::SurfaceType) override {
        return std::string("icons/gift");
    }
    Engine::Task<std::string> SurfaceTextFormatAsync(Tavren::Models::SurfaceType, Color) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> GradeCardAsync(Tavren::Models::GradeType) override { return std::string("icons/gift"); }
    Engine::Task<Sprite> GradeGradientBgAsync(Tavren::Models::GradeType) override { return std::string("icons/gift"); }
    Engine::Task<Sprite> GradeCardShineAsync(Tavren::Models::GradeType) override { return std::string("icons/gift"); }
    // White leaves a picture as it is wherever the colour is multiplied in as a tint.
    Engine::Task<Color> GradeColorAsync(Tavren::Models::GradeType) override { return Color::White(); }
    Engine::Task<Color> GradeTextColorAsync(Tavren::Models::GradeType) override { return Color::White(); }
    Engine::Task<Color> GradeLockedColorAsync(Tavren::Models::GradeType) override { return Color::White(); }
    // A missing grade is as good as any other here, since the optional isn't opened.
    Engine::Task<Sprite> GradeCarCardAsync(std::optional<Tavren::Models::GradeType>) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> LeagueResearchAsync(Tavren::Models::LeagueType, int) override {
        return std::string("icons/gift");
    }
    // Texture, sprite and material share one path, so the name doesn't tell which kind was asked
    // for.
    Engine::Task<Texture> LeaguePatternTexture(Tavren::Models::LeagueType) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> LeagueGradient(Tavren::Models::LeagueType) override { return std::string("icons/gift"); }
    Engine::Task<Color> LeagueShineColor(Tavren::Models::LeagueType) override { return Color::White(); }
    Engine::Task<Color> LeagueBackgroundColor(Tavren::Models::LeagueType) override { return Color::White(); }
    Engine::Task<Color> LeagueLockColor(Tavren::Models::LeagueType) override { return Color::White(); }
    Engine::Task<Material> LeagueStarsMaterial(Tavren::Models::LeagueType) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> CollectableIconAsync(Tavren::Models::CollectableType) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> CollectableRewardIcon(Tavren::Models::CollectableType) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> CollectableBigIcon(Tavren::Models::CollectableType) override {
        return std::string("icons/gift");
    }
    // Neither the look nor the collectable of an event counts, so two different events get the
    // same background.
    Engine::Task<Sprite> EventBackgroundSprite(Tavren::Models::VisualType, Tavren::Models::CollectableType) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> EventBackgroundResearchSprite(Tavren::Models::VisualType,
                                                       Tavren::Models::CollectableType) override {
        return std::string("icons/gift");
    }
    Engine::Task<Material> EventStarsMaterial(Tavren::Models::VisualType, Tavren::Models::CollectableType) override {
        return std::string("icons/gift");
    }
    Engine::Task<Color> EventShineColor(Tavren::Models::VisualType, Tavren::Models::CollectableType) override {
        return Color::White();
    }
    Engine::Task<Color> EventRewardTextColor(Tavren::Models::VisualType, Tavren::Models::CollectableType) override {
        return Color::White();
    }
    Engine::Task<Color> EventRaceTextColor(Tavren::Models::VisualType, Tavren::Models::CollectableType) override {
        return Color::White();
    }
    Engine::Task<Color> EventTimerColor(Tavren::Models::VisualType, Tavren::Models::CollectableType) override {
        return Color::White();
    }
    // The flag is left out of the answer, so both states of the shield look alike to a test.
    Engine::Task<Sprite> PilotMetaScoreShieldIcon(Tavren::Models::GradeType, bool) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> PilotMetaScoreSurfaceIcon(Tavren::Models::SurfaceType, Tavren::Models::GradeType,
                                                   bool) override {
        return std::string("icons/gift");
    }
    Engine::Task<Sprite> SpecialTypeIconAsync(Tavren::Models::SpecialType) override {
        return std::string("icons/gift");
    }
    // The index isn't checked or used; one out of range gets the same picture.
    Engine::Task<Sprite> IndexedCollectableIconAsync(Tavren::Models::CollectableType, int) override {
        return std::string("icons/gift");
    }
    Engine::Task<Color> CellBackgroundColorAsync(Tavren::Models::OfferType) override { return Color::White(); }
    Engine::Task<Color> CellBottomStripesColorAsync(Tavren::Models::OfferType) override { return Color::White(); }
    Engine::Task<Color> TimerBackgroundColorAsync(Tavren::Models::OfferType) override { return Color::White(); }
    // The one answer that may be missing, and here it is: the optional is empty, so callers have
    // to cope without a glow picture. The type is written out to make clear that the task does
    // finish, with an empty value inside.
    Engine::Task<std::optional<Sprite>> BackgroundGlowImageAsync(Tavren::Models::OfferType) override {
        return std::optional<Sprite>();
    }
};
