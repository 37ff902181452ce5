/*
 * Puts values into the text of a locale key and shows the result. A value first passes the
 * formatter for its index, then goes straight to Build, or waits in _manualValues during a manual
 * build, or in _linkDict until enough have come. Build fills the placeholders, and SetTextValue
 * hands the text to the tooltip or else to the label.
 */
#include "client/view_components/texts/locale_component.h"

#include "client/services/locale/localization_service.h"
#include "design_data/storage/content_catalog.h"
#include "engine/core/log.h"
#include "engine/scenes/authoring.h"
#include "engine/text/format.h"

namespace Quarvel {

using namespace Engine;

REGISTER_CONTENT_AS(LocaleComponent, "Locale");

// A manual build takes precedence over linking. There the number of values collected so far is the
// index, so the second value gets the formatter with Index 1.
LocaleComponent& LocaleComponent::SetValue(const LocaleArgument& value) {
    if (_manualValues)
        _manualValues->push_back(Formatted(value, int(_manualValues->size())));
    else if (IsCustomLink)
        Link(Formatted(value, 0), _initializeValues.contains(0) ? _initializeValues[0] : 0);
    else
        Build({Formatted(value, 0)});
    return *this;
}

LocaleComponent& LocaleComponent::SetManualBuild() {
    _manualValues.emplace();
    return *this;
}

void LocaleComponent::ManualBuild() {
    // The exchange ends the collecting, so the next SetValue shows its value directly again.
    // Without a SetManualBuild before it, the text is built with no values.
    Build(std::exchange(_manualValues, {}).value_or(std::vector<LocaleArgument>()));
}

void LocaleComponent::SetLocaleKey(const std::string& localeKey) {
    if (!HasOwnKey()) return;
    _localeKey = localeKey;
    SetTextValue(KeyText());
}

void LocaleComponent::SetContentValue(const std::string& value, int index) {
    IsCustomLink ? Link(Formatted(value, index), index) : Build({Formatted(value, index)});
}

void LocaleComponent::Dispose() {
    BaseElement::Dispose();
    _linkDict.clear();
}

void LocaleComponent::Check(Reporter report) {
    if (!_tooltip && !_text && !Object().Find<Ui::Label>()) report("it has no label");
    if (HasOwnKey()) CheckKey(_localeKey);
}

void LocaleComponent::CheckArgument(std::string_view action, std::string_view argument) const {
    if (action == "SetLocaleKey") CheckKey(Json::Read<std::string>(argument));
}

void LocaleComponent::CheckKey(const std::string& localeKey) {
    // A key with a brace is a text by itself and isn't looked up.
    if (localeKey.find('{') == localeKey.npos && !Packaged::Catalog().Locales.Items.contains(localeKey))
        throw std::runtime_error("there is no text with the key " + localeKey);
}

Ui::Label& LocaleComponent::Label() const {
    return _text ? *_text : *Ref(Object().Find<Ui::Label>());
}

std::string LocaleComponent::KeyText() const {
    // This pattern makes Build show the bare value.
    if (!HasOwnKey()) return "{0}";
    auto* service = TryUse<ILocalizationService>();
    return service ? service->Get(_localeKey) : _localeKey;
}

/// Formatters don't build on each other: the last one for the index counts.
LocaleArgument LocaleComponent::Formatted(const LocaleArgument& value, int index) const {
    LocaleArgument result = value;
    for (const NumberFormatters& formatter : _argFormatters) {
        if (formatter.Index == index) result = formatter.ApplyFormatter(value);
    }
    return result;
}

void LocaleComponent::Link(const LocaleArgument& value, int index) {
    // With a _countParam of 2, a value for index 1 waits until one for index 0 arrives. The map
    // orders them by index, whatever the order of arrival. Once complete, a new value for a known
    // index replaces the old one and rebuilds the text at once.
    _linkDict[index] = value;
    if (int(_linkDict.size()) != _countParam) return;
    std::vector<LocaleArgument> values;
    for (const auto& entry : _linkDict)
        values.push_back(entry.second);
    Build(values);
}

void LocaleComponent::Build(const std::vector<LocaleArgument>& values) {
    std::vector<Text::Argument> arguments;
    for (const LocaleArgument::variant& value : values)
        std::visit([&](const auto& plain) { arguments.emplace_back(plain); }, value);
    std::string text = KeyText();
    try {
        // If this throws, text still holds the unfilled pattern, which is then shown.
        text = Text::Format(text, arguments);
    } catch (const Text::FormatError& reason) {
        Log::Exception(std::runtime_error(fmt::format("{0}: {1}", Object().Path(), reason.what())));
    }
    SetTextValue(text);
}

void LocaleComponent::SetTextValue(const std::string& text) {
    _tooltip ? _tooltip->SetText(text) : Label().SetText(text);
}

} // namespace Quarvel
