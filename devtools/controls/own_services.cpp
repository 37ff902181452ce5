/*
 * Prepares a view's private container, adding localization first so that it is there when the
 * view's widgets are initialised.
 */
#include "devtools/controls/own_services.h"

#include "client/elements/base_element.h"
#include "client/services/locale/localization_service.h"

namespace Quarvel {

void InjectWithOwnServices(DependencyManager& services, Engine::SceneObject& view) {
    services.AddInjectObject<ILocalizationService>(services.Make<LocalizationService>());
    services.SetInjectSceneObject(view);
    BaseWidgetUtility::InitWidgets(view);
}

} // namespace Quarvel
