#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Lumo {
struct IContext;
}
namespace Tavren::Services {
struct IStoreApplyService;
}

namespace Tavren::Ui {

// How every screen sells a product: "please wait", the payment, then the goods. True when the player has got them;
// otherwise it is in the log. Nothing can be tapped before they are there, so nothing else is bought meanwhile.
// Where gems or coins are missing, nothing is bought, and the way to them opens.
Engine::Task<bool> BuyAsync(Lumo::IContext& context, Services::IStoreApplyService& applyService,
                            Models::Shared<Models::Product> product);

}
