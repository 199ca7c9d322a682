/*
 * Rethrows the stored exception so that the catch clauses can sort it by type; an empty pointer
 * gives two empty texts.
 */
#include "engine/core/error.h"

namespace Engine {

ErrorText Describe(const std::exception_ptr& error) {
    if (!error) return {};
    try {
        std::rethrow_exception(error);
    } catch (const Error& known) {
        return {known.Kind(), known.Message()};
    } catch (const std::exception& foreign) {
        return {"Exception", foreign.what()};
    } catch (...) {
        return {"Exception", "unknown"};
    }
}

}
