/*
 * Checks the contracts between game logic and presentation: fields set by name reach a watching
 * view, type ids follow the order of the component lists, and input and effect data compare and
 * print as expected. Inputs are then sent through a port and collected in lists by type. The data
 * is made in the tests themselves, which share no state.
 */
#include <gtest/gtest.h>

#include "foundation/contracts/presentation_handler.h"
#include "foundation/contracts/watch.h"

using namespace Quarvel;

namespace {

TEST(ReplicatedContracts, AViewReceivesTheFieldThatASystemNames) {
    Watch<IHpOutputComponent> view;
    int lost = 0;
    view.On<"Hp">([&](int hp) { lost = view.Last<"MaxHp">() - hp; });
    IHpOutputComponent& hp = view;
    // MaxHp has to be set first, because the handler for "Hp" reads its last value: 100 - 70 gives
    // 30.
    hp.Set<"MaxHp">(100);
    hp.Set<"Hp">(70);
    EXPECT_EQ(view.Last<"Hp">(), 70);
    EXPECT_EQ(lost, 30);
}

// The argument is there just to deduce the component types; their ids come out in the order of the
// list.
template<class... Components>
std::vector<int> TypeIds(Engine::TypeList<Components...>) {
    return {Components::TypeId...};
}
template<class... Inputs>
std::vector<int> InputTypeIds(Engine::TypeList<Inputs...>) {
    // An input keeps its id in its nested Wire type, not in the component itself.
    return {Inputs::Wire::TypeId...};
}

TEST(ReplicatedContracts, TypeIdsCountUpFromTwo) {
    std::vector<int> outputs = TypeIds(OutputComponents());
    std::vector<int> inputs = InputTypeIds(InputComponents());
    // Outputs and inputs are numbered separately, each list from 2 without gaps, so inserting a
    // type in the middle of a list moves the ids of those after it.
    for (std::size_t i = 0; i < outputs.size(); i++)
        EXPECT_EQ(outputs[i], static_cast<int>(i) + 2);
    for (std::size_t i = 0; i < inputs.size(); i++)
        EXPECT_EQ(inputs[i], static_cast<int>(i) + 2);
}

TEST(ReplicatedContracts, NearlyEqualInputsAreEqual) {
    // A difference of 0.0009 counts as equal and one of 0.002 does not.
    EXPECT_EQ((MoveData{0.5f, 0.5f}), (MoveData{0.5009f, 0.4991f}));
    EXPECT_NE((MoveData{0.5f, 0.5f}), (MoveData{0.502f, 0.5f}));
    EXPECT_EQ(RotateData{359.9995f}, RotateData{359.9990f});
    // Angles are compared as plain numbers: these two point the same way around the circle, yet
    // they are 360 apart.
    EXPECT_NE(RotateData{359.9995f}, RotateData{-0.0005f});
}

TEST(ReplicatedContracts, WorldEffectsWithOppositeRotationsDiffer) {
    PlayWorldEffectTriggerData effect{7, 3, {1, 2, 3}, {1, 0, 0, 0}}, other = effect;
    EXPECT_EQ(effect, other);
    // A quaternion and its negative describe the same rotation, but the comparison goes by
    // components and tells them apart.
    other.Rotation = -other.Rotation;
    EXPECT_NE(effect, other);
}

TEST(ReplicatedContracts, Texts) {
    EXPECT_EQ((MoveData{0.5f, -1}).ToString(), "(0.5 : -1)");
    EXPECT_EQ(RotateData{90}.ToString(), "(90)");
    EXPECT_EQ((BodyStateNetworkData{EBodyState::Ragdoll, 1.5f}).ToString(),
              "CurrentState: Ragdoll; FallDuration: 1.5");
    EXPECT_EQ(ModifierCollection::Default.ToString(),
              "AimSectorHeight: 1, AimSectorTruncationRate: 1, AimSectorHorizontalAngle: 1, "
              "AimSectorVerticalAngle: 1, DamageFraction: 1, FireRate: 1, CameraHeight: 1");
}

TEST(ReplicatedContracts, AnInputTakesItsFieldsInWireOrder) {
    struct Port : IPresentationInput {
        void Send(const ISyncInputComponent& input, int typeId) override {
            EXPECT_EQ(typeId, ISetGodModeInputComponent::Wire::TypeId);
            // The cast relies on the type id checked above. The input is copied, so the test can
            // read it after the call has returned.
            Sent = static_cast<const ISetGodModeInputComponent&>(input);
        }
        ISetGodModeInputComponent Sent;
    } port;
    // The arguments fill the fields in wire order: first Value, then PlayerNetworkId.
    port.SetValue<ISetGodModeInputComponent>(true, 7);
    EXPECT_TRUE(port.Sent.Value);
    EXPECT_EQ(port.Sent.PlayerNetworkId, 7);
}

TEST(ReplicatedContracts, InputsLieInListsByType) {
    ILogicInput input;
    input.GetList<IMoveInputComponent>().push_back(
        IMoveInputComponent::Wire::Make<IMoveInputComponent>(MoveData{0.5f, 1}));
    EXPECT_EQ(input.GetList<IMoveInputComponent>().at(0).MoveData.MovementY, 1);
    EXPECT_TRUE(input.GetList<IRotateInputComponent>().empty());
    // Empties the lists, so that the inputs of one round are not read again in the next.
    input.Clear();
    EXPECT_TRUE(input.GetList<IMoveInputComponent>().empty());
}

} // namespace
