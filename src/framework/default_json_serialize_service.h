/*
 * Declares two JSON serializers that differ only in how they write.
 */
#pragma once

#include "framework/serialize_service.h"

namespace Lumo {

class DefaultJsonSerializeService : public ISerializeService {
protected:
    std::string Write(const Engine::ValueType& type, const void* value) override;
    std::string WriteSafely(const Engine::ValueType& type, const void* value) override;
    void Read(const Engine::ValueType& type, void* value, std::string_view text) override;
};

// Writes payloads: every member, and enumerations as numbers. Reads both forms.
class NativeJsonSerializeService final : public DefaultJsonSerializeService {
protected:
    // The sole override: WriteSafely and Read come from the base class, so reading uses the same
    // profile in both.
    std::string Write(const Engine::ValueType& type, const void* value) override;
};

}
