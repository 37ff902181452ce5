/*
 * Fills the places of a view with the pieces that belong to an entity's id. Check sorts the short
 * notation, a definition's name and its target, into one list for each kind. SetValue loads these
 * lists for an id and then makes the `_onChangeId` calls. Check has to come first, since short
 * items aren't loaded before they are sorted.
 */
#include "client/view_components/content/content_component.h"

#include <fmt/format.h>

#include "client/services/locale/localization_service.h"
#include "client/view_components/states/state_component.h"
#include "client/view_components/texts/locale_component.h"
#include "client/view_components/widgets/currency_particle_spawner.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT_AS(ContentComponent, "Content");

namespace {

// Tries the kinds in the order of the enum and takes the first for which PrefixOf doesn't throw.
std::pair<ContentType, int> DefinitionCalled(const std::string& name) {
    for (const EnumName& kind : DescribeEnum(ContentType{}).Names) {
        try {
            return {ContentType(kind.Value), PrefixOf(ContentType(kind.Value), name)};
        } catch (const std::exception&) {
            // It may be of the next kind.
        }
    }
    throw std::runtime_error("there is no such definition");
}

template<class T>
Ref<T> PartOf(const SceneObject& target) {
    if (T* part = target.Find<T>()) return part;
    throw std::runtime_error(fmt::format("{0} has no {1}", target.Name, TypeName<T>()));
}

} // namespace

void ContentComponent::Check(Reporter report) {
    // The exchange empties the map, so a second Check adds nothing twice. Each entry has its own
    // try: a bad one is reported and the rest are still added.
    for (const auto& [definition, target] : std::exchange(_shortItems, {})) {
        try {
            if (target) AddItem(definition, *target);
        } catch (const std::exception& reason) {
            report(fmt::format("{0}: {1}", definition, reason.what()));
        }
    }
}

void ContentComponent::AddItem(const std::string& definition, SceneObject& target) {
    auto [kind, prefix] = DefinitionCalled(definition);
    switch (kind) {
    case ContentType::Template:
        // The target becomes the pivot, but if it has a raw image, TemplateItem uses that in its
        // place.
        return _templates.push_back({{prefix}, &target, target.Find<Ui::RawImage>()});
    case ContentType::Locale:
        // A locale element is preferred to a label, and the label is then left empty.
        if (auto* locale = target.Find<LocaleComponent>()) return _locales.push_back({{prefix}, {}, locale});
        return _locales.push_back({{prefix}, PartOf<Ui::Label>(target)});
    case ContentType::Sprite:
        return _sprites.push_back({{prefix}, PartOf<Ui::Image>(target)});
    case ContentType::Texture:
        return _textures.push_back({{prefix}, PartOf<CurrencyParticleSpawner>(target)});
    case ContentType::Color:
        // A renderer is looked for first; only without one must there be a graphic.
        if (auto* model = target.Find<Renderer>()) return _colors.push_back({{prefix}, {}, model});
        return _colors.push_back({{prefix}, PartOf<Ui::Graphic>(target)});
    case ContentType::Gradient:
        return _gradients.push_back({{prefix}, &target});
    case ContentType::VideoClip:
        return _videoClips.push_back({{prefix}, PartOf<Ui::VideoPlayer>(target)});
    }
}

void ContentComponent::SetValue(int id) {
    // The id is stored in either case. The same id loads again unless `_noForceRefresh` is set.
    if (std::exchange(_current, id) == id && _noForceRefresh) return;
    for (TemplateItem& item : _templates)
        item.Load(Services(), id);
    for (const LocaleItem& item : _locales)
        item.Load(Use<ILocalizationService>(), id);
    auto load = [&](const auto& items) {
        for (const auto& item : items)
            item.Load(Use<ContentService>(), id);
    };
    load(_sprites);
    load(_textures);
    load(_colors);
    load(_gradients);
    load(_videoClips);
    // Last, so that whoever is called finds the new pieces in place.
    Invoke(_onChangeId, std::to_string(id));
}

void ContentComponent::Dispose() {
    BaseElement::Dispose();
    for (TemplateItem& item : _templates)
        item.Clear(TryUse<ContentService>());
    // With the copies gone, the same id must load again even under `_noForceRefresh`.
    _current = -1;
}

} // namespace Quarvel
