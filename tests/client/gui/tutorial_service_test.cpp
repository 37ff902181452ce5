/*
 * Plays the packaged tutorial against a test account and looks at which slides come up and whether
 * saving is possible afterwards. Play makes a new service on the account, answers each slide from
 * a bound handler and gives the slides' numbers. What has been completed lives in the account, so
 * it outlasts both the service and a restart.
 */
#include "client/gui/tutorial_service.h"

#include "tests/support/meta_account.h"
#include "tests/support/player.h"

#include <gmock/gmock.h>

using namespace Engine;
using namespace Quarvel;

namespace {

/// The packaged tutorial, moved out of its level. The second slide is never due, nor is the one that needs a
/// mistake.
void InTheLobby(Design::StaticData& design) {
    Design::TutorialStatic& tutorials = design.TutorialStatic;
    Design::Tutorial& basics = tutorials.Tutorials.begin()->second;
    basics.RunInLevel = false;
    tutorials.Tutorials.at(Tests::Id("Tutorial.Aboard")).Condition = {};
    for (const char* slide : {"TutorialSlide.BasicsCollect", "TutorialSlide.BasicsReturn"})
        tutorials.Slides.at(Tests::Id(slide)).Condition = tutorials.Settings->IsFtueCompleted;
}

class TutorialServiceTest : public testing::Test, public Tests::Player {
protected:
    /// Gives the slides that were shown.
    std::vector<int> Play(bool breaks = false) {
        Meta::LogicObserverCreator reactive(*Account.Client);
        TutorialService service(*Account.Client, reactive);
        std::vector<int> shown;
        service.Bind(TutorialSlideType::TutorialMatchSlide,
                     [&](const Design::TutorialSlide& slide) -> Task<TutorialService::SlideResult> {
                         // Noted before the throw, so a slide that breaks is still listed. The
                         // remainder shortens the id to its last two digits.
                         shown.push_back(slide.Id % 100);
                         EXPECT_TRUE(Account->CommandStorage().LockedSave);
                         if (breaks) throw std::runtime_error("the slide broke");
                         co_return TutorialService::SlideResult{};
                     });
        service.BindTutorials();
        Frames(3);
        // Checked on every call, also after a broken slide: the lock on saving that held during
        // the slide has to be gone.
        EXPECT_FALSE(service.IsRunningTutorial().Peek());
        EXPECT_FALSE(Account->CommandStorage().LockedSave);
        return shown;
    }

    Tests::MetaAccount Account{InTheLobby};
};

} // namespace

TEST_F(TutorialServiceTest, RunsOnceAndSkipsWhatIsNotDue) {
    Account.Do().StartSession();
    // 2 and 6 are left out, and 7 comes between 3 and 4, so the order isn't that of the ids.
    EXPECT_THAT(Play(), testing::ElementsAre(1, 3, 7, 4, 5));
    Account.Restart();
    EXPECT_THAT(Play(), testing::IsEmpty());
}

TEST_F(TutorialServiceTest, AFailedOneDoesNotStopTheSaving) {
    Account.Do().StartSession();
    ExpectError("the slide broke");
    EXPECT_THAT(Play(true), testing::ElementsAre(1));
}

TEST_F(TutorialServiceTest, AnEndThatFailsDoesNotStopTheSavingEither) {
    Design::StaticData design = Account.Static.Data();
    Design::ImpactNode missing{.TemplateId = ImpactTemplate::ImpactInternal};
    missing.ImpactId = -1;
    design.TutorialStatic.Settings->CompleteTutorial->Value = missing;
    // The changed design takes the place of the old one, and the restart below brings the account
    // up on it before the session starts.
    Account.Static.Init(std::move(design));
    Account.Restart();
    Account.Do().StartSession();
    Play();
    // This failure lands in the account's own log, so it is counted there and not announced with
    // ExpectError.
    EXPECT_THAT(Account.Log.Exceptions, testing::SizeIs(1));
    // The real proof that saving works again: the new name is still there after a restart.
    Account.Do().ChangeName("Kept");
    Account.Restart();
    EXPECT_EQ(Account->State().PlayerState->Name.Get(), "Kept");
}
