#pragma once

#include <algorithm>
#include <ranges>

namespace Tavren::Models {

// The first of a list with this value in that member, or null. Where records stand in the list themselves, it is a
// pointer to theirs.
//
//   const Shared<Car> car = FindBy(player->Cars, &Car::Id, id);
//   const Requirement* price = FindBy(product.Requirements, &Requirement::Type, RequirementType::HardValue);
template <std::ranges::forward_range List, class Member, class Value>
auto FindBy(List&& list, Member member, const Value& value) {
    using Element = std::ranges::range_value_t<List>;
    const auto found = std::ranges::find(list, value, member);
    const bool isThere = found != std::ranges::end(list);
    if constexpr (requires(const Element& element) { *element, element == nullptr; }) {
        return isThere ? *found : Element();
    } else {
        static_assert(std::is_lvalue_reference_v<List>, "What is found would go with the list.");
        return isThere ? &*found : nullptr;
    }
}

}
