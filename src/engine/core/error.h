/*
 * An error is two texts, a kind and a message, both set at construction and only read afterwards.
 * A class hands its kind down the chain of constructors to Error, and the protected constructors
 * let a derived class put its own there. So the kind is still right when the error is caught as a
 * plain Error, which is how Describe reads it.
 */
#pragma once

#include <exception>
#include <string>
#include <string_view>

namespace Engine {

// Base of every error of the game. The kind is the short name that players' reports and log lines show.
class Error : public std::exception {
public:
    // The kind is the same "Exception" that Describe gives to foreign errors.
    explicit Error(std::string message = {}) : Error("Exception", std::move(message)) {}

    // Gives the message alone, without the kind; the pointer lasts no longer than the error.
    const char* what() const noexcept override { return _message.c_str(); }
    const std::string& Message() const { return _message; }
    const std::string& Kind() const { return _kind; }

protected:
    Error(std::string_view kind, std::string message) : _kind(kind), _message(std::move(message)) {}

private:
    std::string _kind;
    std::string _message;
};

// NOLINTBEGIN(bugprone-macro-parentheses): the name of a class takes none.
#define ENGINE_ERROR_KIND(Name)                                                               \
    class Name : public Error {                                                               \
    public:                                                                                   \
        explicit Name(std::string message = {}) : Error(#Name, std::move(message)) {}         \
                                                                                              \
    protected:                                                                                \
        Name(std::string_view kind, std::string message) : Error(kind, std::move(message)) {} \
    }
// NOLINTEND(bugprone-macro-parentheses)

ENGINE_ERROR_KIND(InvalidOperationException);
ENGINE_ERROR_KIND(InvalidCastException);
ENGINE_ERROR_KIND(FormatException);
ENGINE_ERROR_KIND(OverflowException);
ENGINE_ERROR_KIND(NotSupportedException);
ENGINE_ERROR_KIND(NotImplementedException);
ENGINE_ERROR_KIND(KeyNotFoundException);
ENGINE_ERROR_KIND(IoException);
// Ends a flow silently: nobody wanted its result any more.
ENGINE_ERROR_KIND(CanceledException);

class ArgumentException : public Error {
public:
    explicit ArgumentException(std::string message = {}, std::string parameter = {})
        : ArgumentException("ArgumentException", std::move(message), std::move(parameter)) {}

    const std::string& Parameter() const { return _parameter; }

protected:
    // A named parameter is added to the message: "Bad value." with "count" becomes "Bad value.
    // (Parameter 'count')". The base is built before the member, so the name is read here before
    // it is moved away below.
    ArgumentException(std::string_view kind, std::string message, std::string parameter)
        : Error(kind, parameter.empty() ? std::move(message) : message + " (Parameter '" + parameter + "')"),
          _parameter(std::move(parameter)) {}

private:
    std::string _parameter;
};

class ArgumentNullException : public ArgumentException {
public:
    // The parameter comes first here and the message second, the other way round than in
    // ArgumentException. Both are texts, so the compiler doesn't notice when they are swapped.
    explicit ArgumentNullException(std::string parameter, std::string message = "Value cannot be null.")
        : ArgumentException("ArgumentNullException", std::move(message), std::move(parameter)) {}
};

class ArgumentOutOfRangeException : public ArgumentException {
public:
    // Takes the parameter first as well; one text alone is the parameter and not the message.
    explicit ArgumentOutOfRangeException(
        std::string parameter = {}, std::string message = "Specified argument was out of the range of valid values.")
        : ArgumentException("ArgumentOutOfRangeException", std::move(message), std::move(parameter)) {}
};

#undef ENGINE_ERROR_KIND

// The short kind and the message of anything that was thrown; a foreign exception is an "Exception".
struct ErrorText {
    std::string Kind;
    std::string Message;
};
ErrorText Describe(const std::exception_ptr& error);

}
