/*
 * Turns an event's allowed surfaces and grades into one coloured, localized sentence and shows it
 * on a panel that bounces. Render starts the work without waiting for it, while GetRestrictionText
 * can also be awaited from outside, and both share one cached sentence. Taps on the panel are
 * passed on to its listeners.
 */
#include "screens/race/preview/preview_special_rules_view.h"

#include "common/assets_service.h"
#include "common/ln_extensions.h"
#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "framework/utils/game_object_extensions.h"
#include "framework/utils/string_extensions.h"

namespace Tavren::Ui {

BEHAVIOUR(PreviewSpecialRulesView)

using namespace Models;

namespace {

std::string Joined(const std::vector<std::string>& parts) {
    std::string joined;
    for (const std::string& part : parts)
        joined += (joined.empty() ? "" : ", ") + part;
    return joined;
}

}

void PreviewSpecialRulesView::OnInjectComplete() {
    _actionButton->ClickListener().Subscribe(*this, [this] { _onClickSubject.Emit({}); });
}

void PreviewSpecialRulesView::Render(Shared<Event> evt) {
    Engine::Start(RenderAsync(std::move(evt)));
}

Engine::Task<> PreviewSpecialRulesView::RenderAsync(Shared<Event> evt) {
    _restrictionContentText->SetText(co_await GetRestrictionText(evt));
    Utils::GameObjectExtensions::LoopBounce(_tapLayout);
}

Engine::Task<std::string> PreviewSpecialRulesView::GetRestrictionText(Shared<Event> evt) {
    // The cache is filled only after the awaits below, so two early calls may both build the
    // sentence. For the same event that costs time but changes nothing.
    if (_cachedRestrictionText) co_return *_cachedRestrictionText;
    // The header asks before this panel has ever been shown.
    const Lumo::ILocalizationService& texts = Context().Localization();

    std::vector<std::string> surfaces;
    for (const SurfaceType surface : evt->AllowedSurfaceTypes)
        surfaces.push_back(Engine::Format(co_await _assetsService->SurfaceTextFormatAsync(surface),
                                          Services::LnExtensions::SurfaceTitle(texts, surface)));
    std::vector<std::string> grades;
    for (const GradeType grade : evt->AllowedGradeTypes) {
        const Engine::Color color = co_await _assetsService->GradeTextColorAsync(grade);
        grades.push_back(Utils::StringExtensions::AsColored(Services::LnExtensions::GradeTitle(texts, grade), color));
    }

    const std::string surfacesText = Joined(surfaces);
    const std::string gradesText = Joined(grades);
    // With both kinds of limit the surfaces come first and the grades second. With one kind, say
    // grades only, the single text gets just that list. An event without limits would get the
    // single text with nothing in it, so check for limits before asking.
    if (!surfaces.empty() && !grades.empty())
        _cachedRestrictionText = Engine::Format(texts.GetString("restriction_double"), surfacesText, gradesText);
    else
        _cachedRestrictionText =
            Engine::Format(texts.GetString("restriction_single"), surfaces.empty() ? gradesText : surfacesText);
    co_return *_cachedRestrictionText;
}

}
