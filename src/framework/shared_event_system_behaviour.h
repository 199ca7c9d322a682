#pragma once

#include "framework/input_service.h"
#include "framework/single_instance.h"

namespace Lumo {

class SharedEventSystemBehaviour final : public Engine::Behaviour,
                                         public IInputService,
                                         public SingleInstance<SharedEventSystemBehaviour> {
public:
    bool IsEnabled() const override;
    void Enabled(bool isEnabled) override;

private:
    void OnWake() override { Claim(*this); }
};

}
