#pragma once

#include "framework/serialize_service.h"

namespace Lumo {

class DefaultJsonSerializeService final : public ISerializeService {
protected:
    std::string Write(const Engine::ValueType& type, const void* value) override;
    std::string WriteSafely(const Engine::ValueType& type, const void* value) override;
    void Read(const Engine::ValueType& type, void* value, std::string_view text) override;
};

}
