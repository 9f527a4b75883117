#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

// The failures that the collections and readers of the game report. Each names what was wrong.
namespace game {

struct ArgumentError : std::invalid_argument {
    using std::invalid_argument::invalid_argument;
};
struct ArgumentNullError : ArgumentError {
    explicit ArgumentNullError(std::string_view parameter);
};
struct ArgumentOutOfRangeError : ArgumentError {
    explicit ArgumentOutOfRangeError(std::string_view parameter, std::string_view why = "out of range");
};
struct KeyNotFoundError : std::out_of_range {
    using std::out_of_range::out_of_range;
};
struct InvalidOperationError : std::logic_error {
    using std::logic_error::logic_error;
};
struct ObjectDisposedError : InvalidOperationError {
    using InvalidOperationError::InvalidOperationError;
};
struct NotSupportedError : std::logic_error {
    using std::logic_error::logic_error;
};

// Out of line, so that templates which can fail stay small.
[[noreturn]] void ThrowArgument(const char* message);
[[noreturn]] void ThrowArgumentNull(const char* parameter);
[[noreturn]] void ThrowArgumentOutOfRange(const char* parameter);
[[noreturn]] void ThrowKeyNotFound(const std::string& key);
[[noreturn]] void ThrowInvalidOperation(const char* message);

}  // namespace game
