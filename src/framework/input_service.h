#pragma once

namespace Lumo {

// One switch for every control in every scene, for animations and advertisements that must not be disturbed.
struct IInputService {
    virtual ~IInputService() = default;
    virtual bool IsEnabled() const = 0;
    virtual void Enabled(bool isEnabled) = 0;
};

}
