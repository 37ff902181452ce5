#include "simulation/modes/mvp_settings.h"
#include "simulation/setup/presets/logic_level_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

/// Which deeds make the most valuable player of a match, and how much each is worth.
class MVPPreset : public Asset, public ILogicLevelPreset {
    std::vector<MVPSettings::LogCoefficient> LogCoefficients;

    void Initialize(const NewEntity& level) override {
        MVPSettings settings;
        for (const MVPSettings::LogCoefficient& coefficient : LogCoefficients) {
            if (!settings.LogCoefficients.Add(coefficient)) break;
        }
        level.Add(settings);
    }

    FIELDS(MVPPreset, LogCoefficients);
};
REGISTER_CONTENT(MVPPreset);

} // namespace Quarvel::Gameplay::Core::Logic
