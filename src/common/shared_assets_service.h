#pragma once

#include "common/assets_service.h"
#include "framework/single_instance.h"

namespace Tavren::Services {

struct LeagueLook;
struct OfferLook;

// The catalogue stands in assets/templates/boot/Assets.xml; common/looks.h describes its lines.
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
    void OnWake() override { Claim(*this); }
    // The line that is called like that value; null when there is none.
    template <class TLook>
    const TLook* Find(std::string_view name) const;
    // What has no line gets the safe picture and white.
    template <class TLook>
    std::string PictureOf(std::string_view name, Engine::Value<std::string> TLook::* picture) const;
    template <class TLook>
    Color ColorOf(std::string_view name, Engine::Value<Color> TLook::* color) const;
    std::string FileOrSafe(std::string name) const;
    std::string SkillAt(const std::string& skill, Models::GradeType grade, bool isLocked) const;
    // Those without a line look like the first ones.
    const LeagueLook& LookOf(Models::LeagueType type) const;
    const OfferLook& LookOf(Models::OfferType type) const;

    VALUE(std::string, _safeImage);  // for whatever has no picture
    VALUE(std::string, _unknownBox);
    VALUE(std::string, _noGradeCarCard);
    VALUE(std::string, _noAdsIcon);
    VALUE(std::string, _shield);  // with a grade, as SurfaceLook::skill
    VALUE(std::string, _leagueStars);
};

}
