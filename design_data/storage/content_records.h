// Content has three layers. A definition names a piece of content ("Icon"), a slot says that the entities of
// a kind carry it, and an item is its value for one entity.
//
// Values stay JSON here; the content service makes sprites, colours and templates of them.
#pragma once

#include "design_data/storage/content_id.h"
#include "foundation/contracts/entity_type.h"

namespace Quarvel {

/// In the order in which they are listed for people.
constexpr std::array AllContentTypes{ContentType::Locale,   ContentType::Sprite, ContentType::Template,
                                     ContentType::Texture,  ContentType::Color,  ContentType::Gradient,
                                     ContentType::VideoClip};

/// A list for each kind of content.
template<class T>
class ByContentType {
public:
    std::vector<T>& operator[](ContentType type) { return _lists.at(static_cast<std::size_t>(type)); }
    const std::vector<T>& operator[](ContentType type) const {
        return _lists.at(static_cast<std::size_t>(type));
    }

private:
    std::array<std::vector<T>, AllContentTypes.size()> _lists;
};

/// One text in all languages.
struct LocaleValues {
    std::array<std::string, 3> Texts;

    std::string& operator[](LocaleType type) { return Texts.at(static_cast<std::size_t>(type)); }
    const std::string& operator[](LocaleType type) const { return Texts.at(static_cast<std::size_t>(type)); }
    /// The source text also takes the place of what nobody has written yet in the other languages.
    void Write(LocaleType type, std::string text);
    /// The source text where the language has none.
    const std::string& Shown(LocaleType type) const {
        return (*this)[type].empty() ? Texts[0] : (*this)[type];
    }
    bool operator==(const LocaleValues&) const = default;
};

/// What a new text says until somebody writes it: "[Lynx_Name]".
std::string TemplateText(std::string_view owner, std::string_view definition);
bool IsTemplateText(std::string_view text);

/// The groups in which texts go to the translators.
enum class GridlyMetaType { UI, Entities, Dialogs };
ENUM_NAMES(GridlyMetaType, UI, Entities, Dialogs);

struct ContentDefinition {
    int Type = 0; ///< its id
    std::string Name;
    Engine::JsonText Default;
};

struct ContentSlot {
    int Type = 0; ///< the id of its definition
    Engine::JsonText Default;
    bool IsAdditional = false; ///< an entity may do without it
    GridlyMetaType ViewId = GridlyMetaType::Entities;
};

struct ContentItem {
    int ContentId = 0; ///< the id of its definition
    Engine::JsonText Value;
    // A text has these in place of a value:
    LocaleValues Values;
    Engine::OrderedMap<std::string, std::string> Meta; ///< what translators are told about it

    std::string File; ///< where it is written; empty: with its owner

    /// Whether there is something to show, and all of it has been written by somebody.
    bool IsFilled() const;
    bool operator==(const ContentItem&) const = default;
};

struct EntityCollectionsData {
    EntityType Type{};
    ByContentType<ContentSlot> Slots;

    const ContentSlot* Find(ContentType type, int contentId) const;
};

/// The content of an entity, a match parameter or a group of perks.
struct EntityContentData {
    int EntityId = 0;
    std::string Name;
    ByContentType<ContentItem> Items;
    std::vector<int> Params; ///< the ids of the figures that the lobby shows of it
    std::string File;        ///< the first that names it; empty: the one of its kind

    const ContentItem* Find(ContentType type, int contentId) const;
    ContentItem* Find(ContentType type, int contentId);
};

struct ParamsContentData {
    struct Data : EntityContentData {
        MatchParamType Type{};
    };
    /// Perks that share their look.
    struct PerkData : EntityContentData {
        std::vector<int> Perks;
    };

    std::vector<Data> Values;
    std::vector<PerkData> PerkValues;

    /// A group with the next id, for the caller to add.
    PerkData AddPerkValue() const;
};

} // namespace Quarvel

/// "Buy", or ["Buy", "Купить"].
template<>
struct Engine::WrittenAs<Quarvel::LocaleValues> {
    using Form = JsonText;
    static Form Save(const Quarvel::LocaleValues& values);
    static void Load(const Form& form, Quarvel::LocaleValues& values);
};
