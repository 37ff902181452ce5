/*
 * Tests the services that deal with the device: frame rate, rest without the focus, stored
 * settings, rumble, and the particles that fly to a counter. The frame rate is read from the main
 * loop's FrameLength, which is global, so the fixture sets it back. Services are made directly on
 * a storage kept in memory, and a second one on the same storage plays the part of a restart.
 */
#include "client/services/application/application_service.h"
#include "client/services/content/content_service.h"
#include "client/view_components/widgets/currency_particle_spawner.h"
#include "client/view_components/widgets/small_widgets.h"
#include "engine/input/simulated_input.h"
#include "engine/time/frame_loop.h"
#include "engine/window/display.h"
#include "foundation/frame/framerate_analyzer.h"
#include "tests/client/elements_fixture.h"
#include "tests/memory_storage.h"

namespace Quarvel {
namespace {

using namespace Engine;

class Application : public Tests::ElementsFixture {
protected:
    // Back to 60 frames a second, or a limit from here would slow down the tests that follow.
    ~Application() { MainLoop().FrameLength = 1.0 / 60; }

    struct : IFramerateAnalyzer {
        void StartNew() override {}
        void Stop() override {}
        // The sign tells the two methods apart, and the percentile times ten shows which one was
        // asked for.
        int GetFps(float percentile) override { return -int(percentile * 10); }
        int GetAvgFps(float percentile) override { return int(percentile * 10); }
    } Framerate;
    MemoryStorage Storage{JsonSerializator(Json::Defaults::LeaveOut)};
    ApplicationService& Service =
        Services.Make<ApplicationService>(Storage, Framerate, VersionSettings(), nullptr);
};

TEST_F(Application, ALimitOnTheFrameRateHoldsWhileItIsKept) {
    Subscription limit = Service.LimitFrameRate(40);
    EXPECT_DOUBLE_EQ(MainLoop().FrameLength, 1.0 / 40);
    Service.SetEnergySaving(true);
    // Energy saving is the stricter of the two, 30 against 40, and wins while both hold.
    EXPECT_DOUBLE_EQ(MainLoop().FrameLength, 1.0 / 30);
    Service.SetEnergySaving(false);
    // Dropping the subscription ends the limit.
    limit.reset();
    EXPECT_DOUBLE_EQ(MainLoop().FrameLength, 1.0 / 60);
}

TEST_F(Application, WithoutTheFocusItRestsWhereNothingHurries) {
    Display window({.Place = {.Size = {64, 36}}, .IsOffscreen = true});
    ApplicationService service(Storage, Framerate, {}, &window);
    int pictures = 0;
    Subscription drawing = window.On(DrawStage::Interface, [&](Gpu&) { pictures++; });
    const auto picturesASecond = [&] {
        pictures = 0;
        // Steps through four seconds and gives the average. The length is read anew for each step,
        // because the service may change it on the way.
        for (double second = 0; second < 4; second += MainLoop().FrameLength)
            MainLoop().Step(MainLoop().FrameLength);
        return std::lround(pictures / 4.0);
    };
    Simulate::Focus(false);
    EXPECT_EQ(picturesASecond(), 60) << "in a match";
    service.SetRestsWithoutFocus(true);
    EXPECT_LT(picturesASecond(), 10);
    // Resting leaves out pictures, not frames: the loop still runs more than 20 times a second
    // while fewer than 10 pictures are drawn.
    EXPECT_LT(MainLoop().FrameLength, 0.05) << "what arrives isn't kept waiting";
    service.SetRestsWithoutFocus(false);
    EXPECT_EQ(picturesASecond(), 60) << "a match has been found";
    service.SetRestsWithoutFocus(true);
    // The service is still allowed to rest, so it is the focus alone that brings the full rate
    // back. This also leaves the simulated focus as later tests expect it.
    Simulate::Focus(true);
    EXPECT_EQ(picturesASecond(), 60);
}

TEST_F(Application, SettingsAndTriggersSurviveARestart) {
    // The defaults are in the storage as soon as the service has been made.
    EXPECT_EQ(Storage.Texts["data"], R"({"ResolutionScale":80,"Vibration":true})");
    EXPECT_TRUE(Service.TryActiveTrigger("Welcome"));
    Service.SetVibration(false);
    Service.SetEnergySaving(true);

    // A value that no service would set, so the 1/30 below has to come from the restarted one.
    MainLoop().FrameLength = 1;
    ApplicationService restarted(Storage, Framerate, {}, nullptr);
    EXPECT_DOUBLE_EQ(MainLoop().FrameLength, 1.0 / 30);
    // The trigger was used up before the restart and stays so: it gives true just once.
    EXPECT_FALSE(restarted.Vibration() || restarted.TryActiveTrigger("Welcome"));
    EXPECT_FALSE(restarted.GetEnableFeature({EnvironmentType::Production}));
    auto told = [&](AnalyticStaticParam param) {
        AnalyticObject value = restarted.TrackValues().at(param)();
        return Json::Write(*value.Type, value.Value.get());
    };
    EXPECT_EQ(told(AnalyticStaticParam::EnergySaving), "true");
    // 99.9 * 10 = 999, positive and so from GetAvgFps. The old parameter asks GetFps instead: 90 *
    // 10 with a minus.
    EXPECT_EQ(told(AnalyticStaticParam::Fps999), "999");
    EXPECT_EQ(told(AnalyticStaticParam::Fps90Old), "-900");
}

TEST_F(Application, ThePadRumblesOnlyInTheHandsAndWhileVibrationIsOn) {
    Simulate::GamePad pad;
    auto& haptic = Make<HapticComponent>(R"({"Name": "Key", "HapticComponent": {}})");
    Player.Frames();
    haptic.Vibrate();
    EXPECT_EQ(pad.Rumble(), 0) << "it lies on the table";
    // Using a stick is the sign that somebody holds the pad. The frame after it lets the input
    // arrive.
    pad.Tilt(Stick::Left, {1, 0});
    Player.Frames();
    // Comes before Nope, so that the silence is due to the setting and not to an idle pad.
    Service.SetVibration(false);
    haptic.Nope();
    Player.Wait(1);
    EXPECT_EQ(pad.Rumble(), 0);
    Service.SetVibration(true);
    haptic.Vibrate();
    EXPECT_GT(pad.Rumble(), 0.5);
}

using FlyingCurrencies = Tests::ElementsFixture;

TEST_F(FlyingCurrencies, FlyToTheFirstOfTheirCountersThatIsShownAndAreGoneThen) {
    SceneObject& container = Make(R"({"Name": "Effects", "Rect": ""})");
    // Both services are made before the spawner, which is injected from the same container.
    Services.Make<ContentService>(Services);
    auto& service =
        Services.Make<ParticleService>(*Assets::Load<ParticleStorage>("Data/ParticleStorage"), container);
    // The first of the two counters is inactive, so the particles have to make for the second, in
    // the room.
    Make(R"({"Rect": "left 0 top 0 w 40 h 40", "ParticlePivot": "SeasonTokensTitle", "Active": false})");
    Make(R"({"Name": "Room", "Rect": "right 80 top 40 w 40 h 40", "ParticlePivot": "SeasonTokensRoom"})");
    auto& spawner =
        Make<CurrencyParticleSpawner>(R"({"Rect": "w 100 h 100", "CurrencyParticleSpawner": {}})");
    // Without a value there is nothing to fly, and the container stays empty.
    spawner.Spawn();
    EXPECT_TRUE(container.Children().empty());

    spawner.SetValue(IdOf("Counter/SeasonTokens"));
    spawner.Spawn();
    Ref image = container.FindInTree<Ui::ParticleImage>();
    EXPECT_NE(image->Sprite->Path, "Gui/Icons/Coin");
    float nearest = 1e6;
    // Pictures are taken at frames 15, 30, 45 and 60. The image destroys itself at the end of its
    // flight, which empties the Ref, and the remaining frames then add no positions.
    for (int frame = 1; frame < 90; frame++) {
        Player.Frames();
        if (frame % 15 == 0 && frame <= 60) Player.Picture(fmt::format("flying_currency_{}", frame / 15));
        for (glm::vec2 place : image ? image->Positions() : std::vector<glm::vec2>())
            nearest = std::min(nearest, glm::distance(place, Player.BoxOf("Room").Center()));
    }
    // One particle that comes within 40 of the middle of the counter is enough; the exact way
    // isn't fixed.
    EXPECT_LT(nearest, 40);
    EXPECT_TRUE(container.Children().empty());

    // An id without a counter of its own gives None and isn't an error.
    EXPECT_EQ(service.GetBindType(1), ParticlePivotType::None);
    for (auto [name, type] : {std::pair("Coins", ParticlePivotType::Soft),
                              {"Crystals", ParticlePivotType::Hard},
                              {"Doublers", ParticlePivotType::SeasonTokenDoublers},
                              {"WispCards", ParticlePivotType::HeroCards}})
        EXPECT_EQ(service.GetBindType(IdOf(std::string("Currency/") + name)), type) << name;
}

} // namespace
} // namespace Quarvel
