// Reads one file of content in two passes: the first makes all objects and components, the second fills their
// fields in, so that references find whatever the file holds.
#pragma once

#include <filesystem>

#include <fmt/format.h>

#include "engine/scenes/call.h"
#include "engine/scenes/names.h"
#include "engine/scenes/scene_object.h"

namespace Engine {

/// How a scene object is written. What isn't said keeps the value that it has in the template, or its
/// default.
struct ObjectEntry {
    std::optional<std::string> Name;
    std::optional<JsonText> If; ///< the entry is left out for false, 0, "" and an empty list
    NamedValues Parameters;     ///< of the template that the file is, with their defaults
    std::string Template;
    NamedValues With;    ///< values for the parameters of that template
    bool Mirror = false; ///< what that template has below it stands across x
    std::optional<bool> Active;
    std::optional<int> Layer;
    std::optional<glm::vec3> Position;
    std::optional<glm::vec3> Rotation; ///< Euler angles in degrees
    std::optional<glm::vec3> Scale;
    OrderedMap<std::string, JsonText> Components; ///< by type; a list where there are several of one type
    std::vector<std::string> Disabled;            ///< the types of components that are switched off
    std::vector<ObjectEntry> Children;
    NamedValues Others; ///< components that stand among the other keys
    FIELDS(ObjectEntry, Name, If, Parameters, Template, With, Mirror, Active, Layer, Position, Rotation,
           Scale, Components, Disabled, Children, FIELD_AS(Others, "*"));
};

class ContentReader final : private Json::Context {
public:
    /// Throws when the file can't be read. The values are for the parameters of a template, `each` for $Each.
    explicit ContentReader(const std::filesystem::path& file, const NamedValues& values = {},
                           const std::string& each = {});
    /// For a text that stands in no file. The name is for messages.
    static ContentReader OfText(std::string name, std::string_view text);

    // The first pass. It throws when the text has the wrong form.

    void MakeScene(SceneObject& top);
    /// An asset, or the root object of a template.
    std::unique_ptr<Referable> Make();
    void MakeRecord(const Type& type, void* record);

    /// The second pass. What doesn't fit is reported, and the rest is read.
    void Fill();

private:
    struct Unfilled {
        std::string_view TypeName;
        const Type* Fields;
        void* Record;
        std::string Text;
        SceneComponent* Holder = nullptr; ///< for the fields of components
        mutable std::vector<Call> Calls;  ///< among them
    };

    ContentReader() = default;
    void Add(const ContentType& type, Referable& target, std::string text);
    std::unique_ptr<SceneObject> MakeObject(const ObjectEntry& entry);
    std::unique_ptr<SceneObject> MakeCopy(const ObjectEntry& entry);
    std::unique_ptr<SceneObject> MakeWithValues(const ObjectEntry& entry);
    void Apply(const ObjectEntry& entry, SceneObject& object);
    /// For an entry whose name is a path.
    void ApplyBelow(const ObjectEntry& entry, SceneObject& object);
    void AddComponents(const NamedValues& components, SceneObject& object);
    void Disable(const std::vector<std::string>& types, SceneObject& object);
    void AddChildren(const std::vector<ObjectEntry>& entries, SceneObject& object);

    void Follow(std::string_view text, const ReferenceType& type, void* reference) override;
    void OnUnknownKey(const std::string& place) override;
    template<class... Args>
    void Report(fmt::format_string<Args...> text, Args&&... args) const;

    std::string _file;
    std::string _text;
    const ContentReader* _user = nullptr; ///< who has this template read anew, with values of its own
    std::vector<Unfilled> _unfilled;
    const Unfilled* _current = nullptr;
};

} // namespace Engine
