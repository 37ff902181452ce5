/*
 * Builds a world's systems from tables, runs them once a frame and takes them down again. The
 * constructor adds the caller's tables to the engine's own, Fill makes the systems and links them
 * into groups, and only then are the OnCreate hooks called. Update sets the time and updates the
 * two root groups, which reach the other systems through their members. _systems owns every
 * system, while groups and _roots hold plain pointers into it.
 */
#include "engine/ecs/world.h"

#include <algorithm>

#include "engine/core/log.h"

namespace Engine {

REGISTER_SYSTEM(BeginSimulationCommandBufferSystem);
REGISTER_SYSTEM(EndFixedStepCommandBufferSystem);
// Registered so that the table row of this name makes this class and not a plain SystemGroup.
REGISTER_SYSTEM(FixedStepGroup);

World* World::Default = nullptr;

CommandBuffer& CommandBufferSystem::CreateCommandBuffer() {
    // Each buffer is allocated on its own, so the reference stays valid while the list grows,
    // until the update that plays the buffer.
    return *_buffers.emplace_back(std::make_unique<CommandBuffer>(Entities()));
}

void CommandBufferSystem::OnUpdate() {
    // The list is taken out first: a buffer created while these play lands in the emptied list and
    // waits for the next update.
    auto buffers = std::move(_buffers);
    _buffers.clear();
    for (auto& buffer : buffers)
        buffer->Play();
}

void FixedStepGroup::OnUpdate() {
    // Kept because the steps overwrite the world's time; it is put back at the end for the systems
    // that run later in the frame.
    WorldTime frame = World().Time;
    _due += frame.DeltaTime;
    // A frame as long as a step is one step, whatever its last digits say.
    constexpr double tolerance = 1e-6;
    // With a Step of 0.02, a frame of 0.05 runs two steps and leaves 0.01 due; a second such frame
    // makes 0.06 and runs three. The tolerance matters because 0.02 as a float is slightly less
    // than as a double. Enabled is tested each time, so that a member can end the loop by
    // switching the group off.
    while (_due >= Step - tolerance && Enabled) {
        _due -= Step;
        // Unlike _due, this isn't reset when the group starts again, so the step time goes on
        // where it stopped.
        _elapsed += Step;
        World().Time = {_elapsed, static_cast<float>(Step)};
        SystemGroup::OnUpdate();
    }
    World().Time = frame;
}

World::World(std::string name, const std::vector<SystemOrder>& order) : Name(std::move(name)) {
    std::vector<SystemOrder> all = {
        {"Engine",
         {
             {"InitializationGroup", {"SubSceneSystem"}},
             {"SimulationGroup", {"BeginSimulationCommandBufferSystem", "FixedStepGroup", "TransformSystem"}},
             {"FixedStepGroup", {Place("EndFixedStepCommandBufferSystem").Last()}},
         }}};
    all.insert(all.end(), order.begin(), order.end());
    Fill(all);
    for (const char* root : {"InitializationGroup", "SimulationGroup"})
        _roots.push_back(FindSystem(root));
    // Called when all systems of the tables exist, so a hook can find any of them, wherever it
    // stands.
    for (auto& system : _systems)
        system->OnCreate();
}

World::~World() {
    // In reverse order of creation, members that Fill made for a group go before the group itself.
    // Stopping a system a second time does nothing, so it doesn't matter if its group was stopped
    // separately.
    for (auto system = _systems.rbegin(); system != _systems.rend(); ++system) {
        (*system)->Stop();
        Log::Guard([&] { (*system)->OnDestroy(); });
    }
    if (Default == this) Default = nullptr;
}

void World::Fill(const std::vector<SystemOrder>& order) {
    // One list of members a group, though several tables may add to it.
    std::vector<GroupOrder> groups;
    for (const SystemOrder& table : order) {
        for (const GroupOrder& row : table.Groups) {
            auto known = std::find_if(groups.begin(), groups.end(),
                                      [&](const GroupOrder& group) { return group.Group == row.Group; });
            // The first row of a group makes it. All groups thus exist before the second pass
            // looks for members, and a group named as a member is found, not made twice.
            if (known == groups.end()) {
                Make(row.Group, table.Namespace);
                groups.push_back(row);
                continue;
            }
            // A member that several tables name stands where the last one puts it.
            for (const Place& place : row.Members) {
                // The later place replaces the earlier one with its constraints. A row of A, B
                // followed by a row of A, C gives B, A, C.
                std::erase_if(known->Members, [&](const Place& other) { return other.Name == place.Name; });
                known->Members.push_back(place);
            }
        }
    }
    for (const GroupOrder& row : groups) {
        auto* group = dynamic_cast<SystemGroup*>(FindSystem(row.Group));
        if (group == nullptr) throw std::logic_error(fmt::format("{} is no group", row.Group));
        for (const Place& place : Sort(row.Members)) {
            System* member = FindSystem(place.Name);
            // The table may know systems that this program doesn't hold.
            if (member == nullptr && SystemRegistry::Find(place.Name)) member = &Make(place.Name, {});
            if (member != nullptr) group->Members.push_back(member);
        }
    }
}

System& World::Make(std::string_view name, std::string_view groupNamespace) {
    const SystemRegistry::Entry* entry = SystemRegistry::Find(name);
    // A name without a registered class becomes a plain group. OnCreate is left to the caller.
    System& system = *_systems.emplace_back(entry ? entry->Make() : std::make_unique<SystemGroup>());
    system.Namespace = entry ? entry->Namespace : groupNamespace;
    system.Name = name;
    system._world = this;
    system._entities = &Entities;
    return system;
}

System& World::AddSystem(std::unique_ptr<System> made, const std::string& fullName, std::string_view group) {
    auto* parent = dynamic_cast<SystemGroup*>(FindSystem(group));
    if (parent == nullptr) throw std::out_of_range(fmt::format("the world has no group {}", group));
    System& system = *_systems.emplace_back(std::move(made));
    std::size_t dot = fullName.rfind('.');
    system.Namespace = fullName.substr(0, dot == std::string::npos ? 0 : dot);
    system.Name = fullName.substr(dot + 1);
    system._world = this;
    system._entities = &Entities;
    // The playback of the step's command buffers stays last.
    auto at = parent->Members.end();
    if (at != parent->Members.begin() && dynamic_cast<EndFixedStepCommandBufferSystem*>(*(at - 1))) --at;
    // Must not happen while this group updates its members, since the insertion invalidates the
    // loop over them.
    parent->Members.insert(at, &system);
    system.OnCreate();
    return system;
}

void World::Update(double deltaTime) {
    // At the default maximum, a frame of one second counts as a third of a second. That is 16
    // fixed steps of 0.02, with the remainder left due. ElapsedTime leaves out the time that was
    // cut off.
    deltaTime = std::min(deltaTime, MaximumDeltaTime);
    Time.ElapsedTime += deltaTime;
    Time.DeltaTime = static_cast<float>(deltaTime);
    for (System* root : _roots)
        root->Update();
}

void World::DeliverStops() {
    for (System* root : _roots)
        root->DeliverStops();
}

System* World::FindSystem(std::string_view name) const {
    for (auto& system : _systems) {
        if (system->Name == name) return system.get();
    }
    return nullptr;
}

} // namespace Engine
