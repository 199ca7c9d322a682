#pragma once

#include "framework/params_check.h"
#include "model/params.h"

namespace Tavren::Data {

// Refuses parameters that contradict themselves where the game can't do without.
struct DeadEndCheck final : Lumo::IParamsCheck<Models::ParamsWrapper> {
    std::string Objection(std::shared_ptr<const Models::ParamsWrapper> params) const override;
};

}
