/*
 * Checks how a content component turns an entity's id into labels, images, colours and loaded
 * templates, and what it does when the entity lacks one of them. The first tests use ids from the
 * design data, whereas the template test builds a storage with a single entity and a content
 * service on top of it. Setting an id drives everything: bound elements are filled or hidden, and
 * handlers and listeners are told.
 */
#include "client/services/locale/localization_service.h"
#include "client/view_components/content/content_component.h"
#include "client/view_components/content/loaded_objects.h"
#include "client/view_components/texts/locale_component.h"
#include "design_data/storage/content_storage.h"
#include "tests/client/view_components/kit_fixture.h"

using namespace Engine;
using namespace Quarvel;

namespace {

class ContentElementTest : public KitTest {
protected:
    // Asks the localization service for the expected name, so the tests do not depend on its
    // wording.
    std::string NameOf(int id) {
        return Services.Resolve<ILocalizationService>().Get(
            {id, PrefixOf(Quarvel::ContentType::Locale, "Name")}, true);
    }
    const int Coins = IdOf("Currency/Coins"), Slide = IdOf("TutorialSlide/BasicsMove");
};

TEST_F(ContentElementTest, AnIdFillsLabelsAndImagesAndWhatIsMissingIsHidden) {
    Show(
        R"({"Name": "Thing", "Content": {"Name": "./Title", "Icon": "./Picture", "_noForceRefresh": true, "_onChangeId": ["NoteNumber"],
            "_locales": [{"LocalePrefix": "Line", "_text": "./Line", "_needError": false}]},
        "Children": [{"Name": "Title", "Label": {}, "Locale": "[{0}]"}, {"Name": "Picture", "Image": {}}, {"Name": "Line", "Label": {}}]})");
    auto& content = Find<ContentComponent>("Thing");
    content.SetValue(Slide);
    EXPECT_TRUE(SeesText("Delta") && !Sees("Picture"));
    // Reading the diary empties it, so the note about Slide does not count below.
    Noted();
    content.SetValue(Coins);
    content.SetValue(Coins);
    // This is the text of the whole tree, so it also shows that the Line label adds nothing for
    // Coins.
    EXPECT_EQ(Text("Thing"), "[" + NameOf(Coins) + "]");
    EXPECT_TRUE(Sees("Picture") && Find<Ui::Image>("Picture").Sprite);
    content.Dispose();
    content.SetValue(Coins);
    // Coins is set three times after the diary was emptied, twice before Dispose and once after
    // it, and only two of those are noted.
    EXPECT_EQ(Noted(), fmt::format("{0} {0}", Coins));
}

TEST_F(ContentElementTest, ColoursFollowTheEntityAndOneWithoutAnyIsWhite) {
    Show(R"({"Name": "Plate", "Image": {}, "Content": {"Color": ".", "Glow": "./Rays"},
        "Children": [{"Name": "Rays", "Image": {}, "GradientEffect": {}}]})");
    auto& content = Find<ContentComponent>("Plate");
    auto& rays = Find<Ui::GradientEffect>("Rays");
    content.SetValue(IdOf("Rarity/Legendary"));
    EXPECT_EQ(Find<Ui::Image>("Plate").Color, Color::Hex(0xFFAE1F));
    EXPECT_EQ(rays.Gradient.Evaluate(0), Color::Hex(0xFFE14D));
    // This entity has no colours. The image must go back to white and the effect to a default
    // gradient, or the last entity's colours would stay.
    content.SetValue(Slide);
    EXPECT_EQ(Find<Ui::Image>("Plate").Color, Color::White);
    EXPECT_EQ(rays.Gradient.Evaluate(0), Gradient().Evaluate(0));
}

TEST_F(ContentElementTest, MistakesAreReportedAtLoading) {
    // The errors come up while Show loads the element, so they have to be announced before it. One
    // is for a misspelt definition, the other for an icon bound to an object without an image.
    ExpectError("Nmae: there is no such definition");
    ExpectError("Icon: Thing has no");
    Show(R"({"Name": "Thing", "Content": {"Nmae": ".", "Icon": "."}})");
}

TEST_F(ContentElementTest, ATemplateIsMadeAnewForEachIdAndItsHandlersHear) {
    // The storage gets one entity, number 1, with one template under the Model prefix. Other ids
    // have nothing to show.
    auto& storage = Services.Make<ScriptableContentStorage>();
    int model = PrefixOf(Quarvel::ContentType::Template, "Model");
    storage.Entities.emplace_back(1, "Thing")
        .Items[Quarvel::ContentType::Template]
        .push_back({model, {R"("Gui/Kit/Disc")"}});
    auto& service = Services.Make<ContentService>(Services, storage, nullptr, nullptr);
    service.BindRawImageVisualizer(
        service.Instantiate(*Assets::Load<RawImageVisualizer>("RawImageVisualizer")));
    Show(R"({"Name": "Slot", "LoadedObjectComponent": {}, "ContentVFXHandler": {},
            "Content": {"_templates": [{"TemplatePrefix": "Model", "_pivot": ".", "_handlers": ["."]}]}},
        {"Name": "Stage", "RawImage": {}, "Content": {"Model": "."}})");
    auto& content = Find<ContentComponent>("Slot");
    auto image = Find<LoadedObjectComponent>("Slot").Get<Ui::Image>();
    content.SetValue(1);
    // The template is loaded at once but stays hidden until the handler shows it. The reference
    // empties when its object is destroyed, which tells below whether the same id made a new copy.
    Ref<Ui::Image> first = image->Get();
    EXPECT_TRUE(first && !Sees("Slot"));
    content.SetValue(1);
    Find<ContentVFXHandler>("Slot").Show();
    Frames();
    EXPECT_TRUE(!first && image->Get() && Sees("Slot"));
    content.SetValue(2);
    EXPECT_FALSE(Sees("Slot"));

    // For a raw image the model stands on a separate stage object owned by the service, which has
    // to be switched off again when the content is disposed.
    const SceneObject& stage = service.GetRawImageStateObject(RawVisualizeType::Common);
    Find<ContentComponent>("Stage").SetValue(1);
    EXPECT_TRUE(stage.IsActive() && Sees("Stage"));
    Find<ContentComponent>("Stage").Dispose();
    EXPECT_FALSE(stage.IsActive() || Sees("Stage"));
}

} // namespace
