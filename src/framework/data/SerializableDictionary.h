#pragma once
#include <algorithm>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"

namespace Orvik::Utils {

template <class TKey> bool IsNullKey(const TKey& key) {
    if constexpr (Engine::RefTraits<TKey>::value)
        return !key;
    else
        return false;
}

// A dictionary that content stores as a list of pairs: [["@Ids/Gold", "#FFC933"]]. Iteration follows the order of the list. If several
// pairs have the same key, only the first one is used. The other pairs and pairs with a null key stay in the list, but are ignored. The
// copy constructor copies the data, but GetCopy() returns a dictionary that shares its data with the original.
template <class TKey, class TValue> class SerializableDictionary {
public:
    struct SerializableKeyValuePair {
        static void Describe(Engine::TypeBuilder<SerializableKeyValuePair>& type) {
            type.Name("Orvik.Utils.SerializableKeyValuePair")
                .template Field<&SerializableKeyValuePair::_Key>("_Key", {"key"})
                .template Field<&SerializableKeyValuePair::_Value>("_Value", {"value"});
        }
        const TKey& Key() const { return _Key; }
        const TValue& Value() const { return _Value; }
        TKey _Key{};
        TValue _Value{};
    };
    using List = std::vector<SerializableKeyValuePair>;

    static void Describe(Engine::TypeBuilder<SerializableDictionary>& type) {
        type.Name("Orvik.Utils.SerializableDictionary")
            .template StoredAs<&SerializableDictionary::Pairs>()
            .template AfterFieldsLoaded<&SerializableDictionary::UpdateDictFromList>();
    }

    SerializableDictionary() = default;
    template <class Map>
    requires requires(const Map& map) { map.begin()->first; }
    explicit SerializableDictionary(const Map& entries) {
        for (const auto& [key, value] : entries) Pairs().push_back({key, value});
        UpdateDictFromList();
    }
    SerializableDictionary(const SerializableDictionary& other) : _storage(std::make_shared<Storage>(*other._storage)) {}
    SerializableDictionary& operator=(const SerializableDictionary& other) {
        *_storage = Storage(*other._storage);
        return *this;
    }
    SerializableDictionary GetCopy() const { return SerializableDictionary(_storage); }

    // Returns a default value if the key is null. Throws KeyNotFoundError if the dictionary does not contain the key.
    const TValue& Get(const TKey& key) const {
        static const TValue defaultValue{};
        if (IsNullKey(key)) return defaultValue;
        const TValue* value = Find(key);
        if (!value) throw Engine::KeyNotFoundError("the dictionary does not contain the key");
        return *value;
    }
    // Replaces the value of the key or appends a new pair. Does nothing if the key is null.
    void Set(const TKey& key, TValue value) {
        if (IsNullKey(key)) return;
        const auto found = _storage->Positions.find(key);
        if (found != _storage->Positions.end())
            Pairs()[found->second]._Value = std::move(value);
        else
            Append(key, std::move(value));
    }
    // Appends a new pair. Does nothing if the key is null. Throws DuplicateKeyError if the key exists.
    void Add(const TKey& key, TValue value) {
        if (IsNullKey(key)) return;
        if (ContainsKey(key)) throw Engine::DuplicateKeyError("the dictionary already contains the key");
        Append(key, std::move(value));
    }
    bool ContainsKey(const TKey& key) const { return Find(key) != nullptr; }
    const TValue* Find(const TKey& key) const {
        if (IsNullKey(key)) return nullptr;
        const auto found = _storage->Positions.find(key);
        return found == _storage->Positions.end() ? nullptr : &_storage->List[found->second]._Value;
    }
    bool TryGetValue(const TKey& key, TValue& value) const {
        const TValue* found = Find(key);
        value = found ? *found : TValue{};
        return found != nullptr;
    }
    bool Remove(const TKey& key) {
        if (IsNullKey(key)) return false;
        const auto found = _storage->Positions.find(key);
        if (found == _storage->Positions.end()) return false;
        const std::size_t removedPosition = found->second;
        // If the list contains several pairs with this key, the others stay in the list. Lookups do not find them until UpdatePositions()
        // is called.
        _storage->Positions.erase(found);
        Pairs().erase(Pairs().begin() + static_cast<std::ptrdiff_t>(removedPosition));
        for (auto& entry : _storage->Positions)
            if (entry.second > removedPosition) --entry.second;
        return true;
    }
    bool Contains(const SerializableKeyValuePair& pair) const {
        const TValue* found = Find(pair._Key);
        return found && *found == pair._Value;
    }
    bool Remove(const SerializableKeyValuePair& pair) { return Contains(pair) && Remove(pair._Key); }
    void Clear() {
        Pairs().clear();
        _storage->Positions.clear();
    }
    void ClearNullKeys() {  // a key is also null if its object has been destroyed
        std::erase_if(Pairs(), [](const SerializableKeyValuePair& pair) { return IsNullKey(pair._Key); });
        UpdatePositions();
    }
    int Count() const { return static_cast<int>(_storage->Positions.size()); }
    bool HasKeyCollision() const { return _storage->KeyCollision; }

    List& Pairs() { return _storage->List; }
    void UpdateDictFromList() {
        UpdatePositions();
        _storage->KeyCollision = _storage->Positions.size() != Pairs().size();
    }

    template <class Visit> void ForEach(Visit visit) const {  // calls visit(key, value)
        for (std::size_t i = 0; i < _storage->List.size(); ++i) {
            const SerializableKeyValuePair& pair = _storage->List[i];
            const auto found = _storage->Positions.find(pair._Key);
            const bool isUsed = found != _storage->Positions.end() && found->second == i;
            if (isUsed) visit(pair._Key, pair._Value);
        }
    }
    std::vector<TKey> Keys() const {
        std::vector<TKey> keys;
        ForEach([&](const TKey& key, const TValue&) { keys.push_back(key); });
        return keys;
    }
    std::vector<TValue> Values() const {
        std::vector<TValue> values;
        ForEach([&](const TKey&, const TValue& value) { values.push_back(value); });
        return values;
    }
    // Overwrites the elements of the array from arrayIndex on. Throws ArgumentError if the array is too small.
    void CopyTo(std::vector<SerializableKeyValuePair>& array, int arrayIndex) const {
        if (arrayIndex < 0) throw Engine::ArgumentRangeError("arrayIndex", arrayIndex, "The starting array index cannot be negative.");
        if (static_cast<int>(array.size()) - arrayIndex < Count())
            throw Engine::ArgumentError("array", "The destination array has fewer elements than the collection.");
        auto target = array.begin() + arrayIndex;
        ForEach([&](const TKey& key, const TValue& value) {
            *target = {key, value};
            ++target;
        });
    }

private:
    struct Storage {
        SerializableDictionary::List List;
        std::unordered_map<TKey, std::size_t> Positions;  // index in List of the pair that is used for each key
        bool KeyCollision = false;
    };
    explicit SerializableDictionary(std::shared_ptr<Storage> shared) : _storage(std::move(shared)) {}

    void Append(const TKey& key, TValue value) {
        _storage->Positions.emplace(key, Pairs().size());
        Pairs().push_back({key, std::move(value)});
    }
    void UpdatePositions() {
        _storage->Positions.clear();
        for (std::size_t i = 0; i < Pairs().size(); ++i) {
            const TKey& key = Pairs()[i]._Key;
            if (!IsNullKey(key)) _storage->Positions.emplace(key, i);  // keeps the first position if the list contains the key twice
        }
    }

    std::shared_ptr<Storage> _storage = std::make_shared<Storage>();
};
template <class Map> auto ToSerializable(const Map& dictionary) {
    return SerializableDictionary<typename Map::key_type, typename Map::mapped_type>(dictionary);
}

}  // namespace Orvik::Utils
