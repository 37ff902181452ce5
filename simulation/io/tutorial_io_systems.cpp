// The player's screens lead the tutorial: they start its steps and hear how each of them ends.
#include "simulation/combat/respawn_data.h"
#include "simulation/framework/output_system.h"
#include "simulation/io/input_system.h"
#include "simulation/modes/tutorial_utils.h"

namespace Quarvel::Gameplay::Core::Logic {

// Takes what the player's screen reports: that the tutorial is finished, or which step is to
// begin. Completed is only ever set to true here, so no later input takes it back.
class TutorialInputSystem : public InputSystem {
    void OnUpdate() override {
        for (const ITutorialInputComponent& input : Inputs<ITutorialInputComponent>()) {
            auto* tutorial = TutorialUtils::TryGetPlayerData(Entities(), input.NetworkPlayerId);
            if (tutorial && input.IsTutorialFinished) tutorial->Completed = true;
        }
        for (const ITutorialSlideInputComponent& input : Inputs<ITutorialSlideInputComponent>()) {
            auto* tutorial = TutorialUtils::TryGetPlayerData(Entities(), input.NetworkPlayerId);
            // CurrentStep is used as an index in FindRunningStep without another check, so only
            // valid ones may get through. With 3 steps, 0 to 2 are accepted, while -1 and 3 are
            // ignored and leave the running step as it is.
            if (!tutorial || input.LogicStep < 0 ||
                input.LogicStep >= static_cast<int>(tutorial->Steps.size()))
                continue;
            // Condition and step change together, so the outcome of the former step can't be taken
            // for that of the new one.
            tutorial->Condition = TutorialFrameState::Prepare;
            tutorial->CurrentStep = input.LogicStep;
        }
    }
};
REGISTER_SYSTEM(TutorialInputSystem);

class TutorialOutputSystem : public OutputSystem, public ITeleportHandlerSystem {
public:
    // Declaring Init here would hide the one of OutputSystem, so the using below brings it back,
    // and both handlers can be set.
    void Init(ILogicTeleport* handler) override { _teleportHandler = handler; }
    using OutputSystem::Init;

private:
    void OnUpdate() override {
        for (auto [player, network, tutorial] :
             Entities().Each<const NetworkData, TutorialPlayerData, With<PlayerData>>()) {
            auto& output = Output<ITutorialOutputComponent>(network.Id);
            output.Set<"IsControlsTutorialActive">(!tutorial.Completed);
            bool isComplete = tutorial.Condition == TutorialFrameState::Complete;
            // An ended step is reported in one update only, as Condition goes back to None right
            // after. Its goals are taken off the screen in the same update, even if the step still
            // has its active tag.
            if (isComplete || tutorial.Condition == TutorialFrameState::Error) {
                output.Set<"IsConditionFrameCompleted">(isComplete);
                tutorial.Condition = TutorialFrameState::None;
                _teleportHandler->Teleportation(network.Id);
                ShowNothing(output);
            } else if (const TutorialStep* step = FindRunningStep(tutorial)) {
                ShowStep(output, *step);
            } else {
                ShowNothing(output);
            }
        }
    }

    // Null when there are no steps or the current one lacks TutorialStepActiveTag, as may be while
    // it is still being prepared. CurrentStep must lie within Steps whenever that isn't empty.
    const TutorialStep* FindRunningStep(const TutorialPlayerData& tutorial) const {
        if (tutorial.Steps.empty()) return nullptr;
        Entity step = tutorial.Steps[tutorial.CurrentStep];
        return Entities().Has<TutorialStepActiveTag>(step) ? &Entities().Get<TutorialStep>(step) : nullptr;
    }

    // NO_NETWORK_ID stands for no point to walk to, and nullopt for no bots to show.
    static void ShowNothing(ITutorialOutputComponent& output) {
        output.Set<"MovePoint">(NetworkData::NO_NETWORK_ID);
        output.Set<"Bots">(std::nullopt);
    }

    void ShowStep(ITutorialOutputComponent& output, const TutorialStep& step) const {
        output.Set<"MovePoint">(step.MoveObject ? Entities().Get<NetworkData>(step.MoveObject).Id
                                                : NetworkData::NO_NETWORK_ID);
        std::vector<int> bots;
        for (const TutorialDeathObject& object : step.DeathObjects) {
            // Only bots that are set are listed. Of a bot with the id 7, an object that is no bot
            // and a bot without an entity, just 7 is shown.
            if (object.IsBot && object.DeathObject)
                bots.push_back(Entities().Get<NetworkData>(object.DeathObject).Id);
        }
        // Objects of which none is a bot leave what was shown before.
        if (step.DeathObjects.empty())
            output.Set<"Bots">(std::nullopt);
        else if (!bots.empty())
            output.Set<"Bots">(std::move(bots));
    }

    ILogicTeleport* _teleportHandler = nullptr;
};
REGISTER_SYSTEM(TutorialOutputSystem);

} // namespace Quarvel::Gameplay::Core::Logic
