/*
 * Writes the two scores it is given into their texts, each behind the same sprite tag, and keeps
 * no state.
 */
#include "screens/race/preview/low_meta_score_view.h"

#include "engine/core/format.h"

namespace Tavren::Ui {

BEHAVIOUR(LowMetaScoreView)

void LowMetaScoreView::Render(int lowMetascoreValue, int enoughMetascoreValue) {
    _lowMetascoreValueText->SetText(Engine::Format("<sprite=4>{0}", lowMetascoreValue));
    _enoughMetascoreValueText->SetText(Engine::Format("<sprite=4>{0}", enoughMetascoreValue));
}

}
