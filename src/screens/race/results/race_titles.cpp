/*
 * Gives the titles for a race, looking up the event only if a socket is passed, and counts the
 * player's ordinary races from the latest user data.
 */
#include "screens/race/results/race_titles.h"

#include "engine/core/format.h"
#include "framework/localization_service.h"
#include "framework/user_service.h"
#include "model/event.h"
#include "model/properties.h"
#include "model/race.h"
#include "services/events/events_service.h"

namespace Tavren::Ui {

using namespace Models;

Engine::Task<> RenderRaceTitle(Lumo::IContext& context, Services::IEventsService& events, Shared<EventSocket> socket,
                               int number, Engine::Text& title, Engine::Text& subtitle) {
    const Lumo::ILocalizationService& texts = context.Localization();
    const std::string numbered = Engine::Format(texts.GetString("race_result_title_text"), number);
    const Shared<Event> event = socket ? co_await events.FindAsync(socket) : nullptr;
    // An event that the game no longer knows has nothing but the number.
    title.SetText(event ? texts.GetString(EventExtensions::TitleKey(*event)) : numbered);
    // Filled in either case but visible only below an event's title; an ordinary race already has
    // its number in the title, and a second one would repeat it.
    subtitle.SetText(numbered);
    subtitle.Object().SetActive(event != nullptr);
}

int BaseRaceIndex(const Lumo::IContext& context) {
    return RaceIndexExtensions::CountRaces(context.User().Latest()->Properties<Properties>()->RaceIndex);
}

}
