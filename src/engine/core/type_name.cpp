/*
 * Turns type information into readable C++ names by way of the ABI's demangler.
 */
#include "engine/core/type_name.h"

#include <cxxabi.h>

#include <cstdlib>

namespace Engine {

std::string FullTypeName(const std::type_info& type) {
    int status = 0;
    char* name = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    const std::string text = status == 0 ? name : type.name();
    // The demangler allocates with malloc; on failure the pointer is null, which free accepts.
    std::free(name);
    return text;
}

std::string ShortTypeName(const std::type_info& type) {
    const std::string full = FullTypeName(type);
    // Looks for "::" only before the template arguments, so "A::List<B::Item>" gives
    // "List<B::Item>".
    const std::size_t arguments = full.find('<');
    const std::size_t colon = full.rfind("::", arguments);
    return colon == std::string::npos ? full : full.substr(colon + 2);
}

}
