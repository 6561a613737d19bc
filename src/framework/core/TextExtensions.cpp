#include "framework/core/TextExtensions.h"

#include <algorithm>
#include <filesystem>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/platform/Files.h"

using namespace Engine;

namespace Orvik::Core::ExtensionMethods {
namespace {

bool IsUpper(char c) { return c >= 'A' && c <= 'Z'; }
bool IsLower(char c) { return c >= 'a' && c <= 'z'; }
bool IsLetter(char c) { return IsUpper(c) || IsLower(c); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
char ToUpper(char c) { return IsLower(c) ? static_cast<char>(c - 'a' + 'A') : c; }

// Replaces underscores by spaces, and adds a space before each capital letter within an identifier: "maxHealth" becomes "max Health". An
// underscore before a capital letter results in two spaces: "a_B" becomes "a  B".
std::string SeparateWords(std::string_view identifier) {
    std::string text;
    char previous = ' ';
    for (const char character : identifier) {
        const bool followsIdentifierCharacter = IsLetter(previous) || IsDigit(previous) || previous == '_';
        if (IsUpper(character) && followsIdentifierCharacter) text += ' ';
        text += character == '_' ? ' ' : character;
        previous = character;
    }
    return text;
}

// Capitalises each letter that does not follow another letter.
void CapitalizeWords(std::string& text) {
    char previous = ' ';
    for (char& character : text) {
        if (!IsLetter(previous)) character = ToUpper(character);
        previous = character;
    }
}

}  // namespace

bool StringExtensions::Contains(const std::string* source, std::string_view toCheck, bool ignoreCase) {
    if (!source) return false;
    if (ignoreCase) return Text::ToLower(*source).find(Text::ToLower(toCheck)) != std::string::npos;
    return source->find(toCheck) != std::string::npos;
}

std::string StringExtensions::Nicify(std::string_view original) {
    std::string text = SeparateWords(original);
    CapitalizeWords(text);
    return text;
}

std::vector<std::exception_ptr> ExceptionExtensions::InnerExceptionsAndSelf(std::exception_ptr exception) {
    std::vector<std::exception_ptr> chain;
    while (exception) {
        chain.push_back(exception);

        // Throw the exception again to get access to the exception object.
        std::exception_ptr inner;
        try {
            std::rethrow_exception(exception);
        } catch (const Error& error) {
            inner = error.Inner();
        } catch (...) {  // other exceptions have no inner exception
        }
        exception = inner;
    }
    return chain;
}

}  // namespace Orvik::Core::ExtensionMethods

namespace Orvik::Core::Utils {

namespace {

constexpr std::pair<std::string_view, std::string_view> readableTypeNames[] = {{"bool", "Boolean"},
                                                                               {"char", "Char"},
                                                                               {"unsigned char", "Byte"},
                                                                               {"signed char", "SByte"},
                                                                               {"short int", "Int16"},
                                                                               {"int", "Int32"},
                                                                               {"unsigned int", "UInt32"},
                                                                               {"long int", "Int64"},
                                                                               {"long long int", "Int64"},
                                                                               {"float", "Single"},
                                                                               {"double", "Double"},
                                                                               {"basic_string", "String"},
                                                                               {"vector", "List"},
                                                                               {"map", "Dictionary"},
                                                                               {"unordered_map", "Dictionary"},
                                                                               {"short unsigned int", "UInt16"},
                                                                               {"long unsigned int", "UInt64"}};

// Removes the namespaces from the name of a class, and replaces the names of common C++ types.
std::string_view ReadableShortName(std::string_view name) {
    // Remove leading spaces and the names of namespaces.
    name.remove_prefix(std::min(name.find_first_not_of(' '), name.size()));
    const std::size_t lastDot = name.rfind('.');
    if (lastDot != name.npos) name.remove_prefix(lastDot + 1);

    for (const auto& [cppName, readableName] : readableTypeNames)
        if (name == cppName) return readableName;
    return name;
}

// Removes the beginning of the text, up to the first of the delimiters, and returns this beginning.
std::string_view ConsumeUntil(std::string_view& text, std::string_view delimiters) {
    const std::string_view beginning = text.substr(0, text.find_first_of(delimiters));
    text.remove_prefix(beginning.size());
    return beginning;
}

std::string ConsumeType(std::string_view& text);

// Removes template arguments such as "<int,float>" from the text, and appends their readable names to the list.
void ConsumeTemplateArguments(std::string_view& text, std::string& list) {
    do {
        text.remove_prefix(1);  // "<" or ","
        if (!list.empty()) list += ",";
        list += ConsumeType(text);
    } while (text.starts_with(','));
    if (!text.empty()) text.remove_prefix(1);  // ">"
}

std::string FormatTypeName(std::string_view className, const std::string& templateArguments) {
    const std::string name(ReadableShortName(className));
    const bool hasVisibleArguments = !templateArguments.empty() && name != "String";  // std::string is a template, too
    return hasVisibleArguments ? name + "<" + templateArguments + ">" : name;
}

// Removes the first type from the text, including its template arguments, and returns the readable name of the type.
std::string ConsumeType(std::string_view& text) {
    // The type may be a class within a template, such as "Outer<int>.Item", whose readable name is "Item<Int32>". So read one class after
    // the other, and keep the last name and the template arguments of all classes.
    std::string_view className;
    std::string templateArguments;
    do {
        className = ConsumeUntil(text, "<,>");
        if (text.starts_with('<')) ConsumeTemplateArguments(text, templateArguments);
    } while (text.starts_with('.'));

    ConsumeUntil(text, ",>");  // skips the rest of this type, such as spaces and the star of a pointer
    return FormatTypeName(className, templateArguments);
}

}  // namespace

std::string TypeExtensions::GetFriendlyName(const Type& type) { return GetFriendlyName(type.Name()); }
std::string TypeExtensions::GetFriendlyName(std::string_view typeName) { return ConsumeType(typeName); }

std::vector<const Type*> ReflectionHelper::GetAssignableSubtypes(const Type& targetType,
                                                                 const std::vector<std::string_view>& excludedModules) {
    const auto isExcluded = [&](const Type& type) {
        return std::ranges::any_of(excludedModules, [&](std::string_view prefix) { return type.Module().starts_with(prefix); });
    };
    std::vector<const Type*> subtypes;
    for (const Type* type : Type::All()) {
        const bool canBeInstantiated = type->Data().Create || type->Data().New;
        if (canBeInstantiated && type->Is(targetType) && !isExcluded(*type)) subtypes.push_back(type);
    }
    return subtypes;
}

std::string PathUtility::GetAbsolutePath(std::string_view projectPath) {
    const std::string dataFolder = DataFolder().generic_string();
    const std::string parentFolder = dataFolder.substr(0, dataFolder.rfind('/') + 1);
    return parentFolder + std::string(projectPath);
}
std::string PathUtility::GetProjectRelativePath(const std::string& absolutePath) {
    const std::string dataFolder = DataFolder().generic_string();
    if (!ConvertPathSeparator(absolutePath).starts_with(dataFolder)) return {};
    return "Assets" + absolutePath.substr(dataFolder.size());
}
std::string PathUtility::GetFullPathWithoutExtension(const std::string& path) {
    const std::filesystem::path fullPath(path);
    return (fullPath.parent_path() / fullPath.stem()).string();
}
std::string PathUtility::ConvertPathSeparator(std::string path) {
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

}  // namespace Orvik::Core::Utils
