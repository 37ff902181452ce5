// For a Computed that is to follow values that it doesn't read itself:
//
//     DependOn(Points, Quests); // by which Progress() goes
//     return Progress();
#pragma once

namespace Engine {

template<class... Sources>
void DependOn(const Sources&... sources) {
    auto read = [](const auto& source) {
        if constexpr (requires { source.Items(); })
            source.Items();
        else
            source.Get();
    };
    (read(sources), ...);
}

} // namespace Engine
