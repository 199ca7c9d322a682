#pragma once

#include "common/assets_service.h"
#include "framework/single_instance.h"

namespace Tavren::Services {

// The catalogue stands in assets/templates/boot/Assets.xml. Lists are in the order that the comments name; pairs are
// written as "Soft:icons/soft".
class SharedAssetsService final : public Engine::Behaviour,
                                  public IAssetsService,
                                  public Lumo::SingleInstance<SharedAssetsService> {
public:
    template <class T>
    using Task = Engine::Task<T>;

    Task<Sprite> TrackPreviewIconAsync(std::string trackId) override;
    Task<Sprite> CarResearchIconWithBuffAsync(std::string carBaseId) override;
    Task<Sprite> BoxIconAsync(Models::BoxType type) override;
    Task<Sprite> SurfaceIconAsync(Models::SurfaceType type) override;
    Task<Color> SurfaceTextColorAsync(Models::SurfaceType type) override;
    Task<std::string> SurfaceTextFormatAsync(Models::SurfaceType type) override;
    Task<std::string> SurfaceTextFormatAsync(Models::SurfaceType type, Color color) override;
    Task<Sprite> GradeCardAsync(Models::GradeType type) override;
    Task<Sprite> GradeGradientBgAsync(Models::GradeType type) override;
    Task<Sprite> GradeCardShineAsync(Models::GradeType type) override;
    Task<Color> GradeColorAsync(Models::GradeType type) override;
    Task<Color> GradeTextColorAsync(Models::GradeType type) override;
    Task<Color> GradeLockedColorAsync(Models::GradeType type) override;
    Task<Sprite> GradeCarCardAsync(std::optional<Models::GradeType> type) override;
    Task<Sprite> LeagueResearchAsync(Models::LeagueType type, int level) override;
    Task<Texture> LeaguePatternTexture(Models::LeagueType type) override;
    Task<Sprite> LeagueGradient(Models::LeagueType type) override;
    Task<Color> LeagueShineColor(Models::LeagueType type) override;
    Task<Color> LeagueBackgroundColor(Models::LeagueType type) override;
    Task<Color> LeagueLockColor(Models::LeagueType type) override;
    Task<Material> LeagueStarsMaterial(Models::LeagueType type) override;
    Task<Sprite> CollectableIconAsync(Models::CollectableType type) override;
    Task<Sprite> CollectableRewardIcon(Models::CollectableType type) override;
    Task<Sprite> CollectableBigIcon(Models::CollectableType type) override;
    Task<Sprite> EventBackgroundSprite(Models::VisualType type, Models::CollectableType reward) override;
    Task<Sprite> EventBackgroundResearchSprite(Models::VisualType type, Models::CollectableType reward) override;
    Task<Material> EventStarsMaterial(Models::VisualType type, Models::CollectableType reward) override;
    Task<Color> EventShineColor(Models::VisualType type, Models::CollectableType reward) override;
    Task<Color> EventRewardTextColor(Models::VisualType type, Models::CollectableType reward) override;
    Task<Color> EventRaceTextColor(Models::VisualType type, Models::CollectableType reward) override;
    Task<Color> EventTimerColor(Models::VisualType type, Models::CollectableType reward) override;
    Task<Sprite> PilotMetaScoreShieldIcon(Models::GradeType type, bool isLock) override;
    Task<Sprite> PilotMetaScoreSurfaceIcon(Models::SurfaceType surfaceType, Models::GradeType type,
                                           bool isLock) override;
    Task<Sprite> SpecialTypeIconAsync(Models::SpecialType type) override;
    Task<Sprite> IndexedCollectableIconAsync(Models::CollectableType type, int index) override;
    Task<Color> CellBackgroundColorAsync(Models::OfferType type) override;
    Task<Color> CellBottomStripesColorAsync(Models::OfferType type) override;
    Task<Color> TimerBackgroundColorAsync(Models::OfferType type) override;
    Task<std::optional<Sprite>> BackgroundGlowImageAsync(Models::OfferType type) override;

private:
    using Names = std::vector<std::string>;

    void OnWake() override { Claim(*this); }
    // Nothing stands for a value that has no place in the list.
    const std::string& NameAt(const Names& names, std::optional<int> index) const;
    static Color ColorAt(const Names& names, std::optional<int> index);
    // The picture behind "KEY:"; nothing when there is no such pair.
    static std::optional<std::string> Find(const Names& pairs, std::string_view key);

    VALUE(std::string, _safeImage);                 // for whatever has no picture
    VALUE(Names, _trackPreviewRoundedIcons);        // their names hold the tracks' ids
    VALUE(Names, _carResearchIcons);                // pairs, by car
    VALUE(Names, _boxSprites);                      // unknown, wooden, silver, epic, legendary, daily, surface rare,
                                                    // surface epic, surface legendary, hunt
    VALUE(Names, _surfaceTypeIcons);                // icy, off-road, plain, rainy
    VALUE(Names, _surfaceTextColors);               // plain, icy, off-road, rainy
    VALUE(Names, _gradeCardSprites);                // by grade
    VALUE(Names, _gradeGradientBgSprites);          // by grade
    VALUE(Names, _gradeCardShineSprites);           // by grade
    VALUE(Names, _gradeColors);                     // by grade
    VALUE(Names, _gradeTextColors);                 // by grade
    VALUE(Names, _gradeLockedColors);               // by grade
    VALUE(Names, _gradeCarCardSprites);             // by grade, then none
    VALUE(Names, _leagueResearchSprites);           // wood to gold, platinum 0 to 2, diamond 0 to 3, master 0 to 5,
                                                    // champion
    VALUE(Names, _leaguePatternTextures);           // by league
    VALUE(Names, _leagueGradientSprites);           // by league
    VALUE(Names, _leagueShineColors);               // wood and bronze, silver, gold, platinum and champion, diamond,
                                                    // master
    VALUE(Names, _leagueBackgroundColors);          // by league
    VALUE(Names, _leagueLockColors);                // by league
    VALUE(Names, _leagueStarsMaterials);            // as the shine
    VALUE(Names, _collectableIcons);                // pairs, by currency
    VALUE(Names, _collectableRewardSprites);        // pairs, by currency
    VALUE(Names, _collectableBigIcons);             // pairs, by currency
    VALUE(Names, _eventBackgroundSprites);          // events: by grade, daily, dice, for soft currency, for hard
    VALUE(Names, _eventBackgroundResearchSprites);  // currency, fortune wheel
    VALUE(Names, _eventStarsMaterials);
    VALUE(Names, _eventShineColors);
    VALUE(Names, _eventRewardTextColors);
    VALUE(Names, _eventRaceTextColors);
    VALUE(Names, _eventTimerColors);
    VALUE(Names, _rouletteShieldIcons);       // locked, then by grade
    VALUE(Names, _rouletteSurfaceIcons);      // so for any surface, plain, off-road, icy, rainy
    VALUE(Names, _purchaseSpecialTypeIcons);  // no advertisements
    VALUE(Names, _indexedCollectableIcons);   // pairs, by currency and index: "Soft0:shop/soft_0"
    VALUE(Names, _cellBackgroundColors);      // pairs, by offer; the first one serves all others
    VALUE(Names, _cellBottomStripesColors);
    VALUE(Names, _timerBackgroundColors);
    VALUE(Names, _backgroundGlowImages);
};

}
