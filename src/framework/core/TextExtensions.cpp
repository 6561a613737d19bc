#include "framework/core/TextExtensions.h"

#include <algorithm>
#include <filesystem>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "engine/platform/Files.h"

using namespace Engine;

namespace Orvik::Core::ExtensionMethods {
namespace {

bool IsCapital(char c) { return c >= 'A' && c <= 'Z'; }
bool IsSmall(char c) { return c >= 'a' && c <= 'z'; }
bool IsLetter(char c) { return IsCapital(c) || IsSmall(c); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
char ToCapital(char c) { return IsSmall(c) ? static_cast<char>(c - 'a' + 'A') : c; }
char ToSmall(char c) { return IsCapital(c) ? static_cast<char>(c - 'A' + 'a') : c; }

}  // namespace

bool StringExtensions::Contains(const std::string* source, std::string_view toCheck, bool ignoreCase) {
    if (!source) return false;
    return ignoreCase ? Text::ToLower(*source).find(Text::ToLower(toCheck)) != std::string::npos
                      : source->find(toCheck) != std::string::npos;
}

std::string StringExtensions::Nicify(std::string_view original) {
    std::string text;
    for (std::size_t i = 0; i < original.size(); ++i) {
        const char previous = i > 0 ? original[i - 1] : ' ';
        if (IsCapital(original[i]) && (IsLetter(previous) || IsDigit(previous) || previous == '_')) text += ' ';
        text += original[i] == '_' ? ' ' : original[i];
    }
    for (std::size_t begin = 0; begin < text.size(); ++begin) {  // capitalises each word, except those that are all capitals
        if (!IsLetter(text[begin])) continue;
        std::size_t end = begin;
        while (end < text.size() && IsLetter(text[end])) ++end;
        const std::string_view word = std::string_view(text).substr(begin, end - begin);
        const bool isAcronym = word.size() > 1 && std::ranges::all_of(word, IsCapital);
        if (!isAcronym) {
            text[begin] = ToCapital(text[begin]);
            for (std::size_t i = begin + 1; i < end; ++i) text[i] = ToSmall(text[i]);
        }
        begin = end;
    }
    return text;
}

std::vector<std::exception_ptr> ExceptionExtensions::InnerExceptionsAndSelf(std::exception_ptr exception) {
    std::vector<std::exception_ptr> chain;
    while (exception) {
        chain.push_back(exception);
        std::exception_ptr inner;
        try {
            std::rethrow_exception(exception);
        } catch (const Error& error) {
            inner = error.Inner();
        } catch (...) {  // other exceptions have no inner one
        }
        exception = inner;
    }
    return chain;
}

}  // namespace Orvik::Core::ExtensionMethods

namespace Orvik::Core::Utils {

namespace {

std::string_view FriendlyShortName(std::string_view name) {
    static constexpr std::pair<std::string_view, std::string_view> names[] = {{"bool", "Boolean"},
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
    name.remove_prefix(std::min(name.find_first_not_of(' '), name.size()));
    name.remove_prefix(name.rfind('.') + 1);
    for (const auto& [cppName, friendlyName] : names)
        if (name == cppName) return friendlyName;
    return name;
}

// Reads one type with its template arguments from the front of `rest`. "Outer<int>.Item", a class within a template, is "Item<Int32>".
std::string ReadFriendlyName(std::string_view& rest) {
    std::string name, arguments;
    do {
        const std::size_t end = std::min(rest.find_first_of("<,>"), rest.size());
        name = FriendlyShortName(rest.substr(0, end));
        rest.remove_prefix(end);
        if (!rest.starts_with('<')) break;
        do {
            rest.remove_prefix(1);
            arguments += (arguments.empty() ? "" : ",") + ReadFriendlyName(rest);
        } while (rest.starts_with(','));
        if (!rest.empty()) rest.remove_prefix(1);  // ">"
    } while (rest.starts_with('.'));
    rest.remove_prefix(std::min(rest.find_first_of(",>"), rest.size()));  // skips spaces and the star of a pointer
    return arguments.empty() || name == "String" ? name : name + "<" + arguments + ">";
}

}  // namespace

std::string TypeExtensions::GetFriendlyName(const Type& type) { return GetFriendlyName(type.Name()); }
std::string TypeExtensions::GetFriendlyName(std::string_view typeName) { return ReadFriendlyName(typeName); }

std::vector<const Type*> ReflectionHelper::GetAssignableSubtypes(const Type& targetType,
                                                                 const std::vector<std::string_view>& excludedModules) {
    const auto isExcluded = [&](const Type& type) {
        return std::ranges::any_of(excludedModules, [&](std::string_view prefix) { return type.Module().starts_with(prefix); });
    };
    std::vector<const Type*> subtypes;
    for (const Type* type : Type::All())
        if ((type->Data().Create || type->Data().New) && type->Is(targetType) && !isExcluded(*type)) subtypes.push_back(type);
    return subtypes;
}

std::string PathUtility::GetAbsolutePath(std::string_view projectPath) {
    const std::string folder = DataFolder().generic_string();
    return folder.substr(0, folder.rfind('/') + 1) + std::string(projectPath);
}
std::string PathUtility::GetProjectRelativePath(const std::string& absolutePath) {
    const std::string folder = DataFolder().generic_string();
    return ConvertPathSeparator(absolutePath).starts_with(folder) ? "Assets" + absolutePath.substr(folder.size()) : std::string();
}
std::string PathUtility::GetFullPathWithoutExtension(const std::string& path) {
    const std::filesystem::path whole(path);
    return (whole.parent_path() / whole.stem()).string();
}
std::string PathUtility::ConvertPathSeparator(std::string path) {
    std::replace(path.begin(), path.end(), '\\', '/');
    return path;
}

}  // namespace Orvik::Core::Utils
