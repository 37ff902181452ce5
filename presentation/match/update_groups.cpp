/*
 * Keeps a list of calls for each group and runs them group by group, within a group in the order
 * of joining.
 */
#include "presentation/match/update_groups.h"

#include "engine/core/log.h"

namespace Quarvel {

Engine::Subscription UpdateGroups::Bind(UpdateGroup group, std::function<void()> update) {
    int index = static_cast<int>(group);
    auto kept = (*_groups)[index].emplace_back(std::make_shared<std::function<void()>>(std::move(update)));
    // Sharing the groups lets a subscription be dropped even after the UpdateGroups object is
    // gone.
    return Engine::OnRelease([groups = _groups, index, kept] { std::erase((*groups)[index], kept); });
}

void UpdateGroups::Run(UpdateGroup first, UpdateGroup last) const {
    for (int index = static_cast<int>(first); index <= static_cast<int>(last); index++) {
        const Group& group = (*_groups)[index];
        for (std::size_t i = 0; i < group.size(); i++) {
            // This copy keeps the function alive if it drops its own subscription while it runs.
            auto update = group[i];
            Engine::Log::Guard(*update);
        }
    }
}

} // namespace Quarvel
