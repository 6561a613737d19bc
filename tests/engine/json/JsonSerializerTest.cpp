#include "engine/json/JsonSerializer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "engine/content/Content.h"
#include "engine/content/DataAsset.h"
#include "engine/core/OrderedMap.h"
#include "tests/support/TestWorld.h"

namespace Tale {
using namespace Engine;
namespace {

enum class Mood { Calm = 0, Angry = 3 };
std::array<EnumName, 2> EnumNames(Mood) { return {{{"Calm", 0}, {"Angry", 3}}}; }

struct Weapon {
    virtual ~Weapon() = default;
    static void Describe(TypeBuilder<Weapon>& type) { type.Json<&Weapon::Power>("pow"); }
    int Power = 1;
};
struct Sword : Weapon {
    static void Describe(TypeBuilder<Sword>& type) { type.Base<Weapon>().JsonName("swd").Json<&Sword::Length>("len"); }
    float Length = 0.5f;
};
struct Bow : Weapon {
    static void Describe(TypeBuilder<Bow>& type) { type.Base<Weapon>(); }
};
struct Shield {  // does not derive from Weapon
    static void Describe(TypeBuilder<Shield>& type) { type.JsonName("shld"); }
};
struct Place {
    static void Describe(TypeBuilder<Place>& type) { type.Json<&Place::World>("w").Json<&Place::Level>("l"); }
    int World = 0, Level = 0;
};
class Badge : public DataAsset {
public:
    static void Describe(TypeBuilder<Badge>& type) { type.Base<DataAsset>(); }
};

struct Hero {
    static void Describe(TypeBuilder<Hero>& type) {
        type.Json<&Hero::IsBrave>("brave")
            .Json<&Hero::Age>("age")
            .Json<&Hero::Ticks>("ticks")
            .Json<&Hero::Speed>("speed")
            .Json<&Hero::Luck>("luck")
            .Json<&Hero::Name>("name")
            .Json<&Hero::Temper>("mood")
            .Json<&Hero::Home>("home")
            .Json<&Hero::At>("at")
            .Json<&Hero::Scores>("scores")
            .JsonReplacedList<&Hero::Slots>("slots")
            .Json<&Hero::Coins>("coins")
            .Json<&Hero::Best>("best")
            .Json<&Hero::Hand>("hand")
            .Json<&Hero::Bag>("bag")
            .Json<&Hero::Medal>("medal")
            .JsonWriteOnly<&Hero::Rank>("rank");
    }
    int Rank() const { return Age / 10; }

    bool IsBrave = false;
    std::uint8_t Age = 20;
    std::int64_t Ticks = 0;
    float Speed = 1;
    double Luck = 0;
    std::string Name = "Ann";
    Mood Temper = Mood::Calm;
    Vec2 Home{0};
    Place At;
    std::vector<int> Scores = {7};
    std::vector<int> Slots = {0, 0};
    OrderedMap<std::string, int> Coins;
    std::optional<Place> Best;
    std::shared_ptr<Weapon> Hand = std::make_shared<Sword>();
    std::vector<std::shared_ptr<Weapon>> Bag;
    Ref<Badge> Medal;
};

// Saves a badge by its name.
class BadgeConverter : public JsonConverter {
public:
    bool CanConvert(const Type& type) const override { return type.Is(TypeOf<Badge>()); }
    void WriteJson(JsonWriter& writer, const Object& asset) const override { writer.Text(asset.Name()); }
    Object* ReadJson(JsonReader& reader) const override {
        Badge& badge = Content::Make<Badge>();
        badge.SetName(reader.ConsumeText());
        return &badge;
    }
};

class JsonSerializerTest : public testing::Test {
protected:
    JsonSerializerTest() {
        RegisterType<Sword>();
        RegisterType<Bow>();
        RegisterType<Shield>();
        Serializer.ShouldSkipListItem = [](const std::exception&) { return true; };
        Serializer.AddConverter(std::make_shared<BadgeConverter>(), true);
    }

    // Fills a new hero from the text and lists the members that have changed, such as "age=30 rank=3".
    std::string FillAndListChanges(std::string_view text, std::string& error) {
        Hero hero;
        const JsonTokens before = ScanJson(Serializer.Write(hero));
        try {
            Serializer.Fill(hero, text);
        } catch (const Error& caught) {
            error = caught.what();
        }
        const JsonTokens after = ScanJson(Serializer.Write(hero));

        // Both lists have the same keys in the same order, but values may have different numbers of tokens.
        std::string changes;
        std::size_t keyBefore = 1, keyAfter = 1;
        while (keyAfter + 1 < after.size()) {
            const std::size_t valueBefore = keyBefore + 1, valueAfter = keyAfter + 1;
            const std::string newText = ValueText(after, valueAfter);
            if (newText != ValueText(before, valueBefore)) {
                if (!changes.empty()) changes += " ";
                changes += std::string(after[keyAfter].Text) + "=" + newText;
            }
            keyBefore = IndexAfterValue(before, valueBefore);
            keyAfter = IndexAfterValue(after, valueAfter);
        }
        return changes;
    }

    TestWorld World;
    JsonSerializer Serializer;

private:
    static std::size_t IndexAfterValue(const JsonTokens& tokens, std::size_t valueIndex) {
        return std::max<std::size_t>(tokens[valueIndex].EndIndex, valueIndex) + 1;  // EndIndex is 0 unless the value is an object or array
    }
    static std::string ValueText(const JsonTokens& tokens, std::size_t valueIndex) {
        std::string text;
        JsonWriter writer(text);
        for (std::size_t i = valueIndex; i < IndexAfterValue(tokens, valueIndex); ++i) {
            switch (tokens[i].Kind) {
                case JsonKind::ObjectBegin:
                    writer.ObjectBegin();
                    break;
                case JsonKind::ObjectEnd:
                    writer.ObjectEnd();
                    break;
                case JsonKind::ArrayBegin:
                    writer.ArrayBegin();
                    break;
                case JsonKind::ArrayEnd:
                    writer.ArrayEnd();
                    break;
                case JsonKind::Key:
                    writer.Key(tokens[i].Text);
                    break;
                case JsonKind::Text:
                    writer.Text(tokens[i].Text);
                    break;
                case JsonKind::Integer:
                    writer.Integer(tokens[i].Integer);
                    break;
                case JsonKind::Bool:
                    writer.Bool(tokens[i].Bool);
                    break;
                case JsonKind::Null:
                    writer.Null();
                    break;
                default:
                    writer.Raw(tokens[i].Text);
            }
        }
        return text;
    }
};

TEST_F(JsonSerializerTest, EveryKindOfMemberIsWrittenAndReadBack) {
    Hero hero;
    hero.IsBrave = true;
    hero.Age = 250;
    hero.Ticks = -9007199254740993;
    hero.Speed = 0.1f;
    hero.Luck = std::numeric_limits<double>::infinity();
    hero.Name = "J\xC3\xB6rg \"\\\n\x01\xFF";
    hero.Temper = Mood::Angry;
    hero.Home = {1, -2.5f};
    hero.At = {2, 3};
    hero.Coins["red"] = 5;
    hero.Coins["blue"] = 6;
    hero.Best = Place{1, 9};
    hero.Bag = {std::make_shared<Weapon>(), std::make_shared<Bow>(), nullptr};
    Badge& badge = Content::Make<Badge>();
    badge.SetName("Gold");
    hero.Medal = &badge;

    const std::string text = Serializer.Write(hero);
    EXPECT_EQ(text, R"({"brave":true,"age":250,"ticks":-9007199254740993,"speed":0.1,"luck":"Infinity",)"
                    R"("name":"Jörg \"\\\n\u0001�","mood":3,"home":[1.0,-2.5],"at":{"w":2,"l":3},"scores":[7],"slots":[0,0],)"
                    R"("coins":{"red":5,"blue":6},"best":{"w":1,"l":9},"hand":{"$type":"swd","pow":1,"len":0.5},)"
                    R"("bag":[{"pow":1},{"$type":"Tale.Bow, Kelmar","pow":1},null],"medal":"Gold","rank":25})");

    Hero read;
    read.Scores.clear();
    Serializer.Fill(read, text);
    EXPECT_EQ(Serializer.Write(read), text);
    EXPECT_EQ(Serializer.Write(Place{1, 2}, true), "{\n  \"w\": 1,\n  \"l\": 2\n}");
}

TEST_F(JsonSerializerTest, ReadingKeepsEverythingBeforeTheError) {
    struct {
        const char *Text, *Changes, *Error;
    } const rows[] = {
        {R"({"age":30,"new":{"x":[1,{}]},"speed":2})", "age=30 speed=2.0 rank=3", ""},
        {R"({"age":30,"speed":"fast","luck":1})", "age=30 rank=3", "speed: a number is expected, not a text"},
        {R"({"age":256,"speed":2})", "", "age: the number is out of range"},
        {R"({"ticks":9223372036854775808})", "", "ticks: a whole number is expected, not a number"},
        {R"({"speed":1e39})", "", "speed: the number is out of range"},
        {R"({"speed":1e-60,"luck":"NaN","mood":"Angry"})", "speed=0.0 luck=\"NaN\" mood=3", ""},
        {R"({"mood":"Cross"})", "", "mood: there is no value of this name"},
        {R"({"at":{"w":4,"l":true},"age":1})", "at={\"w\":4,\"l\":0}", "at.l: a whole number is expected, not true or false"},
        {R"({"at":null,"name":null,"scores":null})", "name=\"\" scores=[]", ""},
        {R"({"scores":[8,9],"slots":[8,9]})", "scores=[7,8,9] slots=[8,9]", ""},
        {R"({"scores":[8,"x",9],"age":1})", "scores=[7,8]", "scores[1]: a whole number is expected, not a text"},
        {R"({"slots":[8,"x"]})", "", "slots[1]: a whole number is expected, not a text"},
        {R"({"coins":{"a":1,"b":2,"a":3}})", "coins={\"a\":3,\"b\":2}", ""},
        {R"({"best":{"w":5,"l":""}})", "", "best.l: a whole number is expected, not a text"},
        {R"({"age":30,"name":"Be)", "age=30 rank=3", "name: Missing a closing quotation mark in string."},
        {"{\"age\":30,\"name\":\"\xFF\"}", "age=30 rank=3", "name: Invalid encoding in string."},
        {R"({"age":30} x)", "age=30 rank=3", "The document root must not be followed by other values."},
        {"", "", "The document is empty."},
        {R"([1])", "", "an object is expected, not an array"},
        {R"({"hand":{"pow":2}})", "hand={\"pow\":2}", ""},
        {R"({"hand":{"$type":"swd, Any.Module","pow":2}})", "hand={\"$type\":\"swd\",\"pow\":2,\"len\":0.5}", ""},
        {R"({"hand":{"$type":"Tale.Bow, Elsewhere","pow":2}})", "hand={\"$type\":\"Tale.Bow, Kelmar\",\"pow\":2}", ""},
        {R"({"hand":{"$type":"Tale.Bow","pow":""}})", "", "hand.pow: a whole number is expected, not a text"},
        {R"({"hand":{"$type":"axe"},"age":1})", "", "There is no type 'axe'."},
        {R"({"hand":{"$type":"shld"}})", "", "hand: a 'Tale.Shield' cannot stand where a 'Tale.Weapon' is expected"},
        {R"({"hand":null,"best":null})", "hand=null", ""},
        {R"({"bag":[{"pow":2},{"$type":"axe","in":[1]},{"$type":"swd"}]})", "bag=[{\"pow\":2},{\"$type\":\"swd\",\"pow\":1,\"len\":0.5}]",
         ""},
        {R"({"bag":[{"pow":2},{"$type":"axe","in":[1])", "bag=[{\"pow\":2}]", "bag[1]: Missing a comma or '}' after an object member."},
        {R"({"bag":[{"$type":"shld"}]})", "", "bag[0]: a 'Tale.Shield' cannot stand where a 'Tale.Weapon' is expected"},
        {R"({"medal":"Iron","rank":9})", "medal=\"Iron\"", ""},
    };
    for (const auto& row : rows) {
        std::string error;
        EXPECT_EQ(FillAndListChanges(row.Text, error), row.Changes) << row.Text;
        EXPECT_EQ(error, row.Error) << row.Text;
    }

    std::string deeplyNested = R"({"age":30,"new":)", error;
    for (int i = 0; i < 64; ++i) deeplyNested += '[';
    EXPECT_EQ(FillAndListChanges(deeplyNested, error), "age=30 rank=3");
    EXPECT_TRUE(error.ends_with("The text is nested too deeply.")) << error;
}

TEST_F(JsonSerializerTest, ReadingReusesAnExistingObjectOfTheSameType) {
    Hero hero;
    const std::shared_ptr<Weapon> before = hero.Hand;
    Serializer.Fill(hero, R"({"hand":{"$type":"swd","len":2}})");
    EXPECT_EQ(hero.Hand, before);
    EXPECT_EQ(dynamic_cast<Sword&>(*before).Length, 2);
    Serializer.Fill(hero, R"({"hand":{"$type":"Tale.Bow"}})");
    EXPECT_NE(hero.Hand, before);

    const auto read = Serializer.Read<std::shared_ptr<Weapon>>(R"({"$type":"swd","pow":4})");
    EXPECT_TRUE(dynamic_cast<Sword*>(read.get()));
    EXPECT_EQ(Serializer.Write(read), R"({"pow":4,"len":0.5})");
}

TEST_F(JsonSerializerTest, StrictReadingReportsUnknownMembersAndTypes) {
    Serializer.UnknownMembersAreErrors = true;
    Serializer.ShouldSkipListItem = {};
    std::string error;
    EXPECT_EQ(FillAndListChanges(R"({"age":30,"agee":31})", error), "age=30 rank=3");
    EXPECT_EQ(error, "agee: Could not find member 'agee' on object of type 'Tale.Hero'.");
    EXPECT_EQ(FillAndListChanges(R"({"bag":[{},{"$type":"axe"}]})", error), "bag=[{\"pow\":1}]");
    EXPECT_EQ(error, "There is no type 'axe'.");
}

// A file may contain thousands of errors and very long keys. The message must stay short.
TEST_F(JsonSerializerTest, SummarisesManyErrorsInAShortMessage) {
    const std::string key(20'000, 'k');
    std::string text = R"({"coins":{"\u00e4)" + key + R"(":[1],"b":5},"scores":[)";
    for (int i = 0; i < 5000; ++i) text += "null,";
    Hero hero;
    const JsonErrorSummary errors = Serializer.FillSkippingErrors(hero, text + R"(8],"age":"x","name":"Eve"})");
    EXPECT_EQ(errors.ToText(), "coins.\u00e4" + key.substr(0, 192) + "..." + key.substr(0, 58) +
                                   ": a whole number is expected, not an array, and 5001 more");
    EXPECT_EQ(hero.Scores, (std::vector{7, 8}));
    EXPECT_EQ(hero.Name, "Eve");
    EXPECT_EQ(Serializer.FillSkippingErrors(hero, R"({"name":"Eva","age":)").ToText(), "age: Invalid value.");
    EXPECT_TRUE(Serializer.FillSkippingErrors(hero, "{}").IsEmpty());
}

TEST_F(JsonSerializerTest, AcceptsOneConverterPerClassAndWritesNullWithoutIt) {
    Hero hero;
    hero.Medal = &Content::Make<Badge>();
    const auto second = std::make_shared<BadgeConverter>();
    EXPECT_FALSE(Serializer.AddConverter(second, true));
    Serializer.RemoveConverter(*second);  // has no effect, because AddConverter() has rejected this converter
    EXPECT_EQ(Serializer.Write(hero).find(R"("medal":null)"), std::string::npos);

    JsonSerializer plain;
    EXPECT_NE(plain.Write(hero).find(R"("medal":null)"), std::string::npos);
    EXPECT_THROW(plain.Fill(hero, R"({"medal":"Gold"})"), JsonError);
    EXPECT_TRUE(plain.AddConverter(second, false));
    plain.Fill(hero, R"({"medal":"Gold"})");
    EXPECT_EQ(hero.Medal->Name(), "Gold");
}

}  // namespace
}  // namespace Tale
