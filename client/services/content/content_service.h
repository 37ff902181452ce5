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
    /// The storage and the cache table outlive it; a tool may do without them.
    ContentService(DependencyManager& manager, const ScriptableContentStorage& content,
                   const ScriptableStorage* storage, const ICacheProvider* cacheProvider);
    /// Over the packaged content.
    explicit ContentService(DependencyManager& manager);
    void Dispose();

    /// Null when there is none. An item is loaded when it is first asked for; a wrong one is reported then.
    template<class T>
    T* LoadConfig(ContentId id) {
        return static_cast<T*>(Find(KindOf(static_cast<T*>(nullptr)), id));
    }
    /// For the start of the game, so that no frame waits for an item and no mistake for a player.
    void LoadAll();
    /// The asset "Configs/" + Build(id). Null, and an error in the log, when there is none.
    static Engine::Asset* LoadAsset(ContentId id);
    static std::string Build(ContentId id) { return std::to_string(id.Id) + std::to_string(id.Prefix); }

    /// A copy that is injected, and whose widgets are initialised.
    Engine::SceneObject& Instantiate(const Engine::SceneObject& original,
                                     Engine::SceneObject* parent = nullptr);
    template<std::derived_from<Engine::SceneComponent> T>
    T& Instantiate(const T& original, Engine::SceneObject* parent = nullptr) {
        T& copy = Engine::Instantiate(original, parent);
        Prepare(copy.Object());
        return copy;
    }

    // These throw where there is no storage.
    const CoreConfigLogicStorage& LogicConfigs() const;
    const CoreConfigPresentationStorage& PresentationConfigs() const;
    Engine::SceneObject& TooltipBase() const;

    /// Without values, and with an error in the log, when there is no such entity.
    MatchParamContainer GetParamContainer(int entityId) const;
    /// The id under which stands what the perk changes, in words and as an icon.
    std::optional<int> TryGetPerkParam(int perkId) const;
    std::vector<std::pair<ContentId, int>> GetCorePoolSizes() const;

    /// Its object is destroyed with the service's disposal.
    void BindRawImageVisualizer(RawImageVisualizer& visualizer);
    void UnbindRawImageVisualizer();
    /// Throws while no visualiser is bound.
    void ShowObjectInRawImage(Engine::Ui::RawImage& image, Engine::SceneObject& object,
                              RawVisualizeType type);
    void HideObjectInRawImage(Engine::Ui::RawImage& image, RawVisualizeType type);
    /// The object with the kind's StateComponent. Throws for a kind that the visualiser lacks.
    Engine::SceneObject& GetRawImageStateObject(RawVisualizeType type) const;

private:
    struct Item {
        std::string Json;
        std::string Place;
        std::optional<void*> Value;
    };

    static constexpr ContentType KindOf(Engine::Ui::Sprite*) { return ContentType::Sprite; }
    static constexpr ContentType KindOf(Engine::SceneObject*) { return ContentType::Template; }
    static constexpr ContentType KindOf(Engine::Texture*) { return ContentType::Texture; }
    static constexpr ContentType KindOf(Engine::Color*) { return ContentType::Color; }
    static constexpr ContentType KindOf(Engine::Ui::VideoClip*) { return ContentType::VideoClip; }
    static constexpr ContentType KindOf(Engine::Gradient*) { return ContentType::Gradient; }

    void Index(const ScriptableContentStorage& content, ContentType type);
    void* Find(ContentType type, ContentId id);
    void* Read(ContentType type, const std::string& json);
    template<class T>
    T* ReadValue(const std::string& json);
    Engine::Ui::Sprite* ReadSprite(const std::string& json);
    void Prepare(Engine::SceneObject& copy);
    const ScriptableStorage& Storage() const;

    DependencyManager& _manager;
    const ScriptableStorage* _storage;
    const ICacheProvider* _cacheProvider;
    std::map<std::pair<ContentType, ContentId>, Item> _items;
    std::vector<std::shared_ptr<void>> _values; ///< those that are no assets
    std::map<int, MatchParamContainer> _params;
    std::map<int, int> _perkParams;
    Engine::Ref<RawImageVisualizer> _rawImageVisualizer;
};

} // namespace Quarvel
