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

template<class... Args>
class Event {
    using Handler = std::function<void(Args...)>;

public:
    [[nodiscard]] Subscription Subscribe(Handler handler) {
        auto kept = std::make_shared<const Handler>(std::move(handler));
        std::lock_guard lock(_lock);
        std::erase_if(_handlers, [](const auto& other) { return other.expired(); });
        _handlers.push_back(kept);
        return kept;
    }

    void operator()(Args... args) const {
        for (const auto& handler : Handlers())
            if (auto kept = handler.lock()) (*kept)(args...);
    }

private:
    std::vector<std::weak_ptr<const Handler>> Handlers() const {
        std::lock_guard lock(_lock);
        return _handlers;
    }

    mutable std::mutex _lock;
    std::vector<std::weak_ptr<const Handler>> _handlers;
};

} // namespace Engine
