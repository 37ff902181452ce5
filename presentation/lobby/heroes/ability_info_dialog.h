// A hero's abilities, one at a time: what it does, its figures, and the slot with its perks.
#pragma once

#include "client/gui/window_model.h"

namespace Quarvel {

class HeroModel;

class AbilityInfoDialogModel final : public BaseWindowModel {
public:
    /// Follows the hero until it is hidden.
    void Init(const Engine::Observable<int>& heroId, int index);
    void SetIndex(int index) { _index.Set(index); }
    void MakeOffset(int value);

    const Engine::Observable<const HeroModel*>& Hero() const { return _hero; }
    const Engine::Observable<int>& Index() const { return _index; }
    /// None when the index is that of no ability.
    std::optional<int> AbilityId() const;

private:
    Engine::Property<const HeroModel*> _hero;
    Engine::Property<int> _index;
    std::vector<int> _abilities;
};

} // namespace Quarvel
