// A label whose text comes from the localisation tables, with values in its placeholders:
//
//     "Label": {"Style": "$Heading"}, "Locale": "shop_title"
//     "Locale": {"_localeKey": "season_ends_in", "_argFormatters": [{"Time": "Full"}]}
//
// Without a key it shows the bare value. A key with a placeholder in it, "{0}/{1}", is a text by itself.
#pragma once

#include "client/elements/base_element.h"
#include "client/view_components/texts/number_formatters.h"
#include "engine/scenes/checked.h"
#include "engine/ui/label.h"

namespace Quarvel {

/// Takes a text in place of a label: a tooltip.
class ITextReceiver {
public:
    virtual void SetText(const std::string& text) = 0;

protected:
    ~ITextReceiver() = default;
};

class LocaleComponent final : public BaseElement, public Engine::IChecked {
public:
    static constexpr std::string_view LocaleDefaultId = "default_format_value";

    /// Shows the text with this value, or collects the value during a manual build.
    LocaleComponent& SetValue(const LocaleArgument& value);
    /// SetManualBuild().SetValue(a).SetValue(b).ManualBuild() for several values; SetValues(a, b) is the
    /// same.
    LocaleComponent& SetManualBuild();
    void ManualBuild();
    template<class... Values>
    void SetValues(const Values&... values) {
        SetManualBuild();
        (SetValue(values), ...);
        ManualBuild();
    }

    /// Shows that key's text, if the element has a key of its own.
    void SetLocaleKey(const std::string& localeKey);
    bool HasOwnKey() const { return !_localeKey.empty() && _localeKey != LocaleDefaultId; }
    void SetColor(Engine::Color color) { Label().Color = color; }
    ACTIONS(LocaleComponent, SetLocaleKey, SetColor);
    /// What the label says.
    std::string Value() const { return _tooltip ? std::string() : Label().Text(); }

    // For content elements

    void SetContentKey(std::string localeKey) { _localeKey = std::move(localeKey); }
    void SetContentValue(const std::string& value, int index);

    void Dispose() override;
    void Check(Reporter report) override;
    void CheckArgument(std::string_view action, std::string_view argument) const override;
    /// Throws when the packaged tables lack it.
    static void CheckKey(const std::string& localeKey);

private:
    void OnIniting() override { SetLocaleKey(_localeKey); }
    Engine::Ui::Label& Label() const;
    std::string KeyText() const;
    LocaleArgument Formatted(const LocaleArgument& value, int index) const;
    void Link(const LocaleArgument& value, int index);
    void Build(const std::vector<LocaleArgument>& values);
    void SetTextValue(const std::string& text);

    std::string _localeKey;
    std::vector<NumberFormatters> _argFormatters;
    Engine::Ref<Engine::Ui::Label> _text; ///< else that of its own object
    Engine::Ref<ITextReceiver> _tooltip;  ///< in place of the label
    /// The values come one by one, from SetValue and from content elements; it is shown when it has so many.
    bool IsCustomLink = false;
    int _countParam = 0;
    std::map<int, int> _initializeValues; ///< {"0": 2}: what SetValue gives is the third

    std::map<int, LocaleArgument> _linkDict;
    std::optional<std::vector<LocaleArgument>> _manualValues;

    FIELDS(LocaleComponent, _localeKey, _argFormatters, _text, _tooltip, IsCustomLink, _countParam,
           _initializeValues);
};

/// For an element that a template may leave out.
inline void TrySet(const Engine::Ref<LocaleComponent>& locale, const LocaleArgument& value) {
    if (locale) locale->SetValue(value);
}

} // namespace Quarvel
