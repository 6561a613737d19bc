#include <gtest/gtest.h>

#include "engine/content/Content.h"
#include "framework/RegisterFramework.h"
#include "framework/saving/DataStorage.h"
#include "framework/sequencing/effects/EffectContainer.h"
#include "framework/sequencing/effects/IntModification.h"
#include "framework/sequencing/effects/Modifiers.h"
#include "tests/support/Allocations.h"
#include "tests/support/TemporaryFolder.h"
#include "tests/support/TestWorld.h"

using namespace Engine;
using namespace Orvik;
using namespace Orvik::EffectSystem;
using namespace Orvik::EffectSystem::EffectExpiration;
using namespace Orvik::EffectSystem::IntModification;
using namespace Orvik::EffectSystem::TriggerEffects;
using Saving::Dirty::AJsonSaveObjectDirty;

namespace {

class StatSpell : public AIntStatEffect {
public:
    static void Describe(TypeBuilder<StatSpell>& type) {
        type.Base<AIntStatEffect>().JsonName("testStat").Field<&StatSpell::_Change>("_Change").Json<&StatSpell::_Change>("C");
    }
    int ApplyEffectToValue(int toValue) const override { return _Change->ApplyToValue(toValue); }
    int GetEffectDiff(int baseValue) const override { return _Change->GetValueDiff(baseValue); }
    Ptr GetCopy() const override {
        auto copy = std::make_shared<StatSpell>();
        CopyValuesTo(*copy);
        copy->_Change = _Change->GetCopy();
        return copy;
    }

private:
    AIntModification::Ptr _Change;
};

class ThornSpell : public ATriggerEffect {
public:
    static void Describe(TypeBuilder<ThornSpell>& type) { type.Base<ATriggerEffect>().JsonName("testThorn"); }
    void OnEffectTriggered(EffectTriggerDefinition& trigger, const Value& target, const Value& param) override {
        Log += target.Get<std::string>() + " " + trigger.SaveID() + std::to_string(param.Get<int>()) + ", ";
    }
    Ptr GetCopy() const override {
        auto copy = std::make_shared<ThornSpell>();
        CopyValuesTo(*copy);
        return copy;
    }
    static inline std::string Log;
};

class SpellBook : public DataAsset {  // the effects that a hero has at the start
public:
    static void Describe(TypeBuilder<SpellBook>& type) { type.Base<DataAsset>().Field<&SpellBook::Start>("_Start"); }
    EffectContainer Start;
};

// Has two lists of effects: Spells is a container of its own, Curses is a proxy that changes the saved member _curses.
class HeroSO : public AJsonSaveObjectDirty, public IEffectDataContainer {
public:
    static void Describe(TypeBuilder<HeroSO>& type) {
        type.Base<AJsonSaveObjectDirty>().Json<&HeroSO::Spells>("spells").Json<&HeroSO::_curses>("curses");
    }
    void WriteDefaults() override {
        Spells = std::make_shared<EffectContainer>();
        _curses.reset();
    }
    void OnLoaded() override { Curses.OnLoaded(); }
    OptionalEffectList& EffectsData() override { return _curses; }
    std::shared_ptr<EffectContainer> Spells;
    EffectContainerProxy Curses{*this};

private:
    OptionalEffectList _curses;
};
using HeroStorage = Saving::Dirty::JsonDataStorageDirty<HeroSO>;

struct EffectTest : testing::Test {
    EffectTest() {
        RegisterType<StatSpell>();
        RegisterType<ThornSpell>();
        RegisterType<SpellBook>();
        ThornSpell::Log.clear();
        Content::Load<EffectTriggerDefinitionsTranslator>("Spells/Triggers")->OnRegisteredInGlobalData();
        Hit = Content::Load<EffectTriggerDefinition>("Spells/Hit");
        Book = Content::Load<SpellBook>("Spells/Book");
    }
    void AddStartEffects(IEffectContainer& container) const {
        for (const IEffect::Ptr& effect : Book->Start.GetEffects()) container.AddEffect(effect->GetCopy());
    }
    static std::string Priorities(const IReadonlyEffectContainer& container) {  // "135": three effects with the priorities 1, 3 and 5
        std::string text;
        for (const IEffect::Ptr& effect : container.GetEffects()) text += std::to_string(effect->ItemPriority());
        return text;
    }
    static void PassTurn(const IReadonlyEffectContainer& container) {
        for (const IEffect::Ptr& effect : container.GetEffects()) effect->OnTurnIncrement();
    }

    TemporaryDataFolder Folder;
    TestWorld World;
    Ref<EffectTriggerDefinition> Hit;
    Ref<SpellBook> Book;
};

TEST_F(EffectTest, EffectsThatExpireAfterLoadingAreRemovedFromTheirContainer) {
    {
        HeroStorage storage("hero", "", true);
        HeroSO& hero = storage.Data();
        AddStartEffects(*hero.Spells);
        AddStartEffects(hero.Curses);
        EffectContainerGroup group;
        group.AddEffectContainer(*hero.Spells);
        group.AddEffectContainer(hero.Curses);
        group.ActivateTriggerEffects(*Hit, "ogre", 7);
        EXPECT_EQ(ThornSpell::Log, "ogre hit7, ogre hit7, ");
        EXPECT_EQ(Priorities(group), "113355") << "each thorn effect must have one use left";
        storage.Save();
    }
    HeroStorage storage("hero", "", true);
    HeroSO& hero = storage.Data();
    for (IEffectContainer* container : std::initializer_list<IEffectContainer*>{hero.Spells.get(), &hero.Curses}) {
        int groupUpdates = 0;
        EffectContainerGroup group;
        group.AddEffectContainer(*container);
        group.OnEffectsUpdatedEvent.Add([&](IReadonlyEffectContainer& updated) {
            if (&updated == &group) ++groupUpdates;
        });
        ASSERT_EQ(Priorities(*container), "135");
        group.ActivateTriggerEffects(*Hit, "ogre");
        EXPECT_EQ(Priorities(*container), "15");
        PassTurn(*container);
        EXPECT_EQ(Priorities(*container), "1");
        EXPECT_EQ(groupUpdates, 2);
        PassTurn(*container);
        EXPECT_EQ(Priorities(*container), "1") << "an effect without expiration must stay for ever";
    }
    EXPECT_EQ(Priorities(Book->Start), "135") << "the effects in the content file must not expire";
    EXPECT_TRUE(World.ConsumeWarnings().empty());
}

TEST_F(EffectTest, TheSaveFormatStaysAndUnknownEntriesAreIgnored) {
    const std::string text =
        R"({"spells":{"Effects":[{"$type":"testThorn","Prt":3,"ExpMods":[{"$type":"EffExpirUse","RT":1}],"Trigs":["gone","hit"]},)"
        R"({"$type":"testThorn","Prt":4,"ExpMods":null,"Trigs":["gone"]},)"
        R"({"$type":"testStat","Prt":5,"ExpMods":[{"$type":"EffExpirTurn","RT":-32768}],"C":{"$type":"IntModMult","V":1.5,"RM":1}},)"
        R"({"$type":"testStat","Prt":0,"ExpMods":null,"C":{"$type":"IntModAdd","V":2}}]},"curses":null})";
    HeroStorage storage("hero", "", true);
    ASSERT_TRUE(storage.ExternalLoadData(text, true, true));
    EXPECT_EQ(storage.ExternalSaveData(true, false), text);

    EffectContainerGroup group;
    group.AddEffectContainer(*storage.Data().Spells);
    group.ActivateTriggerEffects(*Hit, "ogre");
    EXPECT_EQ(ThornSpell::Log, "ogre hit0, ");
    const Allocations allocations;
    group.ActivateTriggerEffects(*Hit, {});
    EXPECT_EQ(allocations.Count(), 0);
    PassTurn(group);
    EXPECT_EQ(Priorities(group), "04") << "an effect whose remaining turns are far below zero must expire";

    ASSERT_TRUE(
        storage.ExternalLoadData(R"({"spells":{"Effects":[null,{"$type":"neverWas"},)"
                                 R"({"$type":"testThorn","Prt":1,"ExpMods":[null,{"$type":"EffExpirUse","RT":1}],"Trigs":[null]}]}})",
                                 false, true));
    EXPECT_EQ(Priorities(group), "") << "loading has replaced the old container";
    EffectContainer& spells = *storage.Data().Spells;
    group.AddEffectContainer(spells);
    const IEffect::Ptr copy = spells.Effects()->front()->GetCopy();
    group.ActivateTriggerEffects(*Hit, "ogre");
    EXPECT_EQ(Priorities(group), "1") << "an effect without triggers must not be activated";
    EXPECT_TRUE(copy->OnEffectApplied());
}

TEST_F(EffectTest, AnEffectInTwoContainersOfAGroupIsActivatedTwice) {
    EffectContainer hero, weapon;
    EffectContainerGroup group;
    group.AddEffectContainer(hero);
    group.AddEffectContainer(weapon);
    EXPECT_FALSE(group.GetFilteredEffects<StatSpell>());
    EXPECT_FALSE(group.ContainsEffect<StatSpell>());

    const IEffect::Ptr thorn = Book->Start.GetFilteredTriggerEffects<ThornSpell>(*Hit).begin()->get()->GetCopy();
    int disposeSignals = 0;
    thorn->OnDisposeEvent.Add([&](IEffect&) { ++disposeSignals; });
    hero.AddEffect(thorn);
    weapon.AddEffect(thorn);
    EXPECT_TRUE(group.ContainsEffect<ITriggerEffect>());
    EXPECT_EQ(group.GetFilteredEffects<StatSpell>().Count(), 0);
    group.ActivateTriggerEffects(*Hit, "ogre");
    EXPECT_EQ(ThornSpell::Log, "ogre hit0, ogre hit0, ");
    EXPECT_FALSE(group.HasEffects());
    EXPECT_EQ(disposeSignals, 0);
    EXPECT_FALSE(hero.RemoveEffect(*thorn));
    EXPECT_TRUE(group.RemoveEffectContainer(weapon));
    EXPECT_FALSE(group.RemoveEffectContainer(weapon));
}

TEST_F(EffectTest, AnEffectCanBeDestroyedWhileItReportsItsEnd) {
    EffectContainer hero;
    AddStartEffects(hero);
    int updates = 0;
    hero.OnEffectsUpdatedEvent.Add([&](IReadonlyEffectContainer&) { ++updates; });
    const std::weak_ptr<IEffect> first = hero.Effects()->front();
    first.lock()->OnEffectChanged(*first.lock());
    EXPECT_EQ(updates, 1);
    dynamic_cast<AEffect&>(*hero.Effects()->front()).Dispose();
    EXPECT_TRUE(first.expired());
    EXPECT_EQ(updates, 2);
    EXPECT_EQ(hero.Effects()->size(), 2u);

    IEffect& thorn = *hero.GetFilteredEffects<ThornSpell>()[0];  // owned only by the container
    int expiredPriority = 0;
    thorn.OnExpiredEvent.Add([&](IEffect& effect) { expiredPriority = effect.ItemPriority(); });
    EXPECT_FALSE(thorn.OnEffectApplied());
    EXPECT_TRUE(thorn.OnEffectApplied());
    EXPECT_EQ(expiredPriority, 3);
}

TEST_F(EffectTest, IntModificationsAreAppliedToNumbers) {
    using Rounding = Utils::MathHelper::RoundingMode;
    IntModificationMultiply nearest(1.5f);
    nearest.RoundingMode = Rounding::Nearest;
    const struct {
        AIntModification::Ptr Modification;
        int Value, ExpectedResult, ExpectedDifference;
    } cases[] = {
        {std::make_shared<IntModificationAdd>(-2), 5, 3, -2},
        {std::make_shared<IntModificationMultiply>(1.5f), 3, 4, 1},
        {nearest.GetCopy(), 3, 4, 2},
        {nearest.GetCopy(), -3, -4, -2},
        {std::make_shared<IntModificationMultiply>(1e9f), 1000, 2147483647, 2147483647},
    };
    for (const auto& [modification, value, result, difference] : cases) {
        EXPECT_EQ(modification->ApplyToValue(value), result);
        EXPECT_EQ(modification->GetValueDiff(value), difference);
    }
}

// ---- Modifiers

class PriceRules : public DataAsset {
public:
    static void Describe(TypeBuilder<PriceRules>& type) { type.Base<DataAsset>().Field<&PriceRules::Rules>("_Rules"); }
    std::vector<std::shared_ptr<Modifiers::IFixed64Modifier>> Rules;
};

TEST_F(EffectTest, ModifiersFromContentAreAppliedByPriority) {
    using DataStructures::Fixed64;
    RegisterType<PriceRules>();
    Fixed64 price = Fixed64::FromRaw(6 * Fixed64::ONE);
    const Utils::PriorityList<std::shared_ptr<Modifiers::IFixed64Modifier>> rules(Content::Load<PriceRules>("Spells/Order")->Rules);
    for (const auto& rule : rules) price = rule->ApplyModification(price);
    EXPECT_EQ(price, Fixed64::FromRaw(2 * Fixed64::ONE)) << "(6 + 2) / 4";

    Modifiers::FloatModifier modifier;
    EXPECT_THROW(modifier.ApplyModification(1), ArgumentRangeError);
    using Operation = Modifiers::FloatModifier::ModificationType;
    const std::tuple<Operation, float, float, float> cases[] = {{Operation::Addition, 2, 5, 7},
                                                                {Operation::Subtraction, 2, 5, 3},
                                                                {Operation::Multiplication, 2, 5, 10},
                                                                {Operation::Division, 4, 2, 0.5f}};
    for (const auto& [operation, operand, value, expectedResult] : cases) {
        modifier.Modification = operation;
        modifier.Value = operand;
        EXPECT_EQ(modifier.ApplyModification(value), expectedResult);
    }
    Modifiers::FloatModifier laterModifier;
    laterModifier.SetItemPriority(10);
    const Modifiers::Fixed64Modifier modifierOfOtherType;
    EXPECT_EQ(laterModifier.CompareTo(modifier), 1);
    EXPECT_EQ(laterModifier.CompareTo(static_cast<const AnyObject&>(modifier)), 1);
    EXPECT_EQ(laterModifier.CompareTo(modifierOfOtherType), 0);
}

}  // namespace
