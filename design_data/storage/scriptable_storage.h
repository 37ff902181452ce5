// Where the start-up finds the authored content: the component of the template "Data/GameDesignData".
#pragma once

#include "design_data/storage/analytic_storage.h"
#include "design_data/storage/content_catalog.h"
#include "foundation/configs/level_storage.h"

namespace Quarvel {

class ScriptableStorage : public Engine::SceneComponent {
public:
    /// The packaged one. Throws when it is missing.
    static const ScriptableStorage& Load();

    const ScriptableContentStorage& Content() const { return Packaged::Catalog().Content; }
    const ScriptableLocaleStorage& Locales() const { return Packaged::Catalog().Locales; }

    Engine::Ref<ScriptableAnalyticStorage> Analytic;
    Engine::Ref<CoreConfigLogicStorage> LogicConfigs;
    Engine::Ref<CoreConfigPresentationStorage> PresentationConfigs;
    Engine::Ref<Engine::SceneObject> TooltipBase;
    Engine::Ref<Engine::Asset> Shader; ///< the fields of the shaders, which the interface's floor knows how to read

    FIELDS(ScriptableStorage, Analytic, LogicConfigs, PresentationConfigs, FIELD_AS(TooltipBase, "_tooltipBase"),
           FIELD_AS(Shader, "_shader"));
};

} // namespace Quarvel
