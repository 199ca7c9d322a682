#include "engine/core/signal_stack.h"

#include <csignal>

namespace Engine {

// The address sanitizer gives each thread one of its own, and takes back whatever it finds there.
#if __has_feature(address_sanitizer)
SignalStack::SignalStack() = default;
SignalStack::~SignalStack() = default;
#else
SignalStack::SignalStack() {
    constexpr std::size_t size = 64 << 10;
    _memory = std::make_unique<char[]>(size);
    const stack_t stack{.ss_sp = _memory.get(), .ss_flags = 0, .ss_size = size};
    ::sigaltstack(&stack, nullptr);
}

SignalStack::~SignalStack() {
    const stack_t none{.ss_sp = nullptr, .ss_flags = SS_DISABLE, .ss_size = 0};
    ::sigaltstack(&none, nullptr);
}
#endif

}
