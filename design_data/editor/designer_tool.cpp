/*
 * Carries out one editing command given as words. RunDesignerTool opens the store, lays a registry
 * over its workspace and has Verbs choose a method by the first word; that method takes the other
 * words from left to right. Missing or leftover words bring up the usage. What a verb prints is
 * held back, and both Commit and the printing depend on no error having been counted. "convert"
 * goes straight to ConvertDesign, without store or registry.
 */
#include "design_data/editor/designer_tool.h"

#include <fstream>
#include <sstream>

#include "design_data/authoring/converter.h"
#include "design_data/editor/content_checks.h"
#include "design_data/editor/content_provider.h"
#include "design_data/editor/dialog_editing.h"
#include "design_data/editor/links.h"
#include "design_data/editor/locale_loader.h"
#include "design_data/runtime/root_static.h"
#include "design_data/storage/entity_files.h"
#include "engine/core/log.h"
#include "engine/core/parse_number.h"
#include "engine/time/frame_loop.h"

namespace Quarvel {

namespace {

using Engine::EnumText;
using Engine::JsonText;

constexpr const char* Usage =
    R"(ID is "Hero/Lynx" or a number, FIELD a path of keys and rows ("levels.3.reward.currency"),
VALUE JSON or a bare text.

  convert                               makes static_data.json of the folder Design
  static-data FILE                      the same into a file of your own
  list KIND | show ID
  add KIND NAME | copy ID | rename ID NAME | remove ID | save ID
  set ID FIELD VALUE                    a number, a text, or the name of an enum's value
  link ID FIELD [NAME]                  an entity or a shared rule; without a name, the choices
  link ID FIELD --new NAME | --clone ROW | --remove ROW | --kind KIND
  param ID FIELD PARAMETER [VALUE]      of the shared rule that is called there
  definition add TYPE NAME | set NAME VALUE | rename NAME NEW
  slot add KIND NAME[?] [VALUE] | set KIND NAME[?] [VALUE] | remove KIND NAME
  item add ID NAME | set ID NAME VALUE | remove ID NAME
  refresh                               gives each entity the items of its slots, and no others
  text [add KEY TEXT | remove KEY]
  dropdown TYPE [NAME]                  ControlId, WindowId, StateElementId, SceneObject, TutorialStep
  level SCENE | perk PERK HERO ABILITY [OLD_ABILITY]
  export [GROUP] | import [GROUP]       UI, Entities or Dialogs, to and from the translators
)";

// Isn't derived from std::exception, so RunDesignerTool can answer it with the usage and the code
// 2 instead of a logged error.
struct WrongWords {};

/// Makes the registry the editor's storage while it lives.
class InstalledStorage {
public:
    explicit InstalledStorage(std::shared_ptr<IEditorDataStorage> storage) {
        EditorDataHelper::SetStorage(std::move(storage));
    }
    InstalledStorage(const InstalledStorage&) = delete;
    // Leaves no storage at all instead of the one before, so two of these must not be nested.
    ~InstalledStorage() { EditorDataHelper::SetStorage(nullptr); }
};

// Walks through the words with the cursor _next; the order in which a method calls Word, Id,
// Number and Named is the syntax of its verb. The root, registry, words and stream are held by
// reference and must outlive it.
class Verbs {
public:
    Verbs(const std::filesystem::path& root, EditorDataProcessor& registry,
          const std::vector<std::string>& words, std::ostream& out)
        : _root(root), _registry(registry), _words(words), _out(out) {}

    void Run() {
        // "export" and "import" share one method, which looks at the first word again to tell them
        // apart.
        static const std::map<std::string_view, void (Verbs::*)()> verbs{{"static-data", &Verbs::StaticData},
                                                                         {"list", &Verbs::List},
                                                                         {"show", &Verbs::Show},
                                                                         {"add", &Verbs::Add},
                                                                         {"copy", &Verbs::Copy},
                                                                         {"rename", &Verbs::Rename},
                                                                         {"remove", &Verbs::Remove},
                                                                         {"save", &Verbs::Save},
                                                                         {"set", &Verbs::Set},
                                                                         {"link", &Verbs::Link},
                                                                         {"param", &Verbs::Param},
                                                                         {"definition", &Verbs::Definition},
                                                                         {"slot", &Verbs::Slot},
                                                                         {"item", &Verbs::Item},
                                                                         {"refresh", &Verbs::Refresh},
                                                                         {"text", &Verbs::Text},
                                                                         {"dropdown", &Verbs::Dropdown},
                                                                         {"level", &Verbs::Level},
                                                                         {"perk", &Verbs::Perk},
                                                                         {"export", &Verbs::Sync},
                                                                         {"import", &Verbs::Sync}};
        auto verb = verbs.find(Word());
        if (verb == verbs.end()) throw WrongWords();
        (this->*verb->second)();
        // Finds leftover words only after the verb has changed the registry. That is early enough
        // for edits, since the exception keeps RunDesignerTool from reaching Commit.
        End();
    }

    /// An exchange with the translators went through. The records that it reported and skipped are no
    /// failure.
    bool IsSynced = false;

private:
    bool HasWord() const { return _next < _words.size(); }
    // The reference leads into _words, which isn't changed here, so callers may keep it while they
    // take further words.
    const std::string& Word() { return HasWord() ? _words[_next++] : throw WrongWords(); }
    /// A verb that writes or sends something by itself asks for this first.
    void End() const {
        if (HasWord()) throw WrongWords();
    }
    // The cursor moves only on a match. ++_next gives the new position, which is at least 1 and so
    // counts as true.
    bool Take(std::string_view word) { return HasWord() && _words[_next] == word && ++_next; }
    int Id() { return EntityIdOf(Word(), _registry.Names); }
    int Number() {
        if (auto number = Engine::ParseNumber<int>(Word())) return *number;
        throw WrongWords();
    }
    template<class Enum>
    Enum Named() {
        return static_cast<Enum>(Design::ValueNamed(DescribeEnum(Enum{}), Word()));
    }
    JsonText Value(ContentType type) {
        const std::string& word = Word();
        // Only a word that begins with [, { or a quote is parsed as JSON. Any other becomes a JSON
        // string, so 12 turns into the text "12" and a path needs no quotes from the shell.
        JsonText value = word.find_first_of("[{\"") == 0 ? Engine::Json::Read<JsonText>(word)
                                                         : JsonText{Engine::Json::Write(word)};
        try {
            CheckValue(_root, type, value);
        } catch (const Engine::Json::Error& mistake) {
            // Cuts off the reader's own prefix, as the word and its type are told instead: of
            // "value: wrong sign" the part from position 5 + 2 = 7 on is kept, "wrong sign".
            std::string_view reason = mistake.what();
            throw std::invalid_argument(fmt::format("{0} is no {1}: {2}", word, EnumText(type),
                                                    reason.substr(reason.find(": ") + 2)));
        }
        return value;
    }
    void TellId(int id) {
        // An id of 0 prints nothing.
        if (id != 0) _out << id << '\n';
    }
    void Tell(const NameIds& names) {
        for (const auto& [name, id] : names)
            _out << id << ' ' << name << '\n';
    }

    void StaticData() {
        const std::string& path = Word();
        End();
        // The text is made before the file is opened, because opening empties it: a design that
        // can't be converted leaves an older file as it was.
        std::string text = Design::Serialize(Design::ConvertWhole(_registry.Workspace.Source));
        // Flushing here makes a failed write show in the stream's state; left to the destructor,
        // it would go unnoticed.
        if (std::ofstream file(path, std::ios::binary); !(file << text << std::flush))
            throw std::runtime_error("the file can't be written");
    }
    void List() {
        for (int id : _registry.GetOrderedEntities(Named<EntityType>()))
            _out << id << ' ' << _registry.NameOf(id) << '\n';
    }
    void Add() {
        // Taken in a statement of its own, because C++ doesn't fix the order in which arguments
        // are evaluated: two words taken within one call could be swapped. Rename keeps to this as
        // well.
        auto kind = Named<EntityType>();
        TellId(_registry.AddEntity(kind, Word()));
    }
    void Copy() { TellId(_registry.CopyEntity(Id())); }
    void Rename() {
        int id = Id();
        _registry.RenameEntity(Word(), id);
    }
    void Remove() {
        int id = Id();
        // Dialogs are deleted through DialogEditing, not by RemoveEntity.
        if (_registry.KindOf(id) == EntityType::Dialog) return DialogEditing(_registry).DeleteDialog(id);
        _registry.RemoveEntity(id);
    }
    void Save() { _registry.SaveObject(Id()); }
    void Level() {
        const std::string& scene = Word();
        // Comes first, so that a scene without a file never reaches the registry.
        CheckScene(_root, scene);
        TellId(_registry.SetScene(scene));
    }
    void Perk() {
        // Declarators are evaluated from left to right, so the ids follow the order of the words.
        // Without a fourth word, old is 0.
        int perk = Id(), hero = Id(), ability = Id(), old = HasWord() ? Id() : 0;
        const Design::HeroesStatic& heroes = _registry.Root.HeroesStatic;
        if (std::ranges::count(heroes.HeroCollection.at(hero).Abilities, ability) == 0)
            throw std::invalid_argument(fmt::format("{0} has no ability {1}", _registry.NameOf(hero),
                                                    EntityText(ability, _registry.Names)));
        // If no old ability was named, the first one found with this perk is taken; 0 remains when
        // none has it.
        for (const auto& [id, other] : heroes.AbilityCollection)
            if (old == 0 && std::ranges::count(other.PerkIds, perk) > 0) old = id;
        _registry.SetPerk(perk, hero, ability, old);
    }

    void Show() {
        int id = Id();
        Design::AnyRecord record = _registry.GetEntityForIndex(id);
        const EntityContentData* content = _registry.GetContentEntity(id);
        // An id without a record or without content shows nothing, and that isn't counted as an
        // error.
        if (!record.Value || !content) return;
        _out << EntityText(id, _registry.Names) << '\n';
        for (const Engine::Field& field : record.Type->Record().Fields) {
            // A field that is an entity link shows what it has chosen, joined by commas; any other
            // is written as JSON with its defaults left out.
            auto link = EntityLink::Of(_registry, {field.Type, field.In(record.Value)});
            std::string text = link ? fmt::format("{0}", fmt::join(link->Chosen(), ", "))
                                    : Engine::Json::Write(*field.Type, field.In(record.Value),
                                                          Engine::Json::Defaults::LeaveOut);
            _out << "  " << field.Key << ": " << text << '\n';
        }
        for (ContentType type : AllContentTypes) {
            // Locale items have their texts in Values, while the other types are shown by their
            // raw JSON.
            for (const ContentItem& item : content->Items[type])
                _out << "  " << _registry.EntityTypes.KeyText({type, item.ContentId}) << ": "
                     << (type == ContentType::Locale ? Engine::Json::Write(item.Values) : item.Value.Text)
                     << '\n';
            for (const ContentSlot& slot : ContentProvider(_registry, type).Additionals(id))
                _out << "  " << _registry.EntityTypes.KeyText({type, slot.Type}) << " can be added\n";
        }
    }

    // Takes two words, the id and the path. The result points at the design's own data: what is
    // written through its Value changes the design at once, and the registry must be asked to
    // save.
    Design::AnyRecord Field() {
        Design::AnyRecord record = _registry.GetEntityForIndex(Id());
        return FieldAt(record, Word());
    }

    void Set() {
        using Engine::Shape;
        Design::AnyRecord field = Field();
        std::string text = Word();
        const Engine::Type& type = *field.Type;
        // Brings the word into the JSON that the reader below takes. The name of an enum's value
        // becomes its number, so a name with the value 2 turns into "2", and a text gets quotes.
        // Numbers, true and false pass as they are. The second test relies on the order of Shape:
        // what comes after Text holds more than a single value.
        if (type.Enum) {
            text = std::to_string(Design::ValueNamed(type.Enum(), text));
        } else if (type.Shape == Shape::Text) {
            text = Engine::Json::Write(text);
        } else if (type.Shape > Shape::Text || Design::KindOfLink(type)) {
            throw std::invalid_argument("this field holds no single value; links are set by \"link\"");
        }
        try {
            Engine::Json::Read(text, type, field.Value);
        } catch (const Engine::Json::Error&) {
            // Enums and texts have become fitting JSON above, so what is neither Bool nor Float is
            // described as a whole number.
            const char* asked = type.Shape == Shape::Bool    ? "true or false"
                                : type.Shape == Shape::Float ? "a number"
                                                             : "a whole number";
            throw std::invalid_argument(fmt::format("{0} doesn't fit: this field holds {1}", text, asked));
        }
        _registry.Save();
    }
    // Gives a copy of the call in the field. Link and Param change the copy, and the field stays
    // as it was until they call Write.
    ControllerLink CallAt(Design::AnyRecord field) {
        if (auto call = ControllerLink::Read(_registry.Workspace.Source, field)) return *call;
        throw std::invalid_argument("this field is no link");
    }

    void Link() {
        Design::AnyRecord field = Field();
        // Entity links know all the options; the call of a shared rule, further below, takes only
        // a name. The options are tried before the plain name, or Choose would be given "--new" as
        // a name.
        if (std::optional<EntityLink> link = EntityLink::Of(_registry, field)) {
            if (Take("--new")) return link->Create(Word());
            // Rows count from 1 in the command and from 0 in the link, so "--clone 3" copies the
            // row with index 2.
            if (Take("--clone")) return link->Clone(Number() - 1);
            if (Take("--remove")) return link->RemoveAt(Number() - 1);
            if (Take("--kind")) return link->ChangeKind(Named<EntityType>());
            if (HasWord()) return link->Choose(Word());
            _out << fmt::format("{0}\n", fmt::join(link->Choices(), "\n"));
            return;
        }
        ControllerLink call = CallAt(field);
        // Without a name this only lists the choices, and the field isn't written.
        if (!HasWord()) return Tell(_registry.Names.Of(call.Type));
        call.ChangeValue(_registry.Workspace.Source, Word());
        call.Write(field);
        _registry.Save();
    }

    void Param() {
        Design::AnyRecord field = Field();
        ControllerLink call = CallAt(field);
        const std::string& name = Word();
        // Parameters are addressed by their description; the same function serves the search and
        // the list of known ones in the message.
        auto nameOf = [](const auto& each) -> std::string_view { return each.Declared.Description; };
        auto param = std::ranges::find(call.Params, name, nameOf);
        if (param == call.Params.end()) {
            std::vector<std::string_view> known;
            std::ranges::transform(call.Params, std::back_inserter(known), nameOf);
            throw std::invalid_argument(
                fmt::format("what is called here takes no {0}, but: {1}", name,
                            known.empty() ? "nothing" : fmt::to_string(fmt::join(known, ", "))));
        }
        Design::LinkKind kind = param->Declared.EntityType;
        // The value of a window parameter comes from a dropdown and not from the entities, so its
        // names are looked up there.
        if (param->Declared.Type == Design::ParamType::Window) kind = DropdownType::WindowId;
        if (!HasWord()) return Tell(_registry.Names.Of(kind));
        const std::string& value = Word();
        // The number counts only for a parameter of the type Value. For the others even a word
        // like "7" goes to IdOf, which gives 0 for an unknown name.
        if (auto number = Engine::ParseNumber<int>(value); param->Declared.Type != Design::ParamType::Value)
            param->Value = _registry.Names.IdOf(kind, value);
        else if (number)
            param->Value = *number;
        else
            throw std::invalid_argument(fmt::format("{0} is no whole number", value));
        // A plain value may be 0, but for a name this means unknown. Thrown before Write, so the
        // field keeps its old call.
        if (param->Value == 0 && param->Declared.Type != Design::ParamType::Value)
            throw std::invalid_argument(_registry.Names.Missing(kind, value));
        // Of three parameters, setting the third makes this true, and setting the first or second
        // makes it false.
        call.IsLastParamSet = param + 1 == call.Params.end();
        call.Write(field);
        _registry.Save();
    }

    static void CheckNew(const std::string& name, bool isTaken) {
        Design::CheckName(name);
        if (isTaken) throw std::invalid_argument(name + " is there already");
    }
    const std::string& NewAmong(const NameIds& names) {
        const std::string& name = Word();
        CheckNew(name, names.contains(name));
        return name;
    }
    const std::string& NewDefinition(ContentType type) {
        const std::string& name = Word();
        CheckNew(name, _registry.EntityTypes.FindDefinition(type, name));
        return name;
    }
    void Definition() {
        if (Take("add")) {
            auto type = Named<ContentType>();
            return ContentProvider(_registry, type).AddDefault(NewDefinition(type));
        }
        // Both operations find the definition in the same way and differ only in what they
        // replace. Take leaves the cursor in place when the word is another, so "set" can be tried
        // next.
        bool isRename = Take("rename");
        if (!isRename && !Take("set")) throw WrongWords();
        auto [type, id] = _registry.EntityTypes.Resolve(Word());
        // Refers to the entry in the registry's list, so the assignments below change it in place.
        ContentDefinition& definition =
            *std::ranges::find(_registry.EntityTypes.Definitions[type], id, &ContentDefinition::Type);
        if (isRename)
            definition.Name = NewDefinition(type);
        else
            definition.Default = Value(type);
        _registry.Save();
    }

    void Slot() {
        const std::string& operation = Word();
        auto kind = Named<EntityType>();
        std::string_view name = Word();
        // A question mark at the end marks the slot as additional. The flag counts as 1 in the
        // length: "Glow?" has 5 characters, and 4 are kept for the lookup.
        bool isAdditional = name.ends_with('?');
        auto [type, id] = _registry.EntityTypes.Resolve(name.substr(0, name.size() - isAdditional));
        const ContentDefinition& definition = *_registry.EntityTypes.FindDefinition(type, id);
        ContentProvider provider(_registry, type);
        if (operation == "add") {
            // A kind without a collection has nothing taken, so CheckNew lets it pass;
            // AddToCollection then throws for it.
            const EntityCollectionsData* slots = _registry.EntityTypes.FindCollection(kind);
            CheckNew(definition.Name, slots && slots->Find(type, id));
            return provider.AddToCollection(kind, definition.Name, isAdditional,
                                            HasWord() ? Value(type) : definition.Default);
        }
        if (operation != "set" && operation != "remove") throw WrongWords();
        // Throws when the kind has no such slot, so "set" can't create one.
        ContentSlot& slot = provider.Slot(kind, id);
        // Must return at once, because the removal makes the reference slot stale.
        if (operation == "remove") return provider.RemoveFromCollection(kind, id);
        if (HasWord()) slot.Default = Value(type);
        // Makes the slot additional for now; if it is to be required, GiveToAll clears the flag
        // again and gives the item to those that lack it. Entities that have the item keep their
        // value even when the default is a new one.
        slot.IsAdditional = true;
        if (!isAdditional) provider.GiveToAll(kind, id);
        _registry.Save();
    }

    void Item() {
        const std::string& operation = Word();
        int entity = Id();
        auto [type, id] = _registry.EntityTypes.Resolve(Word());
        ContentProvider provider(_registry, type);
        // Throws when the entity's kind has no slot for this content, so an item can't be set
        // without one.
        const ContentSlot& slot = provider.Slot(_registry.KindOf(entity), id);
        // Searches anew at each call: SetEntityContent may add the item in between, and a pointer
        // kept from before would miss it.
        auto item = [&] { return _registry.Content.GetEntity(entity)->Find(type, id); };
        if (operation == "remove") {
            // RemoveEntityContent would silently keep such an item, so the refusal is told here.
            if (!slot.IsAdditional)
                throw std::invalid_argument("every entity of the kind must have this item");
            return provider.RemoveEntityContent(entity, id);
        }
        if (operation != "add" && operation != "set") throw WrongWords();
        if (operation == "add" && item()) throw std::invalid_argument("the entity has this item already");
        // For "add" this is the whole work. For "set" it makes sure that there is an item whose
        // translations the code below can read and keep.
        if (!item()) provider.SetEntityContent(entity, id, slot.Default);
        if (operation == "add") return;
        JsonText value = Value(type);
        // One text is what players of the English game read; other translations stay.
        if (type == ContentType::Locale && value.Text.starts_with('"')) {
            // Works on a copy of the translations: SourceEn takes the new text and En is emptied,
            // so that no older English text stands beside it. The whole set then goes back as
            // JSON, since SetEntityContent replaces all of them.
            LocaleValues values = item()->Values;
            values.Write(LocaleType::SourceEn, Engine::Json::Read<std::string>(value.Text));
            values[LocaleType::En].clear();
            value.Text = Engine::Json::Write(values);
        }
        provider.SetEntityContent(entity, id, value);
    }

    /// Links need nothing: one that leads nowhere is refused when the design is read.
    void Refresh() {
        for (EntityContentData& content : _registry.Content.Entities) {
            EntityType kind = _registry.Names.KindOf(content.EntityId);
            // Content whose id has no kind is left as it is, as there are no slots to measure it
            // by.
            if (kind == EntityType::None) continue;
            EntityCollectionsData collection = _registry.EntityTypes.GetCollection(kind);
            for (ContentType type : AllContentTypes)
                ContentProvider(_registry, type).Revalidate(collection, content);
        }
        // Revalidate doesn't save, so this one request covers all the entities.
        _registry.Save();
    }

    void Text() {
        if (Take("remove")) return _registry.RemoveLocale(Word());
        if (Take("add")) {
            const std::string& key = Word();
            CheckNew(key, _registry.Workspace.Catalog.Locales.Items.contains(key));
            const std::string& text = Word();
            // Checked as a locale value before it is added, so a text of which nothing would be
            // seen is refused.
            CheckValue(_root, ContentType::Locale, {Engine::Json::Write(text)});
            return _registry.AddLocale(key, text);
        }
        // An unknown word after "text" leads here as well, but End then throws for it and the list
        // is never printed.
        _out << fmt::format("{0}\n", fmt::join(_registry.GetLocales(), "\n"));
    }

    void Dropdown() {
        // These two belong to LevelDropdownType, so they must be taken by name before Named reads
        // the word as a DropdownType.
        bool isStep = Take("TutorialStep");
        if (isStep || Take("SceneObject")) {
            auto type = isStep ? LevelDropdownType::TutorialStep : LevelDropdownType::SceneObject;
            // The list is fetched again after a name is added, so that what is printed includes
            // it.
            if (HasWord()) _registry.AddLevelNameId(type, NewAmong(_registry.GetLevelNameIds(type)));
            return Tell(_registry.GetLevelNameIds(type));
        }
        auto type = Named<DropdownType>();
        if (HasWord()) _registry.AddDropdown(type, NewAmong(_registry.GetDropdown(type)));
        Tell(_registry.GetDropdown(type));
    }

    Engine::Task<> Await(bool isImport, std::optional<GridlyMetaType> group) {
        // Chooses the function first and then calls it; without a group, an empty optional is
        // handed on.
        Engine::Task<bool> sync = (isImport ? LocaleLoader::Import : LocaleLoader::Export)(_registry, group);
        IsSynced = co_await sync;
        // Waits for a frame of the main loop, so that Stop is called from within Run even if the
        // exchange was over before Sync got there.
        co_await Engine::MainLoop().NextFrame();
        Engine::MainLoop().Stop();
    }
    void Sync() {
        auto group = HasWord() ? std::optional(Named<GridlyMetaType>()) : std::nullopt;
        End();
        // Whatever isn't "import" counts as an export, which holds because Run sends only these
        // two words here. The task is kept in a variable while the loop runs.
        Engine::Task<> sync = Await(_words[0] == "import", group);
        Engine::MainLoop().Run();
    }

    const std::filesystem::path& _root;
    EditorDataProcessor& _registry;
    const std::vector<std::string>& _words;
    // Index of the next word; it only grows, and stops at the number of words.
    std::size_t _next = 0;
    std::ostream& _out;
};

} // namespace

// Returns 0 when all went well, 1 when errors were counted, and 2 when the words make no command.
int RunDesignerTool(const std::filesystem::path& root, const std::vector<std::string>& words,
                    std::ostream& out) {
    // Must live from the start: some refusals, such as those of ContentProvider::AddDefault, are
    // only logged, and this count is what makes the command fail.
    ErrorCount errors;
    try {
        // Comes before the store, whose constructor throws when the files have mistakes;
        // ConvertDesign logs them one by one instead.
        if (words == std::vector<std::string>{"convert"}) {
            ConvertDesign(root);
            return errors.Value > 0;
        }
        FileDesignStore store(root);
        // Built on the store's workspace, so the store is declared first. On leaving, the editor's
        // storage is reset, then this pointer is dropped, and the store goes last.
        auto registry = std::make_shared<EditorDataProcessor>(store.Workspace, &store);
        InstalledStorage installed(registry);
        std::ostringstream told; // which a failure would make untrue
        Verbs verbs(root, *registry, words, told);
        verbs.Run();
        // Forgets what was logged during an exchange that went through, or its skipped records
        // would prevent Commit.
        if (verbs.IsSynced) errors.Value = 0;
        if (errors.Value == 0) registry->Commit();
        // Asks again, because Commit may have logged errors of its own; then nothing is printed.
        if (errors.Value == 0) out << told.str();
    } catch (const WrongWords&) {
        out << Usage;
        return 2;
    } catch (const std::exception& error) {
        // Logging raises the count, so the return below gives 1.
        Engine::Log::Error("{0}", error.what());
    }
    return errors.Value > 0;
}

} // namespace Quarvel
