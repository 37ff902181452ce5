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

    // Each is loaded when it is first asked for, and throws when it is missing.
    const ScriptableAnalyticStorage& Analytic() const;
    const CoreConfigLogicStorage& LogicConfigs() const;
    const CoreConfigPresentationStorage& PresentationConfigs() const;
    Engine::SceneObject& TooltipBase() const;

private:
    std::string _analytic, _logicConfigs, _presentationConfigs, _tooltipBase;
    FIELDS(ScriptableStorage, _analytic, _logicConfigs, _presentationConfigs, _tooltipBase);
};

} // namespace Quarvel
