// What follows from saving an entity. Where something that one of them needs is missing, it logs an error and
// changes nothing.
#pragma once

namespace Quarvel {

class EditorDataProcessor;

/// A quest that is rewarded in hero cards has a row in a map and a place in a list of the constants.
void QuestSavePostProcess(EditorDataProcessor& registry, int questId);
/// A task that counts an ability is for those who have its hero, and marks its quests with both.
void TaskSavePostProcess(EditorDataProcessor& registry, int taskId);
/// Each slide's text tells translators the dialog, its number in it and the speaker.
void DialogSlidePostProcess(EditorDataProcessor& registry, int dialogId);

} // namespace Quarvel
