/*
 * Picks the item view that belongs to a road surface and hands out its object or value text, both
 * through ItemOf, so the two getters can't disagree.
 */
#include "hub/widgets/meta_score_view.h"

#include "model/track.h"

namespace Tavren::Ui {

BEHAVIOUR(MetaScoreItemView)
BEHAVIOUR(MetaScoreView)

using namespace Models;

void MetaScoreItemView::Render(std::string title, int value) {
    _titleText->SetText(std::move(title));
    _valueText->SetText(std::to_string(value));
}

Engine::Task<> MetaScoreView::RenderAsync(Shared<Pilot>) {
    return {};
}

// Only the pilot after the upgrade is passed on; the one before it isn't used.
Engine::Task<> MetaScoreView::RenderUpgradeAsync(Shared<Pilot>, Shared<Pilot> after) {
    return RenderAsync(std::move(after));
}

MetaScoreItemView& MetaScoreView::ItemOf(SurfaceType type) const {
    switch (type) {
        case SurfaceType::OffRoad:
            return *_offroadView;
        case SurfaceType::Icy:
            return *_icyView;
        case SurfaceType::Rainy:
            return *_rainyView;
        // A surface without a case of its own gets the plain item.
        default:
            return *_plainView;
    }
}

Engine::SceneObject& MetaScoreView::GetParamContainer(SurfaceType type) const {
    return ItemOf(type).Object();
}

Engine::Text& MetaScoreView::GetParamText(SurfaceType type) const {
    return ItemOf(type).ValueText();
}

}
