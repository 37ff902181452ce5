/*
 * Makes recorders for synced components on demand, picking the type from a list by its TypeId.
 */
#include "tests/simulation/shown_match.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

template<class... Components>
std::unique_ptr<ISyncOutputComponent> MakeSeen(int typeId, Engine::TypeList<Components...>) {
    std::unique_ptr<ISyncOutputComponent> made;
    ((Components::TypeId == typeId ? void(made = std::make_unique<Seen<Components>>()) : void()), ...);
    return made;
}

} // namespace

ISyncOutputComponent& RecordingOutput::Object::GetOutput(int typeId) {
    // A reference to the slot, so the new recorder is kept and later calls get the same one.
    auto& component = Components[typeId];
    if (!component) component = MakeSeen(typeId, OutputComponents());
    return *component;
}

} // namespace Quarvel::Gameplay::Core::Logic
