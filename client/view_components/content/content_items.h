// The pieces that a content element shows of an entity, each with the place where it goes. One whose target
// is missing is passed over.
#pragma once

#include "client/services/content/content_service.h"
#include "client/services/content/load_handlers.h"
#include "engine/rendering/renderer.h"

namespace Engine::Ui {
class Label;
}

namespace Quarvel {

class CurrencyParticleSpawner;
class ILocalizationService;
class LocaleComponent;
class StateComponent;

/// A copy of the entity's template, below a pivot or on a stage that a raw image shows.
struct TemplateItem {
    ContentPrefixId<ContentType::Template> TemplatePrefix;
    Engine::Ref<Engine::SceneObject> _pivot;
    Engine::Ref<Engine::Ui::RawImage> _rawImage; ///< in place of the pivot
    RawVisualizeType _type{};
    std::vector<Engine::Ref<Engine::SceneObject>> _handlers; ///< their ILoadObjectHandlers hear of each copy
    FIELDS(TemplateItem, TemplatePrefix, _pivot, _rawImage, _type, _handlers);

    void Load(DependencyManager& services, int id);
    /// The service may be gone.
    void Clear(ContentService* content);

    Engine::Ref<Engine::SceneObject> _inst;
};

struct LocaleItem {
    ContentPrefixId<ContentType::Locale> LocalePrefix;
    Engine::Ref<Engine::Ui::Label> _text;
    Engine::Ref<LocaleComponent> _locale; ///< in place of the label: the text is its value of that index
    int _index = 0;
    bool _isKey = false; ///< or it is the text that the locale element's later values go into
    bool _needError = true;
    Engine::Ref<StateComponent> _state; ///< "Enable" with a text, else "Disable"
    FIELDS(LocaleItem, LocalePrefix, _text, _locale, _index, _isKey, _needError, _state);

    void Load(const ILocalizationService& localization, int id) const;
};

struct SpriteItem {
    ContentPrefixId<ContentType::Sprite> SpritePrefix;
    Engine::Ref<Engine::Ui::Image> _image;
    Engine::Ref<StateComponent> _state; ///< "Enable" or "Disable"; without one the image itself is switched
    bool _setNativeSize = false;
    FIELDS(SpriteItem, SpritePrefix, _image, _state, _setNativeSize);

    void Load(ContentService& content, int id) const;
};

struct TextureItem {
    ContentPrefixId<ContentType::Texture> TexturePrefix;
    Engine::Ref<CurrencyParticleSpawner> _image;
    FIELDS(TextureItem, TexturePrefix, _image);

    void Load(ContentService& content, int id) const;
};

struct ColorItem {
    ContentPrefixId<ContentType::Color> ColorPrefix;
    Engine::Ref<Engine::Ui::Graphic> _image;
    Engine::Ref<Engine::Renderer> _model; ///< whose parts of the role "team" take it
    FIELDS(ColorItem, ColorPrefix, _image, _model);

    void Load(ContentService& content, int id) const;
};

struct GradientItem {
    ContentPrefixId<ContentType::Gradient> GradientPrefix;
    /// With a gradient effect, a particle system or a particle image.
    Engine::Ref<Engine::SceneObject> _target;
    FIELDS(GradientItem, GradientPrefix, _target);

    void Load(ContentService& content, int id) const;
};

struct VideoClipItem {
    ContentPrefixId<ContentType::VideoClip> VideoClipPrefix;
    Engine::Ref<Engine::Ui::VideoPlayer> _player;
    FIELDS(VideoClipItem, VideoClipPrefix, _player);

    void Load(ContentService& content, int id) const;
};

} // namespace Quarvel
