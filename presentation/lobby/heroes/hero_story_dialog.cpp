/*
 * Shows the story of the hero whose id was put in the model before the dialog opened, since the id
 * is read once.
 */
#include "presentation/lobby/heroes/hero_story_dialog.h"

#include "client/gui/window_view.h"
#include "client/view_components/content/content_component.h"
#include "engine/ui/rect.h"

namespace Quarvel {

class HeroStoryDialog final : public BaseDialog<HeroStoryDialogModel> {
    void OnIniting() override {
        _content->SetValue(Model().HeroId);
        // Only the vertical offset is reset; x stays as the layout has it.
        _contentRoot->SetAnchoredPosition({_contentRoot->AnchoredPosition().x, 0});
    }

    Engine::Ref<ContentComponent> _content;
    Engine::Ref<Engine::Ui::Rect> _contentRoot;
    FIELDS_OF(HeroStoryDialog, BaseView, _content, _contentRoot);
};
REGISTER_CONTENT(HeroStoryDialog);
REGISTER_WINDOW(HeroStoryDialogModel, "Gui/Dialogs/HeroStoryDialog");

} // namespace Quarvel
