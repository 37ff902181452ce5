/*
 * Builds scenes, templates, assets and records from JSON in which parameters have already been
 * replaced. MakeScene, Make or MakeRecord must come first: they queue each set of fields in
 * _unfilled, as raw text with a pointer to where it belongs. Fill then reads the queue, so
 * whatever was made has to live until it is done. Templates within come from TreeCopy or, when
 * given values, from a nested reader that runs both passes itself. _current marks the entry being
 * filled, for messages and for the paths that Follow resolves.
 */
#include "engine/scenes/content_reader.h"

#include "engine/core/log.h"
#include "engine/core/text_files.h"
#include "engine/math/rotation.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/authoring.h"
#include "engine/scenes/checked.h"
#include "engine/scenes/mirrored.h"
#include "engine/scenes/tree_copy.h"

namespace Engine {

namespace {

/// All parameters that the text of a template declares, with the given values in place of the defaults.
NamedValues ParametersOf(const std::string& text, const NamedValues& given) {
    NamedValues parameters;
    // Without a $ nothing can use a parameter, and a text that doesn't begin with a brace declares
    // none; both are spared the extra parsing. The $ also ensures that find_first_not_of finds
    // something.
    if (text.find('$') != text.npos && text[text.find_first_not_of(" \t\r\n")] == '{') {
        auto content = Json::Read<NamedValues>(text);
        if (content.contains("Parameters")) {
            for (const auto& [name, value] : Json::Read<NamedValues>(content.at("Parameters").Text)) {
                // A default may use parameters before it: if Size is given as 5, a later one with
                // the default $Size becomes 5, whatever Size's own default is. Given values are
                // taken as they are.
                JsonText chosen{given.contains(name) ? given.at(name).Text
                                                     : ReplaceNames(value.Text, parameters)};
                parameters[name] = std::move(chosen);
            }
        }
    }
    for (const auto& [name, value] : given) {
        if (!parameters.contains(name)) throw std::runtime_error("it has no parameter " + name);
    }
    return parameters;
}

void AddCompanions(SceneObject& object) {
    for (const INeedsCompanion* component : object.FindAll<INeedsCompanion>()) {
        // The exact type counts, not a derived one. Looking again for each component keeps two
        // that need the same companion from adding it twice.
        auto isIt = [&](const auto& other) { return &other->TypeInfo() == &component->Companion(); };
        if (std::ranges::none_of(object.Components(), isIt)) object.Add(component->Companion());
    }
}

void MirrorChildren(SceneObject& object) {
    for (const auto& child : object.Children()) {
        const glm::quat turn = child->LocalRotation;
        child->LocalPosition.x *= -1;
        // Mirroring across x keeps turns about x and reverses those about y and z: 90 degrees
        // about y becomes -90. Doing so in each child's own frame, level by level, mirrors the
        // whole; the object passed in stays as it is.
        child->LocalRotation = {turn.w, turn.x, -turn.y, -turn.z};
        for (IMirrored* component : child->FindAll<IMirrored>())
            component->Mirror();
        MirrorChildren(*child);
    }
}

bool IsLeftOut(const ObjectEntry& entry) {
    // Compared as written, after parameters have been replaced; 0.0 would keep the entry.
    constexpr std::string_view nothing[] = {"false", "0", "\"\"", "[]"};
    return entry.If && std::ranges::count(nothing, entry.If->Text) > 0;
}

} // namespace

ContentReader::ContentReader(const std::filesystem::path& file, const NamedValues& values,
                             const std::string& each)
    : _file(file.string()) {
    auto text = ReadText(file);
    if (!text) throw std::runtime_error("there is no file " + _file);
    NamedValues parameters = ParametersOf(*text, values);
    // Set after ParametersOf, which would refuse it as undeclared. The quotes make it a JSON text.
    if (!each.empty()) parameters["Each"].Text = '"' + each + '"';
    _text = ReplaceNames(*text, parameters);
}

ContentReader ContentReader::OfText(std::string name, std::string_view text) {
    ContentReader reader;
    reader._file = std::move(name);
    reader._text = ReplaceNames(text);
    return reader;
}

template<class... Args>
void ContentReader::Report(fmt::format_string<Args...> text, Args&&... args) const {
    std::string place = _file;
    if (_current && _current->Holder) place += ", " + _current->Holder->Object().Path();
    if (_current) place += fmt::format(", {0}", _current->TypeName);
    if (_user) place += ", as used by " + _user->_file;
    Log::Error("{0}: {1}", place, fmt::format(text, std::forward<Args>(args)...));
}

// ---- the first pass

void ContentReader::MakeScene(SceneObject& top) {
    std::vector<ObjectEntry> entries;
    Json::Read(_text, TypeOf<std::vector<ObjectEntry>>, &entries, this);
    AddChildren(entries, top);
}

std::unique_ptr<Referable> ContentReader::Make() {
    // An asset is its type with its fields; everything else is an object.
    auto content = Json::Read<OrderedMap<std::string, JsonText>>(_text);
    // A single key that is no field of ObjectEntry names a type. So {"Light": {}} is read as an
    // asset, while {"Components": {"Light": {}}} is an object with one component.
    if (content.size() == 1 && !ObjectEntry::DescribeRecord().Find(content.begin()->first)) {
        const auto& [name, fields] = *content.begin();
        const ContentType* type = ContentTypes::Find(name);
        if (type == nullptr) throw std::runtime_error("there is no asset type " + name);
        auto asset = type->Make();
        Add(*type, *asset, fields.Text);
        return asset;
    }
    ObjectEntry entry;
    Json::Read(_text, TypeOf<ObjectEntry>, &entry, this);
    auto root = MakeObject(entry);
    Apply(entry, *root);
    return root;
}

void ContentReader::MakeRecord(const Type& type, void* record) {
    std::string_view name = type.Record().Name;
    auto content = Json::Read<OrderedMap<std::string, JsonText>>(_text);
    auto fields = content.find(std::string(name));
    if (fields == content.end()) throw std::runtime_error(fmt::format("there is no {0} in it", name));
    _unfilled.push_back({name, &type, record, fields->second.Text});
}

void ContentReader::Add(const ContentType& type, Referable& target, std::string text) {
    // A lone value is that of the first field.
    const std::vector<Field>& fields = type.Fields->Record().Fields;
    // With a first field Speed, 5 becomes {"Speed":5}; if that field is a list Names, "a" becomes
    // {"Names":["a"]}. A value in braces is taken for the whole record.
    if (!text.starts_with('{') && text != "null" && !fields.empty()) {
        if (fields.front().Type->Shape == Shape::List && !text.starts_with('[')) text = "[" + text + "]";
        text = fmt::format("{{\"{0}\":{1}}}", fields.front().Key, text);
    }
    _unfilled.push_back({type.Name, type.Fields, type.FieldsIn(target), std::move(text),
                         dynamic_cast<SceneComponent*>(&target)});
}

std::unique_ptr<SceneObject> ContentReader::MakeObject(const ObjectEntry& entry) {
    if (entry.Template.empty()) return std::make_unique<SceneObject>();
    auto object = entry.With.empty() ? MakeCopy(entry) : MakeWithValues(entry);
    // By now the template's fields are filled, so Mirror works on their final values. What the
    // entry itself says is applied later and isn't mirrored.
    if (entry.Mirror) MirrorChildren(*object);
    return object;
}

std::unique_ptr<SceneObject> ContentReader::MakeCopy(const ObjectEntry& entry) {
    // Null also stands for a template that contains itself. The empty object below lets the rest
    // of the entry apply.
    if (auto* original = As<SceneObject>(Assets::LoadWhole(entry.Template))) return TreeCopy::Make(*original);
    Report("there is no template {0}", entry.Template);
    return std::make_unique<SceneObject>();
}

std::unique_ptr<SceneObject> ContentReader::MakeWithValues(const ObjectEntry& entry) {
    try {
        ContentReader reader(Assets::Root() / (entry.Template + ".json"), entry.With);
        // Set before Make, which may read further templates: the chain of users is what stops two
        // templates that use each other from recursing forever.
        reader._user = this;
        for (const ContentReader* user = this; user; user = user->_user) {
            if (user->_file == reader._file) throw std::runtime_error("it is made of itself");
        }
        std::unique_ptr<Referable> made = reader.Make();
        if (!dynamic_cast<SceneObject*>(made.get())) throw std::runtime_error("it is an asset");
        // Filled before the user's entry is applied, so that the user's fields are read later and
        // win.
        reader.Fill();
        return std::unique_ptr<SceneObject>(static_cast<SceneObject*>(made.release()));
    } catch (const std::exception& reason) {
        Report("the template {0}: {1}", entry.Template, reason.what());
        return std::make_unique<SceneObject>();
    }
}

void ContentReader::Apply(const ObjectEntry& entry, SceneObject& object) {
    if (entry.Name) object.Name = *entry.Name;
    if (entry.Active) object.SetActive(*entry.Active);
    if (entry.Layer) object.Layer = *entry.Layer;
    if (entry.Position) object.LocalPosition = *entry.Position;
    if (entry.Rotation) object.LocalRotation = Math::FromEuler(*entry.Rotation);
    if (entry.Scale) object.LocalScale = *entry.Scale;
    // The order matters: companions come after what was written, so an authored one is used, and
    // before Disable, which can then switch them off. A type named in both maps is changed by the
    // second, not added again.
    AddComponents(entry.Components, object);
    AddComponents(entry.Others, object);
    AddCompanions(object);
    Disable(entry.Disabled, object);
    AddChildren(entry.Children, object);
}

void ContentReader::AddComponents(const NamedValues& components, SceneObject& object) {
    for (const auto& [name, text] : components) {
        const ContentType* type = ContentTypes::Find(name);
        if (type == nullptr) {
            Report("{0} has a component of the unknown type {1}", object.Path(), name);
            continue;
        }
        std::vector<JsonText> several{text};
        if (text.Text.starts_with('[')) several = Json::Read<std::vector<JsonText>>(text.Text);
        // Those that came with the template are changed, in their order.
        std::vector<SceneComponent*> inherited = object.FindAll<SceneComponent>();
        std::erase_if(inherited, [&](SceneComponent* component) { return &component->TypeInfo() != type; });
        for (std::size_t i = 0; i < several.size(); i++) {
            // With two of a type from the template and a list of three, the first two are changed
            // and one is added. An empty list changes nothing.
            SceneComponent& component = i < inherited.size() ? *inherited[i] : object.Add(*type);
            Add(*type, component, several[i].Text);
        }
    }
}

void ContentReader::Disable(const std::vector<std::string>& types, SceneObject& object) {
    for (const std::string& name : types) {
        bool isFound = false;
        for (SceneComponent* component : object.FindAll<SceneComponent>()) {
            if (component->TypeInfo().Name != name) continue;
            component->SetEnabled(false);
            isFound = true;
        }
        if (!isFound) Report("{0} has no component {1} to disable", object.Path(), name);
    }
}

void ContentReader::AddChildren(const std::vector<ObjectEntry>& entries, SceneObject& object) {
    // An entry changes the child of its name that came with the template; others are new.
    std::vector<SceneObject*> inherited;
    // Taken before the loop, so that two new entries of one name make two children.
    for (auto& child : object.Children())
        inherited.push_back(child.get());
    for (const ObjectEntry& entry : entries) {
        // A child that came with the template stays as it is when its entry is left out.
        if (IsLeftOut(entry)) continue;
        if (entry.Name && entry.Name->starts_with("./")) {
            ApplyBelow(entry, object);
            continue;
        }
        auto same = std::find_if(inherited.begin(), inherited.end(),
                                 [&](SceneObject* child) { return entry.Name == child->Name; });
        if (same != inherited.end()) {
            Apply(entry, **same);
            // Each child is used once: of two called Slot, the second entry of that name changes
            // the second.
            inherited.erase(same);
        } else {
            // Adopted before Apply, so that messages can give its full path.
            Apply(entry, object.Adopt(MakeObject(entry)));
        }
    }
}

void ContentReader::ApplyBelow(const ObjectEntry& entry, SceneObject& object) {
    SceneObject* below = object.FindByPath(*entry.Name);
    if (below == nullptr) return Report("{0} has no {1}", object.Path(), *entry.Name);
    // Apply would otherwise rename the object to the path.
    ObjectEntry nameless = entry;
    nameless.Name.reset();
    Apply(nameless, *below);
}

// ---- the second pass

void ContentReader::Fill() {
    for (const Unfilled& unfilled : _unfilled) {
        _current = &unfilled;
        try {
            Json::Read(unfilled.Text, *unfilled.Fields, unfilled.Record, this);
        } catch (const std::exception& reason) {
            Report("{0}", reason.what());
        }
    }
    // A separate loop, since a check may look at components that come later in the queue.
    for (const Unfilled& unfilled : _unfilled) {
        _current = &unfilled;
        auto report = [&](const std::string& mistake) { Report("{0}", mistake); };
        try {
            if (auto* checked = dynamic_cast<IChecked*>(unfilled.Holder)) checked->Check(report);
            std::ranges::for_each(unfilled.Calls, &Call::Check);
        } catch (const std::exception& reason) {
            report(reason.what());
        }
    }
    _current = nullptr;
}

void ContentReader::Follow(std::string_view text, const ReferenceType& type, void* reference) {
    if (type.Read) {
        std::string mistake = type.Read(reference, text, _current->Holder);
        if (!mistake.empty()) Report("{0}", mistake);
        // Copied once it has been read, for the checks at the end of Fill. One that failed is
        // empty and passes them.
        if (&type == TypeOf<Call>.Reference) _current->Calls.push_back(*static_cast<Call*>(reference));
        return;
    }
    Referable* target = nullptr;
    // "../Door" is looked up from the holder's object, "Data/CacheTable" among the assets. An
    // empty text is no mistake: it leaves the target null.
    if (text.starts_with('.') || text.starts_with('/')) {
        if (_current->Holder) target = _current->Holder->Object().FindByPath(text);
    } else if (!text.empty()) {
        target = Assets::Load(text);
    }
    if (!type.Lead(reference, target) && !text.empty())
        Report("\"{0}\" leads to no {1}", text, type.TargetName());
}

void ContentReader::OnUnknownKey(const std::string& place) {
    Report("{0} is unknown", place);
}

} // namespace Engine
