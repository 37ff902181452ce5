/*
 * Holds the rules for content values: which texts count as placeholders, when an item is filled
 * in, and how a text in several languages is packed into JSON. The placeholder test ties these
 * together, since both writing a source text and judging an item depend on it.
 */
#include "design_data/storage/content_records.h"

#include "engine/json/json.h"

namespace Quarvel {

std::string TemplateText(std::string_view owner, std::string_view definition) {
    return fmt::format("[{0}_{1}]", owner, definition);
}

bool IsTemplateText(std::string_view text) {
    auto isOfName = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
    // "[Lynx_Name]" passes, "[Lynx]" lacks the underscore and "[Lynx_Full Name]" has a space.
    return text.starts_with('[') && text.ends_with(']') && text.find('_') != text.npos &&
           std::ranges::all_of(text.substr(1, text.size() - 2), isOfName);
}

void LocaleValues::Write(LocaleType type, std::string text) {
    // Placeholders are emptied so that Shown falls back to the source. This happens before the new
    // text is stored, or a source that itself looks like a placeholder would be wiped.
    if (type == LocaleType::SourceEn) std::ranges::replace_if(Texts, IsTemplateText, std::string());
    (*this)[type] = std::move(text);
}

bool ContentItem::IsFilled() const {
    if (Value != Engine::JsonText()) return Value.Text != R"("")" && Value.Text != "[]";
    // Only the source must have a character other than a space; empty translations are fine, but a
    // placeholder in any language is not.
    return Values.Texts[0].find_first_not_of(' ') != std::string::npos &&
           std::ranges::none_of(Values.Texts, IsTemplateText);
}

const ContentSlot* EntityCollectionsData::Find(ContentType type, int contentId) const {
    auto slot = std::ranges::find(Slots[type], contentId, &ContentSlot::Type);
    return slot == Slots[type].end() ? nullptr : &*slot;
}

const ContentItem* EntityContentData::Find(ContentType type, int contentId) const {
    auto item = std::ranges::find(Items[type], contentId, &ContentItem::ContentId);
    return item == Items[type].end() ? nullptr : &*item;
}

ContentItem* EntityContentData::Find(ContentType type, int contentId) {
    return const_cast<ContentItem*>(std::as_const(*this).Find(type, contentId));
}

ParamsContentData::PerkData ParamsContentData::AddPerkValue() const {
    PerkData group;
    group.EntityId =
        PerkValues.empty() ? 10000 : std::ranges::max(PerkValues, {}, &PerkData::EntityId).EntityId + 1;
    return group;
}

} // namespace Quarvel

namespace Engine {

JsonText WrittenAs<Quarvel::LocaleValues>::Save(const Quarvel::LocaleValues& values) {
    std::vector<std::string> texts(values.Texts.begin(), values.Texts.end());
    // Only empty texts at the end go, since position tells the language: ["Buy", "", ""] becomes
    // "Buy", but ["Buy", "", "Get"] keeps its gap.
    while (texts.size() > 1 && texts.back().empty())
        texts.pop_back();
    return {texts.size() == 1 ? Json::Write(texts[0]) : Json::Write(texts)};
}

void WrittenAs<Quarvel::LocaleValues>::Load(const JsonText& form, Quarvel::LocaleValues& values) {
    // A single text is wrapped as a list of one, so both forms are read the same way.
    auto texts =
        Json::Read<std::vector<std::string>>(form.Text.starts_with('[') ? form.Text : "[" + form.Text + "]");
    if (texts.size() > values.Texts.size()) throw std::invalid_argument("there are only three languages");
    // Padding with empty texts makes the move below overwrite old values in languages that the
    // form leaves out.
    texts.resize(values.Texts.size());
    std::ranges::move(texts, values.Texts.begin());
}

} // namespace Engine
