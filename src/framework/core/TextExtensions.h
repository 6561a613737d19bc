#pragma once
#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"

namespace Orvik::Core::ExtensionMethods {

struct StringExtensions {
    static bool Contains(const std::string* source, std::string_view toCheck, bool ignoreCase);  // false if `source` is null
    static std::string Nicify(std::string_view original);                                        // "maxHealth" becomes "Max Health"
};
struct ExceptionExtensions {
    // Returns the exception, followed by the chain of its inner exceptions.
    static std::vector<std::exception_ptr> InnerExceptionsAndSelf(std::exception_ptr exception);
};

}  // namespace Orvik::Core::ExtensionMethods

namespace Orvik::Core::Utils {

struct TypeExtensions {
    static std::string GetFriendlyName(const Engine::Type& type);  // readable, like "Dictionary<String,List<String>>"
    static std::string GetFriendlyName(std::string_view typeName);
};
struct ReflectionHelper {
    // Returns targetType and all classes derived from it that can be instantiated, in order of registration. Classes are left out if the
    // name of their module starts with one of excludedModules.
    static std::vector<const Engine::Type*> GetAssignableSubtypes(const Engine::Type& targetType,
                                                                  const std::vector<std::string_view>& excludedModules = {});
};
struct PathUtility {
    static std::string GetAbsolutePath(std::string_view projectPath);            // of a path relative to the parent of the data folder
    static std::string GetProjectRelativePath(const std::string& absolutePath);  // "Assets/…", empty if not in the data folder
    static std::string GetFullPathWithoutExtension(const std::string& path);
    static std::string ConvertPathSeparator(std::string path);  // replaces "\" by "/"
};
struct CollectionUtils {
    template <class List> static bool IsNullOrEmpty(const List* list) { return !list || list->begin() == list->end(); }
};

}  // namespace Orvik::Core::Utils
