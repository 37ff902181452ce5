// A world in which only the systems under test run, in the order given.
#pragma once

#include "engine/ecs/world.h"

struct TestWorld : Engine::World {
    TestWorld(std::initializer_list<Engine::Place> systems)
        : World("test", {{"Quarvel.Gameplay.Core.Logic", {{"FixedStepGroup", systems}}}}) {}

    void Step(int count = 1) {
        for (int i = 0; i < count; i++)
            Update(0.02);
    }
};
