// Shows the label of its object letter by letter, in real time.
#pragma once

#include "engine/core/event.h"
#include "engine/scenes/call.h"

namespace Engine::Ui {

class Label;

class Typewriter final : public SceneComponent {
public:
    float LettersPerSecond = 45;
    std::vector<Call> OnTextShown;
    FIELDS(Typewriter, LettersPerSecond, OnTextShown);
    /// Like OnTextShown: when the last letter has appeared, and after ShowAll.
    Event<> TextShown;

    /// From the first letter.
    void Start();
    /// What is shown stays.
    void Stop() { _letters.reset(); }
    void ShowAll();
    void HideAll();
    bool IsTyping() const { return _letters.has_value(); }
    ACTIONS(Typewriter, Start, Stop, ShowAll, HideAll);

private:
    void OnUpdate() override;
    Label& GetLabel() const;

    std::optional<double> _letters;
};

} // namespace Engine::Ui
