/*
 * Checks that texts, icons, colours and objects are found by their pair of entity and prefix, and
 * that gaps and mistakes in the design data end in a log line and a fallback instead of a failure.
 * The first tests build small catalogs by hand, with mistakes put in on purpose. Another follows
 * objects through a shared stage, from being shown in an image to the end of the service. The last
 * goes through the packaged data and draws its icons on one sheet.
 */
#include "client/services/content/content_service.h"

#include <gmock/gmock.h>

#include "client/services/locale/localization_service.h"
#include "design_data/storage/content_catalog.h"
#include "engine/rendering/camera.h"
#include "tests/log_lines.h"
#include "tests/support/player.h"

namespace Quarvel {
namespace {

using Engine::SceneObject;
using Engine::Ui::Sprite;
using testing::ElementsAre, testing::UnorderedElementsAre, testing::IsEmpty, testing::HasSubstr,
    testing::StartsWith, testing::AllOf;

TEST(Localization, AMissingTextNeverFails) {
    ContentCatalog catalog;
    // One key with three variants: the service built with true takes the first, the one built with
    // false the third.
    catalog.Locales.Items["bye"].Values = {{"Bye", "", "Farewell"}};
    catalog.Content.Entities.emplace_back(5).Items[ContentType::Locale].push_back(
        {6, {}, {{"Cat", "Кошка"}}});
    EXPECT_EQ(LocalizationService(catalog, true).Get("bye"), "Bye");
    LocalizationService texts(catalog, false);
    EXPECT_EQ(texts.Get("bye"), "Farewell");
    EXPECT_EQ(texts.Get("unknown"), "unknown");
    EXPECT_EQ(texts.Get({5, 6}, true), "Cat");
    texts.SetLocale(LocaleType::Ru);
    EXPECT_EQ(texts.Get({5, 6}, true), "Кошка");

    LogLines log;
    // The flag decides what a miss gives: the empty text with false, the id written out with true.
    // The two misses together leave a single line in the log.
    EXPECT_EQ(texts.Get({5, 7}, false), "");
    EXPECT_EQ(texts.Get({5, 7}, true), "EntityId = 5, PrefixName = 7");
    EXPECT_THAT(log.Texts, ElementsAre("no locale key = EntityId = 5, PrefixName = 7"));
}

TEST(ContentService, ItemsAreKeptApartByThePairAndWrongOnesAreReported) {
    ScriptableContentStorage storage;
    // Each call adds an entity of its own, even for an id already there, which is how the
    // duplicates below come about. The value is JSON text, so a plain string carries its quotes.
    auto add = [&](int id, int prefix, ContentType type, std::string value) {
        storage.Entities.emplace_back(id, "Thing").Items[type].push_back({prefix, {value}, {}, {}, "File"});
    };
    // Joined without a separator, (1, 23) and (12, 3) would both read 123. The two colours differ,
    // so a mix-up would show in the checks of R below.
    add(1, 23, ContentType::Color, R"("$Ink")");
    add(12, 3, ContentType::Color, R"("#FFFFFF")");
    add(12, 3, ContentType::Color, R"("#000000")");
    add(1, 1, ContentType::Sprite, R"("flash")");
    add(1, 1, ContentType::Sprite, R"({"Glyph": "fire"})");
    add(2, 1, ContentType::Sprite, R"("no-such-glyph")");
    add(2, 1, ContentType::Template, R"("Gui/Icons/Coin")");
    LogLines log;
    DependencyManager services;
    ContentService content(services, storage, nullptr, nullptr);
    content.LoadAll();

    EXPECT_LT(content.LoadConfig<Engine::Color>({1, 23})->R, 0.2f);
    // Of the two colours for (12, 3) the first stays, white with R = 1. The sprite (1, 1), also
    // given twice, ends up with the fire of its second entry.
    EXPECT_EQ(content.LoadConfig<Engine::Color>({12, 3})->R, 1);
    EXPECT_EQ(content.LoadConfig<Sprite>({1, 1})->Layers.at(0).Glyph.Name, "fire");
    EXPECT_FALSE(content.LoadConfig<Sprite>({2, 1}) || content.LoadConfig<SceneObject>({2, 1}));
    EXPECT_THAT(content.GetParamContainer(99).Values, IsEmpty());
    EXPECT_FALSE(ContentService::LoadAsset({1, 2}));
    // Each mistake leaves one line. The order in which they are found isn't part of the check.
    EXPECT_THAT(log.Texts,
                UnorderedElementsAre("contentId id = EntityId = 1, PrefixName = 1 already exist",
                                     "Entities already contain entityId 12 and contentId 3",
                                     AllOf(StartsWith("File, Thing: "), HasSubstr("no-such-glyph")),
                                     HasSubstr("\"Gui/Icons/Coin\" leads to no"), "no params id = 99",
                                     "No config id = 12 path = Configs/12"));
}

TEST(ContentService, AStageShowsTheLatestObjectAndRestsWhenNoneIsLeft) {
    Tests::Player player;
    DependencyManager services;
    ContentService content(services);
    auto& visualizer = content.Instantiate(*Engine::Assets::Load<RawImageVisualizer>("RawImageVisualizer"));
    content.BindRawImageVisualizer(visualizer);
    SceneObject& stage = content.GetRawImageStateObject(RawVisualizeType::Box);
    auto& first = *player.Make(R"({"Name": "Image", "RawImage": {}})").Find<Engine::Ui::RawImage>();
    auto& second = *player.Make(R"({"Name": "Image", "RawImage": {}})").Find<Engine::Ui::RawImage>();
    SceneObject& box = player.Make(R"({"Layer": 3, "Children": [{"Name": "Lid"}]})");
    EXPECT_FALSE(stage.IsActive());

    content.ShowObjectInRawImage(first, box, RawVisualizeType::Box);
    auto& camera = *stage.FindInTree<Engine::Camera>();
    // Asks for the layer of the Lid, a child, so that moving the box to the stage's layer has to
    // reach its whole tree.
    auto isSeen = [&] { return Engine::HasLayer(camera.SeenLayers(), box.FindChild("Lid")->Layer); };
    EXPECT_TRUE(isSeen());
    // Both images use the texture of the same stage, so the earlier object has to go out of the
    // camera's sight while the later one is shown.
    content.ShowObjectInRawImage(second, player.Make("{}"), RawVisualizeType::Box);
    EXPECT_EQ(first.Texture.Get(), camera.TargetTexture());
    EXPECT_FALSE(isSeen()) << "two in one place";
    // Taking the later object away brings the earlier one back. The stage is switched off when the
    // last is gone, and the box then has its own layer 3 again.
    content.HideObjectInRawImage(second, RawVisualizeType::Box);
    EXPECT_TRUE(stage.IsActive() && isSeen());
    content.HideObjectInRawImage(first, RawVisualizeType::Box);
    EXPECT_FALSE(stage.IsActive());
    EXPECT_EQ(box.Layer, 3);

    // An Engine::Ref can be asked whether its object still exists, which the plain reference
    // can't. It tests false after Dispose and a few frames.
    Engine::Ref<RawImageVisualizer> kept = &visualizer;
    content.Dispose();
    player.Frames();
    EXPECT_FALSE(kept);
}

TEST(ContentService, EveryPackagedPerkSaysWhatItChangesAndEveryIconIsDrawn) {
    Tests::Player player({1280, 1000});
    DependencyManager services;
    ContentService content(services);
    for (const auto& [name, id] : Packaged::Names().Of(EntityType::Perk))
        EXPECT_TRUE(content.TryGetPerkParam(id)) << name;

    SceneObject& sheet = player.Make(R"({"Canvas": {}, "Image": {"Color": "$Dusk"}})");
    std::set<std::string> shown;
    for (const auto& [id, item] : Packaged::Catalog().Content.All(ContentType::Sprite)) {
        // The text is JSON, so it begins with a quote, and the prefixes have to include it.
        const std::string& text = item->Value.Text;
        if (text.starts_with("\"Heroes/") || text.starts_with("\"Gui/Quests/Pictures/"))
            continue; // portraits, which need the floors above
        // Several entities can share an icon; insert reports a text already shown, and it gets no
        // second cell.
        if (!shown.insert(item->Value.Text).second) continue;
        // The text was just inserted, so the size less one is its place from 0. Cells are 57 apart
        // in rows of 16: place 17 is column 1 of row 1, at left 65 and top 65. The doubled braces
        // in the format are how fmt writes a single one.
        std::size_t place = shown.size() - 1;
        std::string cell = fmt::format(R"({{"Rect": "left {0} top {1} w 48 h 48", "Image": {{}}}})",
                                       8 + place % 16 * 57, 8 + place / 16 * 57);
        Sprite* sprite = content.LoadConfig<Sprite>(id);
        EXPECT_TRUE(sprite) << item->Value.Text;
        player.Make(cell, &sheet).Find<Engine::Ui::Image>()->Sprite = sprite;
    }
    player.Picture("entity_icons");
}

} // namespace
} // namespace Quarvel
