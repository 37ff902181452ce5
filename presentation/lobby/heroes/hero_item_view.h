// A hero's card: portrait and level and, where the template has them, his cards towards the next level and
// the key that makes up the rest from ectonium.
#pragma once

#include "client/view_components/context_element.h"

namespace Quarvel {

class AddEctoniumButtonView;
class HeroCardsProgressBarView;
class LocaleComponent;

/// Its states are the names of the hero's unlock and upgrade states.
class HeroItemView final : public BaseContextElement {
public:
    void SetData(int heroId);

private:
    Engine::Ref<ContentComponent> _content, _skin;
    Engine::Ref<LocaleComponent> _level;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<HeroCardsProgressBarView> _progressBar;
    Engine::Ref<AddEctoniumButtonView> _addEctoniumButtonView;
    FIELDS_OF(HeroItemView, BaseContextElement, _content, _skin, _level, _state, _progressBar,
              _addEctoniumButtonView);
};

} // namespace Quarvel
