/*
 * Declares an overlay that takes a box and hands it to two child views, one for the title and one
 * for the rewards.
 */
#pragma once

#include "base/overlay.h"
#include "model/box.h"
#include "screens/parts/box_reward_view.h"
#include "screens/parts/box_title_view.h"

namespace Tavren::Ui {

// What a box may hold.
class BoxInfoOverlay final : public Services::BaseOverlay<Models::Box> {
public:
    Engine::Task<> RenderAsync(Models::Shared<Models::Box> box) override;

private:
    FIELD(BoxTitleView, _titleView);
    FIELD(BoxRewardView, _rewardView);
};

}
