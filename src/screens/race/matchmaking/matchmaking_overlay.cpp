/*
 * Runs the line-up screen: RenderAsync writes the titles and the track, makes one hidden cell for
 * each subject, and starts AnimateSubjects, which fills and reveals them in turn and then closes
 * the overlay. Cells and subjects are matched by index, so both lists must keep the same length.
 * Once the room is used up, the column moves on while its oldest visible cell fades.
 */
#include "screens/race/matchmaking/matchmaking_overlay.h"

#include <algorithm>

#include "engine/core/format.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "framework/utils/enumerable_extensions.h"
#include "framework/utils/game_object_extensions.h"
#include "model/event.h"
#include "model/race.h"
#include "screens/race/results/race_titles.h"
#include "services/events/events_service.h"
#include "services/garage/car_service.h"

namespace Tavren::Ui {

BEHAVIOUR(MatchmakingCellBehaviour)
BEHAVIOUR(MatchmakingOverlay)

using namespace Models;
using namespace Utils::GameObjectExtensions;
using Engine::Task;
using Engine::Tween;

void MatchmakingCellBehaviour::Render(Shared<RaceSubject> subject) {
    // Goes first, because AdditionalInfoColor depends on the flag that it sets.
    BaseTeamCellBehaviour::Render(subject);
    _totalCupsText->SetText(std::to_string(subject->DisplayCups));
    _carTitleText->SetColor(AdditionalInfoColor());
    Engine::Start(RenderTitleAsync(subject->Car));
}

Task<> MatchmakingCellBehaviour::RenderTitleAsync(Shared<Car> car) {
    _carTitleText->SetText(co_await _carService->TitleAsync(car));
}

Task<> MatchmakingCellBehaviour::DoFade(float duration) {
    return Tween::Fade(_canvasGroup, 0.0f, duration).Finished();
}

Task<> MatchmakingOverlay::RenderAsync(Shared<MatchmakingContext> args) {
    // Points into args, which the task holds across the awaits below.
    const List<RaceSubject>& subjects = args->Result->Subjects;
    _playersNumberText->SetText(Engine::Format("1/{0}", subjects.size()));
    const Shared<EventSocket> socket = args->EventContext ? args->EventContext->Socket : nullptr;
    // Race numbers count from 1, so an index of 0 is passed as 1. Without an event socket,
    // BaseRaceIndex gives the index.
    co_await RenderRaceTitle(Context(), *_eventsService, socket,
                             1 + (socket ? socket->CurrentIndex : BaseRaceIndex(Context())), *_titleText,
                             *_subTitleText);
    co_await _trackInfoView->RenderAsync(args->Track);
    _cells.clear();
    for (std::size_t i = 0; i < subjects.size(); ++i) {
        _cells.push_back(_cellTemplate.Copy(_cellsParent.Get()));
        _cells.back()->Object().SetActive(false);
    }
    // Not awaited, so RenderAsync can end while the subjects are still coming in.
    Engine::Start(AnimateSubjects(subjects));
}

// The player first, the rivals in any order.
Task<> MatchmakingOverlay::AnimateSubjects(List<RaceSubject> subjects) {
    subjects = Utils::EnumerableExtensions::Shuffle(subjects).ToList();
    // Being stable, the sort keeps the shuffled order within a type. That the player leads rests
    // on the order of the enum's values.
    std::ranges::stable_sort(subjects, {}, [](const Shared<RaceSubject>& subject) { return subject->Type; });
    for (int i = 0; i < int(subjects.size()) && IsAlive(); ++i) {
        MatchmakingCellBehaviour& cell = *_cells[std::size_t(i)];
        cell.Render(subjects[std::size_t(i)]);
        _playersNumberText->SetText(Engine::Format("{0}/{1}", i + 1, subjects.size()));
        if (i == 0) {
            cell.Object().SetActive(true);
            co_await Engine::Delay(CellDelayMin / 1000.0);
        } else {
            std::vector<Task<>> moves{ShowBounceAsync(cell)};
            // Indexes 0 to 6 fit. At 7, cell 0 fades and the column moves to 220; at 9, cell 2
            // fades and it moves to 660.
            if (i > MaxRenderCount) {
                moves.push_back(_cells[std::size_t(i - MaxRenderCount - 1)]->DoFade(FadeDuration));
                moves.push_back(Tween::MoveAnchored(_cellsParent, Engine::Axis::Y,
                                                    float(i - MaxRenderCount) * CellHeight, FadeDuration)
                                    .Finished());
            }
            co_await Engine::WhenAll(std::move(moves));
        }
        co_await Engine::Delay(Engine::SharedRandom::Between(CellDelayMin, CellDelayMax) / 1000.0);
    }
    co_await CloseAsync();
}

}
