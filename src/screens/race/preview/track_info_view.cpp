/*
 * Shows the track of a race: its picture and name, and one row for each surface with a share above
 * zero, the largest first. RenderAsync fills the view for a track, while OnLateStep keeps choosing
 * the layout that fits the window.
 */
#include "screens/race/preview/track_info_view.h"

#include "common/assets_service.h"
#include "engine/core/format.h"
#include "engine/scene/template.h"
#include "engine/ui/canvas.h"
#include "framework/localization_service.h"
#include "framework/utils/transform_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(SurfaceShareView)
BEHAVIOUR(TrackInfoView)

using namespace Models;

namespace {
constexpr float WideWindow = 1.6f;  // of the canvas
}

void SurfaceShareView::Render(const std::string& icon, float share) {
    _iconImage->SetSprite(icon);
    // Rounds to whole percents: 0.256 reads 26% and a share below 0.005 reads 0%, so the rows may
    // not add up to 100.
    _shareText->SetText(Engine::Format("{0}%", int(std::lround(share * 100.0f))));
}

void TrackInfoView::OnLateStep() {
    // With a canvas 1000 wide, a view of 1700 is wide and one of 1500 is upright.
    const bool isWide = Engine::Screen::View().Width > Engine::Screen::Width() * WideWindow;
    _uprightLayout->SetActive(!isWide);
    _wideLayout->SetActive(isWide);
}

Engine::Task<> TrackInfoView::RenderAsync(Shared<Track> track) {
    const std::string picture = co_await _assetsService->TrackPreviewIconAsync(track->TrackId());
    for (Engine::Image* image : _trackImages)
        image->SetSprite(picture);
    const std::string nameKey = "track." + TrackExtensions::AsBaseTrackId(*track);
    _trackNameText->SetText(Context().Localization().GetString(nameKey));

    // Rows of an earlier call would otherwise stay beside the new ones.
    Utils::TransformExtensions::Clear(_sharesParent.Get(), true);
    std::vector<std::pair<SurfaceType, float>> shares{
        {SurfaceType::Plain, TrackSurfaceExtensions::AsLengthSafe(track->PlainSurfaces)},
        {SurfaceType::OffRoad, TrackSurfaceExtensions::AsLengthSafe(track->OffRoadSurfaces)},
        {SurfaceType::Icy, TrackSurfaceExtensions::AsLengthSafe(track->IcySurfaces)},
        {SurfaceType::Rainy, TrackSurfaceExtensions::AsLengthSafe(track->RainySurfaces)}};
    // Stable, so that equal shares keep the order of the list above.
    std::ranges::stable_sort(shares, std::greater(), &std::pair<SurfaceType, float>::second);
    for (const auto& [surface, share] : shares)
        if (share > 0.0f)
            _shareView.Copy(_sharesParent.Get())->Render(co_await _assetsService->SurfaceIconAsync(surface), share);
}

}
