#pragma once

#include "engine/scene/object.h"

namespace Tavren::Scenes {

// Holds a race that a developer has written down, as JSON. The game starts straight into it.
//   <SandboxBehaviour name="Sandbox" contextContent="{'carId': …}"/>
class SandboxBehaviour final : public Engine::Behaviour {
public:
    static constexpr std::string_view ObjectName = "Sandbox";

    const std::string& ContextContent() const { return _contextContent; }
    bool HasContext() const { return !_contextContent->empty(); }

private:
    VALUE(std::string, _contextContent);
};

}
