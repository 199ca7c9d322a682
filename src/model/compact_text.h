#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/enum.h"
#include "engine/core/error.h"
#include "engine/core/text.h"

// The parameters write many small lists as one text, such as "soft:100:150, hard:2". These read the pieces.
namespace Tavren::Models::CompactText {

// Between commas, trimmed, empty ones included. An empty text has no pieces.
std::vector<std::string> Pieces(std::string_view text);

// Blanks around it and a sign are fine. Raises a format error, and an overflow error beyond 32 bits.
int ParseInt(std::string_view text);

// By its name in any case, or by its number.
template <Engine::NamedEnum E>
std::optional<E> FindEnum(std::string_view text) {
    text = Engine::Trim(text);
    for (const Engine::EnumName& name : EnumNamesOf(E{}))
        if (Engine::EqualsIgnoreCase(name.Name, text)) return E(name.Value);
    const auto number = Engine::ParseInteger(text);
    return number && std::in_range<std::underlying_type_t<E>>(*number) ? std::optional(E(*number)) : std::nullopt;
}
// Raises an argument error that says what was expected.
template <Engine::NamedEnum E>
E ParseEnum(std::string_view text) {
    if (const std::optional<E> found = FindEnum<E>(text)) return *found;
    std::string known;
    for (const Engine::EnumName& name : EnumNamesOf(E{}))
        known += (known.empty() ? "" : ", ") + std::string(name.Name);
    throw Engine::ArgumentException("'" + std::string(text) + "' is not one of " + known + ".");
}

enum class Letters { Lower, Any, AnyAndDigits };

// Takes what stands next in a piece.
struct Cursor {
    std::string_view Rest;

    bool Take(char letter);
    std::string_view Digits();
    std::string_view Word();     // letters
    std::string_view Decimal();  // "3", "3.5", ".5"
};

struct Name {
    std::string_view Text;
    bool HasPlus = false;  // "+rare:…"
    Cursor Behind;         // the colon
};

// The first "name:" of a piece, wherever it stands, behind which the reader finds what it wants.
template <class Reader>
bool FindName(std::string_view piece, Letters letters, Reader read);

bool NextName(std::string_view piece, Letters letters, std::size_t& position, Name& name);

template <class Reader>
bool FindName(std::string_view piece, Letters letters, Reader read) {
    Name name;
    for (std::size_t position = 0; NextName(piece, letters, position, name);)
        if (read(name)) return true;
    return false;
}

}
