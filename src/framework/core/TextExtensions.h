#pragma once
#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"

namespace Orvik::Core::ExtensionMethods {

struct StringExtensions {
    // Returns false if `source` is null.
    static bool Contains(const std::string* source, std::string_view toCheck, bool ignoreCase);
    // Converts an identifier to readable text: "maxHealth" becomes "Max Health".
    static std::string Nicify(std::string_view original);
};
struct ExceptionExtensions {
    // Returns the exception, followed by the chain of its inner exceptions.
    static std::vector<std::exception_ptr> InnerExceptionsAndSelf(std::exception_ptr exception);
};

}  // namespace Orvik::Core::ExtensionMethods

namespace Orvik::Core::Utils {

struct TypeExtensions {
    // Returns a readable name without namespaces, such as "Dictionary<String,List<String>>".
    static std::string GetFriendlyName(const Engine::Type& type);
    static std::string GetFriendlyName(std::string_view typeName);
};
struct ReflectionHelper {
    // Returns all classes that can be instantiated and are targetType or derived from it. Classes are left out if the name of their module
    // starts with one of excludedModules.
    static std::vector<const Engine::Type*> GetAssignableSubtypes(const Engine::Type& targetType,
                                                                  const std::vector<std::string_view>& excludedModules = {});
};
struct PathUtility {
    static std::string GetAbsolutePath(std::string_view projectPath);  // projectPath is relative to the parent of the data folder
    // Returns a path that starts with "Assets/", or an empty text if the file is not in the data folder.
    static std::string GetProjectRelativePath(const std::string& absolutePath);
    static std::string GetFullPathWithoutExtension(const std::string& path);
    static std::string ConvertPathSeparator(std::string path);  // replaces "\" by "/"
};
struct CollectionUtils {
    template <class List> static bool IsNullOrEmpty(const List* list) { return !list || list->begin() == list->end(); }
};

}  // namespace Orvik::Core::Utils
