/*
 * Reacts to objects just made of templates: one class passes a component of the latest to a view,
 * one sets its image's corners, one keeps it switched off until Show. TemplateItem::Load calls
 * OnLoad for each new copy.
 */
#include "client/view_components/content/loaded_objects.h"

#include "engine/ui/image.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT(LoadedObjectComponent);
REGISTER_CONTENT(ContentRoundedCornersInstaller);
REGISTER_CONTENT(ContentVFXHandler);

void LoadedObjectComponent::OnLoad(SceneObject& loaded) {
    _currentObject = &loaded;
    // Called through a copy, since a listener may replace `_current` by Get or Dispose during the
    // call.
    if (auto tell = _current) tell(loaded);
}

void LoadedObjectComponent::Dispose() {
    BaseElement::Dispose();
    _current = {};
}

void ContentRoundedCornersInstaller::OnLoad(SceneObject& loaded) {
    auto* image = loaded.Find<Ui::Image>();
    if (!_overrideCorners || image == nullptr) return;
    image->Round = image->Leaf = 0;
    image->Corners = {_cornerAngles.TopLeft, _cornerAngles.TopRight, _cornerAngles.BottomRight,
                      _cornerAngles.BottomLeft};
}

void ContentVFXHandler::OnLoad(SceneObject& loaded) {
    _target = &loaded;
    loaded.SetActive(false);
}

void ContentVFXHandler::Show() {
    if (!_target) return;
    // Off and on again, so that an effect already showing starts over.
    _target->SetActive(false);
    _target->SetActive(true);
}

} // namespace Quarvel
