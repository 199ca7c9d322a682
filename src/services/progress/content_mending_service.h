#pragma once

#include "framework/bootstrap_service.h"
#include "model/forward.h"

namespace Lumo {
struct ILoggerService;
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

struct IBoxesService;

// A new version may have renamed or dropped cars, boxes, pools, tracks and events, and of a damaged record only a part
// may be left. At each start, what the player's record names and the parameters no longer have is replaced by what
// comes nearest, or left out where the game draws another one by itself; so is what isn't whole. Cars that the player
// owns stay: a later version may know them again.
class ContentMendingService final : public Lumo::IBootstrapService {
public:
    ContentMendingService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService,
                          IBoxesService& boxesService, Lumo::ILoggerService& loggerService);

    Engine::Task<> InitializeAsync() override;
    bool Initialized() const override { return _isInitialized; }
    int Level() const override { return 998; }  // before any timer runs

private:
    Engine::Ready<Models::Shared<Models::HuntIndex>> MendHuntAsync(Models::Shared<Models::HuntIndex> hunt);

    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
    IBoxesService& _boxesService;
    Lumo::ILoggerService& _loggerService;
    bool _isInitialized = false;
};

}
