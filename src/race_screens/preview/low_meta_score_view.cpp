/*
 * Shows two labelled scores side by side, one low and one sufficient. The shared caption is
 * fetched, put in upper case and set once at injection, so Render only has to replace the two
 * numbers.
 */
#include "race_screens/preview/low_meta_score_view.h"

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "framework/localization_service.h"

namespace Tavren::Ui {

BEHAVIOUR(LowMetaScoreView)

void LowMetaScoreView::OnInjectComplete() {
    const std::string power = Engine::ToUpper(Context().Localization().GetString("power"));
    _lowMetascoreText->SetText(power);
    _enoughMetascoreText->SetText(power);
}

void LowMetaScoreView::Render(int lowMetascoreValue, int enoughMetascoreValue) {
    _lowMetascoreValueText->SetText(Engine::Format("<sprite=4>{0}", lowMetascoreValue));
    _enoughMetascoreValueText->SetText(Engine::Format("<sprite=4>{0}", enoughMetascoreValue));
}

}
