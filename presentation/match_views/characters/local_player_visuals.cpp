// Lets the player see his own hero through walls, as long as he lives.
#include "presentation/match/match_facade.h"
#include "presentation/match_views/characters/character_view.h"

namespace Quarvel {

using namespace Engine;

// Adds a see-through material to the renderers of the local player's hero and hides it while his
// health is at zero. Init makes a copy of the material for this hero alone and hangs it behind the
// others; from then on each change of Hp only sets the alpha of that copy.
class LocalPlayerVisualsModifierComponent final : public MatchView {
public:
    LocalPlayerVisualsModifierComponent() : MatchView(Target::Character) {
        _hp.On<"Hp">([this](int hp) { ShowAlive(hp > 0); });
    }

private:
    void Init() override {
        // With a copy already made, another Init would add it to the renderers twice.
        if (!IsLocal() || !_seeThruMaterial || _materialInstance) return;
        _materialInstance = _seeThruMaterial->Copy();
        _materialInstance->Path = Object().Name + " " + _seeThruMaterial->Name();
        auto* body = Object().Find<BaseBodyView>();
        std::vector<Renderer*> all = Object().FindAllInTree<Renderer>(Inactive::Include);
        for (const Ref<Renderer>& renderer : body ? body->RuntimeInfo()->MainRenderers()
                                                  : CharacterRuntimeInfo::Renderers(all.begin(), all.end())) {
            // A renderer without a list of its own first gets its shared material, so that the new
            // one comes after it.
            if (renderer->Materials.empty()) renderer->Materials.emplace_back(renderer->SharedMaterial());
            renderer->Materials.emplace_back(_materialInstance.get());
        }
        ShowAlive(true);
    }

    void ShowAlive(bool isAlive) {
        // There is no copy for other heroes, nor before Init, and Hp may change all the same.
        if (!_materialInstance) return;
        Color color = _seeThruMaterial->MainColor();
        color.A = isAlive;
        _materialInstance->SetMainColor(color);
    }

    Ref<Material> _seeThruMaterial;
    std::unique_ptr<Material> _materialInstance;
    Watch<IHpOutputComponent> _hp{*this};

    FIELDS(LocalPlayerVisualsModifierComponent, _seeThruMaterial);
};
REGISTER_CONTENT(LocalPlayerVisualsModifierComponent);

} // namespace Quarvel
