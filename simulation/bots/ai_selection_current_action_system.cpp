/*
 * Picks what each bot does next by scoring its actions. One random number is drawn per action of
 * each bot, CalculateInputs then turns the knowledge of bots whose action time has run out into
 * numbers in their input buffer, and ChooseAction scores these and takes the best action. An empty
 * buffer means that the bot keeps its action. A second system empties the buffers and has to run
 * between one choice and the next calculation.
 */
#include "simulation/bots/agent_data.h"
#include "simulation/bots/consideration_helper.h"
#include "simulation/framework/quarvel_system_base.h"

namespace Quarvel::Gameplay::Core::Logic {

namespace {

using Actions = Buffer<AIActionImmutableData>;
using Considerations = Buffer<AIConsiderationImmutableData>;
using Inputs = Buffer<AIConsiderationInput>;

/// The mean of what the considerations give, each by its weight: few good reasons count more than many.
float CalculateActionScore(const AIActionImmutableData& action, const Considerations& considerations,
                           const Inputs& inputs) {
    const auto& ids = action.ConsiderationIds;
    float sum = 0;
    for (const AIConsiderationInput& input : inputs) {
        if (std::find(ids.begin(), ids.end(), input.Id) == ids.end()) continue;
        const AIConsiderationImmutableData& consideration = considerations[input.Id];
        float value = consideration.Curve.Evaluate(input.Value);
        // Written as a negation so that a value that isn't a number vetoes too, as zero or less
        // does.
        if (!(value > 0) && consideration.CanVeto) return 0;
        sum += value;
    }
    // An action without considerations has a sum of 0, and this spares it 0 / 0.
    return sum == 0 ? 0 : sum / static_cast<float>(ids.size());
}

/// The first of the best. What isn't a number is worse than any number.
std::uint8_t ChooseAction(const Actions& actions, const Considerations& considerations,
                          const Inputs& inputs) {
    std::vector<float> scores;
    for (const AIActionImmutableData& action : actions)
        scores.push_back(CalculateActionScore(action, considerations, inputs));
    // With a plain < a NaN in first place would never be beaten: of NaN, 0.2 and 0.7 it would stay
    // the largest, while here 0.7 wins.
    auto isWorse = [](float a, float b) { return a < b || (std::isnan(a) && !std::isnan(b)); };
    return actions[std::max_element(scores.begin(), scores.end(), isWorse) - scores.begin()].Id;
}

} // namespace

/// Each bot whose time has come does what the facts speak for most.
class AISelectionCurrentActionSystem : public QuarvelAISystemBase {
    void OnUpdate() override {
        CalculateInputs(DrawRandoms());
        for (auto [agent, data, own, knowledge, actions, considerations, inputs] :
             Entities()
                 .Each<AIAgentData, const AIBaseKnowledgeData, const AIExtendedKnowledgeData, const Actions,
                       const Considerations, const Inputs>()) {
            // A bot may be in this query only because its ability time has run out; it has no
            // inputs then. The check also keeps ChooseAction from an empty list, since inputs are
            // made from actions.
            if (inputs.empty()) continue;
            data.PrevActionId =
                std::exchange(data.CurrentActionId, ChooseAction(actions, considerations, inputs));
        }
    }

    /// One for each action of each bot, whether it decides now or not: so it goes on alike in every match.
    std::vector<float> DrawRandoms() {
        std::vector<float> randoms;
        for (auto [agent, actions] : Entities().Each<const Actions>()) {
            for (std::size_t i = 0; i < actions.size(); i++)
                randoms.push_back(_random.NextFloat());
        }
        return randoms;
    }

    void CalculateInputs(const std::vector<float>& randoms) {
        // Deciding bots take numbers from the front. Two bots with three actions each make six
        // numbers, and if only the second decides, it gets the first three.
        std::size_t randomIndex = 0;
        for (auto [agent, data, own, knowledge, actions, considerations, inputs] :
             Entities()
                 .Each<const AIAgentData, const AIBaseKnowledgeData, const AIExtendedKnowledgeData,
                       const Actions, const Considerations, Inputs>()) {
            if (data.NextActionUseTimeout > 0) continue;
            if (randomIndex >= randoms.size())
                Log::Error("randomIndex ({0}) >= randoms.Length ({1})", randomIndex, randoms.size());
            for (const AIActionImmutableData& action : actions) {
                float random = randoms[randomIndex++ % randoms.size()];
                for (std::uint8_t id : action.ConsiderationIds) {
                    inputs.push_back({id, AIConsiderationHelper::CalculateConsiderationInput(
                                              considerations[id].Type, own, knowledge, random)});
                }
            }
        }
    }
};
REGISTER_SYSTEM(AISelectionCurrentActionSystem);

// The query doesn't ask for AIExtendedKnowledgeData, so bots for which that has been switched off
// since their choice are cleared too. Inputs left over would be scored again with the new ones.
class AIConsiderationInputCleanupSystem : public QuarvelAISystemBase {
    void OnUpdate() override {
        for (auto [agent, inputs] : Entities().Each<Inputs>())
            inputs.clear();
    }
};
REGISTER_SYSTEM(AIConsiderationInputCleanupSystem);

} // namespace Quarvel::Gameplay::Core::Logic
