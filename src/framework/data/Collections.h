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
    // Removes the given items and all default values (such as null) from srcList. Returns the number of removed elements. If srcList is
    // longer than itemsToRemoveList, only the first occurrence of each item is removed, else every occurrence.
    template <class T> static int RemoveUnion(std::vector<T>& srcList, const std::vector<T>& itemsToRemoveList) {
        if (srcList.empty() || itemsToRemoveList.empty()) return 0;
        if (itemsToRemoveList.size() < srcList.size()) {
            for (const T& item : itemsToRemoveList)
                if (const auto found = std::find(srcList.begin(), srcList.end(), item); found != srcList.end()) *found = T();
        } else {
            for (T& item : srcList)
                if (std::find(itemsToRemoveList.begin(), itemsToRemoveList.end(), item) != itemsToRemoveList.end()) item = T();
        }
        return static_cast<int>(std::erase_if(srcList, [](const T& item) { return item == T(); }));
    }
    template <class T> static void SetCount(std::vector<T>& list, int count) { list.resize(static_cast<std::size_t>(std::max(count, 0))); }
    static void InvokeAll(const std::vector<Engine::Callback<void()>>& actList) {
        for (const Engine::Callback<void()>& act : std::vector(actList)) act();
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
    // Clears and returns currentValue, or returns a new collection if it is null.
    template <class T> static std::shared_ptr<T> ClearOrCreateNew(std::shared_ptr<T> currentValue) {
        if (!currentValue) return std::make_shared<T>();
        currentValue->clear();
        return currentValue;
    }
};

struct GenericTypeUtils {
    // Creates an object of the only registered class that is or derives from T. Returns false if there is no such class or several.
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
