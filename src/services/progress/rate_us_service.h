#pragma once

#include "engine/core/task.h"
#include "model/forward.h"

namespace Tavren::Services {

struct IRateUsService {
    virtual ~IRateUsService() = default;
    // Whether the prompt may show now, and in which form.
    virtual bool TryGetShowType(Models::RateUsType& type) const = 0;
    virtual Engine::Ready<> SetLastShownRaceIndexAsync() = 0;
    virtual Engine::Ready<> SetActionClickedAsync(bool isClicked) = 0;
    // Without an answer. Who does so twice has given one.
    virtual Engine::Ready<> SetClosedAsync() = 0;
};

}
