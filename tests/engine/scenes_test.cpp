/*
 * Runs scenes, objects, components, assets and templates against JSON that each test writes into a
 * temporary folder of its own. The fixture points the asset root at that folder, collects log
 * lines, and puts everything back at the end. Witness components append their callbacks to one
 * shared diary, and the tests step the main loop by hand, so the exact order of events can be
 * compared. Reading the diary through the fixture empties it, so a check covers only what happened
 * since the last reading. An empty list of log lines is part of many checks, since loading
 * problems are mostly reported there and not thrown.
 */
#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/log.h"
#include "engine/math/rotation.h"
#include "engine/scenes/assets.h"
#include "engine/scenes/scene.h"
#include "engine/time/frame_loop.h"

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Global because witnesses that are built from JSON have no way to reach the fixture. The
// fixture's constructor clears it, so nothing leaks from one test into the next.
std::vector<std::string> diary;

/// Writes down all that happens to it.
class Witness : public SceneComponent {
public:
    // The value that stays when the JSON gives no Label.
    std::string Label = "default";
    // Hooks run after the note is written, so the entry is in the diary even if the hook throws.
    // They are not among the FIELDS and are set from code only.
    std::function<void()> AtCreation, AtUpdate;

    void Note(const char* what) const { diary.push_back(Object().Name + " " + what); }
    void OnCreate() override {
        Note("create");
        if (AtCreation) AtCreation();
    }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void OnFixedUpdate() override { Note("fixed"); }
    void OnUpdate() override {
        Note("update");
        if (AtUpdate) AtUpdate();
    }
    void OnLateUpdate() override { Note("late"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }

    FIELDS(Witness, Label);
};
REGISTER_CONTENT(Witness);

class IPriced {
public:
    virtual ~IPriced() = default;
    virtual int Price() const = 0;
};

// The values are separate bits, so a JSON list of names can be combined into one value: Ally and
// Enemy give 16 + 32 = 48.
enum class Relation { None = 0, Self = 1, Ally = 16, Enemy = 32 };
ENUM_NAMES(Relation, None, Self, Ally, Enemy);

class Preset : public Asset, public IPriced {
public:
    int _price = 5;
    std::string _name = "nothing";
    Relation _targets = Relation::None;
    int Price() const override { return _price; }
    // A value stored under the former name _cost ends up in _price, so files written with the old
    // name still load.
    FIELDS(Preset, FIELD_WAS(_price, "_cost"), _name, _targets);
};
REGISTER_CONTENT(Preset);

// Neither an asset nor a component, and not registered: it is read as part of a Shelf or by
// Assets::Read. An empty {} leaves Count at 1 and Object unset.
struct Slot {
    int Count = 1;
    Ref<SceneObject> Object;
    FIELDS(Slot, Count, Object);
};

// Holds one field of each kind that the reader has to handle: references to an object, to a
// component and to an interface, a list of records, and an array of fixed length.
class Shelf : public SceneComponent {
public:
    Ref<SceneObject> Door;
    Ref<Witness> Neighbour;
    Ref<IPriced> Value;
    std::vector<Slot> Slots;
    std::array<float, 2> Size{1, 2};
    FIELDS(Shelf, Door, Neighbour, Value, Slots, Size);
};
REGISTER_CONTENT(Shelf);

class ScenesTest : public testing::Test {
protected:
    // The body runs after the member initializers, so _formerRoot already holds the old root when
    // it is overwritten here.
    ScenesTest() {
        diary.clear();
        _listener = Log::AddListener([this](const Log::Line& line) { Lines.push_back(line.Text); });
        Log::SetTerminal(false);
        Assets::Root() = _folder;
    }
    // Unloading takes effect only at the end of a frame, hence the step, which must come while the
    // listener is still there. The listener captures this and has to be removed before the
    // fixture's members go.
    ~ScenesTest() override {
        for (Scene* scene : Scenes::Loaded())
            Scenes::Unload(*scene);
        MainLoop().Step(0);
        Log::RemoveListener(_listener);
        Log::SetTerminal(true);
        std::filesystem::remove_all(_folder);
        Assets::Root() = _formerRoot;
    }

    // Takes the path as the loader does, without the extension, and makes missing folders. The
    // stream is a temporary that closes at the end of its statement, so the file is complete
    // before anything loads it.
    void Write(const std::string& path, std::string_view json) {
        std::filesystem::path file = _folder / (path + ".json");
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << json;
    }
    // Hands over the entries and leaves the diary empty. Some tests call it just to drop the
    // entries of their preparations.
    std::vector<std::string> Diary() { return std::exchange(diary, {}); }
    SceneObject& AddRoot(const char* name) { return Scenes::Active().Top.AddChild(name); }

    std::vector<std::string> Lines;

private:
    std::filesystem::path _formerRoot = Assets::Root();
    // The fixture's address keeps the folders of fixtures that live at the same time in one
    // process apart.
    std::filesystem::path _folder = std::filesystem::temp_directory_path() /
                                    fmt::format("scenes_test_{}", reinterpret_cast<std::uintptr_t>(this));
    int _listener;
};

// A file missing from Toys/Bear is taken from Toys/Each, with $Each standing for "Bear". The
// lookup is made for each file separately: the box comes from Each, but its lid is asked for as
// Toys/Bear/Lid, which exists and is called Ears. Duck has no lid of its own and gets the common
// one.
TEST_F(ScenesTest, AFolderGetsWhatItLacksFromItsNeighbourEach) {
    Write("Toys/Each/Price", R"({"Preset": {"_name": "$Each"}})");
    Write("Toys/Each/Box", R"({"Name": "Box of $Each", "Children": [{"Template": "Toys/$Each/Lid"}]})");
    Write("Toys/Each/Lid", R"({"Name": "Lid"})");
    Write("Toys/Bear/Lid", R"({"Name": "Ears"})");
    EXPECT_EQ(Assets::Load<Preset>("Toys/Bear/Price")->_name, "Bear");
    EXPECT_EQ(Assets::Load<Preset>("Toys/Duck/Price")->_name, "Duck");
    auto* box = Assets::Load<SceneObject>("Toys/Bear/Box");
    EXPECT_EQ(box->Name, "Box of Bear");
    EXPECT_TRUE(box->FindChild("Ears"));
    EXPECT_TRUE(Assets::Load<SceneObject>("Toys/Duck/Box")->FindChild("Lid"));
    // Each has no Wheel either, and a plain path has no neighbour to turn to. Both give null
    // without a log line.
    EXPECT_EQ(Assets::Load("Toys/Bear/Wheel"), nullptr);
    EXPECT_EQ(Assets::Load("Wheel"), nullptr);
    EXPECT_THAT(Lines, IsEmpty());
}

// Follows one component through its life. Creation waits until the object and all above it are
// active, the start waits for the next frame, and destruction waits for the end of the current
// one.
TEST_F(ScenesTest, AComponentLivesFromItsFirstActiveMomentToTheEndOfTheFrameThatDestroysIt) {
    SceneObject& parent = AddRoot("parent");
    parent.SetActive(false);
    SceneObject& child = parent.AddChild("child");
    child.Add<Witness>();
    MainLoop().Step(0);
    EXPECT_THAT(Diary(), IsEmpty());

    parent.SetActive(true);
    EXPECT_THAT(Diary(), ElementsAre("child create", "child enable"));
    // A step of 0.02 brings one fixed update, while the steps of 0 elsewhere in this test bring
    // none.
    MainLoop().Step(0.02);
    EXPECT_THAT(Diary(), ElementsAre("child start", "child fixed", "child update", "child late"));

    // The frame in between leaves no entry, as the component is disabled. Enabling it again
    // repeats neither create nor, in the frame after, start.
    child.Find<Witness>()->SetEnabled(false);
    MainLoop().Step(0);
    child.Find<Witness>()->SetEnabled(true);
    EXPECT_THAT(Diary(), ElementsAre("child disable", "child enable"));

    Ref<Witness> reference = child.Find<Witness>();
    // Destroy only marks the tree: the reference stays valid and the component gets one more
    // update before it goes. After that the reference turns false, and using it throws instead of
    // touching freed memory.
    Destroy(parent);
    EXPECT_TRUE(reference);
    MainLoop().Step(0);
    EXPECT_THAT(Diary(), ElementsAre("child update", "child late", "child disable", "child destroy"));
    EXPECT_FALSE(reference);
    EXPECT_THROW(reference->Note("gone"), std::logic_error);
}

// The update of a switches b off before its turn, so b gets no update in that frame. The new c
// starts and gets its late update in the same frame, but no update. The exception is logged and
// costs a nothing further: its late update still comes.
TEST_F(ScenesTest, CallbacksMayChangeTheTreeAndThrow) {
    SceneObject& a = AddRoot("a");
    SceneObject& b = AddRoot("b");
    a.Add<Witness>().AtUpdate = [&] {
        b.SetActive(false);
        AddRoot("c").Add<Witness>();
        throw std::runtime_error("broken");
    };
    b.Add<Witness>();
    // Drops the create and enable entries, which were written as soon as the components were added
    // to active objects.
    Diary();
    MainLoop().Step(0);
    EXPECT_THAT(Diary(), ElementsAre("a start", "b start", "a update", "b disable", "c create", "c enable",
                                     "c start", "a late", "c late"));
    EXPECT_THAT(Lines, ElementsAre(HasSubstr("broken")));

    // An object that destroys itself in its update still gets the late update of that frame, and
    // is missing from the next.
    a.Find<Witness>()->AtUpdate = [&] { Destroy(a); };
    MainLoop().Step(0);
    EXPECT_THAT(Diary(), ElementsAre("a update", "c update", "a late", "c late", "a disable", "a destroy"));
    MainLoop().Step(0);
    EXPECT_THAT(Diary(), ElementsAre("c update", "c late"));
}

TEST_F(ScenesTest, AnObjectSwitchedOffWhileItIsCreatedIsNeverEnabled) {
    SceneObject& object = AddRoot("object");
    // The object must be inactive here, since otherwise Add would run OnCreate before AtCreation
    // is set. With the hook in place, activation stops after create, and as there was no enable,
    // no disable follows.
    object.SetActive(false);
    object.Add<Witness>().AtCreation = [&] { object.SetActive(false); };
    object.SetActive(true);
    MainLoop().Step(0);
    EXPECT_THAT(Diary(), ElementsAre("object create"));
}

TEST_F(ScenesTest, ReparentingKeepsTheWorldOrTheLocalPlace) {
    SceneObject& parent = AddRoot("parent");
    parent.LocalPosition = {10, 0, 0};
    parent.LocalRotation = Math::FromEuler({0, 90, 0});
    parent.LocalScale = glm::vec3(2);
    SceneObject& object = AddRoot("object");
    object.LocalPosition = {10, 0, -4};

    auto expectNear = [](glm::vec3 a, glm::vec3 b) { EXPECT_LT(glm::distance(a, b), 1e-5f); };
    // By default the place in the world is kept. The object is 4 behind the parent along z;
    // undoing the turn of 90 degrees about y makes that 4 along x, and undoing the scale of 2
    // makes it {2, 0, 0}.
    object.MoveTo(parent);
    expectNear(object.Position(), {10, 0, -4});
    expectNear(object.LocalPosition, {2, 0, 0});
    expectNear(object.Scale(), glm::vec3(1));
    EXPECT_LT(Math::Angle(object.Rotation(), Math::Identity), 0.01f);
    EXPECT_EQ(object.Parent(), &parent);

    // With Keep::Local the numbers stay and the place changes: the local {2, 0, 0} is now the
    // world position. An object directly under Top counts as having no parent.
    object.MoveTo(parent.Scene()->Top, Keep::Local);
    expectNear(object.Position(), {2, 0, 0});
    EXPECT_EQ(object.Parent(), nullptr);
    // Moving an object below its own child would close a ring in the tree, so it is refused.
    EXPECT_THROW(parent.MoveTo(parent.AddChild("child")), std::logic_error);
}

// The moves build on each other, so their order matters. With the hand at x = 2 and the body at y
// = 3, turning the arm by 90 degrees about z gives 3 + 2 = 5; doubling the body's scale gives 3 +
// 2 * 2 = 7; under the other object, which is unscaled at the origin, only 2 is left.
TEST_F(ScenesTest, AnObjectGoesAlongWithWhateverIsAboveIt) {
    SceneObject &body = AddRoot("body"), &other = AddRoot("other"), &arm = body.AddChild("arm");
    SceneObject& hand = arm.AddChild("hand");
    const struct {
        const char* Moved;
        std::function<void()> Move;
        glm::vec3 Hand;
    } moves[]{
        {"nothing", [] {}, {0, 0, 0}},
        {"the hand", [&] { hand.LocalPosition.x = 2; }, {2, 0, 0}},
        {"the body", [&] { body.LocalPosition.y = 3; }, {2, 3, 0}},
        {"the arm, which turns",
         [&] {
             arm.LocalRotation = Math::FromEuler({0, 0, 90});
         },
         {0, 5, 0}},
        {"the body, which grows", [&] { body.LocalScale = glm::vec3(2); }, {0, 7, 0}},
        {"the arm, to another one", [&] { arm.MoveTo(other, Keep::Local); }, {0, 2, 0}},
        {"the arm, and back", [&] { arm.MoveTo(body, Keep::Local); }, {0, 7, 0}},
    };
    for (const auto& [moved, move, place] : moves) {
        move();
        // Read after every move, so a place remembered from the move before would show up here.
        EXPECT_LT(glm::distance(hand.Position(), place), 1e-5f) << moved;
        // Only the arm is ever turned, so its local rotation is also the hand's rotation in the
        // world.
        EXPECT_LT(Math::Angle(hand.Rotation(), arm.LocalRotation), 0.01f) << moved;
    }
}

TEST_F(ScenesTest, SearchesGoDepthFirstAndSkipWhatIsInactiveUnlessAsked) {
    SceneObject& top = AddRoot("top");
    SceneObject& first = top.AddChild("first");
    first.AddChild("deep").Add<Witness>();
    top.AddChild("second").Add<Witness>();
    auto names = [&](Inactive inactive) {
        std::vector<std::string> found;
        for (Witness* witness : top.FindAllInTree<Witness>(inactive))
            found.push_back(witness->Object().Path());
        return found;
    };
    EXPECT_THAT(names(Inactive::Skip), ElementsAre("top/first/deep", "top/second"));
    // Switching off first hides deep as well, although deep itself was not touched. Switching off
    // top, where the search begins, hides everything.
    first.SetActive(false);
    EXPECT_THAT(names(Inactive::Skip), ElementsAre("top/second"));
    EXPECT_THAT(names(Inactive::Include), ElementsAre("top/first/deep", "top/second"));
    top.SetActive(false);
    EXPECT_THAT(names(Inactive::Skip), IsEmpty());
    // The search upwards begins with the object itself, and finds the witness there although the
    // objects above are inactive.
    EXPECT_EQ(first.FindChild("deep")->FindInParents<Witness>(), first.FindChild("deep")->Find<Witness>());
}

// Loading again, even through an interface, gives the same object and not a second copy. Asking
// for a type that the file doesn't hold, or for a missing file, gives null without a log line.
TEST_F(ScenesTest, AssetsAreSharedKeepTheirDefaultsAndReadOldNames) {
    Write("Presets/Cheap", R"({"Preset": {"_cost": 2, "_targets": ["Ally", "Enemy"]}})");
    auto* preset = Assets::Load<Preset>("Presets/Cheap");
    ASSERT_TRUE(preset);
    EXPECT_EQ(preset->_price, 2);
    EXPECT_EQ(preset->_name, "nothing");
    EXPECT_EQ(static_cast<int>(preset->_targets), 48);
    EXPECT_EQ(preset->Path, "Presets/Cheap");
    EXPECT_EQ(Assets::Load<IPriced>("Presets/Cheap"), preset);
    EXPECT_EQ(Assets::Load<Witness>("Presets/Cheap"), nullptr);
    EXPECT_EQ(Assets::Load<Preset>("Presets/Missing"), nullptr);
    EXPECT_THAT(Lines, IsEmpty());
}

// A missing file is a quiet empty result, but a file that lacks the record's name is reported. The
// lines are checked in between to tell the two apart.
TEST_F(ScenesTest, PlainRecordsAreReadByValue) {
    Write("Settings/Slot", R"({"Slot": {"Count": 3}})");
    Write("Settings/Wrong", R"({"Slit": {"Count": 3}})");
    EXPECT_EQ(Assets::Read<Slot>("Settings/Slot")->Count, 3);
    EXPECT_FALSE(Assets::Read<Slot>("Settings/None"));
    EXPECT_THAT(Lines, IsEmpty());
    EXPECT_FALSE(Assets::Read<Slot>("Settings/Wrong"));
    EXPECT_THAT(Lines, ElementsAre(HasSubstr("Wrong.json: there is no Slot in it")));
}

// References in a template are paths: "./" begins at the component's own object, "/" at the
// template's root, "." is the object itself, and anything else here names an asset. In a copy, the
// references within the template must lead into the copy, while Value goes on pointing at the
// shared asset.
TEST_F(ScenesTest, ATemplateIsInstantiatedWithItsReferencesTurnedToTheCopy) {
    Write("Presets/Dear", R"({"Preset": {"_price": 9}})");
    Write("Props/Shelf", R"({
        "Name": "Shelf",
        "Components": {
            "Shelf": {
                "Door": "./Frame/Door", "Neighbour": "/Frame", "Value": "Presets/Dear", "Size": [3, 4],
                "Slots": [{"Count": 7, "Object": "."}, {}]
            }
        },
        "Children": [
            {"Name": "Frame", "Components": {"Witness": {"Label": "frame"}}, "Children": [{"Name": "Door"}]},
            {"Name": "Off", "Active": false, "Components": {"Witness": {}}}
        ]
    })");
    auto* original = Assets::Load<SceneObject>("Props/Shelf");
    ASSERT_TRUE(original) << testing::PrintToString(Lines);
    EXPECT_THAT(Diary(), IsEmpty()) << "templates don't live";

    // Instantiating a component copies its whole object and returns the matching component of the
    // copy. The witness of Off has no entries, because its object is inactive.
    Shelf& shelf = Instantiate(*Assets::Load<Shelf>("Props/Shelf"), &AddRoot("room"));
    EXPECT_THAT(Diary(), ElementsAre("Frame create", "Frame enable"));
    EXPECT_EQ(shelf.Object().Path(), "room/Shelf");
    EXPECT_EQ(shelf.Door.Get(), shelf.Object().FindChild("Frame")->FindChild("Door"));
    EXPECT_EQ(shelf.Neighbour->Label, "frame");
    EXPECT_EQ(&shelf.Neighbour->Object(), shelf.Object().FindChild("Frame"));
    EXPECT_EQ(shelf.Value->Price(), 9);
    ASSERT_EQ(shelf.Slots.size(), 2u);
    EXPECT_EQ(shelf.Slots[0].Count, 7);
    EXPECT_EQ(shelf.Slots[0].Object.Get(), &shelf.Object());
    EXPECT_FALSE(shelf.Slots[1].Object);
    EXPECT_EQ(shelf.Size[1], 4);
    EXPECT_FALSE(shelf.Object().FindChild("Off")->IsActiveSelf());
    EXPECT_THAT(Lines, IsEmpty());
}

// Components of one type are matched by position: {} leaves "one" as it is, "second" replaces
// "two", and "third" is added. Children are matched by name, and those of the same name in turn,
// so the second Leg is switched off but keeps its x of 2. Bulb matches nothing and becomes a new
// child.
TEST_F(ScenesTest, ASceneLaysItsOwnWordsOverATemplate) {
    Write("Props/Lamp", R"({
        "Name": "Lamp", "Position": [1, 2, 3],
        "Components": {"Witness": [{"Label": "one"}, {"Label": "two"}]},
        "Children": [{"Name": "Leg", "Position": [1, 0, 0]}, {"Name": "Leg", "Position": [2, 0, 0]}]
    })");
    Write("Scenes/Hall", R"([
        {"Name": "Wall", "Components": {"Shelf": {"Door": "/Lamp/Bulb"}}},
        {
            "Template": "Props/Lamp", "Rotation": [0, 90, 0],
            "Components": {"Witness": [{}, {"Label": "second"}, {"Label": "third"}]},
            "Disabled": ["Witness"],
            "Children": [{"Name": "Leg"}, {"Name": "Leg", "Active": false}, {"Name": "Bulb"}]
        }
    ])");
    Scene& hall = Scenes::Load("Hall");
    EXPECT_THAT(Lines, IsEmpty());
    SceneObject& lamp = *hall.Top.FindChild("Lamp");
    EXPECT_EQ(lamp.LocalPosition, glm::vec3(1, 2, 3));
    EXPECT_GT(glm::dot(lamp.Rotation() * Math::Forward, Math::Right), 0.999f);
    std::vector<std::string> labels;
    for (Witness* witness : lamp.FindAll<Witness>())
        labels.push_back(witness->Label);
    EXPECT_THAT(labels, ElementsAre("one", "second", "third"));
    // Being listed under Disabled keeps the witnesses from being enabled, but not from being
    // created.
    EXPECT_THAT(Diary(), ElementsAre("Lamp create", "Lamp create", "Lamp create"));
    ASSERT_EQ(lamp.Children().size(), 3u);
    EXPECT_TRUE(lamp.Children()[0]->IsActiveSelf());
    EXPECT_FALSE(lamp.Children()[1]->IsActiveSelf());
    EXPECT_EQ(lamp.Children()[1]->LocalPosition.x, 2);
    // Wall comes before the lamp in the file, so references can only be resolved once all objects
    // of the scene exist.
    EXPECT_EQ(hall.Top.FindInTree<Shelf>()->Door.Get(), lamp.Children()[2].get());
}

// West and East differ only in the mirroring. The gate stands at x = -4 in one and at x = 4 in the
// other; directions are reflected along with positions, and the bell inside the gate follows.
TEST_F(ScenesTest, AMirroredTemplateStandsAcrossXWithAllThatItHolds) {
    Write("Half", R"({"Position": [1, 0, 0], "Children": [
        {"Name": "Gate", "Position": [-4, 1, 2], "Rotation": [10, 30, 0], "Children": [{"Name": "Bell", "Position": [1, 0, 3]}]}]})");
    Write("Scenes/Court", R"([{"Name": "West", "Template": "Half", "Position": [0, 0, 0]},
        {"Name": "East", "Template": "Half", "Mirror": true, "Position": [0, 0, 0], "Children": [{"Name": "Gate", "Layer": 3}]}])");
    const Scene& court = Scenes::Load("Court");
    for (const char* path : {"Gate", "Gate/Bell"}) {
        const SceneObject& west = *court.Top.FindByPath(std::string("West/") + path);
        const SceneObject& east = *court.Top.FindByPath(std::string("East/") + path);
        const glm::vec3 across(-1, 1, 1), ahead(0, 0, 1);
        EXPECT_LT(glm::distance(east.Position(), across * west.Position()), 1e-5f) << path;
        EXPECT_LT(glm::distance(east.Rotation() * ahead, across * (west.Rotation() * ahead)), 1e-5f) << path;
    }
    // Overrides still find their child by name in a mirrored copy.
    EXPECT_EQ(court.Top.FindByPath("East/Gate")->Layer, 3);
}

// Mistakes in the structure, such as unknown components or missing templates, are reported for the
// whole scene first, and those in fields and references after them. An unknown key like Colour is
// taken for a component type. Each mistake costs only its own value: all three objects exist and
// Label is read.
TEST_F(ScenesTest, WhatDoesNotFitIsReportedWithItsPlaceAndTheRestIsRead) {
    Write("Scenes/Faulty", R"([
        {"Name": "A", "Colour": 1, "Components": {"Whitness": {}, "Witness": {"Lable": "x", "Label": "read"}}},
        {"Name": "B", "Components": {"Shelf": {"Door": "./Nowhere", "Value": "Presets/None", "Slots": [{"Count": "x"}]}}},
        {"Name": "C", "Template": "Props/None", "Disabled": ["Shelf"]}
    ])");
    Scene& scene = Scenes::Load("Faulty");
    EXPECT_EQ(scene.Top.FindInTree<Witness>()->Label, "read");
    EXPECT_EQ(scene.Top.Children().size(), 3u);
    EXPECT_THAT(Lines, ElementsAre(HasSubstr("Faulty.json: /A has a component of the unknown type Whitness"),
                                   HasSubstr("/A has a component of the unknown type Colour"),
                                   HasSubstr("there is no template Props/None"),
                                   HasSubstr("/C has no component Shelf to disable"),
                                   HasSubstr("Faulty.json, /A, Witness: Lable is unknown"),
                                   HasSubstr("/B, Shelf: \"./Nowhere\" leads to no Engine.SceneObject"),
                                   HasSubstr("/B, Shelf: \"Presets/None\" leads to no"),
                                   HasSubstr("/B, Shelf: JSON, Slots[0].Count: expected a whole number")));

    Lines.clear();
    Write("Broken", "{");
    Write("Odd", R"({"Present": {}})");
    EXPECT_EQ(Assets::Load("Broken"), nullptr);
    EXPECT_EQ(Assets::Load("Odd"), nullptr);
    EXPECT_THAT(Lines, ElementsAre(HasSubstr("Broken.json: JSON, line 1"),
                                   HasSubstr("Odd.json: there is no asset type Present")));
    // A missing scene throws, unlike a missing asset, which gives null.
    EXPECT_THROW(Scenes::Load("None"), std::runtime_error);
}

// A template can't contain itself: while Ring is being built, it can't be found as a template, so
// the inner use is reported and the outer one still loads. Hen and Egg only refer to each other,
// which is allowed, and following both doors leads back to Hen.
TEST_F(ScenesTest, ATemplateMadeOfItselfIsReportedAndTemplatesMayReferToEachOther) {
    Write("Ring", R"({"Children": [{"Template": "Ring"}]})");
    Write("Hen", R"({"Name": "Hen", "Components": {"Shelf": {"Door": "Egg"}}})");
    Write("Egg", R"({"Name": "Egg", "Components": {"Shelf": {"Door": "Hen"}}})");
    ASSERT_TRUE(Assets::Load("Ring"));
    EXPECT_THAT(Lines, ElementsAre(HasSubstr("there is no template Ring")));
    EXPECT_EQ(Assets::Load<Shelf>("Hen")->Door->Find<Shelf>()->Door->Name, "Hen");
}

// Names from Theme are usable in other files, and a template's Parameters hold defaults that With
// replaces. A keeps "plain" and has no lamp; B gets "$Wide figs", which becomes "3 figs". $Big
// stands for a whole record and $Big.Parts.Count for the 7 inside it, while $4.99 stays as
// written.
TEST_F(ScenesTest, NamesAndParametersStandForTheirValues) {
    Write("Theme", R"({"Wide": 3, "Big": {"Size": ["$Wide", 4], "Parts": {"Count": 7}}})");
    Write("Sign", R"({"Parameters": {"Text": "plain", "HasLamp": false}, "Children": [
        {"Name": "Board", "Children": [{"Name": "Words", "Witness": "$Text for $4.99"}]},
        {"Name": "Lamp", "If": "$HasLamp"}]})");
    Write("Scenes/Shop", R"([
        {"Name": "A", "Template": "Sign", "Shelf": {"Style": "$Big", "Slots": [{"Count": "$Big.Parts.Count"}]}},
        {"Name": "B", "Template": "Sign", "With": {"Text": "$Wide figs", "HasLamp": true},
         "Children": [{"Name": "./Board/Words", "Layer": 5}]}])");
    SceneObject& top = Scenes::Load("Shop").Top;
    EXPECT_THAT(Lines, IsEmpty());
    EXPECT_THAT(top.FindInTree<Shelf>()->Size, ElementsAre(3, 4));
    EXPECT_EQ(top.FindInTree<Shelf>()->Slots.at(0).Count, 7);
    EXPECT_EQ(top.FindByPath("A/Board/Words")->Find<Witness>()->Label, "plain for $4.99");
    EXPECT_EQ(top.FindByPath("B/Board/Words")->Find<Witness>()->Label, "3 figs for $4.99");
    EXPECT_EQ(top.FindByPath("B/Board/Words")->Layer, 5);
    EXPECT_TRUE(!top.FindByPath("A/Lamp") && top.FindByPath("B/Lamp"));
}

TEST_F(ScenesTest, MistakesWithNamesAndParametersAreReported) {
    Write("Loop", R"({"Parameters": {"N": 1}, "Children": [{"Template": "Loop", "With": {"N": "$N"}}]})");
    Write("Nameless", R"({"Name": "$Nobody"})");
    Write("Scenes/Faulty", R"([{"Template": "Loop", "With": {"M": 2}}, {"Template": "Loop", "With": {"N": 2}},
        {"Name": "A", "Children": [{"Name": "./Lid"}]}])");
    Scenes::Load("Faulty");
    Assets::Load("Nameless");
    EXPECT_THAT(Lines, ElementsAre(HasSubstr("it has no parameter M"), HasSubstr("it is made of itself"),
                                   HasSubstr("/A has no ./Lid"), HasSubstr("nothing is named $Nobody")));
}

// Loading a second scene doesn't make it the active one. Unloading is put off to the end of the
// next frame, so the witness of One still starts and updates once before it is destroyed.
TEST_F(ScenesTest, ScenesComeAndGoAndWhatIsKeptStays) {
    Write("Scenes/One", R"([{"Name": "one", "Components": {"Witness": {}}}, {"Name": "kept"}])");
    Write("Scenes/Two", R"([{"Name": "two"}])");
    Scene& one = Scenes::Load("One");
    Ref<Scene> two = &Scenes::Load("Two");
    EXPECT_EQ(&Scenes::Active(), &one);
    Scenes::SetActive(*two);
    EXPECT_EQ(AddRoot("new").Scene(), two.Get());

    Ref<SceneObject> kept = one.Top.FindChild("kept");
    // Must come before the unloading: it takes the object out of the fate of its scene, after
    // which only Destroy ends it.
    Scenes::KeepAcrossLoads(*kept);
    Diary();
    Scenes::Unload(one);
    EXPECT_THAT(Diary(), IsEmpty());
    MainLoop().Step(0);
    EXPECT_THAT(Diary(), ElementsAre("one start", "one update", "one late", "one disable", "one destroy"));
    EXPECT_EQ(Scenes::Find("One"), nullptr);
    EXPECT_TRUE(kept);
    Destroy(*kept);
    Scenes::Unload(*two);
    MainLoop().Step(0);
    EXPECT_FALSE(kept);
    EXPECT_FALSE(two);
}

} // namespace
