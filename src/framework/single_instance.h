#pragma once

#include "engine/scene/object.h"

namespace Lumo {

// For behaviours of the boot scene that serve the whole run. Call Claim in OnWake:
//
//   void OnWake() override { if (!Claim(*this)) return; … }
template <class T>
class SingleInstance {
public:
    static T* Instance() { return _instance.Get(); }

protected:
    // The first one survives all scene loads. A second one destroys its object and gives false.
    bool Claim(T& self) {
        if (Instance() && Instance() != &self) {
            self.Object().Destroy();
            return false;
        }
        _instance = &self;
        self.Object().KeepAcrossScenes();
        return true;
    }

private:
    inline static Engine::Handle<T> _instance;
};

}
