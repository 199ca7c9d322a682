/*
 * Shows rewards as cards, lets the player take one and reports the resulting step.
 * BoxChoiceView::RenderAsync fills the cards, bounces them in and then unlocks them. A tap leads
 * to SelectAsync, which asks the boxes service for the chosen step, plays the flight if the
 * context wants it and the reward is a surface, and emits the step. The taps of a render stay
 * subscribed until _rendering is cleared.
 */
#include "screens/parts/box_choice_view.h"

#include "base/audio_track_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "engine/scene/world.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "model/params.h"
#include "model/player.h"
#include "model/values.h"
#include "services/boxes/boxes_service.h"
#include "services/garage/car_service.h"
#include "services/garage/pilot_service.h"

namespace Tavren::Ui {

BEHAVIOUR(BoxChoiceItemView)
BEHAVIOUR(BoxChoiceView)

using namespace Models;
using Engine::Task;
using Engine::Tween;
using Services::AudioTrackType;

// ---- A card

BoxChoiceItemView::BoxChoiceItemView() = default;
BoxChoiceItemView::~BoxChoiceItemView() = default;

void BoxChoiceItemView::OnInjectComplete() {
    ContextButtonBehaviour::OnInjectComplete();
    // The reward is read at the tap, so this one subscription serves whatever the card shows
    // later.
    ContextButtonBehaviour::ClickListener().Subscribe(*this, [this] { _onClickSubject.Emit(_latestArgs); });
}

Task<> BoxChoiceItemView::RenderAsync(Shared<BoxRewardResult> reward) {
    // Undoes SelectSurfaceAsync and HideSurfaceAsync, which leave a card scaled down, moved or
    // with faded texts. White is just the starting colour: ShowGrade tints the grade text
    // afterwards.
    Object().SetLocalScale({1.0f, 1.0f, 1.0f});
    Object().SetLocalPosition(_originPosition);
    for (const auto* text : {&_titleText, &_gradeText, &_notesText})
        (*text)->SetColor({1.0f, 1.0f, 1.0f, 1.0f});
    _latestArgs = reward;
    if (BoxRewardTypeExtensions::IsSurfaceType(reward->Type))
        RenderSurface(*reward);
    else if (reward->Type == BoxRewardType::Car)
        co_await RenderCar(reward->Car);
}

void BoxChoiceItemView::RenderSurface(const BoxRewardResult& reward) {
    // A missing surface counts as an amount of 0 and is graded as such.
    const int amount = reward.Surface ? reward.Surface->Value : 0;
    const GradeType grade =
        ValuesExtensions::SurfaceGradeByCount(*ParamsOf(Context().Params())->Values->Default, amount);
    const SurfaceType surface = BoxRewardTypeExtensions::AsSurfaceType(reward.Type);
    const Lumo::ILocalizationService& texts = Context().Localization();
    const std::string title = Services::LnExtensions::SurfaceTitle(texts, surface);
    _carView->Object().SetActive(false);
    _metascoreView->Object().SetActive(true);
    _metascoreView->Render(surface, grade, false, amount);
    _titleText->SetText(title);
    _notesText->SetText(Engine::Format(texts.GetString("hunt_choice.point"), title));
    ShowGrade(grade);
}

Task<> BoxChoiceItemView::RenderCar(Shared<CarRewardResult> reward) {
    // Title and grade are both fetched before the subviews are switched, so a new car does not
    // appear beside the old title.
    const std::string title = co_await _carService->TitleAsync(reward->Car);
    const GradeType grade = co_await _carService->GradeAsync(reward->Car);
    const Lumo::ILocalizationService& texts = Context().Localization();
    _metascoreView->Object().SetActive(false);
    _carView->Object().SetActive(true);
    _carView->Render(reward);
    _titleText->SetText(title);
    _notesText->SetText(texts.GetString("hunt_choice.cards"));
    ShowGrade(grade);
}

void BoxChoiceItemView::ShowGrade(GradeType grade) {
    // The grade is the index, so the colours have to stand in enum order from Common to Legendary.
    // The check below rejects other values before the table is read.
    const Engine::Color colors[] = {_commonColor, _rareColor, _epicColor, _legendaryColor};
    if (grade < GradeType::Common || grade > GradeType::Legendary) throw Engine::ArgumentOutOfRangeException("type");
    _gradeText->SetText(Services::LnExtensions::GradeTitle(Context().Localization(), grade));
    _gradeText->SetColor(colors[int(grade)]);
}

Task<> BoxChoiceItemView::SelectSurfaceAsync(Engine::Vector3 to) {
    Engine::Sequence flight(*this);
    // Join runs beside the step before it, Append after it: the card shrinks and its texts fade
    // for 0.15 s, then it flies for 0.15 s, 0.3 s in all. X and Y have separate curves, so the
    // path can bend.
    flight.Append(Tween::Scale(Object(), Scale, BaseDuration))
        .Join(Tween::Fade(_titleText, 0.0f, BaseDuration))
        .Join(Tween::Fade(_gradeText, 0.0f, BaseDuration))
        .Join(Tween::Fade(_notesText, 0.0f, BaseDuration))
        .Then(*this,
              [this] {
                  _metascoreView->SetText("");
                  _audioTrackService->Play(AudioTrackType::HuntKeyFly);
              })
        .Append(Tween::Move(Object(), Engine::Axis::X, to.X, MoveDuration).Ease(_xCurve))
        .Join(Tween::Move(Object(), Engine::Axis::Y, to.Y, MoveDuration).Ease(_yCurve));
    return flight.Finished();
}

Task<> BoxChoiceItemView::HideSurfaceAsync() {
    return Tween::Scale(Object(), 0.0f, BaseDuration).Finished();
}

// ---- The choice

BoxChoiceView::BoxChoiceView() = default;
BoxChoiceView::~BoxChoiceView() = default;

Task<> BoxChoiceView::RenderAsync(Shared<ChoiceContext> context) {
    if (!context->Step) co_return;
    co_await _metascoreView->RenderAsync(context->Pilot);
    SetInteractable(false);
    // The first render hides both waves and bounces them in. Later ones leave wave 1 standing and
    // bounce wave 2 again.
    const bool isFirst = std::exchange(_isFirstItem, false);
    if (isFirst)
        for (const auto* wave : {&_wave1Layouts, &_wave2Layouts})
            for (Engine::SceneObject* layout : *wave)
                layout->SetActive(false);
    co_await RenderChoice(context);

    std::vector<Task<>> bounces;
    if (isFirst) {
        _audioTrackService->Play(AudioTrackType::ChoiceOpen);
        for (Engine::SceneObject* layout : _wave1Layouts)
            bounces.push_back(Utils::GameObjectExtensions::ShowBounceAsync(layout));
    }
    for (Engine::SceneObject* layout : _wave2Layouts)
        bounces.push_back(Utils::GameObjectExtensions::ShowBounceAsync(layout));
    co_await Engine::WhenAll(std::move(bounces));
    SetInteractable(true);
}

void BoxChoiceView::SetInteractable(bool isInteractable) {
    for (BoxChoiceItemView* item : _itemViews)
        item->SetInteractable(isInteractable);
}

Task<> BoxChoiceView::RenderChoice(Shared<ChoiceContext> context) {
    // Drops the taps of the previous render; otherwise one tap would run SelectAsync once for each
    // render so far.
    _rendering.Clear();
    const List<BoxRewardResult>& choices = context->Step->Choices;
    for (std::size_t i = 0; i < choices.size(); ++i) {
        // One index serves both lists, so there have to be at least as many card views as choices.
        co_await _itemViews[i]->RenderAsync(choices[i]);
        _itemViews[i]
            ->ClickListener()
            .Subscribe(*this, [this, context, i] { return SelectAsync(context, int(i)); })
            .Until(_rendering);
    }
}

Task<> BoxChoiceView::SelectAsync(Shared<ChoiceContext> context, int index) {
    // Locked first, so a second tap cannot pick again while the service is asked. If that throws,
    // the taps are still subscribed, since _rendering is cleared only after success.
    SetInteractable(false);
    Shared<BoxRewardStepResult> choice;
    {
        // Whatever fails, the player can choose again.
        const Engine::ScopeGuard tappable([this] { SetInteractable(true); });
        choice = co_await _boxesService->ChoiceAsync(context->Step, index);
        if (context->WithEffect && BoxRewardTypeExtensions::IsSurfaceType(choice->Reward->Type)) {
            const Shared<Pilot> before = context->Pilot ? context->Pilot : co_await _pilotService->CurrentAsync();
            // Fetched before the card flies, so the upgrade can follow the landing at once.
            const Shared<Pilot> after = co_await _pilotService->ApplySurfaceAsync(before, choice->Reward->Surface);
            co_await RenderEffect(index);
            co_await _metascoreView->RenderUpgradeAsync(before, after);
        }
    }
    // The guard above has just unlocked the cards, so the taps are dropped before the step is
    // emitted; it cannot be chosen twice.
    _rendering.Clear();
    _audioTrackService->Play(AudioTrackType::ChoiceTap);
    _onClickSubject.Emit(choice);
}

Task<> BoxChoiceView::RenderEffect(int index) {
    const Engine::Vector3 target = _metascoreView->Object().Position();
    // The delay is one more task to wait for and so sets a lower bound: the flight takes 0.3 s and
    // hiding 0.15 s, yet with the default delay the whole lasts 0.5 s.
    std::vector<Task<>> effects{Engine::Delay(_choiceDelay)};
    for (int i = 0; i < int(_itemViews.size()); ++i)
        effects.push_back(i == index ? _itemViews[std::size_t(i)]->SelectSurfaceAsync(target)
                                     : _itemViews[std::size_t(i)]->HideSurfaceAsync());
    return Engine::WhenAll(std::move(effects));
}

}
