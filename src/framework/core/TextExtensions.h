#pragma once
#include <exception>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Type.h"

namespace Orvik::Core::ExtensionMethods {

struct StringExtensions {
    static bool Contains(const std::string* source, std::string_view toCheck, bool ignoreCase);  // a missing source contains nothing
    static std::string Nicify(std::string_view original);                                        // "maxHealth": "Max Health"
};
struct ExceptionExtensions {  // the exception, its inner one, that one's inner one and so on
    static std::vector<std::exception_ptr> InnerExceptionsAndSelf(std::exception_ptr exception);
};

}  // namespace Orvik::Core::ExtensionMethods

namespace Orvik::Core::Utils {

struct TypeExtensions {
    static std::string GetFriendlyName(const Engine::Type& type);  // for people: "Dictionary<String,List<String>>"
    static std::string GetFriendlyName(std::string_view typeName);
};
struct ReflectionHelper {  // every class that can be made and is a targetType, itself included, in order of registration
    static std::vector<const Engine::Type*> GetAssignableSubtypes(const Engine::Type& targetType,
                                                                  const std::vector<std::string_view>& excludedModules = {});
};
struct PathUtility {
    static std::string GetAbsolutePath(std::string_view projectPath);            // beside the application's data folder
    static std::string GetProjectRelativePath(const std::string& absolutePath);  // "Assets/…"; empty: it lies elsewhere
    static std::string GetFullPathWithoutExtension(const std::string& path);
    static std::string ConvertPathSeparator(std::string path);  // to "/"
};
struct CollectionUtils {
    template <class List> static bool IsNullOrEmpty(const List* list) { return !list || list->begin() == list->end(); }
};

}  // namespace Orvik::Core::Utils
