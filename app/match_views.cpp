/*
 * Keeps a record of a match where a client with pictures would build views. The constructor
 * indexes the scene's objects and the templates by shared id, then gives itself to MatchCreator as
 * the config loader. When an object is asked for, GetConfigObject puts a ViewConfig beside its
 * shared configs, and the Init of that passes the data on to the fitting Make. The Make overloads
 * fill the maps by network id and bind watches to the handler's output. InitConfigData leaves the
 * object in _current for them.
 */
#include "app/match_views.h"

#include "engine/scenes/scene.h"
#include "foundation/characters/animation_controller.h"
#include "foundation/configs/match_creator.h"

namespace Quarvel {

namespace {

// Not a template, so that IsOwnLayer recognises a ViewConfig by a single cast, whatever config it
// was made for.
struct AnyViewConfig {
    virtual ~AnyViewConfig() = default;
};

/// Stands beside a shared config, as the config of the views does in the real client.
template<class Config>
class ViewConfig : public BaseLayerConfig<IPresentationComponentStorage, typename Config::InitData>,
                   public AnyViewConfig {
public:
    MatchViews* Views = nullptr;

    void Init(IPresentationComponentStorage& storage, const typename Config::InitData& data) override {
        // Decided at compile time: the branch is dropped for the other configs, whose data needn't
        // have a Player.
        if constexpr (std::is_same_v<Config, PlayerConfig>)
            storage.TrySetPlayerId(data.Player.PlayerMatchId, data.NetworkId);
        Views->Make(data);
    }
};

template<class Config>
void AddViewConfig(Engine::SceneObject& object, MatchViews& views) {
    if (!object.Find<Config>()) return;
    // An object can be prepared more than once, and a second component would report the same data
    // twice. Views is set each time, so that a component added for another MatchViews now reports
    // to this one.
    auto* config = object.Find<ViewConfig<Config>>();
    if (!config) config = &object.Add<ViewConfig<Config>>();
    config->Views = &views;
}

} // namespace

MatchViews::MatchViews(IPresentationHandler& handler, const CoreConfigLogicStorage& levels,
                       const CoreConfigPresentationStorage& templates)
    : IConfigLoader(levels), _handler(handler) {
    _log.On<"Data">([this](const MatchResultLog& line) { OnLog(line); });
    std::vector<Engine::SceneObject*> objects = Engine::Scenes::Active().Top.Tree(Engine::Inactive::Include);
    for (const auto& object : templates.Configs)
        objects.push_back(object.Get());
    // An object is entered under the id of each shared component it has. Templates come after the
    // scene's objects, so where both have an id, the template's object stays.
    for (Engine::SceneObject* object : objects)
        for (auto* shared : object->FindAll<ISharedEntityComponent>())
            _configs[shared->Id()] = object;
    // Comes last, because creating the match relies on GetConfigObject, which needs the finished
    // index.
    MatchCreator(handler.Creator(), *this).Create(handler.StartData());
}

Engine::SceneObject* MatchViews::GetConfigObject(int id) {
    // An id that isn't in the index gives null, and nothing is prepared for it.
    auto found = _configs.find(id);
    if (found == _configs.end()) return nullptr;
    InitConfigData(*found->second);
    return found->second;
}

bool MatchViews::IsOwnLayer(const Engine::SceneComponent& layerConfig) const {
    return dynamic_cast<const AnyViewConfig*>(&layerConfig);
}

void MatchViews::InitConfigData(Engine::SceneObject& object) {
    // Set before the configs get their data, because the Make of a hero takes the name and the
    // animated character from this object.
    _current = &object;
    AddViewConfig<SceneRootConfig>(object, *this);
    AddViewConfig<SceneObjectConfig>(object, *this);
    AddViewConfig<MechanicObjectConfig>(object, *this);
    AddViewConfig<PlayerConfig>(object, *this);
    AddViewConfig<HeroConfig>(object, *this);
    AddViewConfig<AbilityConfig>(object, *this);
    AddViewConfig<ConsumableConfig>(object, *this);
    AddViewConfig<ExplosionConfig>(object, *this);
    AddViewConfig<RagdollConfig>(object, *this);
}

void MatchViews::Make(const SceneRootConfig::InitData& level) {
    _handler.Output().Bind(level.NetworkId, &_log);
}

void MatchViews::Make(const SceneObjectConfig::InitData& object) {
    if (!object.Available) return;
    // The address given to Bind stays valid as more spawners are added, since a std::map doesn't
    // move its elements.
    if (object.Type == SceneObjectConfig::Type::GemGrabSpawner)
        _handler.Output().Bind(object.NetworkId, &GemSpawners[object.NetworkId]);
    if (object.Type == SceneObjectConfig::Type::CapturePoint)
        Points[object.NetworkId].Bind(_handler.Output(), object.NetworkId);
}

void MatchViews::Make(const PlayerConfig::InitData& data) {
    IPresentationOutput& output = _handler.Output();
    Player& player = Players[data.NetworkId];
    player.Name = data.Player.Name;
    player.Team = data.Player.Team;
    player.Bind(output, data.NetworkId);
    // The same watch is bound to the level's id and to the log id of each player, so OnLog tells
    // the lines of them all.
    output.Bind(data.PlayerLogNetworkId, &_log);
}

void MatchViews::Make(const HeroConfig::InitData& data) {
    Hero& hero = Heroes[data.NetworkId];
    hero.Name = _current->Name;
    hero.PlayerNetworkId = data.PlayerNetworkId;
    hero.Team = data.Team;
    hero.Bind(_handler.Output(), data.NetworkId);
    CountAnimationParameters(data.NetworkId);
}

/// They can't be read otherwise.
void MatchViews::CountAnimationParameters(int heroNetworkId) {
    auto* character = _current->Find<IAnimatedCharacter>();
    // Without a character or a controller the counts stay unset.
    if (!character || !character->Controller()) return;
    using Type = EAnimationParameterType;
    using Component = IAnimationParametersOutputComponent;
    // Made only to be asked for the four numbers below; nothing is animated with it.
    auto controller = character->Controller()->Create();
    IPresentationOutput& output = _handler.Output();
    output.SetCount<Component, "TriggerParameters">(heroNetworkId, controller->GetMax(Type::Trigger));
    output.SetCount<Component, "BoolParameters">(heroNetworkId, controller->GetMax(Type::Boolean));
    output.SetCount<Component, "IntParameters">(heroNetworkId, controller->GetMax(Type::Integer));
    output.SetCount<Component, "FloatParameters">(heroNetworkId, controller->GetMax(Type::Float));
}

void MatchViews::Make(const AbilityConfig::InitData& ability) {
    // Makes the hero's entry if the ability comes first. The Make of the hero then fills in the
    // rest and leaves this list as it is.
    Heroes[ability.HeroNetworkId].Abilities.push_back(ability.NetworkId);
}

} // namespace Quarvel
