// Something that happens, and whoever wants to hear of it:
//
//     Event<int> OnHit;
//     Subscription subscription = OnHit.Subscribe([](int damage) { ... });
//     OnHit(20);
//
// The handlers are called in the order in which they subscribed, those that were there when the event was
// raised. Subscriptions may come and go on any thread.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <vector>

namespace Engine {

/// Its handler is called as long as this is kept.
using Subscription = std::shared_ptr<const void>;

/// The subscriptions of an event, whatever their handlers take.
class Subscribers {
public:
    using List = std::vector<std::weak_ptr<const void>>;

    Subscribers() = default;
    Subscribers(const Subscribers&) = delete;

    Subscription Add(Subscription handler);
    /// Those of this moment; who comes later isn't among them. Null when there never was any.
    std::shared_ptr<const List> Now() const;
    bool Any() const;

private:
    mutable std::mutex _lock;
    std::shared_ptr<List> _list;
};

template<class... Args>
class Event {
    using Handler = std::function<void(Args...)>;

public:
    [[nodiscard]] Subscription Subscribe(Handler handler) const {
        return _subscribers.Add(std::make_shared<const Handler>(std::move(handler)));
    }

    /// A handler may destroy the event.
    void operator()(Args... args) const {
        auto handlers = _subscribers.Now();
        if (!handlers) return;
        for (const auto& handler : *handlers)
            if (auto kept = handler.lock()) (*static_cast<const Handler*>(kept.get()))(args...);
    }

private:
    mutable Subscribers _subscribers;
};

/// A subscription that runs the call when it is dropped, for registrations that aren't events.
[[nodiscard]] Subscription OnRelease(std::function<void()> call);

/// The subscriptions of one owner, released front to back. It can be filled again after Dispose.
class DisposableList {
public:
    DisposableList() = default;
    DisposableList(DisposableList&&) = default;
    ~DisposableList() { Dispose(); }

    void Add(Subscription subscription) { _subscriptions.push_back(std::move(subscription)); }
    void operator+=(Subscription subscription) { Add(std::move(subscription)); }
    void Dispose();
    bool IsEmpty() const { return _subscriptions.empty(); }

private:
    std::vector<Subscription> _subscriptions;
};

} // namespace Engine
