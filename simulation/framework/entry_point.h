// What the sub-scenes of a level bring into the world besides the level's own entities.
#pragma once

#include "engine/scenes/baker.h"
#include "foundation/configs/level_storage.h"
#include "simulation/basics/entities.h"

namespace Quarvel::Gameplay::Core::Logic {

/// A level is there when both its sub-scenes are: the one with its objects and the one with the templates.
enum class EntryPointType { Level, Config };
ENUM_NAMES(EntryPointType, Level, Config);

struct EntryPointData {
    EntryPointType Type = EntryPointType::Level;
};

class EntryPointAuthoring : public SceneComponent {
public:
    void Bake(Baker& baker) override;

private:
    EntryPointType _type = EntryPointType::Level;
    FIELDS(EntryPointAuthoring, _type);
};

/// Makes entities to copy of all templates.
class ConfigTemplatesAuthoring : public SceneComponent {
public:
    void Bake(Baker& baker) override;

private:
    Ref<CoreConfigPresentationStorage> _templates;
    FIELDS(ConfigTemplatesAuthoring, _templates);
};

} // namespace Quarvel::Gameplay::Core::Logic
