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

template <class T> std::string Written(const T& value) {
    std::string text;
    JsonWriter writer(text);
    WriteJson(writer, value);
    return text;
}
template <class T> T Read(std::string_view text) {
    T value;
    JsonReader reader(text);
    ReadJson(reader, value);
    return value;
}

TEST(Fixed64, StopsAtItsEndsAndRounds) {
    const auto number = [](double value) { return Fixed64::FromRaw(static_cast<std::int64_t>(value * Fixed64::ONE)); };
    const Fixed64 one = Fixed64::One();
    EXPECT_EQ(Fixed64::MaxValue() + one, Fixed64::MaxValue());
    EXPECT_EQ(Fixed64::MinValue() - one, Fixed64::MinValue());
    EXPECT_EQ((one / number(3)).RawValue(), 1431655765);
    EXPECT_EQ(number(-1.5) * number(2), number(-3));
    EXPECT_EQ(number(1e9) * number(-1e9), Fixed64::MinValue());
    EXPECT_EQ(Fixed64::MaxValue() / number(0.5), Fixed64::MaxValue());
    EXPECT_THROW(one / Fixed64::Zero(), DivideByZeroError);
    EXPECT_EQ(Written(number(-1)), "\"-4294967296\"");
    EXPECT_EQ(Read<Fixed64>("\"6442450944\""), number(1.5));
    for (const char* text : {"5", "\"\"", "\"1.5\"", "\"9223372036854775808\""}) EXPECT_THROW(Read<Fixed64>(text), JsonError) << text;
}

TEST(UDateTime, KeepsTheInstantAndBearsAnyText) {
    const DateTime noon{DateTime::Of(2021, 5, 4, 12).Ticks, DateKind::Utc};
    EXPECT_EQ(Written(UDateTime(noon)), R"({"_dateTime":"2021-05-04T12:00:00Z"})");
    const UDateTime back = Read<UDateTime>(R"({"_dateTime":"2021-05-04T12:00:00Z"})");
    EXPECT_EQ(back.dateTime.ToUtc(), noon);
    EXPECT_EQ(Read<UDateTime>(R"("soon")").dateTime.Ticks, 0);
    EXPECT_EQ(Read<UDateTime>(Written(UDateTime())).dateTime.Ticks, 0);
    EXPECT_EQ(Written(UTimeSpan(1, 30, 0)), R"({"_timeSpan":"01:30:00"})");
    EXPECT_EQ(Read<UTimeSpan>(R"({"_timeSpan":"1.02:00:00"})").timeSpan, UTimeSpan(1, 2, 0, 0).timeSpan);
    EXPECT_EQ(Read<UTimeSpan>(R"({"_timeSpan":"x"})").timeSpan.Ticks, 0);
    EXPECT_EQ(Read<UTimeSpan>("null").timeSpan.Ticks, 0);
    EXPECT_EQ(Read<UDateTime>("null").dateTime.Ticks, 0);
}

struct Step : AIntPriorityItem<Step> {
    Step(int priority) : Priority(priority) {}
    int ItemPriority() const override { return Priority; }
    int Priority;
};
TEST(PriorityList, SortsWhatIsAdded) {
    PriorityList<Step> list(std::vector<Step>{1, 5, 3, 3, -2, 4});
    std::string order;
    for (const Step& step : list) order += std::to_string(step.Priority) + " ";
    EXPECT_EQ(order, "-2 1 3 3 4 5 ");
    EXPECT_THROW(list.Insert(0, Step(1)), Error);
    const Step early(-1), late(1);
    TempPriorityList<const Step*> borrowed;
    borrowed->Add(&late), borrowed->Add(&early);
    EXPECT_EQ((*borrowed)[0], &early);
    EXPECT_EQ(Operator::CompareTo(std::nan(""), -std::numeric_limits<double>::infinity()), -1);
    EXPECT_EQ(Operator::CompareTo(std::nan(""), std::nan("")), 0);
    EXPECT_FALSE(Operator::Equals(std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()));
    EXPECT_EQ(Operator::Add(2147483647, 1), std::numeric_limits<int>::min());
    EXPECT_EQ(Operator::Divide(-7, 2), -3);
    EXPECT_FALSE(Operator::Equals(std::numeric_limits<int>::min(), 1));
}

TEST(CallbackPromise, RunsWaitersByPriorityAlsoThoseThatJoinMeanwhile) {
    CallbackPromise promise;
    std::string calls;
    const auto say = [&](char what) { return Callback<void()>([&calls, what] { calls += what; }); };
    promise.OnFulfilled(say('s'));
    promise.OnFulfilled([&] { promise.OnFulfilled(say('j'), CallbackPriority::MaxPriority); }, CallbackPriority::HighPriority);
    promise.OnFulfilled(say('m'), CallbackPriority::MaxPriority);
    promise.DispatchCallbacks();
    EXPECT_EQ(calls, "mjs");
    promise.OnFulfilled(say('n'));
    EXPECT_EQ(calls, "mjsn");
    promise.Clear();
    promise.OnFulfilled([] { throw Error("no"); });
    EXPECT_THROW(promise.DispatchCallbacks(), Error);
    EXPECT_EQ(promise.State(), CallbackPromiseState::Pending);
}

TEST(Variables, StartFromTheAuthoredValueAndTellOfChanges) {
    TestWorld world;
    const Ref<Variables::FloatVariable> speed = Content::Load<Variables::FloatVariable>("Data/Speed");
    ASSERT_TRUE(speed);
    EXPECT_EQ(speed->Value(), 0.5f);
    EXPECT_EQ(speed->ToText(), "0.50");
    EXPECT_EQ(speed->ToText("0"), "1");
    std::string calls;
    const Variables::FloatVariable::OnValueChangedDelegate typed(
        [&](Variables::AVariableOf<float>*, const float& old) { calls += "t" + std::to_string(static_cast<int>(old)); });
    speed->OnChanged.Add([&](Variables::AVariable*) { calls += "u"; });
    speed->RegisterAutoUpdate(typed);
    speed->RegisterAutoUpdate(typed);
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

TEST(Observables, TellAndAreFollowed) {
    using namespace Observables;
    struct Follower : Observer<int> {
        void OnValueChanged(int now, int before) override { Calls += std::to_string(now) + "<" + std::to_string(before) + " "; }
        std::string Calls;
    } follower;
    BaseTypes::OInt coins(2), gems(1);
    follower.Observe(&coins);
    follower.Observe(&coins);
    EXPECT_EQ(&(coins + 5), &coins);
    follower.Observe(&gems);
    ++coins;
    EXPECT_THROW(gems / 0, DivideByZeroError);
    gems.SetValue(std::numeric_limits<int>::min());
    gems / -1;
    EXPECT_EQ(gems.Value(), std::numeric_limits<int>::min());
    EXPECT_EQ(follower.Calls, "7<2 -2147483648<1 ");
    gems.Dispose();
    int value = 9;
    EXPECT_FALSE(follower.TryGetObservedValue(value));
    EXPECT_EQ(gems.Value(), 0);

    const JsonSerializer saves;
    BaseTypes::OInt read;
    saves.Fill(read, saves.Write(BaseTypes::OInt(7)));
    EXPECT_EQ(read.Value(), 7);
    EXPECT_EQ(saves.Write(BaseTypes::OBool(true)), R"({"V":true})");

    BaseTypes::OFloat speed(2);
    EXPECT_EQ((speed + 5).Value(), 7);
    EXPECT_EQ((speed / 2).Value(), 3.5f);
    BaseTypes::OBool flag([](bool, bool) {});
    EXPECT_FALSE(flag.Value()) << "a listener is no value";

    BaseTypes::OPInt readOnly([] { return 3; }, {});
    EXPECT_THROW(readOnly.SetValue(1), NullReferenceError);
    readOnly.Dispose();
    EXPECT_TRUE(readOnly.IsDisposed());
}

TEST(LogicGates, CanBeAuthored) {
    TestWorld world;
    const Ref<BaseLogicNode> gate = Content::Load<BaseLogicNode>("Data/Gate");
    ASSERT_TRUE(gate);
    EXPECT_TRUE(gate->GetState(LogicParams::Empty()));
    EXPECT_FALSE(Content::Load<BaseLogicNode>("Data/NeverGate")->GetState(LogicParams::Empty()));
    EXPECT_TRUE(world.ConsumeWarnings().empty());
}

TEST(UType, NamesClassesOnly) {
    TestWorld world;
    RegisterType<Variables::FloatVariable>();
    UType type(&TypeOf<Variables::FloatVariable>());
    EXPECT_EQ(Written(type), R"("Orvik.DataStructures.Variables.FloatVariable, Orvik")");
    EXPECT_EQ(Read<UType>(Written(type)), type);
    EXPECT_THROW(type.SetType(&TypeOf<Size>()), ArgumentError);
    EXPECT_EQ(type.ToText(), "Orvik.DataStructures.Variables.FloatVariable") << "stays as it was";
    type.SetType(nullptr);
    EXPECT_EQ(type.ClassRef(), "");
    EXPECT_EQ(Read<UType>(R"("Kelmar.Gone, Kelmar")").ToText(), "(None)");
}

TEST(TransformSnapshot, EqualOnesHaveOneHash) {
    const TransformSnapshot a({1, 2, 3}, {1, 0, 0, 0}, {1, 1, 1}), same = a, other({2, 1, 3}, {1, 0, 0, 0}, {1, 1, 1});
    EXPECT_EQ(a.GetHashCode(), same.GetHashCode());
    EXPECT_NE(a.GetHashCode(), other.GetHashCode());
}

TEST(JsonUtils, IndentsWhatIsJson) {
    EXPECT_EQ(JsonUtils::PrettifyJsonString("[1,{}]"), "[\n  1,\n  {}\n]");
    EXPECT_EQ(JsonUtils::PrettifyJsonString("{no"), "{no");
}

TEST(LogicGates, AsksNoMoreThanItNeeds) {
    struct Input : ILogicState {
        Input(bool state, int& asked) : State(state), Asked(asked) {}
        bool GetState(const LogicParams&) const override { return ++Asked, State; }
        bool State;
        int& Asked;
    };
    int asked = 0;
    const Input yes(true, asked), no(false, asked);
    struct Case {
        LogicGate Gate;
        std::vector<const ILogicState*> Inputs;
        bool Result;
        int Asked;
    };
    for (const Case& each : {Case{LogicGate::AND, {&yes, &no, &yes}, false, 2}, Case{LogicGate::OR, {&no, &yes, &no}, true, 2},
                             Case{LogicGate::XOR, {&yes, &no, &yes, &yes}, false, 3}, Case{LogicGate::XOR, {&no, &yes, &no}, true, 3},
                             Case{LogicGate::AND, {}, false, 0}, Case{LogicGate::NAND, {}, true, 0}, Case{LogicGate::XNOR, {}, true, 0},
                             Case{LogicGate::TRUE, {&no}, true, 0}}) {
        asked = 0;
        EXPECT_EQ(LogicGates::GetState(each.Gate, each.Inputs), each.Result) << NameOf(each.Gate);
        EXPECT_EQ(asked, each.Asked) << NameOf(each.Gate);
    }
}

}  // namespace
