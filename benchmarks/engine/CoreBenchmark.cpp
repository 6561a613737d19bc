#include <functional>
#include <vector>

#include "benchmarks/support/Comparison.h"
#include "engine/core/Signal.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Loop.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneInternals.h"
#include "engine/scene/SceneObject.h"
#include "tests/support/TestWorld.h"

using namespace Engine;

namespace {

struct ICounter {
    virtual ~ICounter() = default;
    virtual void Increment() = 0;
};
class Counter : public Component, public virtual ICounter {
public:
    static void Describe(TypeBuilder<Counter>& type) {
        type.Base<Component>().Field<&Counter::Next>("Next").Field<&Counter::Weight>("Weight");
    }
    void Increment() override { ++Count; }
    void OnFrame() override { ++Count; }
    void Add(int amount) { Count += amount; }
    Ref<Counter> Next;  // copies of the component also copy this reference and the number below
    float Weight = 1;
    int Count = 0;
};

// ---- Finding out whether a component implements an interface

template <class Convert> void ConvertComponents(benchmark::State& state, Convert convert) {
    TestWorld world;
    std::vector<Component*> components;
    for (int i = 0; i < 64; ++i) components.push_back(&SceneObject::Make("S").Add<Counter>());
    for (auto _ : state)
        for (Component* component : components) benchmark::DoNotOptimize(convert(component));
}
void UseCast(benchmark::State& state) {
    ConvertComponents(state, [](Component* component) { return Cast<ICounter>(component); });
}
void UseDynamicCast(benchmark::State& state) {
    ConvertComponents(state, [](Component* component) { return dynamic_cast<ICounter*>(component); });
}
const Comparison casts("Cast of 64 components to an interface", UseCast, "dynamic_cast", UseDynamicCast, 0.2);

// ---- Calling eight listeners

void DispatchSignal(benchmark::State& state) {
    TestWorld world;
    Signal<int> signal;
    for (int i = 0; i < 8; ++i) signal.AddListener({&SceneObject::Make("S").Add<Counter>(), &Counter::Add});
    for (auto _ : state) signal.Dispatch(1);
}
void CallFunctions(benchmark::State& state) {
    TestWorld world;
    std::vector<std::function<void(int)>> functions;
    for (int i = 0; i < 8; ++i)
        functions.emplace_back([counter = &SceneObject::Make("S").Add<Counter>()](int amount) { counter->Add(amount); });
    for (auto _ : state) {
        benchmark::DoNotOptimize(functions.data());
        for (const auto& function : functions) function(1);
    }
}
const Comparison dispatch("dispatching a Signal to 8 listeners", DispatchSignal, "a vector of std::function", CallFunctions, 2);

// ---- Calling OnFrame

void CallFrames(benchmark::State& state) {
    TestWorld world;
    for (int i = 0; i < 2000; ++i) SceneObject::Make("S").Add<Counter>();
    world.RunFrame();
    for (auto _ : state) SceneInternals::CallFrames();
}
void CallInLoop(benchmark::State& state) {
    TestWorld world;
    std::vector<Counter*> counters;
    for (int i = 0; i < 2000; ++i) counters.push_back(&SceneObject::Make("S").Add<Counter>());
    for (auto _ : state)
        for (Counter* counter : counters) counter->OnFrame();
}
const Comparison frames("OnFrame of 2,000 components", CallFrames, "a plain loop of calls", CallInLoop, 4);

// ---- Copying a tree of objects

constexpr int TreeSize = 1000;

// Creates an object with children. The component of each object refers to that of the next one.
SceneObject& CreateTree() {
    SceneObject& root = SceneObject::Make("Tree");
    Counter* previous = &root.Add<Counter>();
    for (int i = 1; i < TreeSize; ++i) {
        Counter& next = SceneObject::Make("Branch", &root.GetTransform()).Add<Counter>();
        previous->Next = &next;
        previous = &next;
    }
    return root;
}

// Measures only `create`, not the destruction of the tree that it returns.
template <class Create> void MeasureCreation(benchmark::State& state, TestWorld& world, Create create) {
    for (auto _ : state) {
        SceneObject& tree = create();
        state.PauseTiming();
        DestroyNow(&tree);
        world.RunFrame();
        state.ResumeTiming();
    }
}
void CopyTrees(benchmark::State& state) {
    TestWorld world;
    SceneObject& original = CreateTree();
    MeasureCreation(state, world, [&]() -> SceneObject& { return *Instantiate(Ref(&original)); });
}
void CreateTrees(benchmark::State& state) {
    TestWorld world;
    CreateTree();  // so that both benchmarks have the same number of objects
    MeasureCreation(state, world, CreateTree);
}
const Comparison copies("copying a tree of 1,000 objects", CopyTrees, "creating each object in code", CreateTrees, 2);

}  // namespace
