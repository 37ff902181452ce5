// Shows an entity, of which a view tells it only the id. Content says which piece goes where:
//
//     "Content": {"Name": "./Title", "Icon": "./Picture", "Color": "./Plate"}
//
// The keys are the definitions of Data/EntityTypes.json. Items with options stand in the lists of their kind:
// "_locales": [{"LocalePrefix": "Story", "_text": "./Story", "_needError": false}].
#pragma once

#include "client/elements/base_element.h"
#include "client/view_components/content/content_items.h"
#include "engine/scenes/call.h"
#include "engine/scenes/checked.h"

namespace Quarvel {

class ContentComponent final : public BaseElement, public Engine::IChecked {
public:
    void SetValue(int id);
    /// Destroys the copies of templates.
    void Dispose() override;
    void Check(Reporter report) override;

private:
    /// Puts the item into the list of its definition's kind. Throws when that can't be shown there.
    void AddItem(const std::string& definition, Engine::SceneObject& target);

    Engine::OrderedMap<std::string, Engine::Ref<Engine::SceneObject>> _shortItems; ///< until they are checked
    std::vector<TemplateItem> _templates;
    std::vector<LocaleItem> _locales;
    std::vector<SpriteItem> _sprites;
    std::vector<TextureItem> _textures;
    std::vector<ColorItem> _colors;
    std::vector<GradientItem> _gradients;
    std::vector<VideoClipItem> _videoClips;
    bool _noForceRefresh = false; ///< the id that is shown isn't shown anew
    std::vector<Engine::Call> _onChangeId;
    int _current = -1;

    FIELDS(ContentComponent, FIELD_AS(_shortItems, "*"), _templates, _locales, _sprites, _textures, _colors,
           _gradients, _videoClips, _noForceRefresh, _onChangeId);
    ACTIONS(ContentComponent, SetValue);
};

/// For an element that a template may leave out.
inline void TrySet(const Engine::Ref<ContentComponent>& content, int id) {
    if (content) content->SetValue(id);
}

} // namespace Quarvel
