/*
 * Each item here makes a key of its prefix and the id, asks a service for the content and writes
 * it to its target. Missing content must not leave the last entity's piece on view: a sprite is
 * hidden, a colour turns white, a gradient goes back to its default. Only a template keeps
 * something between loads, its copy in `_inst`, which Clear removes before the next is made.
 */
#include "client/view_components/content/content_items.h"

#include "client/services/locale/localization_service.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "client/view_components/widgets/currency_particle_spawner.h"
#include "engine/rendering/effects/particle_system.h"
#include "engine/ui/particle_image.h"

namespace Quarvel {

using namespace Engine;

void TemplateItem::Load(DependencyManager& services, int id) {
    if (!_rawImage && !_pivot) return;
    auto& content = services.Resolve<ContentService>();
    // Before the lookup, so that an id without a template leaves the place empty.
    Clear(&content);
    const auto* original = content.LoadConfig<SceneObject>(TemplatePrefix.Create(id));
    if (original == nullptr) return;

    // For a raw image the copy gets no parent here; ShowObjectInRawImage takes it over below.
    SceneObject& copy = Instantiate(*original, _rawImage ? nullptr : _pivot.Get());
    _inst = &copy;
    // A copy with a Rect keeps the position its template gave it; others go to the pivot's origin.
    if (!copy.Find<Ui::Rect>()) copy.LocalPosition = {};
    copy.LocalRotation = {1, 0, 0, 0};
    copy.LocalScale = glm::vec3(1);
    // Before the listeners and handlers are told, as what they set off in the copy may need its
    // services.
    services.SetInjectSceneObject(copy);
    if (_rawImage) {
        // Clear has switched it off, and it stays off when no template is found.
        _rawImage->SetEnabled(true);
        content.ShowObjectInRawImage(*_rawImage, copy, _type);
    }
    for (IContentIdListener* listener : copy.FindAll<IContentIdListener>())
        listener->SetContentId(id);
    for (const Ref<SceneObject>& object : _handlers) {
        for (ILoadObjectHandler* handler : object->FindAll<ILoadObjectHandler>())
            handler->OnLoad(copy);
    }
}

void TemplateItem::Clear(ContentService* content) {
    // Emptied at once, so a second Clear finds no copy to destroy. Without the service the image
    // is still disabled and the copy still destroyed.
    SceneObject* copy = std::exchange(_inst, {}).Get();
    if (_rawImage && copy && content) content->HideObjectInRawImage(*_rawImage, _type);
    if (_rawImage) _rawImage->SetEnabled(false);
    if (copy == nullptr) return;
    copy->SetActive(false); // it would be seen beside the next one until the frame ends
    Destroy(*copy);
}

void LocaleItem::Load(const ILocalizationService& localization, int id) const {
    TrySet(_state, "Disable");
    if (!_locale && !_text) return;
    std::string text = localization.Get(LocalePrefix.Create(id), _needError);
    // The state began as "Disable" and changes only for a text that isn't empty. An empty text is
    // still written below, which wipes the previous one.
    if (!text.empty()) TrySet(_state, "Enable");
    if (!_locale)
        _text->SetText(text);
    else
        _isKey ? _locale->SetContentKey(text) : _locale->SetContentValue(text, _index);
}

void SpriteItem::Load(ContentService& content, int id) const {
    if (!_image) return;
    auto show = [&](bool isShown) {
        _state ? _state->SetValue(isShown ? "Enable" : "Disable") : _image->SetEnabled(isShown);
    };
    // Hidden first: if no sprite is found, the old one stays in the image but out of sight.
    show(false);
    auto* sprite = content.LoadConfig<Ui::Sprite>(SpritePrefix.Create(id));
    if (sprite == nullptr) return;
    show(true);
    _image->Sprite = sprite;
    // After the sprite is set, since the size is taken from it.
    if (_setNativeSize) _image->SetNativeSize();
}

void TextureItem::Load(ContentService& content, int id) const {
    if (_image) _image->SetValue(id, content.LoadConfig<Texture>(TexturePrefix.Create(id)));
}

void ColorItem::Load(ContentService& content, int id) const {
    const auto* color = content.LoadConfig<Color>(ColorPrefix.Create(id));
    if (_image) _image->Color = color ? *color : Color::White;
    if (_model) _model->Overrides.SetColor("_TeamColor", color ? *color : Color::White);
}

void GradientItem::Load(ContentService& content, int id) const {
    if (!_target) return;
    const auto* found = content.LoadConfig<Gradient>(GradientPrefix.Create(id));
    Gradient gradient = found ? *found : Gradient();
    // These aren't alternatives: a target that has several of the three gets the gradient in each.
    if (auto* effect = _target->Find<Ui::GradientEffect>()) effect->Gradient = gradient;
    if (auto* particles = _target->Find<ParticleSystem>()) particles->ColorOverLifetime = gradient;
    if (auto* image = _target->Find<Ui::ParticleImage>()) image->ColorOverLifetime = gradient;
}

void VideoClipItem::Load(ContentService& content, int id) const {
    if (_player) _player->SetClip(content.LoadConfig<Ui::VideoClip>(VideoClipPrefix.Create(id)));
}

} // namespace Quarvel
