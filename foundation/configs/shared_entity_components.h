// Every template of a match carries one of these: it says which content item the template is, and names by id
// the others that belong to it. 0 names none.
#pragma once

#include "engine/scenes/scene_component.h"
#include "foundation/contracts/entity_type.h"
#include "foundation/contracts/hard_code_ids.h"

namespace Quarvel {

class ISharedEntityComponent {
public:
    virtual ~ISharedEntityComponent() = default;
    virtual int Id() const = 0;
};

class BaseSharedEntityComponent : public Engine::SceneComponent, public ISharedEntityComponent {
public:
    int Id() const override { return _id; }
    EntityType Type() const { return _type; }

    // For tools that link templates. True when something changed; a kind that the template doesn't link
    // changes nothing.
    bool SetObject(EntityType type, int id);
    bool SetCollection(EntityType type, const std::vector<int>& ids);
    void SetId(EntityType type, int id);

protected:
    /// The link of this kind, or null.
    virtual int* Link(EntityType) { return nullptr; }
    virtual std::vector<int>* Links(EntityType) { return nullptr; }

private:
    int _id = 0;
    EntityType _type = EntityType::None;
    FIELDS(BaseSharedEntityComponent, _id, _type);
};

class AbilitySharedEntityComponent : public BaseSharedEntityComponent {
public:
    int Consumable = 0;
    int Explosion = 0;
    int SlotId = 0;
    FIELDS_OF(AbilitySharedEntityComponent, BaseSharedEntityComponent, Consumable, Explosion, SlotId);

protected:
    int* Link(EntityType type) override;
};

class ConsumableSharedEntityComponent : public BaseSharedEntityComponent {
public:
    int Explosion = 0;
    FIELDS_OF(ConsumableSharedEntityComponent, BaseSharedEntityComponent, Explosion);

protected:
    int* Link(EntityType type) override { return type == EntityType::Explosion ? &Explosion : nullptr; }
};

class HeroSharedEntityComponent : public BaseSharedEntityComponent {
public:
    int Ragdoll = 0;
    int Explosion = 0;
    std::vector<int> Abilities; ///< by slot
    FIELDS_OF(HeroSharedEntityComponent, BaseSharedEntityComponent, Ragdoll, Explosion, Abilities);

protected:
    int* Link(EntityType type) override;
    std::vector<int>* Links(EntityType type) override;
};

class ExplosionSharedEntityComponent : public BaseSharedEntityComponent {};
class RagdollSharedEntityComponent : public BaseSharedEntityComponent {};
class LevelSharedEntityComponent : public BaseSharedEntityComponent {};
class LevelConfigSharedEntityComponent : public BaseSharedEntityComponent {};

class PlayerSharedEntityComponent : public Engine::SceneComponent, public ISharedEntityComponent {
public:
    int Id() const override { return HardCodeIds::BattlePlayerConfigId; }
};

} // namespace Quarvel
