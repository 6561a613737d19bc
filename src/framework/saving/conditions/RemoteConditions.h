#pragma once
#include "engine/core/Text.h"
#include "framework/data/SerializableTime.h"
#include "framework/saving/conditions/Conditions.h"
#include "framework/saving/remote/RemoteDataValue.h"

// Conditions that check a remote value. If the value is missing or not fetched yet, the condition checks the default value instead.
// Evaluate() can throw an error if the value has the wrong type. Without a remoteId, conditions that compare a number, text or date are
// false.
namespace Orvik::Conditions::RemoteConfig {

struct RemoteConditionSource {
    bool TryGetRemoteValue(RemoteData::RemoteDataValue& result) const;  // returns false if the value is missing or not fetched yet
    bool HasId() const { return !Engine::Text::IsBlank(remoteId); }
    std::string remoteId;
    std::vector<std::string> remoteKeyTree;  // path to a part of the remote value; empty for the whole value
};

class RemoteConfigBoolCondition : public ABoolCondition, public RemoteConditionSource {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigBoolCondition>& type);

protected:
    bool GetValue() const override;
    bool defaultValue = false;
};

// Evaluates a condition that is stored in the remote value as JSON.
class RemoteConfigCondition : public ABoolCondition, public RemoteConditionSource {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigCondition>& type);

protected:
    bool GetValue() const override;
    bool defaultValue = false;
};

class RemoteConfigIntCondition : public AIntCondition, public RemoteConditionSource {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigIntCondition>& type);

protected:
    bool TryGetValue(int& value) const override;
    int defaultValue = 0;
};

class RemoteConfigStringCondition : public AStringCondition, public RemoteConditionSource {
public:
    static void Describe(Engine::TypeBuilder<RemoteConfigStringCondition>& type);

protected:
    std::optional<std::string> GetValue() const override;
    std::string defaultValue;
};

// The date must be a text within a JSON object, at the path remoteKeyTree. If the remote value is a plain text, the default is used.
class ARemoteConfigDateTimeCondition : public AComparingCondition<DataStructures::UDateTime>, public RemoteConditionSource {
public:
    static void Describe(Engine::TypeBuilder<ARemoteConfigDateTimeCondition>& type);

protected:
    bool TryGetValue(DataStructures::UDateTime& value) const override;
    DataStructures::UDateTime defaultRemoteValue;

private:
    // Returns nullopt if the remote value is missing or not part of a JSON object. Throws a FormatError if it is not a date.
    std::optional<DataStructures::UDateTime> FindRemoteDate() const;
};

class ConstRemoteConfigDateTimeCondition : public ARemoteConfigDateTimeCondition {
public:
    static void Describe(Engine::TypeBuilder<ConstRemoteConfigDateTimeCondition>& type);

protected:
    DataStructures::UDateTime ActivationValue() const override {
        return useCurrentTime ? DataStructures::UDateTime(Engine::DateTime::Now()) : activationValue;
    }
    bool useCurrentTime = false;
    DataStructures::UDateTime activationValue;
};

}  // namespace Orvik::Conditions::RemoteConfig
