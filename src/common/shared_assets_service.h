/*
 * Declares the one place that screens ask for pictures, colours and text formats of game values.
 * The object lives in a scene: its children are the lines of the catalogue, and its own values are
 * the pictures used when a line or file is lacking. Public methods turn a value into a name and
 * pass it to the private helpers, which search the children or check for a file. No answer is
 * cached, so each call searches again.
 */
#pragma once

#include "common/assets_service.h"
#include "framework/single_instance.h"

namespace Tavren::Services {

// Named here only because the LookOf functions return references to them; the .cpp includes the
// full definitions.
struct LeagueLook;
struct OfferLook;

// The catalogue stands in assets/templates/boot/Assets.xml; common/looks.h describes its lines.
class SharedAssetsService final : public Engine::Behaviour,
                                  public IAssetsService,
                                  public Lumo::SingleInstance<SharedAssetsService> {
public:
    // An answer that is there at once, in spite of the Async names. The .cpp relies on this when
    // it reads a result directly.
    template <class T>
    using Ready = Engine::Ready<T>;

    // Sprite, Texture and Material are names for std::string here, as the .cpp defines these
    // methods with strings: callers get the name of a picture, not a loaded one.
    Ready<Sprite> TrackPreviewIconAsync(std::string trackId) override;
    Ready<Sprite> CarResearchIconWithBuffAsync(std::string carBaseId) override;
    Ready<Sprite> BoxIconAsync(Models::BoxType type) override;
    Ready<Sprite> SurfaceIconAsync(Models::SurfaceType type) override;
    Ready<Color> SurfaceTextColorAsync(Models::SurfaceType type) override;
    Ready<std::string> SurfaceTextFormatAsync(Models::SurfaceType type) override;
    // The result still holds one "{0}", which the caller fills with the text to show.
    Ready<std::string> SurfaceTextFormatAsync(Models::SurfaceType type, Color color) override;
    Ready<Sprite> GradeCardAsync(Models::GradeType type) override;
    // Throws for a grade without a line, where the card and the shine give the safe picture.
    Ready<Sprite> GradeGradientBgAsync(Models::GradeType type) override;
    Ready<Sprite> GradeCardShineAsync(Models::GradeType type) override;
    Ready<Color> GradeColorAsync(Models::GradeType type) override;
    Ready<Color> GradeTextColorAsync(Models::GradeType type) override;
    Ready<Color> GradeLockedColorAsync(Models::GradeType type) override;
    // An empty type is allowed and gives the card for cars without a grade.
    Ready<Sprite> GradeCarCardAsync(std::optional<Models::GradeType> type) override;
    // The level counts from 0. It matters only for leagues with more than one badge.
    Ready<Sprite> LeagueResearchAsync(Models::LeagueType type, int level) override;
    Ready<Texture> LeaguePatternTexture(Models::LeagueType type) override;
    Ready<Sprite> LeagueGradient(Models::LeagueType type) override;
    Ready<Color> LeagueShineColor(Models::LeagueType type) override;
    Ready<Color> LeagueBackgroundColor(Models::LeagueType type) override;
    Ready<Color> LeagueLockColor(Models::LeagueType type) override;
    Ready<Material> LeagueStarsMaterial(Models::LeagueType type) override;
    Ready<Sprite> CollectableIconAsync(Models::CollectableType type) override;
    Ready<Sprite> CollectableRewardIcon(Models::CollectableType type) override;
    Ready<Sprite> CollectableBigIcon(Models::CollectableType type) override;
    Ready<Sprite> EventBackgroundSprite(Models::VisualType type, Models::CollectableType reward) override;
    Ready<Sprite> EventBackgroundResearchSprite(Models::VisualType type, Models::CollectableType reward) override;
    // This and the event colours below throw when neither a line for the reward nor one for the
    // kind is there to match the chosen name.
    Ready<Material> EventStarsMaterial(Models::VisualType type, Models::CollectableType reward) override;
    Ready<Color> EventShineColor(Models::VisualType type, Models::CollectableType reward) override;
    Ready<Color> EventRewardTextColor(Models::VisualType type, Models::CollectableType reward) override;
    Ready<Color> EventRaceTextColor(Models::VisualType type, Models::CollectableType reward) override;
    Ready<Color> EventTimerColor(Models::VisualType type, Models::CollectableType reward) override;
    Ready<Sprite> PilotMetaScoreShieldIcon(Models::GradeType type, bool isLock) override;
    Ready<Sprite> PilotMetaScoreSurfaceIcon(Models::SurfaceType surfaceType, Models::GradeType type,
                                            bool isLock) override;
    Ready<Sprite> SpecialTypeIconAsync(Models::SpecialType type) override;
    Ready<Sprite> IndexedCollectableIconAsync(Models::CollectableType type, int index) override;
    Ready<Color> CellBackgroundColorAsync(Models::OfferType type) override;
    Ready<Color> CellBottomStripesColorAsync(Models::OfferType type) override;
    Ready<Color> TimerBackgroundColorAsync(Models::OfferType type) override;
    // Empty for an offer whose look names no glow.
    Ready<std::optional<Sprite>> BackgroundGlowImageAsync(Models::OfferType type) override;

private:
    // Claimed on waking, so the instance is not set before this object wakes.
    void OnWake() override { Claim(*this); }
    // The line that is called like that value; null when there is none.
    template <class TLook>
    const TLook* Find(std::string_view name) const;
    // What has no line gets the safe picture and white.
    template <class TLook>
    std::string PictureOf(std::string_view name, Engine::Value<std::string> TLook::* picture) const;
    template <class TLook>
    Color ColorOf(std::string_view name, Engine::Value<Color> TLook::* color) const;
    // Checks for a picture file, not for a line of the catalogue.
    std::string FileOrSafe(std::string name) const;
    std::string SkillAt(const std::string& skill, Models::GradeType grade, bool isLocked) const;
    // Those without a line look like the first ones.
    const LeagueLook& LookOf(Models::LeagueType type) const;
    const OfferLook& LookOf(Models::OfferType type) const;

    VALUE(std::string, _safeImage);  // for whatever has no picture
    // For a box without a line, in place of the safe picture.
    VALUE(std::string, _unknownBox);
    // For a car without a grade, or with a grade that has no line.
    VALUE(std::string, _noGradeCarCard);
    VALUE(std::string, _noAdsIcon);
    VALUE(std::string, _shield);  // with a grade, as SurfaceLook::skill
    // The same for each league, whatever type is asked for.
    VALUE(std::string, _leagueStars);
};

}
