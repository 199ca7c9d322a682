#include "data_rules/dead_end_check.h"

#include "data_rules/rules.h"

namespace Tavren::Data {

std::string DeadEndCheck::Objection(std::shared_ptr<const Models::ParamsWrapper> params) const {
    if (!params || !params->IsComplete()) return "The answer is no parameter document.";
    const std::vector<std::string> deadEnds = FindDeadEnds(AsGameData(std::move(params)));
    return deadEnds.empty() ? std::string() : deadEnds.front();
}

}
