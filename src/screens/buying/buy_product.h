#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Lumo {
struct IContext;
}
namespace Tavren::Services {
struct IAudioTrackService;
struct IStoreApplyService;
enum class ResourceSinkType;
}

namespace Tavren::Ui {

// How every screen sells a product: "please wait", the payment, then the goods. True when the player has got them;
// otherwise it is in the log. Nothing can be tapped before they are there, so nothing else is bought meanwhile.
// Where gems or coins are missing, nothing is bought, and the way to them opens.
Engine::Task<bool> BuyAsync(Lumo::IContext& context, Services::IStoreApplyService& applyService,
                            Models::Shared<Models::Product> product);

// What opens for a player who lacks gems: a notice that leads to the shop, or packs that would do.
enum class GemsPrompt { Notice, Packs };

// Whether the player has as many gems as something costs; read the record for the payment after it. False when the
// prompt has opened, with the sound of a tap that does nothing if there is a service to play it.
Engine::Task<bool> HasGemsAsync(Lumo::IContext& context, int price, GemsPrompt prompt,
                                Services::IAudioTrackService* sounds = nullptr);

// Takes them, and reports it. Call it from a function that returns a Ready and notes in there what has been paid.
Engine::Ready<> SpendGemsAsync(Lumo::IContext& context, Models::Collectable price, Services::ResourceSinkType sink);

}
