#pragma once
#include <algorithm>
#include <concepts>
#include <memory>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/Type.h"

namespace Orvik::Utils {

struct EnumHelper {
    template <class T, std::same_as<T>... Others> static bool IsOneOf(const T& value, const Others&... comparisons) {
        return ((value == comparisons) || ...);
    }
};

struct ListExtensions {
    // Removes the given items from srcList, and also all default values (such as null). Returns the number of removed elements. If srcList
    // is the longer list, each given item removes only its first occurrence, otherwise all occurrences. Does nothing if one of the lists is
    // empty.
    template <class T> static int RemoveUnion(std::vector<T>& srcList, const std::vector<T>& itemsToRemoveList) {
        if (srcList.empty() || itemsToRemoveList.empty()) return 0;

        // Overwrite the items with default values. The last step erases all default values.
        if (itemsToRemoveList.size() < srcList.size()) {
            for (const T& item : itemsToRemoveList) {
                const auto found = std::find(srcList.begin(), srcList.end(), item);
                if (found != srcList.end()) *found = T();
            }
        } else {
            for (T& item : srcList) {
                const bool mustRemove = std::find(itemsToRemoveList.begin(), itemsToRemoveList.end(), item) != itemsToRemoveList.end();
                if (mustRemove) item = T();
            }
        }
        return static_cast<int>(std::erase_if(srcList, [](const T& item) { return item == T(); }));
    }
    template <class T> static void SetCount(std::vector<T>& list, int count) { list.resize(static_cast<std::size_t>(std::max(count, 0))); }
    static void InvokeAll(const std::vector<Engine::Callback<void()>>& actList) {
        const std::vector<Engine::Callback<void()>> actions = actList;  // copied, because an action may change the list
        for (const Engine::Callback<void()>& action : actions) action();
    }
};

struct ArrayHelper {
    template <class T> static std::vector<T> ConcatArrays(std::vector<T> array1, const std::vector<T>& array2) {
        array1.insert(array1.end(), array2.begin(), array2.end());
        return array1;
    }
    template <class T> static std::vector<T> AppendToArray(const std::vector<T>& array, const T& item) {
        return ConcatArrays(array, {item});
    }
    template <class T> static std::vector<T> PrependToArray(const std::vector<T>& array, const T& item) {
        return ConcatArrays({item}, array);
    }
};

struct CollectionHelper {
    // Clears currentValue and returns it. If currentValue is null, returns a new collection.
    template <class T> static std::shared_ptr<T> ClearOrCreateNew(std::shared_ptr<T> currentValue) {
        if (!currentValue) return std::make_shared<T>();
        currentValue->clear();
        return currentValue;
    }
};

struct GenericTypeUtils {
    // Creates an object of the registered class that is T or derived from T. Returns false if there is no such class or more than one.
    // Ignores abstract classes and engine objects.
    template <class T> static bool TryGetGenericMethodBundle(std::shared_ptr<T>& resultBundle) {
        resultBundle = nullptr;
        const Engine::Type* match = nullptr;
        for (const Engine::Type* type : Engine::Type::All()) {
            if (!type->Data().New || !type->Is(Engine::TypeOf<T>())) continue;
            if (match) return false;
            match = type;
        }
        if (!match) return false;
        const std::shared_ptr<void> object = match->Data().NewShared();
        resultBundle = std::shared_ptr<T>(object, static_cast<T*>(match->Upcast(object.get(), Engine::TypeOf<T>())));
        return true;
    }
};

}  // namespace Orvik::Utils
