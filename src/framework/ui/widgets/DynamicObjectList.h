#pragma once
#include <algorithm>
#include <memory>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Signal.h"
#include "engine/scene/Instantiate.h"
#include "framework/data/EventArgs.h"

namespace Orvik::CustomUI::DynamicObjectList {

// A list of copies of one template. Copies are created when they are first needed. T is a component on the root object of the template.
template <class T> class DynamicSceneObjectList : public Engine::RefTarget {
public:
    DynamicSceneObjectList() = default;
    DynamicSceneObjectList(Engine::Ref<Engine::SceneObject> original, Engine::Ref<Engine::Transform> parentTransform)
        : Template(original), ParentTransform(parentTransform) {}
    virtual ~DynamicSceneObjectList() = default;

    Engine::Ref<Engine::SceneObject> Template;
    Engine::Ref<Engine::Transform> ParentTransform;
    std::vector<Engine::Ref<T>> Controllers;

    int Count() const { return static_cast<int>(Controllers.size()); }
    T* operator[](int index) { return GetObjectAt(index); }
    T* GetObjectAt(int index) {  // creates missing objects; returns null for a negative index or a destroyed object
        if (index < 0) return nullptr;
        while (Count() <= index) InstantiateNewObject();
        return Controllers[index].Get();
    }
    virtual T& InstantiateNewObject() {
        Engine::SceneObject* object = Engine::Instantiate(Template, ParentTransform);
        T* component = object->Get<T>();
        if (!component) {
            Engine::Destroy(object);
            throw Engine::InvalidOperationError("the template '" + Template->Name() + "' has no component of the list's type");
        }
        Controllers.push_back(component);
        return *component;
    }

    void ActivateFirstXItems(int count, bool createMissingItems) {
        if (!createMissingItems) count = std::min(count, Count());
        for (int i = 0; i < count; ++i)
            if (T* item = GetObjectAt(i)) item->GetSceneObject().SetActive(true);
    }
    void ActivateAll() { ActivateFirstXItems(Count(), false); }
    void DeactivateRest(int fromIndex) {
        for (int i = std::max(fromIndex, 0); i < Count(); ++i)
            if (Controllers[i]) Controllers[i]->GetSceneObject().SetActive(false);
    }
    void DeactivateAll() { DeactivateRest(0); }
    template <class Action> void CallOnRest(int fromIndex, Action action) {
        for (int i = std::max(fromIndex, 0); i < Count(); ++i)
            if (Controllers[i]) action(*Controllers[i]);
    }
    virtual void Dispose() {  // clears the list, but leaves the copies in the scene
        Controllers.clear();
        Template = nullptr;
        ParentTransform = nullptr;
    }
};

class IClickableComponent {
public:
    using Event = Engine::CallbackList<Engine::Component&, const DataStructures::EventArgs&>;  // the first argument is the sender
    virtual ~IClickableComponent() = default;
    virtual Event& OnClicked() = 0;
    virtual Event& OnHold() = 0;
};

// A list of buttons that reports which button was clicked or held. T must also be an IClickableComponent.
template <class T> class DynamicButtonList : public DynamicSceneObjectList<T> {
public:
    using EventArgs = DataStructures::EventArgs;
    using IndexSignal = Engine::Signal<int, const EventArgs&>;
    using ButtonSignal = Engine::Signal<T*, const EventArgs&>;  // the button is null if the sender is not a T
    using DynamicSceneObjectList<T>::DynamicSceneObjectList;

    IndexSignal& OnButtonClickedIndex() { return GetOrCreate(_clickedIndexSignal); }
    IndexSignal& OnButtonHoldIndex() { return GetOrCreate(_holdIndexSignal); }
    ButtonSignal& OnButtonClicked() { return GetOrCreate(_clickedSignal); }
    ButtonSignal& OnButtonHold() { return GetOrCreate(_holdSignal); }

    T& InstantiateNewObject() override {
        T& component = DynamicSceneObjectList<T>::InstantiateNewObject();
        RegisterClickListener(component);
        return component;
    }
    void RegisterClickListener(T& component) {
        component.OnClicked().Add({this, &DynamicButtonList::HandleClick});
        component.OnHold().Add({this, &DynamicButtonList::HandleHold});
    }
    void UnregisterClickListener(T& component) {
        component.OnClicked().Remove({this, &DynamicButtonList::HandleClick});
        component.OnHold().Remove({this, &DynamicButtonList::HandleHold});
    }
    void UnregisterAllListeners() {
        this->CallOnRest(0, [this](T& component) { UnregisterClickListener(component); });
    }
    void Dispose() override {
        UnregisterAllListeners();
        _clickedIndexSignal.reset();
        _clickedSignal.reset();
        _holdIndexSignal.reset();
        _holdSignal.reset();
        DynamicSceneObjectList<T>::Dispose();
    }

private:
    template <class S> static S& GetOrCreate(std::unique_ptr<S>& signal) {
        if (!signal) signal = std::make_unique<S>();
        return *signal;
    }
    void HandleClick(Engine::Component& sender, const EventArgs& arguments) {
        DispatchSignals(_clickedSignal, _clickedIndexSignal, sender, arguments, "Clicked button not found");
    }
    void HandleHold(Engine::Component& sender, const EventArgs& arguments) {
        DispatchSignals(_holdSignal, _holdIndexSignal, sender, arguments, "Held button not found");
    }
    void DispatchSignals(const std::unique_ptr<ButtonSignal>& buttonSignal, const std::unique_ptr<IndexSignal>& indexSignal,
                         Engine::Component& sender, const EventArgs& arguments, const char* notFoundMessage) {
        T* button = Engine::Cast<T>(&sender);
        const Engine::Ref<DynamicButtonList> self = this;  // null once a listener has destroyed this list
        if (buttonSignal) buttonSignal->Dispatch(button, arguments);
        if (!self || !indexSignal) return;

        const auto firstButton = this->Controllers.begin(), end = this->Controllers.end();
        const auto found = std::find(firstButton, end, Engine::Ref<T>(button));
        if (!button || found == end) throw Engine::Error(notFoundMessage);
        const int index = static_cast<int>(found - firstButton);
        indexSignal->Dispatch(index, arguments);
    }

    // These signals are null until their accessors create them.
    std::unique_ptr<IndexSignal> _clickedIndexSignal, _holdIndexSignal;
    std::unique_ptr<ButtonSignal> _clickedSignal, _holdSignal;
};

}  // namespace Orvik::CustomUI::DynamicObjectList
