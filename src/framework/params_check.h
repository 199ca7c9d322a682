#pragma once

#include <memory>
#include <string>

namespace Lumo {

// Judges parameters that come from outside.
template <class T>
struct IParamsCheck {
    virtual ~IParamsCheck() = default;
    // Why the game can't run with them; empty when it can.
    virtual std::string Objection(std::shared_ptr<const T> params) const = 0;
};

}
