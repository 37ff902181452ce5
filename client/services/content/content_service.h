// Hands out what is shown of entities: sprites, templates, colours and the rest, by entity and definition.
// design_data/storage/README.md tells how content is added.
#pragma once

#include "client/elements/dependency_manager.h"
#include "client/services/content/raw_image_visualizer.h"
#include "design_data/storage/content_names.h"
#include "engine/graphics/gradient.h"
#include "engine/scenes/scene.h"
#include "engine/ui/video_player.h"

namespace Quarvel {

class CoreConfigLogicStorage;
class CoreConfigPresentationStorage;
class ICacheProvider;
class ScriptableContentStorage;
class ScriptableStorage;

class ContentService {
public:
    /// Loads all items, and reports those that are wrong. The storage's assets and the cache table outlive it;
    /// a tool may do without them.
    ContentService(DependencyManager& manager, const ScriptableContentStorage& content,
                   const ScriptableStorage* storage, const ICacheProvider* cacheProvider);
    /// Over the packaged content.
    explicit ContentService(DependencyManager& manager);
    void Dispose();

    /// Null when there is none. T is one of the six kinds below.
    template<class T>
    T* LoadConfig(ContentId id) const {
        auto found = std::get<Table<T>>(_tables).find(id);
        return found == std::get<Table<T>>(_tables).end() ? nullptr : found->second;
    }
    /// The asset "Configs/" + Build(id). Null, and an error in the log, when there is none.
    static Engine::Asset* LoadAsset(ContentId id);
    static std::string Build(ContentId id) { return std::to_string(id.Id) + std::to_string(id.Prefix); }

    /// A copy that is injected, and whose widgets are initialised.
    Engine::SceneObject& Instantiate(const Engine::SceneObject& original, Engine::SceneObject* parent = nullptr);
    template<std::derived_from<Engine::SceneComponent> T>
    T& Instantiate(const T& original, Engine::SceneObject* parent = nullptr) {
        T& copy = Engine::Instantiate(original, parent);
        Prepare(copy.Object());
        return copy;
    }

    // These throw where there is no storage.
    const CoreConfigLogicStorage& LogicConfigs() const;
    const CoreConfigPresentationStorage& PresentationConfigs() const;
    Engine::SceneObject* TooltipBase() const;
    Engine::Asset* ShaderInfo() const;

    /// Without values, and with an error in the log, when there is no such entity.
    MatchParamContainer GetParamContainer(int entityId) const;
    /// The id under which stands what the perk changes, in words and as an icon.
    std::optional<int> TryGetPerkParam(int perkId) const;
    std::vector<std::pair<ContentId, int>> GetCorePoolSizes() const;

    /// Its object is destroyed with the service's disposal.
    void BindRawImageVisualizer(RawImageVisualizer& visualizer);
    void UnbindRawImageVisualizer();
    /// Throws while no visualiser is bound.
    void ShowObjectInRawImage(Engine::Ui::RawImage& image, Engine::SceneObject& object, RawVisualizeType type);
    void HideObjectInRawImage(Engine::Ui::RawImage& image, RawVisualizeType type);
    /// The object with the kind's StateComponent. Throws for a kind that the visualiser lacks.
    Engine::SceneObject& GetRawImageStateObject(RawVisualizeType type) const;

private:
    template<class T>
    using Table = std::map<ContentId, T*>;

    template<class T>
    void Index(const ScriptableContentStorage& content, ContentType type, T* (ContentService::*read)(const std::string&));
    template<class T>
    T* ReadAsset(const std::string& json);
    template<class T>
    T* ReadValue(const std::string& json);
    Engine::Ui::Sprite* ReadSprite(const std::string& json);
    void Prepare(Engine::SceneObject& copy);
    const ScriptableStorage& Storage() const;

    DependencyManager& _manager;
    const ScriptableStorage* _storage;
    const ICacheProvider* _cacheProvider;
    std::tuple<Table<Engine::Ui::Sprite>, Table<Engine::SceneObject>, Table<Engine::Texture>, Table<Engine::Color>,
               Table<Engine::Ui::VideoClip>, Table<Engine::Gradient>>
        _tables;
    std::vector<std::shared_ptr<void>> _values; ///< those that are no assets
    std::map<int, MatchParamContainer> _params;
    std::map<int, int> _perkParams;
    Engine::Ref<RawImageVisualizer> _rawImageVisualizer;
};

} // namespace Quarvel
