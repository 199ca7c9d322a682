#pragma once

#include <memory>

#include "engine/core/container.h"
#include "support/test_services.h"

namespace Lumo {
struct IContext;
}

// What behaviours are injected with, for tests of a few of them. The context looks services up when they are asked for.
//
//   TestServices services;
//   services.Container.Single<IBoxesService, DefaultBoxesService>();
//   services.Add<Lumo::IUiService>(ui);
//
// Declare it before the world, which has to end first.
class TestServices {
public:
    TestServices();
    ~TestServices();

    // A service that the test made itself.
    template <class I>
    void Add(I& service) {
        Container.Factory<I>([&service] { return &service; });
    }

    Engine::Container& Container;  // a new one
    TestLogger Logger;

private:
    std::unique_ptr<Lumo::IContext> _context;
};
