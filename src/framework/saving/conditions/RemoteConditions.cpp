#include "framework/saving/conditions/RemoteConditions.h"

#include "engine/core/Text.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"

using namespace Engine;

namespace Orvik::Conditions::RemoteConfig {

using DataStructures::UDateTime;
using RemoteData::RemoteConfigFetcher;
using RemoteData::RemoteDataValue;

bool RemoteConditionSource::TryGetRemoteValue(RemoteDataValue& result) const {
    if (!HasId() || !RemoteConfigFetcher::IsFetchFinished()) return false;
    const RemoteDataValue value = RemoteConfigFetcher::GetValueImmediately(remoteId);
    return value.HasValue() && value.TryGetChildValue(remoteKeyTree, result);
}

void RemoteConfigBoolCondition::Describe(TypeBuilder<RemoteConfigBoolCondition>& type) {
    using Self = RemoteConfigBoolCondition;
    type.Base<ABoolCondition>().JsonName("RemoteConfigBoolCondition");
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
    type.Json<&Self::remoteId>("remoteId").Json<&Self::remoteKeyTree>("remoteKeyTree").Json<&Self::defaultValue>("defaultValue");
}
bool RemoteConfigBoolCondition::GetValue() const {
    RemoteDataValue remoteValue;
    return TryGetRemoteValue(remoteValue) ? remoteValue.BooleanValue() : defaultValue;
}

void RemoteConfigCondition::Describe(TypeBuilder<RemoteConfigCondition>& type) {
    using Self = RemoteConfigCondition;
    type.Base<ABoolCondition>().JsonName("RemoteConfigCondition");
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
    type.Json<&Self::remoteId>("remoteId").Json<&Self::remoteKeyTree>("remoteKeyTree").Json<&Self::defaultValue>("defaultValue");
}
bool RemoteConfigCondition::GetValue() const {
    RemoteDataValue remoteValue;
    const bool isFound = TryGetRemoteValue(remoteValue);
    if (!isFound || Text::IsBlank(remoteValue.StringValue())) return defaultValue;

    const auto condition = Saving::JsonDataStorageUtils::Deserialize<std::shared_ptr<ICondition>>(remoteValue.StringValue());
    if (!condition) throw NullReferenceError("the remote value '" + remoteId + "' contains no condition");
    const ConditionRecursionGuard guard;
    return condition->Evaluate();
}

void RemoteConfigIntCondition::Describe(TypeBuilder<RemoteConfigIntCondition>& type) {
    using Self = RemoteConfigIntCondition;
    type.Base<AIntCondition>().JsonName("RemoteConfigIntCondition");
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
    type.Json<&Self::remoteId>("remoteId").Json<&Self::remoteKeyTree>("remoteKeyTree").Json<&Self::defaultValue>("defaultValue");
}
bool RemoteConfigIntCondition::TryGetValue(int& value) const {
    RemoteDataValue remoteValue;
    value = TryGetRemoteValue(remoteValue) ? remoteValue.IntValue() : defaultValue;
    return HasId();
}

void RemoteConfigStringCondition::Describe(TypeBuilder<RemoteConfigStringCondition>& type) {
    using Self = RemoteConfigStringCondition;
    type.Base<AStringCondition>();  // has no JSON name and no JSON fields of its own, so remote values cannot define this condition
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
}
std::optional<std::string> RemoteConfigStringCondition::GetValue() const {
    if (!HasId()) return {};
    RemoteDataValue remoteValue;
    return TryGetRemoteValue(remoteValue) ? remoteValue.StringValue() : defaultValue;
}

void ARemoteConfigDateTimeCondition::Describe(TypeBuilder<ARemoteConfigDateTimeCondition>& type) {
    using Self = ARemoteConfigDateTimeCondition;
    type.Base<AComparingCondition<UDateTime>>();
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree");
    type.Field<&Self::defaultRemoteValue>("defaultRemoteValue");
    type.Json<&Self::remoteId>("remoteId").Json<&Self::remoteKeyTree>("remoteKeyTree");
    type.Json<&Self::defaultRemoteValue>("defaultRemoteValue");
}
bool ARemoteConfigDateTimeCondition::TryGetValue(UDateTime& value) const {
    if (!HasId()) return false;
    value = FindRemoteDate().value_or(defaultRemoteValue);
    return true;
}
std::optional<UDateTime> ARemoteConfigDateTimeCondition::FindRemoteDate() const {
    RemoteDataValue remoteValue;
    const bool isFound = TryGetRemoteValue(remoteValue);
    const bool isPartOfJson = remoteValue.JsonTokenValue().has_value();
    if (!isFound || !isPartOfJson) return std::nullopt;

    const std::optional<DateTime> date = DateTime::Parse(remoteValue.StringValue());
    if (!date) throw FormatError("ConfigValue '" + remoteValue.StringValue() + "' is not a date");
    return *date;
}

void ConstRemoteConfigDateTimeCondition::Describe(TypeBuilder<ConstRemoteConfigDateTimeCondition>& type) {
    using Self = ConstRemoteConfigDateTimeCondition;
    type.Base<ARemoteConfigDateTimeCondition>().JsonName("ConstRemoteConfigDateTimeCondition");
    type.Field<&Self::useCurrentTime>("useCurrentTime").Field<&Self::activationValue>("activationValue");
    type.Json<&Self::useCurrentTime>("useCurrentTime").Json<&Self::activationValue>("activationValue");
}

}  // namespace Orvik::Conditions::RemoteConfig
