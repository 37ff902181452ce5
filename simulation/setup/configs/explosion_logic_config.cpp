/*
 * Sets up an explosion that begins switched off, with its network trigger off as well. Bake stores
 * the collision filter and the damage parameters; Init adds the network ids, the target selection
 * settings, the name and the type.
 */
#include "foundation/configs/player_configs.h"
#include "simulation/basics/entity_creation.h"
#include "simulation/basics/entity_names.h"
#include "simulation/combat/explosion_data.h"
#include "simulation/framework/logic_config.h"
#include "simulation/physics/collision_filter_preset.h"

namespace Quarvel::Gameplay::Core::Logic {

class ExplosionLogicConfig : public BaseLogicConfig<ExplosionConfig::InitData> {
    Ref<CollisionFilterPreset> _explosionTargetsPreset;
    ExplosionParams _explosionParams;
    ExplosionTargetSelectionImmutableData _explosionTargetSettings;

    void Bake(Baker& baker) override {
        BaseLogicConfig::Bake(baker);
        baker.Use(Placement::Dynamic);
        // A missing preset is logged but doesn't stop the bake: the conversion below still
        // supplies a filter.
        if (!_explosionTargetsPreset)
            Log::Error("Explosion {0} has no explosion filter assigned!", Object().Name);
        // Works on a copy, so the authored parameters stay as they are. DamageValue is overwritten
        // with the default damage, which means that a value authored there has no effect on the
        // entity.
        ExplosionParams params = _explosionParams;
        params.DamageValue = params.DefaultDamage();
        EntityCreationUtils::AddSwitchedOff<EnabledStateTag>(baker.Entities, baker.Self());
        baker.Add(ExplosionImmutableData{
            CollisionFilterUtils::ToCollisionFilterOrDefault(_explosionTargetsPreset)});
        baker.Add<ExplosionActivationData>();
        baker.Add(ExplosionDynamicData{{}, params});
        EntityCreationUtils::AddSwitchedOff<ExplosionNetworkTrigger>(baker.Entities, baker.Self());
    }

    bool Init(const ExplosionConfig::InitData& data, const NewEntity& explosion,
              ILogicComponentStorage&) override {
        explosion.Add(NetworkData{data.NetworkId});
        // The source is passed on as a network id and isn't looked up here.
        explosion.Add(ExplosionSourceInitializationData{data.ExplosionSourceNetworkId});
        explosion.Add(EntityUtils::InitialName(Object().Name));
        explosion.Add(_explosionTargetSettings);
        explosion.Add(EntityTypeData{EGameplayEntityType::Explosion});
        return true;
    }

    FIELDS(ExplosionLogicConfig, _explosionTargetsPreset, _explosionParams, _explosionTargetSettings);
};
REGISTER_CONTENT(ExplosionLogicConfig);

} // namespace Quarvel::Gameplay::Core::Logic
