#pragma once

#include <string>

#include "http/as.h"

// Between the caller's values and the bytes of a transfer.
namespace Webbo {

class IMapper {
public:
    virtual ~IMapper() = default;
    // The value may be null; an empty body is none.
    virtual std::string AsBody(const ResultType& type, const void* value) const = 0;
    // The result is a boxed std::string with the bytes that came, or a boxed HeaderMap when none came; gives a value of
    // the type, boxed.
    virtual Engine::Any FromResult(const Engine::Any& result, const ResultType& type) const = 0;
};
using MapperPtr = std::shared_ptr<const IMapper>;

// Bytes as they are.
class NopMapper final : public IMapper {
public:
    std::string AsBody(const ResultType& type, const void* value) const override;
    Engine::Any FromResult(const Engine::Any& result, const ResultType& type) const override;
};

class Utf8TextMapper final : public IMapper {
public:
    std::string AsBody(const ResultType& type, const void* value) const override;
    Engine::Any FromResult(const Engine::Any& result, const ResultType& type) const override;
};

// Every member in its declared order; see Engine::JsonProfile::Plain.
class Utf8JsonUtilityMapper final : public IMapper {
public:
    std::string AsBody(const ResultType& type, const void* value) const override;
    Engine::Any FromResult(const Engine::Any& result, const ResultType& type) const override;
};

// For requests that ask only for headers.
class ResultMapper : public IMapper {
public:
    std::string AsBody(const ResultType& type, const void* value) const final;
};
class HeadersMapper final : public ResultMapper {
public:
    Engine::Any FromResult(const Engine::Any& result, const ResultType& type) const override;
};
class ContentLengthMapper final : public ResultMapper {
public:
    Engine::Any FromResult(const Engine::Any& result, const ResultType& type) const override;
};
class ContentTypeMapper final : public ResultMapper {
public:
    Engine::Any FromResult(const Engine::Any& result, const ResultType& type) const override;
};

}
