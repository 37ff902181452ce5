#include "engine/scenes/scene.h"
#include "presentation/match/match_facade.h"
#include "presentation/match_views/abilities/ability_view.h"
#include "presentation/match_views/effects/behind_cover.h"

namespace Quarvel {

using namespace Engine;

/// Allies see the hero as a ghost, enemies not at all.
class InvisibleAbilityViewComponent final : public BaseAbilityViewComponent {
public:
    InvisibleAbilityViewComponent() {
        _invisible.On<"InvisibleEnabled">([this](bool isOn) {
            if (std::exchange(_isOn, isOn) == isOn) return;
            isOn ? Vanish() : Return();
            if (IsCatchingUp()) return; // the puff would give away where he is
            if (const Ref<SceneObject>& effect = isOn ? _enterFx : _exitFx) {
                effect->SetActive(false);
                effect->SetActive(true);
            }
        });
    }

private:
    void Create() override {
        for (auto [original, effect] :
             {std::pair(_enableEffectPrefab, &_enterFx), std::pair(_disableEffectPrefab, &_exitFx)}) {
            if (!original) continue;
            *effect = &Instantiate(*original, &Object());
            (*effect)->SetActive(false);
        }
    }

    void Init() override {
        BaseAbilityViewComponent::Init();
        // Each frame: others show his weapon again when it comes back from the body that he has left.
        Join(UpdateGroup::Renderers, [this] {
            if (IsAllied()) return;
            for (const auto& [renderer, materials] : _defaultMaterials)
                if (renderer) renderer->SetEnabled(false);
        });
    }

    /// The materials are noted only now: other views change them after this one has started. What marks him
    /// isn't to come back with him.
    void Vanish() {
        const CharacterRuntimeInfo& hero = *Character->RuntimeInfo();
        for (auto* outline : Character->Object().FindAllInTree<SilhouetteWeaponTarget>(Inactive::Include))
            outline->SetIsTarget(false);
        if (auto* behindCover = Character->Object().Find<BehindCoverView>()) behindCover->Hide();
        Renderer::MaterialList materials = _invisibleMaterials;
        if (IsLocal() && _seeThruMaterial) materials.push_back(_seeThruMaterial);
        for (const auto* renderers :
             {&std::as_const(_invisibilityParts), &hero.MainRenderers(), &hero.OtherRenderers()}) {
            for (const Ref<Renderer>& renderer : *renderers)
                _defaultMaterials.emplace_back(renderer, std::exchange(renderer->Materials, materials));
        }
    }

    void Return() {
        for (; !_defaultMaterials.empty(); _defaultMaterials.pop_back()) {
            const auto& [renderer, materials] = _defaultMaterials.back();
            if (!renderer) continue;
            renderer->Materials = materials;
            if (!IsAllied()) renderer->SetEnabled(true);
        }
    }

    Renderer::MaterialList _invisibleMaterials;
    Ref<Material> _seeThruMaterial; ///< shows the player his own hero through walls
    Ref<SceneObject> _enableEffectPrefab, _disableEffectPrefab; ///< they play when they become active
    CharacterRuntimeInfo::Renderers _invisibilityParts;         ///< besides the hero's
    FIELDS_OF(InvisibleAbilityViewComponent, BaseAbilityViewComponent, _invisibleMaterials, _seeThruMaterial,
              _enableEffectPrefab, _disableEffectPrefab, _invisibilityParts);

    Watch<IEnableInvisibleOutputComponent> _invisible{*this};
    std::vector<std::pair<Ref<Renderer>, Renderer::MaterialList>> _defaultMaterials;
    Ref<SceneObject> _enterFx, _exitFx;
    bool _isOn = false;
};
REGISTER_CONTENT(InvisibleAbilityViewComponent);

} // namespace Quarvel
