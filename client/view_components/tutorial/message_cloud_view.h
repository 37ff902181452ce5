// The speech bubble of the tutorial, whose text is typed out.
#pragma once

#include "client/elements/base_element.h"

namespace Engine::Ui {
class Image;
class Sprite;
class Typewriter;
} // namespace Engine::Ui

namespace Quarvel {

class ContentComponent;
class LocaleComponent;
class StateComponent;

class MessageCloudView final : public BaseElement {
public:
    /// Until the text of that id stands whole. A new text takes the place of another in a cloud that is
    /// there.
    Engine::Task<> Show(int id, bool hasTapToContinue, bool newText,
                        std::optional<bool> leftOrientation = {});
    void SkipText();
    void Hide();

private:
    Engine::Ref<StateComponent> _state;
    Engine::Ref<ContentComponent> _content;
    Engine::Ref<Engine::Ui::Typewriter> _typewriter;
    bool _hasTapToContinue = false;
    FIELDS(MessageCloudView, _state, _content, _typewriter);
    ACTIONS(MessageCloudView, SkipText);
};

/// An icon with a caption.
class SelectionIconView final : public Engine::SceneComponent {
public:
    void SetData(Engine::Ui::Sprite* icon, const std::string& text, const std::string& state);

private:
    Engine::Ref<Engine::Ui::Image> _iconElement;
    Engine::Ref<LocaleComponent> _top;
    Engine::Ref<StateComponent> _state;
    FIELDS(SelectionIconView, _iconElement, _top, _state);
};

} // namespace Quarvel
