// Reads one file of content in two passes: the first makes all objects and components, the second fills their
// fields in, so that references find whatever the file holds.
#pragma once

#include <filesystem>

#include "engine/core/ordered_map.h"
#include "engine/json/json.h"
#include "engine/scenes/scene_object.h"

namespace Engine {

/// How a scene object is written. What isn't said keeps the value that it has in the template, or its
/// default.
struct ObjectEntry {
    std::optional<std::string> Name;
    std::string Template;
    std::optional<bool> Active;
    std::optional<int> Layer;
    std::optional<glm::vec3> Position;
    std::optional<glm::vec3> Rotation; ///< Euler angles in degrees
    std::optional<glm::vec3> Scale;
    OrderedMap<std::string, JsonText> Components; ///< by type; a list where there are several of one type
    std::vector<std::string> Disabled;            ///< the types of components that are switched off
    std::vector<ObjectEntry> Children;
    FIELDS(ObjectEntry, Name, Template, Active, Layer, Position, Rotation, Scale, Components, Disabled,
           Children);
};

class ContentReader final : private Json::Context {
public:
    /// Throws when the file can't be read.
    explicit ContentReader(const std::filesystem::path& file);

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
    };

    void Add(const ContentType& type, Referable& target, std::string text);
    std::unique_ptr<SceneObject> MakeObject(const ObjectEntry& entry);
    void Apply(const ObjectEntry& entry, SceneObject& object);
    void AddComponents(const ObjectEntry& entry, SceneObject& object);
    void AddChildren(const std::vector<ObjectEntry>& entries, SceneObject& object);

    void Follow(std::string_view text, const ReferenceType& type, void* reference) override;
    void OnUnknownKey(const std::string& place) override;
    template<class... Args>
    void Report(fmt::format_string<Args...> text, Args&&... args) const;

    std::string _file;
    std::string _text;
    std::vector<Unfilled> _unfilled;
    const Unfilled* _current = nullptr;
};

} // namespace Engine
