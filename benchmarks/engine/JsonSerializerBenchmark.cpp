#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "benchmarks/support/Comparison.h"
#include "engine/json/JsonSerializer.h"

using namespace Engine;

namespace {

// The classes below resemble the progress of a player.
struct Reward {
    virtual ~Reward() = default;
    static void Describe(TypeBuilder<Reward>& type) { type.Json<&Reward::IsTaken>("tkn"); }
    bool IsTaken = false;
};
struct CoinReward : Reward {
    static void Describe(TypeBuilder<CoinReward>& type) {
        type.Base<Reward>().JsonName("benchCoins").Json<&CoinReward::Coin>("c").Json<&CoinReward::Amount>("a");
    }
    std::string Coin = "gold";
    double Amount = 12.5;
};
struct Waypoint {
    static void Describe(TypeBuilder<Waypoint>& type) {
        type.Json<&Waypoint::Index>("i").Json<&Waypoint::Enemies>("e").Json<&Waypoint::Rewards>("r");
    }
    int Index = 0;
    std::vector<int> Enemies = {1, 0, 1, 1};
    std::vector<std::shared_ptr<Reward>> Rewards;
};
struct Level {
    static void Describe(TypeBuilder<Level>& type) { type.Json<&Level::Name>("n").Json<&Level::Seed>("s").Json<&Level::Waypoints>("wp"); }
    std::string Name = "Roofs and towers";
    std::int64_t Seed = 1234567890123;
    std::vector<Waypoint> Waypoints;
};
struct World {
    static void Describe(TypeBuilder<World>& type) { type.Json<&World::Levels>("lvls"); }
    std::vector<Level> Levels;
};

const std::string& LargeSave() {
    static const std::string text = [] {
        RegisterType<CoinReward>();
        World world;
        for (int i = 0; i < 100; ++i) {
            Level& level = world.Levels.emplace_back();
            for (int index = 0; index < 12; ++index) {
                Waypoint& waypoint = level.Waypoints.emplace_back();
                waypoint.Index = index;
                waypoint.Rewards = {std::make_shared<CoinReward>(), std::make_shared<Reward>()};
            }
        }
        return JsonSerializer().Write(world);
    }();
    return text;
}

void ReadAndWrite(benchmark::State& state) {
    const JsonSerializer serializer;
    for (auto _ : state) {
        const World world = serializer.Read<World>(LargeSave());
        benchmark::DoNotOptimize(serializer.Write(world));
    }
}
// RapidJSON only: parses the text into a tree of values and writes the tree, but does not create objects.
void ParseAndWrite(benchmark::State& state) {
    for (auto _ : state) {
        rapidjson::Document tree;
        tree.Parse(LargeSave().data(), LargeSave().size());
        rapidjson::StringBuffer text;
        rapidjson::Writer<rapidjson::StringBuffer> writer(text);
        tree.Accept(writer);
        benchmark::DoNotOptimize(text.GetString());
    }
}
const Comparison largeSave("reading and writing a large save", ReadAndWrite, "parsing and writing with RapidJSON", ParseAndWrite, 4);

}  // namespace
