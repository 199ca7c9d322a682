/*
 * Offers the rating prompt at a fixed interval of races until the player has clicked or closed it
 * often enough.
 */
#pragma once

#include "model/rate.h"
#include "services/progress/rate_us_service.h"

namespace Lumo {
class IParamsService;
struct IUserService;
}

namespace Tavren::Services {

class RateUsService final : public IRateUsService {
public:
    static constexpr int RateUsPopupPeriodicity = 5;  // races between two chances
    static constexpr int MaxClosings = 2;

    RateUsService(Lumo::IUserService& userService, Lumo::IParamsService& paramsService);

    bool TryGetShowType(Models::RateUsType& type) const override;
    Engine::Ready<> SetLastShownRaceIndexAsync() override;
    Engine::Ready<> SetActionClickedAsync(bool isClicked) override;
    Engine::Ready<> SetClosedAsync() override;

private:
    int BaseRaceIndex() const;
    // A default RateIndex when the player has none yet, so callers need no null check.
    Models::RateIndex Rated() const;
    Engine::Ready<> SaveAsync(Models::RateIndex rated);

    // Both are held by reference and have to outlive this object.
    Lumo::IUserService& _userService;
    Lumo::IParamsService& _paramsService;
};

}
