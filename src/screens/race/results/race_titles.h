#pragma once

#include "engine/ui/text.h"
#include "framework/context.h"
#include "model/forward.h"

namespace Tavren::Services {
struct IEventsService;
}

namespace Tavren::Ui {

// What the screens around a race are called: an ordinary race by its number, a race of an event by the event, with its
// own number below.
Engine::Task<> RenderRaceTitle(Lumo::IContext& context, Services::IEventsService& events,
                               Models::Shared<Models::EventSocket> socket, int number, Engine::Text& title,
                               Engine::Text& subtitle);
// The player's ordinary races so far.
int BaseRaceIndex(const Lumo::IContext& context);

}
