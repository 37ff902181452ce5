/*
 * Edits dialogs, slides and slide texts in place, in the records and content that the registry
 * holds. A dialog is an ordered list of slide ids, and several dialogs may list the same slide. A
 * speaker stands both in the slide record and in the meta of its line, and SetSpeaker writes the
 * two together. Adding, deleting and moving slides end in SaveObject, which also runs the dialog's
 * post process.
 */
#include "design_data/editor/dialog_editing.h"

#include "engine/core/log.h"

namespace Quarvel {

std::vector<int> DialogEditing::Dialogs() const {
    std::vector<int> ids = _registry.GetOrderedEntities(EntityType::Dialog);
    std::ranges::stable_sort(ids, {}, [this](int id) { return _registry.NameOf(id); });
    return ids;
}

void DialogEditing::DeleteDialog(int id) {
    // Tested before anything is deleted, so a refused dialog keeps its slides.
    for (const auto& [nodeId, node] : _registry.Root.QuestStatic.CareerCollection) {
        if (node.DialogId == id)
            return Engine::Log::Error("The career node {0} needs this dialog", _registry.NameOf(nodeId));
    }
    // Slides gives a copy, so DeleteSlide can shorten the dialog's own list during the loop. The
    // dialog goes last because DeleteSlide still looks it up.
    for (int slide : Slides(id))
        DeleteSlide(id, slide);
    _registry.RemoveEntity(id);
}

std::vector<int> DialogEditing::Slides(int dialogId) {
    std::vector<int>& slides = Section().Dialogs.at(dialogId).Slides;
    if (std::erase_if(slides, [this](int id) { return !Section().Slides.contains(id); })) _registry.Save();
    return slides;
}

int DialogEditing::CreateNewSlide(int dialogId) {
    std::string name;
    // Counts up from the number of slides until a name is free: with two slides in Intro it tries
    // Intro_2, then Intro_3. The empty name forces the first round.
    for (std::size_t number = Slides(dialogId).size();
         name.empty() || _registry.Names.IdOf(EntityType::Slide, name); number++)
        name = fmt::format("{0}_{1}", _registry.NameOf(dialogId), number);
    int id = _registry.AddEntity(EntityType::Slide, name);
    if (id == 0) return 0;
    if (!Section().Npc.empty()) SetSpeaker(id, Section().Npc.begin()->first);
    Section().Dialogs.at(dialogId).Slides.push_back(id);
    _registry.SaveObject(dialogId);
    return id;
}

void DialogEditing::DeleteSlide(int dialogId, int id) {
    std::erase(Section().Dialogs.at(dialogId).Slides, id);
    // Asked after the erase, so only other dialogs can still list the slide. One shared by two
    // dialogs outlives its deletion from the first and goes with the second.
    bool isShared = std::ranges::any_of(Section().Dialogs, [&](const auto& entry) {
        return std::ranges::count(entry.second.Slides, id) > 0;
    });
    if (!isShared) _registry.RemoveEntity(id);
    _registry.SaveObject(dialogId);
}

void DialogEditing::Move(int dialogId, int id, int steps) {
    std::vector<int>& slides = Section().Dialogs.at(dialogId).Slides;
    std::ptrdiff_t from = std::ranges::find(slides, id) - slides.begin(), to = from + steps;
    // An absent id has from equal to the size and stops here too. Of three slides the first can't
    // go up (to is -1), nor the last down (to is 3).
    if (to < 0 || std::max(from, to) >= std::ssize(slides)) return;
    std::swap(slides[from], slides[to]);
    _registry.SaveObject(dialogId); // which numbers the lines anew
}

void DialogEditing::AddChoices(EntityType type, PickList& choices) const {
    for (int id : Design::CollectionOf(type)->Ids(_registry.Root))
        choices.emplace_back(_registry.NameOf(id), id);
}

PickList DialogEditing::Speakers() const {
    PickList choices;
    AddChoices(EntityType::Hero, choices);
    AddChoices(EntityType::Npc, choices);
    return choices;
}

PickList DialogEditing::Emojis() const {
    PickList choices;
    AddChoices(EntityType::Emoji, choices);
    // The registry refuses Empty as an entity name, so no new emoji can clash with this choice.
    choices.emplace_back("Empty", 0);
    return choices;
}

int DialogEditing::SpeakerOf(int slideId) const {
    const auto& speaker = Section().Slides.at(slideId).Speaker;
    if (!speaker || speaker->Type == SpeakerType::None) return 0;
    return speaker->Type == SpeakerType::HeroSpeaker ? speaker->HeroId.Id : speaker->NpcId.Id;
}

void DialogEditing::SetSpeaker(int slideId, int speakerId) {
    EntityType kind = _registry.KindOf(speakerId);
    if (kind != EntityType::Hero && kind != EntityType::Npc) return;
    // Starts afresh, so the id of a former hero doesn't linger beside that of an Npc.
    Design::Speaker& speaker = Section().Slides.at(slideId).Speaker.emplace();
    speaker.Type = kind == EntityType::Hero ? SpeakerType::HeroSpeaker : SpeakerType::NpcSpeaker;
    (kind == EntityType::Hero ? speaker.HeroId.Id : speaker.NpcId.Id) = speakerId;
    Line(slideId).Meta["hero"] = _registry.NameOf(speakerId);
    _registry.Save();
}

void DialogEditing::SetEmoji(int slideId, int emojiId) {
    Section().Slides.at(slideId).Emoji = emojiId;
    _registry.Save();
}

void DialogEditing::SetText(int slideId, LocaleType locale, std::string text) {
    Line(slideId).Values.Write(locale, std::move(text));
    _registry.Save();
}

ContentItem& DialogEditing::Line(int slideId) const {
    EntityContentData* content = _registry.GetContentEntity(slideId);
    if (!content || content->Items[ContentType::Locale].empty())
        throw std::runtime_error(fmt::format("The slide {0} has no text", slideId));
    return content->Items[ContentType::Locale][0];
}

Engine::OrderedMap<int, std::vector<int>> DialogEditing::SlidesBySpeaker(int dialogId) {
    Engine::OrderedMap<int, std::vector<int>> groups;
    // Slides spoken by 4, 9 and 4 give the first and third under 4 and the second under 9. Those
    // without a speaker gather under 0.
    for (int slide : Slides(dialogId))
        groups[SpeakerOf(slide)].push_back(slide);
    return groups;
}

} // namespace Quarvel
