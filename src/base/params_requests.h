#pragma once

#include "engine/core/enum.h"
#include "engine/core/text.h"
#include "http/decorators.h"

namespace Lumo {

enum class EncodingType { Identity, Gzip };
ENUM_NAMES(EncodingType, Identity, Gzip)

// Asks for a compressed answer.
struct Encoding final : Webbo::Decorator {
    Encoding(Webbo::RequestPtr next, EncodingType type)
        : Decorator(std::move(next), "Encoding",
                    type == EncodingType::Identity
                        ? Webbo::HeaderList()
                        : Webbo::HeaderList{{"Accept-Encoding", Engine::ToLower(Engine::EnumText(type))}}) {}
};

// Says which group of players asks; nothing for an empty one.
struct Group final : Webbo::Decorator {
    Group(Webbo::RequestPtr next, const std::string& group)
        : Decorator(std::move(next), "Group",
                    group.empty() ? Webbo::HeaderList() : Webbo::HeaderList{{"X-Accept-Group", group}}) {}
};

// Asks for the parameter document of a group of players, and gives up after so many seconds.
Webbo::Request ParamsRequest(const std::string& url, const std::string& group, double timeout);

}
