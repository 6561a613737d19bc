#pragma once
#include <cstdint>

#include "engine/core/Callback.h"
#include "engine/core/Error.h"
#include "engine/core/TypeBuilder.h"
#include "engine/scene/Component.h"
#include "framework/data/Equality.h"

namespace Orvik::DataStructures::Observables {

// A value that notifies listeners when it changes and when it is disposed.
template <class T> class AObservable : public Engine::RefTarget {
public:
    using ValueChanged = Engine::Callback<void(T, T)>;  // called with the new and the previous value
    using Disposed = Engine::Callback<void(AObservable&)>;

    AObservable() = default;
    explicit AObservable(ValueChanged onValueChange) {
        if (onValueChange) OnChange.Add(std::move(onValueChange));
    }
    AObservable(const AObservable&) = delete;
    AObservable& operator=(const AObservable&) = delete;
    virtual ~AObservable() = default;

    T Value() const { return GetValue(); }
    void SetValue(T value) {
        const T previous = GetValue();
        if (Store(value)) OnChange(value, previous);
    }
    operator T() const { return Value(); }
    Engine::CallbackList<T, T> OnChange;
    Engine::CallbackList<AObservable&> OnDisposed;
    void ForceNotify() { OnChange(GetValue(), GetValue()); }
    bool IsDisposed() const { return _isDisposed; }
    // Calls the listeners of OnDisposed, removes all listeners, and resets the value to T().
    virtual void Dispose() {
        OnDisposed(*this);
        OnDisposed.Clear();
        OnChange.Clear();
        _isDisposed = true;
        Reset();
    }

protected:
    virtual bool Store(const T& value) = 0;  // returns true if listeners must be notified
    virtual T GetValue() const = 0;
    virtual void Reset() { Store(T()); }

private:
    bool _isDisposed = false;
};

// An observable that contains its value. JSON: { "V": value }.
template <class T> class Observable : public AObservable<T> {
public:
    static void Describe(Engine::TypeBuilder<Observable>& type) {
        type.template Name<T>("Orvik.DataStructures.Observables.Observable").template Json<&Observable::_value>("V");
    }
    using typename AObservable<T>::ValueChanged;
    Observable() = default;
    // Observable<bool> accepts only a real bool here. Otherwise, a lambda would be converted to bool instead of becoming the listener.
    template <std::convertible_to<T> Value>
    requires(!std::same_as<T, bool> || std::same_as<Value, bool>) explicit Observable(Value value, ValueChanged onValueChange = {})
        : AObservable<T>(std::move(onValueChange)), _value(std::move(value)) {}
    explicit Observable(ValueChanged onValueChange) : AObservable<T>(std::move(onValueChange)) {}

protected:
    bool Store(const T& value) override {
        if (IsSame(_value, value)) return false;
        _value = value;
        return true;
    }
    T GetValue() const override { return _value; }

private:
    T _value{};
};

// An observable whose value is read by a getter and written by a setter. SetValue() notifies the listeners even if the value stays the
// same.
template <class T> class ObservableProperty : public AObservable<T> {
public:
    using Getter = Engine::Callback<T()>;
    using Setter = Engine::Callback<void(T)>;
    ObservableProperty(Getter getter, Setter setter) { MapAccessors(std::move(getter), std::move(setter)); }
    void MapAccessors(Getter getter, Setter setter) {
        _getter = std::move(getter);
        _setter = std::move(setter);
    }
    bool TryGetValue(T& value) const {
        value = _getter ? _getter() : T();
        return static_cast<bool>(_getter);
    }
    bool TrySetValue(T value) {  // does not notify the listeners
        if (_setter) _setter(std::move(value));
        return static_cast<bool>(_setter);
    }
    void Dispose() override {
        AObservable<T>::Dispose();
        MapAccessors({}, {});
    }

protected:
    bool Store(const T& value) override {
        if (!_setter) throw Engine::NullReferenceError("the property has no setter");
        _setter(value);
        return true;
    }
    T GetValue() const override {
        if (!_getter) throw Engine::NullReferenceError("the property has no getter");
        return _getter();
    }
    void Reset() override { TrySetValue(T()); }

private:
    Getter _getter;
    Setter _setter;
};

// Observes one AObservable at a time without keeping it alive. Base is PlainObserver, or Component for an observer on a scene object.
template <class T, class Base> class ObserverBase : public Base {
public:
    ~ObserverBase() override { StopObserving(); }
    bool TryGetObservedValue(T& value) const {
        value = _observed ? _observed->Value() : T();
        return static_cast<bool>(_observed);
    }
    bool TrySetObservedValue(T value) {
        if (!_observed) return false;
        _observed->SetValue(std::move(value));
        return true;
    }
    void Observe(AObservable<T>* observable) {
        StopObserving();
        if (!observable) return;
        observable->OnChange.Add({this, &ObserverBase::OnValueChanged});
        observable->OnDisposed.Add({this, &ObserverBase::OnObservableDisposed});
        _observed = observable;
    }
    void StopObserving() {
        if (_observed) {
            _observed->OnChange.Remove({this, &ObserverBase::OnValueChanged});
            _observed->OnDisposed.Remove({this, &ObserverBase::OnObservableDisposed});
        }
        _observed = {};
    }
    void Dispose() { StopObserving(); }

protected:
    virtual void OnValueChanged(T newValue, T oldValue) = 0;

private:
    void OnObservableDisposed(AObservable<T>&) { StopObserving(); }
    Engine::Ref<AObservable<T>> _observed;
};
struct PlainObserver : Engine::RefTarget {
    virtual ~PlainObserver() = default;
};
template <class T> using Observer = ObserverBase<T, PlainObserver>;
class BoolObserver : public Observer<bool> {  // gives access to the observed value, but does nothing when it changes
protected:
    void OnValueChanged(bool, bool) override {}
};
template <class T> class ObserverBehaviour : public ObserverBase<T, Engine::Component> {
public:
    static void Describe(Engine::TypeBuilder<ObserverBehaviour>& type) {
        type.template Name<T>("Orvik.DataStructures.Observables.ObserverBehaviour").template Base<Engine::Component>();
    }

protected:
    void OnDestroy() override { this->StopObserving(); }
};

}  // namespace Orvik::DataStructures::Observables

namespace Orvik::DataStructures::Observables::BaseTypes {

template <class N>
concept Number = std::is_arithmetic_v<N>;

// An observable number whose operators change the number itself: `coins + 5` adds 5 to coins.
template <class T, class Base> class ObservableNumber : public Base {
public:
    using Base::Base;
    ObservableNumber& operator++() { return *this + T(1); }
    ObservableNumber& operator--() { return *this - T(1); }
    template <Number N> ObservableNumber& operator+(N b) {
        return Write(Calculate(this->Value(), static_cast<T>(b), [](auto x, auto y) { return x + y; }));
    }
    template <Number N> ObservableNumber& operator-(N b) {
        return Write(Calculate(this->Value(), static_cast<T>(b), [](auto x, auto y) { return x - y; }));
    }
    template <Number N> ObservableNumber& operator*(N b) {
        return Write(Calculate(this->Value(), static_cast<T>(b), [](auto x, auto y) { return x * y; }));
    }
    template <Number N> ObservableNumber& operator/(N b) { return DivideBy(static_cast<T>(b)); }

private:
    ObservableNumber& DivideBy(T b) {
        if constexpr (std::integral<T>) {
            if (b == 0) throw Engine::DivideByZeroError("division by zero");
            // Dividing the lowest integer by -1 would overflow. Calculate() subtracts the value from 0 instead, which wraps around.
            if (b == -1) return Write(Calculate(T(0), this->Value(), [](auto x, auto y) { return x - y; }));
        }
        return Write(this->Value() / b);
    }
    template <class F> static T Calculate(T a, T b, F operation) {  // integers wrap around instead of overflowing
        if constexpr (std::integral<T>)
            return static_cast<T>(operation(static_cast<std::make_unsigned_t<T>>(a), static_cast<std::make_unsigned_t<T>>(b)));
        else
            return operation(a, b);
    }
    ObservableNumber& Write(T value) {
        this->SetValue(value);
        return *this;
    }
};

class OBool : public Observable<bool> {
public:
    static void Describe(Engine::TypeBuilder<OBool>& type);
    using Observable::Observable;
};
class OInt : public ObservableNumber<int, Observable<int>> {
public:
    static void Describe(Engine::TypeBuilder<OInt>& type);
    using ObservableNumber::ObservableNumber;
};
class OLong : public ObservableNumber<std::int64_t, Observable<std::int64_t>> {
public:
    static void Describe(Engine::TypeBuilder<OLong>& type);
    using ObservableNumber::ObservableNumber;
};
class OFloat : public ObservableNumber<float, Observable<float>> {
public:
    static void Describe(Engine::TypeBuilder<OFloat>& type);
    using ObservableNumber::ObservableNumber;
};
class ODouble : public ObservableNumber<double, Observable<double>> {
public:
    static void Describe(Engine::TypeBuilder<ODouble>& type);
    using ObservableNumber::ObservableNumber;
};
using OPBool = ObservableProperty<bool>;
using OPInt = ObservableNumber<int, ObservableProperty<int>>;
using OPLong = ObservableNumber<std::int64_t, ObservableProperty<std::int64_t>>;
using OPFloat = ObservableNumber<float, ObservableProperty<float>>;
using OPDouble = ObservableNumber<double, ObservableProperty<double>>;

}  // namespace Orvik::DataStructures::Observables::BaseTypes
