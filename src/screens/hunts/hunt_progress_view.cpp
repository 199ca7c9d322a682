/*
 * Shows how much of the hunt is done and a countdown that refreshes itself. RenderAsync draws the
 * progress from the player's data and the params, then puts a repeating timer in _interval while
 * time is left. A tick runs OnIntervalLoop, which asks the hunt service again and clears the timer
 * once nothing is left.
 */
#include "screens/hunts/hunt_progress_view.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "model/hunt.h"
#include "model/params.h"
#include "model/player.h"
#include "model/properties.h"
#include "services/hunts/hunt_service.h"
#include "services/progress/virtual_time_service.h"

namespace Tavren::Ui {

BEHAVIOUR(HuntProgressView)

using namespace Models;
using Engine::Duration;
using Engine::Task;

void HuntProgressView::OnInjectComplete() {
    _infoButton->ClickListener().Subscribe(*this, [this] { _onInfoClickSubject.Emit(); });
    _boxButton->ClickListener().Subscribe(*this, [this] { _onBoxClickSubject.Emit(); });
}

Task<> HuntProgressView::RenderAsync() {
    const Shared<HuntIndex> stored = PlayerOf(Context().User())->HuntIndex;
    // A player without a hunt record counts as zero done.
    const HuntIndex hunt = stored ? *stored : HuntIndex();
    const Shared<HuntSettings> settings = ParamsOf(Context().Params())->Hunts->Settings;
    const bool isIdols = settings->Type == HuntType::Idols;
    _keyLayout->SetActive(!isIdols);
    _idolLayout->SetActive(isIdols);
    const int done = isIdols ? hunt.IdolsCount : int(hunt.OpenedBoxKeys.size());
    const int total = isIdols ? int(settings->IdolsSteps.size()) : settings->KeysTargetCount;
    // With a total of 0 the slider stays at 0 instead of dividing by zero; 3 done of 12 gives
    // 0.25.
    _progressSlider->SetValue(total > 0 ? float(done) / float(total) : 0.0f);
    _progressText->SetText(Engine::Format("{0} / {1}", done, total));

    const Duration left = co_await _huntService->TimeLeftAsync();
    _timeText->SetText(_timeService->DefaultFormat(left));
    _interval.Clear();
    // The view may have been disabled during the await above. OnDisable has then cleared the slot
    // already, so a timer set now would keep ticking on a disabled view.
    if (left > Duration() && IsActiveAndEnabled())
        _interval = Engine::Every(DefaultInterval, [this] { Engine::Start(OnIntervalLoop()); });
}

Task<> HuntProgressView::OnIntervalLoop() {
    const Duration left = co_await _huntService->TimeLeftAsync();
    if (left > Duration())
        _timeText->SetText(_timeService->DefaultFormat(left));
    else
        _interval.Clear();
}

}
