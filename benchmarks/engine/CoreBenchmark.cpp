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

struct ISteps {
    virtual ~ISteps() = default;
    virtual void StepOn() = 0;
};
class Stepper : public Component, public virtual ISteps {
public:
    static void Describe(TypeBuilder<Stepper>& type) {
        type.Base<Component>().Field<&Stepper::Next>("Next").Field<&Stepper::Weight>("Weight");
    }
    void StepOn() override { ++Count; }
    void OnFrame() override { ++Count; }
    void Hear(int by) { Count += by; }
    Ref<Stepper> Next;
    float Weight = 1;
    int Count = 0;
};

// ---- An interface of a component

template <class Find> void LookUp(benchmark::State& state, Find find) {
    TestWorld world;
    std::vector<Component*> components;
    for (int i = 0; i < 64; ++i) components.push_back(&SceneObject::Make("S").Add<Stepper>());
    for (auto _ : state)
        for (Component* component : components) benchmark::DoNotOptimize(find(component));
}
void ByTable(benchmark::State& state) {
    LookUp(state, [](Component* component) { return Cast<ISteps>(component); });
}
void ByDynamicCast(benchmark::State& state) {
    LookUp(state, [](Component* component) { return dynamic_cast<ISteps*>(component); });
}
const Comparison lookUp("interface of a component", ByTable, "dynamic_cast", ByDynamicCast, 0.2);

// ---- Eight listeners

void DispatchSignal(benchmark::State& state) {
    TestWorld world;
    Signal<int> signal;
    for (int i = 0; i < 8; ++i) signal.AddListener({&SceneObject::Make("S").Add<Stepper>(), &Stepper::Hear});
    for (auto _ : state) signal.Dispatch(1);
}
void CallFunctions(benchmark::State& state) {
    TestWorld world;
    std::vector<std::function<void(int)>> functions;
    for (int i = 0; i < 8; ++i) functions.emplace_back([stepper = &SceneObject::Make("S").Add<Stepper>()](int by) { stepper->Hear(by); });
    for (auto _ : state) {
        benchmark::DoNotOptimize(functions.data());
        for (const auto& function : functions) function(1);
    }
}
const Comparison dispatch("dispatch to 8 listeners", DispatchSignal, "a vector of std::function", CallFunctions, 2);

// ---- OnFrame

void Frames(benchmark::State& state) {
    TestWorld world;
    for (int i = 0; i < 2000; ++i) SceneObject::Make("S").Add<Stepper>();
    world.RunFrame();
    for (auto _ : state) SceneInternals::CallFrames();
}
void PlainLoop(benchmark::State& state) {
    TestWorld world;
    std::vector<Stepper*> steppers;
    for (int i = 0; i < 2000; ++i) steppers.push_back(&SceneObject::Make("S").Add<Stepper>());
    for (auto _ : state)
        for (Stepper* stepper : steppers) stepper->OnFrame();
}
const Comparison frames("OnFrame of 2,000 components", Frames, "a plain loop of calls", PlainLoop, 4);

// ---- Copies

template <class Make> void MakeTrees(benchmark::State& state, Make make) {
    TestWorld world;
    SceneObject& original = SceneObject::Make("Tree");
    Stepper* last = &original.Add<Stepper>();
    for (int i = 0; i < 999; ++i) {
        Stepper& next = SceneObject::Make("Branch", &original.GetTransform()).Add<Stepper>();
        last = (last->Next = &next).Get();
    }
    for (auto _ : state) {
        SceneObject& made = make(original);
        state.PauseTiming();
        DestroyNow(&made);
        world.RunFrame();
        state.ResumeTiming();
    }
}
void Copy(benchmark::State& state) {
    MakeTrees(state, [](SceneObject& original) -> SceneObject& { return *Instantiate(Ref(&original)); });
}
void ByHand(benchmark::State& state) {
    MakeTrees(state, [](SceneObject&) -> SceneObject& {
        SceneObject& made = SceneObject::Make("Tree");
        Stepper* last = &made.Add<Stepper>();
        for (int i = 0; i < 999; ++i) {
            Stepper& next = SceneObject::Make("Branch", &made.GetTransform()).Add<Stepper>();
            last = (last->Next = &next).Get();
        }
        return made;
    });
}
const Comparison copies("copying 1,000 objects", Copy, "making the same by hand", ByHand, 2);

}  // namespace
