#pragma once

#include "services/progress/rate_us_service.h"

namespace Lumo {
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

class RateUsService final : public IRateUsService {
public:
    static constexpr int RateUsPopupPeriodicity = 5;  // races between two chances

    RateUsService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService);

    bool TryGetShowType(Models::RateUsType& type) const override;
    Engine::Ready<> SetLastShownRaceIndexAsync() override;
    Engine::Ready<> SetActionClickedAsync(bool isClicked) override;

private:
    int BaseRaceIndex() const;
    Engine::Ready<> SaveAsync(bool isClicked, int lastRaceIndexShown);

    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
};

}
