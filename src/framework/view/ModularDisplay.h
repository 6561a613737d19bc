#pragma once
#include "engine/core/Signal.h"
#include "framework/view/ViewBehaviour.h"

// A display that consists of several elements, which all show the same data. TData is a nullable type, such as Ref or shared_ptr.
namespace Orvik::View {

template <class TData> class AModularDisplay : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AModularDisplay>& type) {
        type.template Name<TData>("Orvik.View.AModularDisplay").template Base<AViewBehaviour>();
    }
    const TData& LinkedData() const { return _linkedData; }
    void LinkData(TData data) {  // null unlinks the data; each element decides what it shows then
        if (data == _linkedData) return;
        if (_linkedData) {
            OnDataWillUnlink(_linkedData);
            _signalDataWillUnlink.Dispatch(_linkedData);
        }
        _linkedData = data;
        OnDataLinked(data);
        _signalLinkedDataChanged.Dispatch(data);
    }
    Engine::Signal<const TData&>& SignalDataWillUnlink() { return _signalDataWillUnlink; }
    Engine::Signal<const TData&>& SignalLinkedDataChanged() { return _signalLinkedDataChanged; }

protected:
    virtual void OnDataWillUnlink(const TData& /*data*/) {}
    virtual void OnDataLinked(const TData& /*data*/) {}

private:
    TData _linkedData{};
    Engine::Signal<const TData&> _signalDataWillUnlink, _signalLinkedDataChanged;
};

template <class TData> class AModularDisplayElement : public AViewBehaviour {  // while shown, receives the data of _parentModularDisplay
public:
    static void Describe(Engine::TypeBuilder<AModularDisplayElement>& type) {
        type.template Name<TData>("Orvik.View.AModularDisplayElement")
            .template Base<AViewBehaviour>()
            .template Field<&AModularDisplayElement::_parentModularDisplay>("_parentModularDisplay");
    }

protected:
    virtual void OnLinkedDataChanged(const TData& data) = 0;
    AModularDisplay<TData>* ParentModularDisplay() const {
        return Engine::Cast<AModularDisplay<TData>>(static_cast<Engine::Object*>(_parentModularDisplay.Get()));
    }
    void OnShow() override {
        AModularDisplay<TData>* display = ParentModularDisplay();
        if (!display) return;
        this->ListenWhileShown(display->SignalLinkedDataChanged(), {this, &AModularDisplayElement::OnLinkedDataChanged});
        OnLinkedDataChanged(display->LinkedData());
    }

private:
    Engine::Ref<Engine::Component> _parentModularDisplay;
};

}  // namespace Orvik::View
