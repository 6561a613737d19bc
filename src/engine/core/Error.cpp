#include "engine/core/Error.h"

namespace Engine {

Error::Error(std::string text, std::exception_ptr inner) : std::runtime_error(std::move(text)), _inner(std::move(inner)) {}
std::string_view Error::Kind() const { return "Error"; }

ArgumentError::ArgumentError(std::string argument, std::string text) : Error(std::move(text)), _argument(std::move(argument)) {}
std::string_view ArgumentError::Kind() const { return "ArgumentError"; }

ArgumentRangeError::ArgumentRangeError(std::string argument, Value value, std::string text)
    : ArgumentError(argument, text.empty() ? argument + " is out of range" : std::move(text)), _actual(std::move(value)) {}
std::string_view ArgumentRangeError::Kind() const { return "ArgumentRangeError"; }

std::string_view ArgumentNullError::Kind() const { return "ArgumentNullError"; }
std::string_view InvalidCastError::Kind() const { return "InvalidCastError"; }
std::string_view NullReferenceError::Kind() const { return "NullReferenceError"; }
std::string_view KeyNotFoundError::Kind() const { return "KeyNotFoundError"; }
std::string_view DuplicateKeyError::Kind() const { return "DuplicateKeyError"; }
std::string_view IndexRangeError::Kind() const { return "IndexRangeError"; }
std::string_view FormatError::Kind() const { return "FormatError"; }
std::string_view OverflowError::Kind() const { return "OverflowError"; }
std::string_view DivideByZeroError::Kind() const { return "DivideByZeroError"; }
std::string_view InvalidOperationError::Kind() const { return "InvalidOperationError"; }
std::string_view NotSupportedError::Kind() const { return "NotSupportedError"; }
std::string_view NotImplementedError::Kind() const { return "NotImplementedError"; }
std::string_view IoError::Kind() const { return "IoError"; }

}  // namespace Engine
