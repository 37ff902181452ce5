/*
 * Sorts the world's systems by namespace into game systems and all others, and switches the two
 * groups separately. Init turns on the others, Enable adds the game systems, and Disable and Clear
 * turn them off again in the reverse order. The handler is there before the game systems run and
 * is taken away only after they are off.
 */
#include "simulation/framework/ecs_helper.h"

#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

constexpr std::string_view CheatSystem = "CheatSystem";

// Physics counts as part of the game, so it stands still while a level loads. A system without a
// namespace counts too; Create logs it as an error.
bool IsGameSystem(const System& system) {
    return system.Namespace.empty() || system.Namespace.starts_with("Quarvel.Gameplay.Core.Logic") ||
           system.Namespace.starts_with("Engine.Physics");
}

void SetEnabled(Engine::World& world, bool isGame, bool enabled) {
    for (auto& system : world.Systems()) {
        if (IsGameSystem(*system) == isGame) system->Enabled = enabled;
    }
}

/// Gives the system its facet of the handler, or takes it away.
template<class Interface, class Facet>
void Hand(System& system, MatchHandler* handler, Facet& (MatchHandler::*facet)()) {
    // Systems that don't implement the interface are passed over, so each facet can be offered to
    // all of them.
    if (auto* asking = dynamic_cast<Interface*>(&system))
        asking->Init(handler ? &(handler->*facet)() : nullptr);
}

void SetSystemsHandler(Engine::World& world, MatchHandler* handler) {
    for (auto& system : world.Systems()) {
        Hand<IInputHandlerSystem>(*system, handler, &MatchHandler::Input);
        Hand<IOutputHandlerSystem>(*system, handler, &MatchHandler::Output);
        Hand<IFinishHandlerSystem>(*system, handler, &MatchHandler::Finish);
        Hand<ITeleportHandlerSystem>(*system, handler, &MatchHandler::Teleport);
        Hand<IProcessHandlerSystem>(*system, handler, &MatchHandler::Process);
        auto* connect = dynamic_cast<IConnectHandlerSystem*>(system.get());
        // This one goes the other way: the handler is given the system.
        if (connect && handler) handler->SetConnectHandler(*connect);
    }
}

} // namespace

void EcsHelper::Create(Engine::World& world) {
    for (auto& system : world.Systems()) {
        if (system->Namespace.empty()) Log::Error("no namespace system {0}", system->Name);
    }
    SetEnabled(world, false, false);
    SetEnabled(world, true, false);
}

void EcsHelper::Init(Engine::World& world, const CoreLogicInitData& data) {
    // The last match may have ended since the world was updated.
    world.DeliverStops();
    world.GetSystem<FixedStepGroup>().Step = data.FixedTime;
    world.MaximumDeltaTime = data.MaxDeltaTime;
    SetEnabled(world, false, true);
}

void EcsHelper::Enable(Engine::World& world, MatchHandler& handler, bool enableCheats) {
    SetSystemsHandler(world, &handler);
    SetEnabled(world, true, true);
    // Comes after the general switch, which would overwrite it if the cheats are among the game
    // systems.
    if (System* cheats = world.FindSystem(CheatSystem)) cheats->Enabled = enableCheats;
}

void EcsHelper::Disable(Engine::World& world) {
    SetEnabled(world, true, false);
    SetSystemsHandler(world, nullptr);
}

void EcsHelper::Clear(Engine::World& world) {
    SetEnabled(world, false, false);
    // Disabled entities and templates go too, if they have NetworkData.
    for (auto [entity, data] : world.Entities.Each<const NetworkData, IncludeDisabled, IncludeTemplates>())
        world.Entities.Destroy(entity);
}

} // namespace Quarvel::Gameplay::Core::Logic
