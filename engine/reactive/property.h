// Values that tell of their changes. A model holds them, and a view subscribes:
//
//     Property<int> Cards;
//     Computed<bool> CanUpgrade{[this] { return Cards.Get() >= 10; }};
//     Disposables += CanUpgrade.Subscribe([this](bool can) { ... });
//
// Subscribing gives the current value at once; an equal value tells nobody (a type without == always does).
// Handlers are called in the order of subscribing, and may set, subscribe and unsubscribe. A subscription may
// outlive its source.
#pragma once

#include <optional>
#include <stdexcept>

#include "engine/reactive/source.h"

namespace Engine {

/// A Property or a Computed, for whoever only reads it.
template<class T>
class Observable : protected Reactive::Source {
public:
    virtual ~Observable() = default;

    /// A Computed that reads it depends on it.
    const T& Get() const {
        Track();
        return Peek();
    }
    /// The same without a dependency.
    virtual const T& Peek() const = 0;

    template<class Handler>
    [[nodiscard]] Subscription Subscribe(Handler handler) const {
        T current = Peek();
        OnSubscribe();
        return Listen(Typed(std::move(handler)), &current);
    }
    /// Without the current value.
    template<class Handler>
    [[nodiscard]] Subscription SubscribeToChanges(Handler handler) const {
        OnSubscribe();
        return Listen(Typed(std::move(handler)), nullptr);
    }

protected:
    virtual void OnSubscribe() const {}

    static bool IsEqual(const T& a, const T& b) {
        if constexpr (std::equality_comparable<T>)
            return a == b;
        else
            return false;
    }

private:
    template<class Call>
    static Handler Typed(Call call) {
        return [call = std::move(call)](const void* value) mutable { call(*static_cast<const T*>(value)); };
    }
};

template<class T>
class Property final : public Observable<T> {
public:
    Property() = default;
    explicit Property(T value) : _value(std::move(value)) {}

    const T& Peek() const override { return _value; }
    void Set(T value) {
        if (!this->IsEqual(value, _value)) SetAndNotify(std::move(value));
    }
    /// Also when it is equal.
    void SetAndNotify(T value) {
        _value = std::move(value);
        this->Changed([this] {
            if (this->HasListeners()) this->Tell(std::make_shared<T>(_value));
        });
    }

private:
    T _value{};
};

/// A function of other reactive values, which it finds by reading them. It is evaluated when it is first
/// asked for, and again after one of them has changed: at once if it has subscribers, else when it is asked
/// for.
template<class T>
class Computed final : public Observable<T> {
public:
    explicit Computed(std::function<T()> compute) : _compute(std::move(compute)) {}

    const T& Peek() const override {
        _derived.Refresh([this] { _value = std::make_shared<T>(_compute()); });
        if (!_value) throw std::logic_error("a computed value depends on itself");
        return *_value;
    }

private:
    void OnSubscribe() const override {
        Peek();
        if (!this->HasListeners()) _told = _value;
    }
    void Settle() {
        if (!this->HasListeners()) return;
        Peek();
        if (_told == _value || this->IsEqual(*_told, *_value)) return;
        _told = _value;
        this->Tell(_value);
    }

    std::function<T()> _compute;
    mutable std::shared_ptr<const T> _value, _told;
    mutable Reactive::Derived _derived{*this, [this] { Settle(); }};
};

} // namespace Engine
