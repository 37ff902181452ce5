// The question that the emulated adverts put to the developer. Plug-ins know no container, so it has its own.
#include "client/elements/base_element.h"
#include "client/services/locale/localization_service.h"
#include "engine/ui/label.h"
#include "foundation/plugins/providers.h"

namespace Quarvel {

class DummyView final : public Engine::SceneComponent, public IDummyView {
public:
    void Init(const std::string& text, std::function<void(bool)> callback) override {
        _services.AddInjectObject<ILocalizationService>(_services.Make<LocalizationService>());
        _services.SetInjectSceneObject(Object());
        BaseWidgetUtility::InitWidgets(Object());
        _text->SetText(text);
        _callback = std::move(callback);
    }
    void Answer(bool isYes) {
        if (auto callback = std::exchange(_callback, nullptr)) callback(isYes);
    }

private:
    DependencyManager _services;
    Engine::Ref<Engine::Ui::Label> _text;
    std::function<void(bool)> _callback;

    FIELDS(DummyView, _text);
    ACTIONS(DummyView, Answer);
};
REGISTER_CONTENT(DummyView);

} // namespace Quarvel
