#pragma once

#include <memory>

namespace Engine {

// Room for signal handlers in the thread that makes it: an endless recursion leaves none on its own stack.
class SignalStack {
public:
    SignalStack();
    ~SignalStack();
    SignalStack(const SignalStack&) = delete;
    SignalStack& operator=(const SignalStack&) = delete;

private:
    std::unique_ptr<char[]> _memory;
};

}
