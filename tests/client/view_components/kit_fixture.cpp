/*
 * Builds the services for a test, puts its JSON objects under one canvas and tears everything down
 * again. Show makes the root and passes it to Prepare, which names the root as the target of
 * injection, initialises its widgets and then runs frames, in that order. What buttons tell the
 * Diary gathers in Lines until Noted takes it.
 */
#include "tests/client/view_components/kit_fixture.h"

#include "client/services/content/content_service.h"
#include "client/services/locale/localization_service.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class Diary : public SceneComponent {
public:
    std::vector<std::string> Lines;

    void Note(const std::string& text) { Lines.push_back(text); }
    void NoteNumber(float number) { Note(fmt::format("{0}", number)); }
    void Close() { Note("close"); }
    ACTIONS(Diary, Note, NoteNumber, Close);
};
REGISTER_CONTENT(Diary);

} // namespace

KitTest::KitTest() {
    Services.AddInjectObject<ILocalizationService>(Services.Make<LocalizationService>());
    Services.Make<ContentService>(Services);
    Services.Make<BindElementsService>();
}

KitTest::~KitTest() {
    // Scenes go before the services, so objects are unloaded while what was injected into them
    // still exists.
    for (Scene* scene : Scenes::Loaded())
        Scenes::Unload(*scene);
    Services.Dispose();
    Frames();
}

SceneObject& KitTest::Show(const std::string& children) {
    SceneObject& root =
        Make(R"({"Name": "Root", "Canvas": {}, "Diary": {}, "Children": [)" + children + "]}");
    Prepare(root);
    return root;
}

void KitTest::Prepare(SceneObject& root) {
    Services.SetInjectSceneObject(root);
    BaseWidgetUtility::InitWidgets(root);
    Frames();
}

std::string KitTest::Noted() {
    return fmt::format("{0}", fmt::join(std::exchange(Find<Diary>("Root").Lines, {}), " "));
}

bool KitTest::IsIn(std::string_view path, const StateId& state) const {
    return Find<StateComponent>(path).IsIn(state);
}
