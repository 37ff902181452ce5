// The small elements around labels: numbers, timers, and texts that hold links.
#pragma once

#include "client/view_components/texts/locale_component.h"
#include "engine/ui/pointers.h"

namespace Quarvel {

class CounterComponent final : public BaseElement {
public:
    void SetValue(float value) { _localeComponent->SetValue(LocaleArgument(value).ToString()); }

private:
    Engine::Ref<LocaleComponent> _localeComponent;
    FIELDS(CounterComponent, _localeComponent);
};

/// Gives a text the seconds that have passed or are left, never below 0.
class TimeComponent final : public BaseElement {
public:
    void SetDuration(double time, bool increase);
    /// In the direction that it had.
    void StartTimer(double initialTime) { SetDuration(initialTime, _increase); }
    /// Since or until that moment of the meta game's clock.
    void SetTimestamp(std::int64_t timestamp, bool increase);

private:
    void OnUpdate() override { Render(); }
    void Render();

    Engine::Ref<LocaleComponent> _locale;
    double _initialTime = 0, _startTime = 0;
    std::optional<std::int64_t> _timestamp;
    bool _increase = false;
    FIELDS(TimeComponent, _locale);
};

/// Opens the link that is clicked in the label of its object.
class TextLinkProvider final : public BaseElement, public Engine::Ui::IPressHandler {
public:
    void OnPointerClick(const Engine::Ui::PointerEvent& event) override;

private:
    void OnCreate() override { Label().Hit = true; }
    Engine::Ui::Label& Label() const { return *Engine::Ref(Object().Find<Engine::Ui::Label>()); }
};

} // namespace Quarvel
