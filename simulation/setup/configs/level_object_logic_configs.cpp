// The objects that stand in a level, and those that a match adds to it.
#include "foundation/configs/level_configs.h"
#include "simulation/basics/entity_names.h"
#include "simulation/framework/logic_config.h"
#include "simulation/shared/level_data.h"

namespace Quarvel::Gameplay::Core::Logic {

class MechanicObjectLogicConfig : public BaseLogicConfig<MechanicObjectConfig::InitData> {
    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Use(Placement::Dynamic);
    }

    bool Init(const MechanicObjectConfig::InitData& data, const NewEntity& object,
              ILogicComponentStorage&) override {
        object.Add(NetworkData{data.NetworkId});
        // The position is optional in the match data; without one the object gets no
        // MechanicObjectInitData.
        if (data.Position) object.Add(MechanicObjectInitData{*data.Position});
        return true;
    }
};
REGISTER_CONTENT(MechanicObjectLogicConfig);

/// An element of a buffer on a breakable object until the match is made: itself first, then its parts.
struct BreakableObjectPartInitialization {
    Engine::Entity Entity;
    int Id = 0;
};

// Bake lists the entities that make up a breakable object, and Init then treats them as one:
// either each gets its network id, or all are destroyed.
class SceneObjectLogicConfig : public BaseLogicConfig<SceneObjectConfig::InitData> {
    using Parts = Buffer<BreakableObjectPartInitialization>;

    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Use(Placement::Dynamic);
        baker.Add(EntityUtils::InitialName(Object().Name));
        auto* config = Object().Find<SceneObjectConfig>();
        // Anything that isn't breakable gets no buffer, and Init falls back to a list with just
        // the object itself.
        if (!config || config->SceneType != SceneObjectConfig::Type::Breakable) return;
        Parts parts{{baker.Self(), config->SceneId}};
        for (const auto& part : config->_dependencies)
            parts.push_back({baker.GetEntity(part), part->Id()});
        baker.Add(std::move(parts));
    }

    bool Init(const SceneObjectConfig::InitData& data, const NewEntity& object,
              ILogicComponentStorage&) override {
        Parts alone{{object.Entity, data.NetworkId}};
        Parts* baked = object.Manager->Find<Parts>(object.Entity);
        const Parts& parts = baked ? *baked : alone;
        CommandBuffer& commands = *object.Buffer;
        // An unavailable object takes its parts with it, and false is returned before any ids are
        // handed out.
        if (!data.Available) {
            for (const auto& part : parts)
                commands.Destroy(part.Entity);
            return false;
        }
        // A breakable object and its parts use the ids stored by Bake; data.NetworkId counts only
        // for an object without a buffer.
        for (int i = 0; const auto& [part, id] : parts) {
            commands.Add(part, NetworkData{id});
            if (baked) {
                // An object called Wall with two parts yields Wall_0 for itself, then Wall_1 and
                // Wall_2. An object without a buffer keeps the name from Bake.
                std::string name = fmt::format("{0}_{1}", Object().Name, i++);
                commands.Add(part, EntityUtils::InitialName(name));
            }
        }
        // Removed only after the loop, which reads from this buffer.
        if (baked) commands.Remove<Parts>(object.Entity);
        return true;
    }
};
REGISTER_CONTENT(SceneObjectLogicConfig);

} // namespace Quarvel::Gameplay::Core::Logic
