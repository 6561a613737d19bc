#include "framework/saving/conditions/RemoteConditions.h"

#include "engine/core/Text.h"
#include "framework/saving/remote/RemoteConfigFetcher.h"

using namespace Engine;

namespace Orvik::Conditions::RemoteConfig {

using DataStructures::UDateTime;
using RemoteData::RemoteConfigFetcher;
using RemoteData::RemoteDataValue;

bool RemoteConditionSource::TryGetRemoteValue(RemoteDataValue& child) const {
    if (!HasId() || !RemoteConfigFetcher::IsFetchFinished()) return false;
    const RemoteDataValue value = RemoteConfigFetcher::GetValueImmediately(remoteId);
    return value.HasValue() && value.TryGetChildValue(remoteKeyTree, child);
}

void RemoteConfigBoolCondition::Describe(TypeBuilder<RemoteConfigBoolCondition>& type) {
    using Self = RemoteConfigBoolCondition;
    type.Base<ABoolCondition>().JsonName("RemoteConfigBoolCondition");
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
    type.Json<&Self::remoteId>("remoteId").Json<&Self::remoteKeyTree>("remoteKeyTree").Json<&Self::defaultValue>("defaultValue");
}
bool RemoteConfigBoolCondition::GetValue() const {
    RemoteDataValue child;
    return TryGetRemoteValue(child) ? child.BooleanValue() : defaultValue;
}

void RemoteConfigCondition::Describe(TypeBuilder<RemoteConfigCondition>& type) {
    using Self = RemoteConfigCondition;
    type.Base<ABoolCondition>().JsonName("RemoteConfigCondition");
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
    type.Json<&Self::remoteId>("remoteId").Json<&Self::remoteKeyTree>("remoteKeyTree").Json<&Self::defaultValue>("defaultValue");
}
bool RemoteConfigCondition::GetValue() const {
    RemoteDataValue child;
    if (!TryGetRemoteValue(child) || Text::IsBlank(child.StringValue())) return defaultValue;
    const auto condition = Saving::JsonDataStorageUtils::Deserialize<std::shared_ptr<ICondition>>(child.StringValue());
    if (!condition) throw NullReferenceError("the remote value '" + remoteId + "' holds no condition");
    const ConditionRecursionGuard nesting;
    return condition->Evaluate();
}

void RemoteConfigIntCondition::Describe(TypeBuilder<RemoteConfigIntCondition>& type) {
    using Self = RemoteConfigIntCondition;
    type.Base<AIntCondition>().JsonName("RemoteConfigIntCondition");
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
    type.Json<&Self::remoteId>("remoteId").Json<&Self::remoteKeyTree>("remoteKeyTree").Json<&Self::defaultValue>("defaultValue");
}
bool RemoteConfigIntCondition::TryGetValue(int& value) const {
    RemoteDataValue child;
    value = TryGetRemoteValue(child) ? child.IntValue() : defaultValue;
    return HasId();
}

void RemoteConfigStringCondition::Describe(TypeBuilder<RemoteConfigStringCondition>& type) {
    using Self = RemoteConfigStringCondition;
    type.Base<AStringCondition>();  // no JSON name or fields, as remote values do not contain this condition
    type.Field<&Self::remoteId>("remoteId").Field<&Self::remoteKeyTree>("remoteKeyTree").Field<&Self::defaultValue>("defaultValue");
}
std::optional<std::string> RemoteConfigStringCondition::GetValue() const {
    RemoteDataValue child;
    if (!HasId()) return {};
    return TryGetRemoteValue(child) ? child.StringValue() : defaultValue;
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
    RemoteDataValue child;
    value = defaultRemoteValue;
    if (TryGetRemoteValue(child) && child.JsonTokenValue()) {
        const std::optional<DateTime> date = DateTime::Parse(child.StringValue());
        if (!date) throw FormatError("ConfigValue '" + child.StringValue() + "' is not a date");
        value = *date;
    }
    return HasId();
}

void ConstRemoteConfigDateTimeCondition::Describe(TypeBuilder<ConstRemoteConfigDateTimeCondition>& type) {
    using Self = ConstRemoteConfigDateTimeCondition;
    type.Base<ARemoteConfigDateTimeCondition>().JsonName("ConstRemoteConfigDateTimeCondition");
    type.Field<&Self::useCurrentTime>("useCurrentTime").Field<&Self::activationValue>("activationValue");
    type.Json<&Self::useCurrentTime>("useCurrentTime").Json<&Self::activationValue>("activationValue");
}

}  // namespace Orvik::Conditions::RemoteConfig
