#pragma once
#include <cstdint>

#include "engine/core/Callback.h"
#include "engine/scene/Component.h"

// Updates all components of this layer from one place. Three lists of callbacks run one after the other, each in the order in which the
// callbacks were added. A change to the list that is running takes effect in the next frame, a change to a later list in this frame.
//
//     class Spin : public UpdateInEditorCore { void OnUpdate() override { _angle += GetDeltaTime(); } };
namespace Brindle::Framework::Core::Utilities {

struct FastUpdate {
    using Step = Engine::Callback<void()>;

    static void AddOnBeforeUpdate(Step step);  // the Add functions create the object "~FastUpdate" if there is none
    static void AddOnUpdate(Step step);
    static void AddOnAfterUpdate(Step step);
    static void RemoveOnBeforeUpdate(const Step& step);  // removes the last added callback that equals `step`
    static void RemoveOnUpdate(const Step& step);
    static void RemoveOnAfterUpdate(const Step& step);
    static void UpdateFromComponent();
    static void RecreateIfDestroyed();  // called in each frame; recreates "~FastUpdate" if it was destroyed with its scene
};

class FastUpdateComponent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FastUpdateComponent>& type);

protected:
    void OnFrame() override { FastUpdate::UpdateFromComponent(); }
};

// Base class of the components that FastUpdate updates. The Register functions and OnUpdateExecutionOrder are called on enable. Exceptions
// are logged and do not stop other updates. Overrides of OnEnable, OnDisable and OnDestroy must call the base class.
class UpdateInEditorCore : public Engine::Component {
public:
    enum class UpdateExecutionOrder : std::uint8_t { OnBeforeUpdate = 0, OnUpdate = 1, OnAfterUpdate = 2 };

    static void Describe(Engine::TypeBuilder<UpdateInEditorCore>& type);
    virtual bool RegisterOnBeforeUpdate() const { return false; }
    virtual bool RegisterOnUpdate() const { return true; }
    virtual bool RegisterOnAfterUpdate() const { return false; }
    virtual UpdateExecutionOrder OnUpdateExecutionOrder() const { return UpdateExecutionOrder::OnUpdate; }  // the list for OnUpdate
    virtual void OnBeforeUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnAfterUpdate() {}
    void OnEnable() override;

protected:
    void OnDestroy() override;
    void OnDisable() override;
    virtual float GetTime() const;  // scaled seconds since the start
    virtual float GetDeltaTime() const;

private:
    template <void (UpdateInEditorCore::*Hook)()> void Call();
    void Unregister();
};

}  // namespace Brindle::Framework::Core::Utilities
