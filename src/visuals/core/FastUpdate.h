#pragma once
#include <cstdint>

#include "engine/core/Callback.h"
#include "engine/scene/Component.h"

// FastUpdate runs three lists of callbacks in each frame: OnBeforeUpdate, OnUpdate and OnAfterUpdate. Components that derive from
// UpdateInEditorCore add themselves to these lists. If a callback changes the list that is running, the change takes effect in the next
// frame.
//
//     class Spin : public UpdateInEditorCore { void OnUpdate() override { _angle += GetDeltaTime(); } };
namespace Brindle::Framework::Core::Utilities {

struct FastUpdate {
    using UpdateCallback = Engine::Callback<void()>;

    // Appends the callback to a list. Also creates the object "~FastUpdate", which runs the lists, if it does not exist.
    static void AddOnBeforeUpdate(UpdateCallback callback);
    static void AddOnUpdate(UpdateCallback callback);
    static void AddOnAfterUpdate(UpdateCallback callback);
    // Removes the callback from a list. A callback that was added twice has to be removed twice.
    static void RemoveOnBeforeUpdate(const UpdateCallback& callback);
    static void RemoveOnUpdate(const UpdateCallback& callback);
    static void RemoveOnAfterUpdate(const UpdateCallback& callback);

    static void UpdateFromComponent();  // runs all three lists
    // Called in each frame. Recreates "~FastUpdate" if this object was destroyed and the lists are not empty.
    static void RecreateIfDestroyed();
};

// The component of the object "~FastUpdate".
class FastUpdateComponent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FastUpdateComponent>& type);

protected:
    void OnFrame() override { FastUpdate::UpdateFromComponent(); }
};

// Base class of the components that FastUpdate updates. While the component is active and enabled, OnBeforeUpdate, OnUpdate and
// OnAfterUpdate are called in every frame if their Register function returned true in OnEnable. Classes that override OnEnable, OnDisable
// or OnDestroy must call the function of this class.
class UpdateInEditorCore : public Engine::Component {
public:
    enum class UpdateExecutionOrder : std::uint8_t { OnBeforeUpdate = 0, OnUpdate = 1, OnAfterUpdate = 2 };

    static void Describe(Engine::TypeBuilder<UpdateInEditorCore>& type);
    virtual bool RegisterOnBeforeUpdate() const { return false; }
    virtual bool RegisterOnUpdate() const { return true; }
    virtual bool RegisterOnAfterUpdate() const { return false; }
    // The phase of FastUpdate in which OnUpdate() is called.
    virtual UpdateExecutionOrder OnUpdateExecutionOrder() const { return UpdateExecutionOrder::OnUpdate; }
    virtual void OnBeforeUpdate() {}
    virtual void OnUpdate() {}
    virtual void OnAfterUpdate() {}
    void OnEnable() override;

protected:
    void OnDestroy() override;
    void OnDisable() override;
    virtual float GetTime() const;       // by default, seconds of game time since the start
    virtual float GetDeltaTime() const;  // by default, seconds of game time since the previous frame

private:
    template <void (UpdateInEditorCore::*Hook)()> FastUpdate::UpdateCallback MakeCallback();
    template <void (UpdateInEditorCore::*Hook)()> void CallAndLogErrors();
    void Unregister();
};

}  // namespace Brindle::Framework::Core::Utilities
