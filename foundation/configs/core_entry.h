// How the host of a match starts and ends it. The scene of a level has an object with the match's entry, and
// others that hold the templates; SubScenePivot tells them apart.
#pragma once

#include "engine/tasks/task.h"
#include "foundation/configs/level_storage.h"
#include "foundation/contracts/core_logic_init_data.h"
#include "foundation/contracts/logic_handler.h"

namespace Quarvel {

/// One for the simulation and one for the views; TContainer is all that it needs to begin.
template<class TContainer>
class BaseCoreEntry : public Engine::SceneComponent {
public:
    /// Ends when the match runs.
    virtual Engine::Task<> Init(TContainer container) = 0;
    virtual Engine::Task<> Clear() = 0;
};

using MatchHandler = ILogicHandler<StartData, ResultData>;

struct LogicContainer {
    CoreLogicInitData InitData;
    MatchHandler* Handler = nullptr;
    const CoreConfigLogicStorage* Loader = nullptr;
    const CoreConfigPresentationStorage* PresentationLoader = nullptr;
};

enum class ConfigType { Level, Entities };
ENUM_NAMES(ConfigType, Level, Entities);

class SubScenePivot : public Engine::SceneComponent {
public:
    ConfigType Type = ConfigType::Level;
    FIELDS(SubScenePivot, Type);
};

} // namespace Quarvel
