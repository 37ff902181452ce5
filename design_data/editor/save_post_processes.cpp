/*
 * Fills in data that follows from a quest, a task or a dialog that was saved. The three functions
 * don't call one another. Quests and tasks are tied to heroes and abilities by a shared impact:
 * CalledBy tells which one a root calls, and Argument reads what the call passes. Tables, schema
 * and slides are looked up or checked before the first change, so that a failure there leaves
 * nothing half done.
 */
#include "design_data/editor/save_post_processes.h"

#include "design_data/editor/editor_data_processor.h"
#include "engine/core/log.h"

namespace Quarvel {

namespace {

using namespace Design;

/// The shared impact that the root calls, or 0.
int CalledBy(const Box<ImpactRoot>& root) {
    bool isCall = root && root->Value && root->Value->TemplateId == ImpactTemplate::ImpactInternal;
    return isCall ? root->Value->ImpactId.Id : 0;
}

/// What that call gives for the first parameter of this kind, or 0.
int Argument(const Source& source, const Box<ImpactRoot>& root, EntityType kind) {
    const Graph* graph = source.FindGraph(ControllerType::Impact, CalledBy(root));
    if (!graph || !root->Value->IntParam) return 0;
    // Parameters and arguments share their positions: with the parameters hero and ability and the
    // arguments 12 and 7, asking for the ability finds place 1 and gives 7. If no parameter is of
    // this kind, the place equals the number of parameters, and the comparison below turns that
    // into 0.
    std::size_t place =
        std::ranges::find(graph->Params, kind, &GraphParam::EntityType) - graph->Params.begin();
    return place < std::min(graph->Params.size(), root->Value->IntParam->size())
               ? (*root->Value->IntParam)[place]
               : 0;
}

template<class Root>
bool IsUnset(const Box<Root>& root) {
    return !root || !root->Value || static_cast<int>(root->Value->TemplateId) == 0;
}

// Discards a node that is already there, so ask IsUnset before calling it.
template<class Root>
auto& NewNode(Box<Root>& root) {
    return (root ? *root : root.emplace()).Value.emplace();
}

} // namespace

void QuestSavePostProcess(EditorDataProcessor& registry, int questId) {
    const PostSaveProcess& data = registry.EntityTypes.PostSaveProcessData;
    StaticData& root = registry.Root;
    const Task* task =
        root.TasksStatic.TaskCollection.Find(root.QuestStatic.QuestCollection.at(questId).TaskId);
    // A quest without a task goes on, to lose its row and its place in the list. A task that calls
    // another impact leaves both as they are.
    if (data.QuestFormulaId == 0 || (task && CalledBy(task->PostCreateImpact) != data.QuestFormulaId)) return;
    Engine::Log::Guard([&] {
        auto& rows = root.CountersStatic.ConstantEntityMap.at(data.MapTableId).Value->Entities;
        auto& quests = root.CountersStatic.ConstantEntityListCollection.at(data.ListTableId).Value->Entities;
        if (!task) {
            rows.erase(questId);
            std::erase(quests, questId);
            return;
        }
        int heroId = Argument(registry.Workspace.Source, task->PostCreateImpact, EntityType::Hero);
        int cards = root.HeroesStatic.HeroCollection.at(heroId).HeroCardsCurrency;
        rows.erase(questId);
        FormulaNode& formula = rows[questId].Value.emplace();
        formula.TemplateId = FormulaTemplate::FormulaCurrency;
        formula.CurrencyId = cards;
        if (std::ranges::count(quests, questId) == 0) quests.push_back(questId);
    });
}

void TaskSavePostProcess(EditorDataProcessor& registry, int taskId) {
    const PostSaveProcess& data = registry.EntityTypes.PostSaveProcessData;
    const Source& source = registry.Workspace.Source;
    Task& task = registry.Root.TasksStatic.TaskCollection.at(taskId);
    int ability = Argument(source, task.FinishMatchImpact, EntityType::Ability);
    std::vector<int> owners;
    for (const auto& [id, hero] : registry.Root.HeroesStatic.HeroCollection)
        if (std::ranges::count(hero.Abilities, ability) > 0) owners.push_back(id);
    if (owners.empty()) return;

    // The schema is read further down if PostCreateImpact is unset, so this check must stand
    // before both changes. The hero and the ability need two parameters.
    const Graph* schema = source.FindGraph(ControllerType::Impact, data.TaskSchemaSetAbility);
    if (IsUnset(task.PostCreateImpact) && (!schema || schema->Params.size() < 2))
        return Engine::Log::Error("TaskSchemaSetAbility names no impact of a hero and an ability");
    if (IsUnset(task.Available) &&
        std::ranges::count(data.TaskAbilitySchemas, CalledBy(task.FinishMatchImpact)) > 0) {
        ConditionNode& condition = NewNode(task.Available);
        condition.TemplateId = ConditionTemplate::ConditionHero;
        condition.HeroId = owners.back();
    }
    if (IsUnset(task.PostCreateImpact)) {
        ImpactNode& impact = NewNode(task.PostCreateImpact);
        impact.TemplateId = ImpactTemplate::ImpactInternal;
        impact.ImpactId = schema->Id;
        impact.IntParam = {owners.front(), ability};
        // Parameters beyond the first two get 0: with four of them the arguments are hero,
        // ability, 0, 0. The check above keeps this from cutting anything off.
        impact.IntParam->resize(schema->Params.size());
    }
}

void DialogSlidePostProcess(EditorDataProcessor& registry, int dialogId) {
    DialogStatic& section = registry.Root.DialogStatic;
    const std::vector<int>& slides = section.Dialogs.at(dialogId).Slides;
    auto isSilent = [&](int id) {
        return !section.Slides.at(id).Speaker || section.Slides.at(id).Speaker->Type == SpeakerType::None;
    };
    // This pass changes nothing, so that an error in the last slide doesn't leave the first ones
    // altered. The test with contains() must come before isSilent, which looks the slide up with
    // at().
    for (int id : slides) {
        const EntityContentData* content = registry.Content.GetEntity(id);
        if (!section.Slides.contains(id) || !content || content->Items[ContentType::Locale].empty() ||
            (isSilent(id) && section.Npc.empty()))
            return Engine::Log::Error("The slide {0} lacks its record, its text or a speaker", id);
    }
    for (std::size_t place = 0; place < slides.size(); place++) {
        Box<Speaker>& speaker = section.Slides.at(slides[place]).Speaker;
        // Must be worked out before a speaker is filled in, since the slide then no longer counts
        // as silent. Of five slides, the third gets 3, or 5 if it is silent.
        std::size_t line = isSilent(slides[place]) ? slides.size() : place + 1;
        if (isSilent(slides[place]))
            speaker = Speaker{SpeakerType::NpcSpeaker, {}, {section.Npc.begin()->first}};
        int speakerId = speaker->Type == SpeakerType::HeroSpeaker ? speaker->HeroId.Id : speaker->NpcId.Id;
        registry.Content.GetEntity(slides[place])->Items[ContentType::Locale][0].Meta = {
            {"dialog", registry.NameOf(dialogId)},
            {"replic", std::to_string(line)},
            {"hero", registry.NameOf(speakerId)}};
    }
}

} // namespace Quarvel
