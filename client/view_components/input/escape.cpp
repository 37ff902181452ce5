#include "client/view_components/input/escape.h"

#include "engine/input/input.h"

namespace Quarvel {

using namespace Engine;

namespace {

/// Those that are open, in the order in which they were opened.
std::vector<const void*>& Openings() {
    static auto& openings = *new std::vector<const void*>; // outlives every scene
    return openings;
}

struct Opening {
    explicit Opening(std::function<void()> close) {
        Openings().push_back(this);
        Keys = MainInput().Polled.Subscribe([this, close = std::move(close)] {
            if (Openings().back() != this || !MainInput().WentDown(KeyCode::Escape)) return;
            MainInput().TakeAway(KeyCode::Escape);
            close();
        });
    }
    Opening(const Opening&) = delete;
    ~Opening() { std::erase(Openings(), this); }

    Subscription Keys;
};

} // namespace

Subscription TakeEscape(std::function<void()> close) {
    return std::make_shared<const Opening>(std::move(close));
}

} // namespace Quarvel
