#include <gmock/gmock.h>

#include "simulation/abilities/ability_data.h"
#include "simulation/combat/weapon_data.h"
#include "simulation/framework/entity_names.h"
#include "simulation/modes/capture_point_data.h"
#include "simulation/setup/level_data.h"
#include "tests/simulation/arena_match.h"

using namespace Quarvel;
using namespace Quarvel::Gameplay::Core::Logic;
using testing::ElementsAre;

TEST(Arena, AMatchBegins) {
    ArenaMatch match({ArenaMatch::Kestrel, ArenaMatch::Bulwark});
    EXPECT_THAT(match.Log.Take(), ElementsAre("EntryCreator Init", "EntryCreator Init", "create players"));
    EntityManager& all = match.All;
    std::vector<Entity> heroes = match.Heroes();
    ASSERT_EQ(heroes.size(), 2u);
    EXPECT_EQ(all.Get<HpData>(heroes[1]).MaxHp, 1575);
    EXPECT_EQ(EntityUtils::GetDebugName(all, heroes[0]).substr(0, 16), "Player_1_Kestrel");
    EXPECT_TRUE(all.IsDisabled(heroes[0])) << "it waits for its spawn";
    Entity point = all.SingletonEntity<CapturePointData>();
    EXPECT_EQ(all.Get<NetworkData>(point).Id, 2046);

    match.StepSeconds(3.2f);
    for (Entity hero : heroes) {
        EXPECT_FALSE(all.IsDisabled(hero));
        EXPECT_TRUE(HpDataUtils::IsAlive(all.Get<HpData>(hero)));
        EXPECT_TRUE(all.Get<PlayerData>(match.PlayerOf(hero)).Active);
    }
    EXPECT_LT(match.Position(heroes[0]).x, -25);
    EXPECT_GT(match.Position(heroes[1]).x, 25);
    match.StepSeconds(2);
    for (Entity hero : heroes)
        EXPECT_NEAR(match.Position(hero).y, 1, 0.05f);
    EXPECT_THAT(match.Log.Take(), testing::IsEmpty());
}
