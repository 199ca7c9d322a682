/*
 * Fetches the player's properties and the current parameters from their services; without a user,
 * the caller gets default properties that aren't stored here.
 */
#include "model/player.h"

#include "framework/params_service.h"
#include "model/params.h"
#include "model/properties.h"

namespace Tavren::Models {

Shared<Properties> PlayerOf(const Lumo::IUserService& user) {
    const std::shared_ptr<const Lumo::IReadOnlyUser> latest = user.Latest();
    return latest ? latest->Properties<Properties>() : std::make_shared<const Properties>();
}

Shared<ParamsWrapper> ParamsOf(const Lumo::IParamsService& params) {
    return params.Current<ParamsWrapper>();
}

}
