#pragma once

#include <functional>
#include <string>

#include "engine/core/text.h"

namespace Lumo {

struct IUnique {
    virtual ~IUnique() = default;
    virtual const std::string& Id() const = 0;

    friend bool operator==(const IUnique& one, const IUnique& other) { return one.Id() == other.Id(); }
};

// A name of its own for something that has none. One that may be missing is a std::optional of it.
class UniqueIndex final : public IUnique {
public:
    UniqueIndex() : UniqueIndex(Engine::NewGuid()) {}
    explicit UniqueIndex(std::string id) : _id(std::move(id)) {}
    const std::string& Id() const override { return _id; }

private:
    std::string _id;
};

}

template <>
struct std::hash<Lumo::UniqueIndex> {
    std::size_t operator()(const Lumo::UniqueIndex& index) const { return std::hash<std::string>()(index.Id()); }
};
