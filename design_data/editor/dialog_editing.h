// What a writer does to dialogs, without the views that show it. Each change is asked to be saved.
#pragma once

#include "design_data/editor/editor_data_processor.h"

namespace Quarvel {

class DialogEditing {
public:
    explicit DialogEditing(EditorDataProcessor& registry) : _registry(registry) {}

    /// By their names.
    std::vector<int> Dialogs() const;
    int CreateNewDialog(const std::string& name) { return _registry.AddEntity(EntityType::Dialog, name); }
    /// With its slides. One that something links to stays, which is reported.
    void DeleteDialog(int id);

    /// Ids that name no slide any more are dropped.
    std::vector<int> Slides(int dialogId);
    /// The first character who is no hero speaks it.
    int CreateNewSlide(int dialogId);
    void DeleteSlide(int dialogId, int id);
    void Up(int dialogId, int id) { Move(dialogId, id, -1); }
    void Down(int dialogId, int id) { Move(dialogId, id, 1); }

    /// The heroes, then the other characters.
    PickList Speakers() const;
    /// They end with "Empty".
    PickList Emojis() const;
    int SpeakerOf(int slideId) const;
    int EmojiOf(int slideId) const { return Section().Slides.at(slideId).Emoji; }
    const std::string& TextOf(int slideId, LocaleType locale) const { return Line(slideId).Values[locale]; }
    void SetSpeaker(int slideId, int speakerId);
    void SetEmoji(int slideId, int emojiId);
    void SetText(int slideId, LocaleType locale, std::string text);

    /// For a preview: each speaker with his slides, in the order in which they first speak.
    Engine::OrderedMap<int, std::vector<int>> SlidesBySpeaker(int dialogId);

private:
    Design::DialogStatic& Section() const { return _registry.Root.DialogStatic; }
    /// Throws when the slide has no text.
    ContentItem& Line(int slideId) const;
    void Move(int dialogId, int id, int steps);
    void AddChoices(EntityType type, PickList& choices) const;

    EditorDataProcessor& _registry;
};

} // namespace Quarvel
