#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "engine/content/Content.h"
#include "engine/json/JsonReader.h"
#include "engine/json/JsonSerializer.h"
#include "engine/json/JsonWriter.h"
#include "framework/data/CallbackPromise.h"
#include "framework/data/Fixed64.h"
#include "framework/data/LogicGates.h"
#include "framework/data/Observables.h"
#include "framework/data/PriorityList.h"
#include "framework/data/SerializableTime.h"
#include "framework/data/SerializableValues.h"
#include "framework/data/UType.h"
#include "framework/data/Variables.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik::DataStructures;
using namespace Orvik::Utils;

namespace {

template <class T> std::string ToJson(const T& value) {
    std::string text;
    JsonWriter writer(text);
    WriteJson(writer, value);
    return text;
}
template <class T> T FromJson(std::string_view json) {
    T value;
    JsonReader reader(json);
    ReadJson(reader, value);
    return value;
}

TEST(Fixed64, ClampsAtItsLimitsAndRounds) {
    const auto fixed = [](double value) { return Fixed64::FromRaw(static_cast<std::int64_t>(value * Fixed64::ONE)); };
    const Fixed64 one = Fixed64::One();
    EXPECT_EQ(Fixed64::MaxValue() + one, Fixed64::MaxValue());
    EXPECT_EQ(Fixed64::MinValue() - one, Fixed64::MinValue());
    EXPECT_EQ((one / fixed(3)).RawValue(), 1431655765);
    EXPECT_EQ(fixed(-1.5) * fixed(2), fixed(-3));
    EXPECT_EQ(fixed(1e9) * fixed(-1e9), Fixed64::MinValue());
    EXPECT_EQ(Fixed64::MaxValue() / fixed(0.5), Fixed64::MaxValue());
    EXPECT_THROW(one / Fixed64::Zero(), DivideByZeroError);
    EXPECT_EQ(ToJson(fixed(-1)), "\"-4294967296\"");
    EXPECT_EQ(FromJson<Fixed64>("\"6442450944\""), fixed(1.5));
    for (const char* text : {"5", "\"\"", "\"1.5\"", "\"9223372036854775808\""}) EXPECT_THROW(FromJson<Fixed64>(text), JsonError) << text;
}

TEST(UDateTime, CanBeSavedAndToleratesInvalidText) {
    const DateTime noon{DateTime::Of(2021, 5, 4, 12).Ticks, DateKind::Utc};
    EXPECT_EQ(ToJson(UDateTime(noon)), R"({"_dateTime":"2021-05-04T12:00:00Z"})");
    const UDateTime loaded = FromJson<UDateTime>(R"({"_dateTime":"2021-05-04T12:00:00Z"})");
    EXPECT_EQ(loaded.dateTime.ToUtc(), noon);
    EXPECT_EQ(FromJson<UDateTime>(R"("soon")").dateTime.Ticks, 0);
    EXPECT_EQ(FromJson<UDateTime>(ToJson(UDateTime())).dateTime.Ticks, 0);
    EXPECT_EQ(ToJson(UTimeSpan(1, 30, 0)), R"({"_timeSpan":"01:30:00"})");
    EXPECT_EQ(FromJson<UTimeSpan>(R"({"_timeSpan":"1.02:00:00"})").timeSpan, UTimeSpan(1, 2, 0, 0).timeSpan);
    EXPECT_EQ(FromJson<UTimeSpan>(R"({"_timeSpan":"x"})").timeSpan.Ticks, 0);
    EXPECT_EQ(FromJson<UTimeSpan>("null").timeSpan.Ticks, 0);
    EXPECT_EQ(FromJson<UDateTime>("null").dateTime.Ticks, 0);
}

struct PriorityItem : AIntPriorityItem<PriorityItem> {
    PriorityItem(int priority) : Priority(priority) {}
    int ItemPriority() const override { return Priority; }
    int Priority;
};
TEST(PriorityList, SortsItsItems) {
    PriorityList<PriorityItem> list(std::vector<PriorityItem>{1, 5, 3, 3, -2, 4});
    std::string order;
    for (const PriorityItem& item : list) order += std::to_string(item.Priority) + " ";
    EXPECT_EQ(order, "-2 1 3 3 4 5 ");
    EXPECT_THROW(list.Insert(0, PriorityItem(1)), Error);
    const PriorityItem first(-1), second(1);
    TempPriorityList<const PriorityItem*> temporaryList;
    temporaryList->Add(&second);
    temporaryList->Add(&first);
    EXPECT_EQ((*temporaryList)[0], &first);
}

TEST(Operator, HandlesSpecialValues) {
    EXPECT_EQ(Operator::CompareTo(std::nan(""), -std::numeric_limits<double>::infinity()), -1);
    EXPECT_EQ(Operator::CompareTo(std::nan(""), std::nan("")), 0);
    EXPECT_FALSE(Operator::Equals(std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()));
    EXPECT_EQ(Operator::Add(2147483647, 1), std::numeric_limits<int>::min());
    EXPECT_EQ(Operator::Divide(-7, 2), -3);
    EXPECT_FALSE(Operator::Equals(std::numeric_limits<int>::min(), 1));
}

TEST(CallbackPromise, CallsCallbacksByPriorityEvenIfAddedDuringTheDispatch) {
    CallbackPromise promise;
    std::string calls;
    const auto makeCallback = [&](char name) { return Callback<void()>([&calls, name] { calls += name; }); };
    promise.OnFulfilled(makeCallback('s'));
    promise.OnFulfilled([&] { promise.OnFulfilled(makeCallback('j'), CallbackPriority::MaxPriority); }, CallbackPriority::HighPriority);
    promise.OnFulfilled(makeCallback('m'), CallbackPriority::MaxPriority);
    promise.DispatchCallbacks();
    EXPECT_EQ(calls, "mjs");
    promise.OnFulfilled(makeCallback('n'));
    EXPECT_EQ(calls, "mjsn");
    promise.Clear();
    promise.OnFulfilled([] { throw Error("no"); });
    EXPECT_THROW(promise.DispatchCallbacks(), Error);
    EXPECT_EQ(promise.State(), CallbackPromiseState::Pending);
}

TEST(Variables, StartWithTheValueFromContentAndReportChanges) {
    TestWorld world;
    const Ref<Variables::FloatVariable> speed = Content::Load<Variables::FloatVariable>("Data/Speed");
    ASSERT_TRUE(speed);
    EXPECT_EQ(speed->Value(), 0.5f);
    EXPECT_EQ(speed->ToText(), "0.50");
    EXPECT_EQ(speed->ToText("0"), "1");
    std::string calls;
    const Variables::FloatVariable::OnValueChangedDelegate typedListener([&](Variables::AVariableOf<float>*, const float& previousValue) {
        calls += "t" + std::to_string(static_cast<int>(previousValue));
    });
    speed->OnChanged.Add([&](Variables::AVariable*) { calls += "u"; });
    speed->RegisterAutoUpdate(typedListener);
    speed->RegisterAutoUpdate(typedListener);
    speed->SetValue(2.0f);
    speed->SetValue(2.0f);
    speed->SetValue(std::nanf(""));
    speed->SetValue(std::nanf(""));
    EXPECT_EQ(calls, "t0t0t0ut2u");
    EXPECT_THROW(speed->SetValue(Value("fast")), InvalidCastError);
    EXPECT_THROW(speed->SetValue(Value()), NullReferenceError);

    const Variables::FloatRange range(1, 2.5f), reversed(3, 1);
    EXPECT_EQ(range.ToText(), "[L: 1 ] [U: 2.5 ]");
    EXPECT_EQ(range.LinearEvaluateFor(2), 2.5f);
    EXPECT_TRUE(std::isnan(Variables::FloatRange(1, 1).GetRangeRatio(1)));
    EXPECT_EQ(reversed.ClampValueToRange(2), 3);
}

TEST(Observables, ReportTheirChangesToObservers) {
    using namespace Observables;
    struct LoggingObserver : Observer<int> {
        void OnValueChanged(int value, int previousValue) override {
            Calls += std::to_string(value) + "<" + std::to_string(previousValue) + " ";
        }
        std::string Calls;
    } observer;
    BaseTypes::OInt coins(2), gems(1);
    observer.Observe(&coins);
    observer.Observe(&coins);
    EXPECT_EQ(&(coins + 5), &coins);
    observer.Observe(&gems);
    ++coins;
    EXPECT_THROW(gems / 0, DivideByZeroError);
    gems.SetValue(std::numeric_limits<int>::min());
    gems / -1;
    EXPECT_EQ(gems.Value(), std::numeric_limits<int>::min());
    EXPECT_EQ(observer.Calls, "7<2 -2147483648<1 ");
    gems.Dispose();
    int value = 9;
    EXPECT_FALSE(observer.TryGetObservedValue(value));
    EXPECT_EQ(gems.Value(), 0);

    const JsonSerializer serializer;
    BaseTypes::OInt loaded;
    serializer.Fill(loaded, serializer.Write(BaseTypes::OInt(7)));
    EXPECT_EQ(loaded.Value(), 7);
    EXPECT_EQ(serializer.Write(BaseTypes::OBool(true)), R"({"V":true})");

    BaseTypes::OFloat speed(2);
    EXPECT_EQ((speed + 5).Value(), 7);
    EXPECT_EQ((speed / 2).Value(), 3.5f);
    BaseTypes::OBool flag([](bool, bool) {});
    EXPECT_FALSE(flag.Value()) << "the argument is a listener, not a value";

    BaseTypes::OPInt readOnly([] { return 3; }, {});
    EXPECT_THROW(readOnly.SetValue(1), NullReferenceError);
    readOnly.Dispose();
    EXPECT_TRUE(readOnly.IsDisposed());
}

TEST(LogicGates, CanBeDefinedInContent) {
    TestWorld world;
    const Ref<BaseLogicNode> gate = Content::Load<BaseLogicNode>("Data/Gate");
    ASSERT_TRUE(gate);
    EXPECT_TRUE(gate->GetState(LogicParams::Empty()));
    EXPECT_FALSE(Content::Load<BaseLogicNode>("Data/NeverGate")->GetState(LogicParams::Empty()));
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(UType, CanOnlyReferToClasses) {
    TestWorld world;
    RegisterType<Variables::FloatVariable>();
    UType type(&TypeOf<Variables::FloatVariable>());
    EXPECT_EQ(ToJson(type), R"("Orvik.DataStructures.Variables.FloatVariable, Orvik")");
    EXPECT_EQ(FromJson<UType>(ToJson(type)), type);
    EXPECT_THROW(type.SetType(&TypeOf<Size>()), ArgumentError);
    EXPECT_EQ(type.ToText(), "Orvik.DataStructures.Variables.FloatVariable") << "after the error, the previous class must remain";
    type.SetType(nullptr);
    EXPECT_EQ(type.ClassRef(), "");
    EXPECT_EQ(FromJson<UType>(R"("Kelmar.Gone, Kelmar")").ToText(), "(None)");
}

TEST(TransformSnapshot, EqualSnapshotsHaveTheSameHashCode) {
    const TransformSnapshot snapshot({1, 2, 3}, {1, 0, 0, 0}, {1, 1, 1}), copy = snapshot;
    const TransformSnapshot different({2, 1, 3}, {1, 0, 0, 0}, {1, 1, 1});
    EXPECT_EQ(snapshot.GetHashCode(), copy.GetHashCode());
    EXPECT_NE(snapshot.GetHashCode(), different.GetHashCode());
}

TEST(JsonUtils, IndentsOnlyValidJson) {
    EXPECT_EQ(JsonUtils::PrettifyJsonString("[1,{}]"), "[\n  1,\n  {}\n]");
    EXPECT_EQ(JsonUtils::PrettifyJsonString("{no"), "{no");
}

TEST(LogicGates, EvaluatesOnlyTheNecessaryInputs) {
    struct Input : ILogicState {
        Input(bool state, int& evaluationCount) : State(state), EvaluationCount(evaluationCount) {}
        bool GetState(const LogicParams&) const override {
            ++EvaluationCount;
            return State;
        }
        bool State;
        int& EvaluationCount;
    };
    int evaluationCount = 0;
    const Input yes(true, evaluationCount), no(false, evaluationCount);
    struct Case {
        LogicGate Gate;
        std::vector<const ILogicState*> Inputs;
        bool ExpectedResult;
        int ExpectedEvaluations;
    };
    for (const Case& test : {Case{LogicGate::AND, {&yes, &no, &yes}, false, 2}, Case{LogicGate::OR, {&no, &yes, &no}, true, 2},
                             Case{LogicGate::XOR, {&yes, &no, &yes, &yes}, false, 3}, Case{LogicGate::XOR, {&no, &yes, &no}, true, 3},
                             Case{LogicGate::AND, {}, false, 0}, Case{LogicGate::NAND, {}, true, 0}, Case{LogicGate::XNOR, {}, true, 0},
                             Case{LogicGate::TRUE, {&no}, true, 0}}) {
        evaluationCount = 0;
        EXPECT_EQ(LogicGates::GetState(test.Gate, test.Inputs), test.ExpectedResult) << NameOf(test.Gate);
        EXPECT_EQ(evaluationCount, test.ExpectedEvaluations) << NameOf(test.Gate);
    }
}

}  // namespace
