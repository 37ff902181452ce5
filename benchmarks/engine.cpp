// What the engine costs by itself: an entity in a query, one that comes and goes, an empty query.
#include "benchmarks/measure.h"
#include "engine/ecs/world.h"

using namespace Engine;

namespace {

struct Position {
    float X = 0, Y = 0, Z = 0;
};
struct Velocity {
    float X = 1, Y = 1, Z = 1;
};
struct Mass {
    float Value = 2;
};
struct Extra {
    int Value = 0;
};
struct More {
    double Value = 0;
};
struct Nobody {
    int Value = 0;
};

void Iterate() {
    EntityManager entities;
    for (int i = 0; i < 10000; i++) entities.Create(Position{}, Velocity{}, Mass{});
    double time = Measure(200, 10000, [&] {
        for (auto [entity, position, velocity, mass] : entities.Each<Position, Velocity, Mass>()) {
            position.X += velocity.X * mass.Value;
            velocity.Y += position.Y;
            mass.Value *= 0.999f;
        }
    });
    Report("iterate", time, "ns");
}

void Churn() {
    EntityManager entities;
    std::vector<Entity> made(10000);
    double time = Measure(50, 10000, [&] {
        for (Entity& entity : made) entity = entities.Create(Position{}, Velocity{}, Mass{}, Extra{}, More{});
        for (Entity entity : made) entities.Destroy(entity);
    });
    Report("churn", time, "ns");
}

void EmptyQuery() {
    EntityManager entities;
    entities.Create(Position{});
    int found = 0;
    double time = Measure(50, 100000, [&] {
        for (int i = 0; i < 100000; i++) {
            for (auto [entity, nobody] : entities.Each<Nobody, With<Position>>()) found += nobody.Value;
        }
    });
    Report("empty-query", time + found, "ns");
}

} // namespace

int main() {
    Iterate();
    Churn();
    EmptyQuery();
}
