#pragma once

#include <utility>

// For what a player could tap twice.
namespace Engine {

// Lets one in at a time, and is free again when he has left:
//
//   const auto turn = _buying.Take();
//   if (!turn) co_return;
//
// A turn belongs into a flow of the latch's own object, which keeps them both in memory.
class Latch {
public:
    class [[nodiscard]] Turn {
    public:
        Turn(Turn&& other) noexcept : _latch(std::exchange(other._latch, nullptr)) {}
        Turn& operator=(Turn&&) = delete;
        ~Turn() { Release(); }

        explicit operator bool() const { return _latch != nullptr; }
        // Before the end of the scope.
        void Release() {
            if (Latch* latch = std::exchange(_latch, nullptr)) latch->_isTaken = false;
        }

    private:
        friend Latch;
        explicit Turn(Latch* latch) : _latch(latch) {}
        Latch* _latch;
    };

    Latch() = default;
    Latch(const Latch&) = delete;
    Latch& operator=(const Latch&) = delete;

    Turn Take() { return Turn(std::exchange(_isTaken, true) ? nullptr : this); }
    bool IsTaken() const { return _isTaken; }

private:
    bool _isTaken = false;
};

// For what is paid, confirmed or left once, and stays so: "if (!_confirmed.Begin()) co_return;"
class Once {
public:
    // True for the first one only.
    bool Begin() { return !std::exchange(_hasBegun, true); }
    bool HasBegun() const { return _hasBegun; }
    // For an object that is shown anew.
    void Reset() { _hasBegun = false; }

private:
    bool _hasBegun = false;
};

}
