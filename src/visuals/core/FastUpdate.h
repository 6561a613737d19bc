#pragma once
#include <cstdint>

#include "engine/core/Callback.h"
#include "engine/scene/Component.h"

// Steps all components of this layer from one place, in three lists one after the other, each in order of joining. A change to the list
// that is running counts from the next frame; one to a later list still counts in this one.
//
//     class Spin : public UpdateInEditorCore { void OnUpdate() override { _angle += GetDeltaTime(); } };
namespace Brindle::Framework::Core::Utilities {

struct FastUpdate {
    using Step = Engine::Callback<void()>;

    static void AddOnBeforeUpdate(Step step);  // these three make the object "~FastUpdate" when there is none
    static void AddOnUpdate(Step step);
    static void AddOnAfterUpdate(Step step);
    static void RemoveOnBeforeUpdate(const Step& step);  // the latest equal one
    static void RemoveOnUpdate(const Step& step);
    static void RemoveOnAfterUpdate(const Step& step);
    static void UpdateFromComponent();
    static void Recover();  // each frame: somebody waits to be stepped, and the object went with its scene
};

class FastUpdateComponent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FastUpdateComponent>& type);

protected:
    void OnFrame() override { FastUpdate::UpdateFromComponent(); }
};

// Base of all components that are stepped so. The questions are asked when it is enabled. What a step throws is logged and ends that step
// alone. Whoever overrides a handler calls the one here as well.
class UpdateInEditorCore : public Engine::Component {
public:
    enum class UpdateExecutionOrder : std::uint8_t { OnBeforeUpdate = 0, OnUpdate = 1, OnAfterUpdate = 2 };

    static void Describe(Engine::TypeBuilder<UpdateInEditorCore>& type);
    virtual bool RegisterOnBeforeUpdate() const { return false; }
    virtual bool RegisterOnUpdate() const { return true; }
    virtual bool RegisterOnAfterUpdate() const { return false; }
    virtual UpdateExecutionOrder OnUpdateExecutionOrder() const { return UpdateExecutionOrder::OnUpdate; }  // the list OnUpdate is in
    virtual void OnBeforeUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnAfterUpdate() {}
    void OnEnable() override;

protected:
    void OnDestroy() override;
    void OnDisable() override;
    virtual float GetTime() const;  // scaled, since the start
    virtual float GetDeltaTime() const;

private:
    template <void (UpdateInEditorCore::*Hook)()> void Call();
    void Leave();
};

}  // namespace Brindle::Framework::Core::Utilities
