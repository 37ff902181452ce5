/*
 * Puts a question on the screen and hands the answer to a callback, either one for yes and no or
 * one for each listed answer. Both views inject themselves from their own container before they
 * touch their texts, so Init must come first.
 */
#include "devtools/controls/dummy_view.h"

#include "client/view_components/input/tap_component.h"
#include "devtools/controls/own_services.h"
#include "foundation/plugins/providers.h"

namespace Quarvel {

using namespace Engine;

class DummyView final : public SceneComponent, public IDummyView {
public:
    void Init(const std::string& text, std::function<void(bool)> callback) override {
        InjectWithOwnServices(_services, Object());
        _text->SetText(text);
        _callback = std::move(callback);
    }
    void Answer(bool isYes) {
        // Taken out before the call, so a second answer does nothing, and a callback that calls
        // Init again keeps its new callback.
        if (auto callback = std::exchange(_callback, nullptr)) callback(isYes);
    }

private:
    DependencyManager _services;
    Ref<Ui::Label> _text;
    std::function<void(bool)> _callback;

    FIELDS(DummyView, _text);
    ACTIONS(DummyView, Answer);
};
REGISTER_CONTENT(DummyView);
REGISTER_CONTENT(DummyCustomView);

void DummyCustomView::Init(const std::string& text, const std::vector<Answer>& callbacks) {
    InjectWithOwnServices(_services, Object());
    _text->SetText(text);
    _container->SetData(callbacks, [](const Answer& answer, ItemView& view) {
        view.Object().Name = answer.first;
        view.GetItemComponent<InputTapComponent>().SetTapListener(answer.second);
        view.Object().FindInTree<Ui::Label>()->SetText(answer.first);
    });
}

} // namespace Quarvel
