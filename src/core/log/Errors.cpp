/*
 * Builds the messages of the error types and throws them from plain functions, so that callers
 * need only a call.
 */
#include "core/log/Errors.h"

namespace game {

ArgumentNullError::ArgumentNullError(std::string_view parameter)
    : ArgumentError(std::string(parameter) + " must not be null") {}
// Derives from std::invalid_argument through ArgumentError, so a handler for std::out_of_range
// does not catch it, though it does catch KeyNotFoundError.
ArgumentOutOfRangeError::ArgumentOutOfRangeError(std::string_view parameter, std::string_view why)
    : ArgumentError(std::string(parameter) + ": " + std::string(why)) {}

void ThrowArgument(const char* message) {
    throw ArgumentError(message);
}
void ThrowArgumentNull(const char* parameter) {
    throw ArgumentNullError(parameter);
}
void ThrowArgumentOutOfRange(const char* parameter) {
    throw ArgumentOutOfRangeError(parameter);
}
void ThrowKeyNotFound(const std::string& key) {
    throw KeyNotFoundError("The key \"" + key + "\" was not present in the dictionary.");
}
void ThrowInvalidOperation(const char* message) {
    throw InvalidOperationError(message);
}

}  // namespace game
