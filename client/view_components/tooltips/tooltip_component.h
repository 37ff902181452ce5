// What explains itself carries one of these, and something calls Show and Hide. Its state, if it has one, is
// "Enabled" while its tooltip is open and "Disabled" afterwards.
#pragma once

#include "client/view_components/lists/item_view.h"
#include "client/view_components/texts/locale_component.h"
#include "client/view_components/tooltips/tooltip_base.h"
#include "engine/reactive/property.h"

namespace Quarvel {

class TooltipComponent : public BaseElement {
public:
    /// Closes its own first, if that is open.
    void Show();
    virtual void Hide() { CloseOwn(); }
    bool IsShow() const { return static_cast<bool>(_tooltip); }
    void Dispose() override;

protected:
    virtual void Fill(TooltipBase& tooltip) = 0;
    virtual bool UsesCustomContainer() const { return true; }
    void OnDisable() override;
    TooltipBase::Setting Setting() const;

    Engine::Ref<TooltipBase> _tooltip;

private:
    void CloseOwn();

    UpdatePlacementData _placementData;
    Engine::Ref<Engine::Ui::Rect> _pivot; ///< what it points at; else the element's own rectangle
    TooltipVisualType _visualType = TooltipVisualType::Default;
    Engine::Ref<StateComponent> _state;
    Engine::Ref<Engine::Ui::Rect> _customContainer; ///< the open tooltip is moved there
    bool _noOverrideSorting = false;                ///< else it lies over everything
    FIELDS(TooltipComponent, _placementData, _pivot, _visualType, _state, _customContainer,
           _noOverrideSorting);
    ACTIONS(TooltipComponent, Show, Hide);
};

class TooltipTextComponent final : public TooltipComponent, public ITextReceiver {
public:
    /// For the next Show.
    void SetText(const std::string& text) override { _text = text; }
    /// Its later values; an open tooltip follows them.
    void SetReactiveText(const Engine::Observable<std::string>& text);
    void Dispose() override;

private:
    void Fill(TooltipBase& tooltip) override { tooltip.InitWithText(_text, _textWidth, Setting()); }

    int _textWidth = 0;
    std::string _text;
    Engine::Subscription _subscription;
    FIELDS_OF(TooltipTextComponent, TooltipComponent, _textWidth);
};

/// Shows a copy of a template, which is made once and lent to each tooltip. Opening one closes all others of
/// this kind.
class TooltipTemplateComponent final : public TooltipComponent {
public:
    /// At each Show, the content's Behaviour, a BaseTooltip, gets the data, or what the function gives.
    template<class Behaviour, class Data>
    void SetData(Data data) {
        SetDataWithContainer([this, data = std::move(data)](ItemView& content) {
            auto hide = [self = Engine::Ref(this)] {
                if (self) self->Hide();
            };
            if constexpr (std::is_invocable_v<Data>)
                content.GetItemComponent<Behaviour>().Init(data(), hide);
            else
                content.GetItemComponent<Behaviour>().Init(data, hide);
        });
    }
    void SetDataWithContainer(std::function<void(ItemView&)> callback) {
        _onTooltipCreated = std::move(callback);
    }

    void Hide() override;
    void Dispose() override;

private:
    void Fill(TooltipBase& tooltip) override;
    bool UsesCustomContainer() const override { return IsCustomContainer; }
    TooltipLogic& Logic() const;

    Engine::Ref<Engine::SceneObject> _template;
    bool IsCustomContainer = false;
    Engine::Ref<Engine::SceneObject> _inst;
    std::function<void(ItemView&)> _onTooltipCreated;
    FIELDS_OF(TooltipTemplateComponent, TooltipComponent, _template, IsCustomContainer);
};

} // namespace Quarvel
