// Sets "Enable" in the environments that it lists, and "Disable" in the others.
#include "client/services/application/application_service.h"
#include "client/view_components/states/state_component.h"

namespace Quarvel {

class FeatureFlagWidget final : public BaseWidget {
    void OnIniting() override {
        _state->SetValue(Use<ApplicationService>().GetEnableFeature(_enableInEnvironments) ? "Enable"
                                                                                           : "Disable");
    }

    std::vector<EnvironmentType> _enableInEnvironments;
    Engine::Ref<StateComponent> _state;
    FIELDS(FeatureFlagWidget, _enableInEnvironments, _state);
};
REGISTER_CONTENT(FeatureFlagWidget);

} // namespace Quarvel
