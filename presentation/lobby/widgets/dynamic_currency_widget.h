// A counter of the currency panel, which is told its currency. Gains of that currency fly to it.
#pragma once

#include "client/services/particles/particle_service.h"
#include "presentation/lobby/widgets/base_currency_widget.h"

namespace Quarvel {

class DynamicCurrencyWidget final : public BaseCurrencyWidget {
public:
    /// Follows the balance, beginning with another amount if one is given.
    void SetData(int id, std::optional<int> from = {});
    /// Plays "Show", counts from there to the balance, plays "Hide" and calls back, unless it is disposed
    /// before.
    void ShowGain(int id, int from, std::function<void()> onHidden);
    void Dispose() override;

private:
    Engine::Task<> ComeAndGo(std::function<void()> onHidden);

    Engine::Ref<Engine::SceneObject> _root; ///< where the gains fly; else its own object
    ParticlePivotType _type = ParticlePivotType::None;
    FIELDS_OF(DynamicCurrencyWidget, BaseCurrencyWidget, _root);
};

} // namespace Quarvel
