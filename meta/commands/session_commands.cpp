// What happens when a player arrives and as time passes, and the tutorial.
#include <charconv>

#include "meta/commands/command_table.h"
#include "meta/mechanics/mechanics.h"
#include "meta/rules/numbers.h"

namespace Quarvel::Meta {

namespace {

/// Compared as numbers: 1.9 is before 1.10.
using Version = std::vector<unsigned>;

// New and migrated accounts are both stamped with this. It must not be lower than the newest entry
// of Migrations, or that entry would run again at each session.
constexpr std::string_view CurrentVersion = "1.10";

// Accepts two to four numbers with dots between them: "1.10" becomes {1, 10}, while "1", "1." and
// "1.2.3.4.5" throw. Vectors compare number by number and a shorter one goes first, so 1.8 is
// before 1.8.0.
Version ParseVersion(std::string_view text) {
    Version version;
    const char* end = text.data() + text.size();
    for (const char* next = text.data(); version.size() < 4;) {
        // The new element is 0 until from_chars writes the number into it. A number too large for
        // unsigned is reported as an error and ends in the exception.
        auto [after, error] = std::from_chars(next, end, version.emplace_back());
        if (error != std::errc() || (after != end && *after != '.')) break;
        if (after == end && version.size() >= 2) return version;
        if (after == end) break;
        next = after + 1;
    }
    throw std::invalid_argument("\"" + std::string(text) + "\" is no version");
}

const Design::StartSessionSettings& SettingsOf(Mechanics& meta) {
    return *meta.Static.StartSessionStatic.StartSessionSettings;
}

// Gives an older account the ship that FirstSession gives a new one, and then the design's own
// impact.
void AddRooms(Mechanics& meta) {
    meta.Ship.FirstSession();
    meta.Impact.Execute(SettingsOf(meta).Migration_1_3);
}

// The impact runs once for each level over all heroes: heroes at levels 3 and 5 make it run 8
// times.
void MakeUpForHeroLevels(Mechanics& meta) {
    std::int64_t levels = 0;
    for (int heroId : meta.State.HeroesState->HeroCollection.OrderedKeys())
        levels += meta.Heroes.GetHeroLevel(heroId);
    for (; levels > 0; levels--, meta.Budget.Pass())
        meta.Impact.Execute(SettingsOf(meta).Migration_1_6);
}

void ResetCareersAndMakeUpForCosmetics(Mechanics& meta) {
    // The keys are taken in order because the order of the changes is part of what is hashed and
    // compared with the backend.
    for (int heroId : meta.State.HeroesState->HeroCollection.OrderedKeys())
        if (IndexEntity hero = meta.Entities.Get(heroId, EntityType::Hero))
            meta.Impact.Execute(SettingsOf(meta).HeroCareerReset, {.Entity = hero});

    for (int roadId : meta.State.RoadsState->RoadCollection.OrderedKeys()) {
        const Design::Road* road = meta.Static.RoadsStatic.RoadCollection.Find(roadId);
        // A road that the account has but the design no longer does is passed over.
        if (!road) continue;
        for (bool isPremium : {false, true})
            for (const Design::RoadLevel& level : road->Levels) {
                // Gives the cosmetics of levels already claimed once more. If the last claim was
                // at 200 points, the levels at 100 and 200 count and the one at 300 doesn't.
                // Rewards of other types are not repeated.
                const auto& reward = isPremium ? level.PremiumReward : level.Reward;
                if (reward && reward->Type == RewardDescriptionType::CosmeticsRewardDescription &&
                    level.RequiredPoints <= meta.Roads.GetLastClaimedRewardPoints(roadId, isPremium))
                    meta.Rewards.GenerateAndApplyRewards(*reward, AnalyticSource::Migration);
            }
    }
}

void RevalueCurrency(Mechanics& meta) {
    constexpr int CurrencyId = 49047619, OldForOne = 3375;
    int amount = meta.Currencies.GetAmount(CurrencyId);
    // The rounding below would turn 0 into 1, because -1 / 3375 is 0 in integer division.
    if (amount == 0) return;
    Source source(AnalyticSource::Migration, {"1.8"});
    meta.Currencies.WithdrawCurrency(CurrencyId, amount, source);
    // Rounds up, so a small balance isn't lost: 1 and 3375 both become 1, and 3376 becomes 2.
    meta.Currencies.AddCurrency(CurrencyId, (amount - 1) / OldForOne + 1, source);
}

void AddSearchName(Mechanics& meta) {
    meta.Player.UpdateSearchName();
}

// Stands last in the table, so the version is written after the other migrations have run. A match
// result from before the update is dropped.
void FinishMigration(Mechanics& meta) {
    meta.State.LastMatchResult().Set(nullptr);
    meta.State.TechnicalState.LastMigrationVersionApplied.Set(std::string(CurrentVersion));
}

// Runs the migrations newer than the account, in table order, so new entries belong before the
// last one. An account at 1.7 gets 1.8 and both entries for 1.10; one without a version counts as
// 1.0 and gets them all. The version is read once, so the stamp at the end doesn't affect the
// loop.
void MigrateIfNeeded(Mechanics& meta) {
    static constexpr std::pair<std::string_view, void (*)(Mechanics&)> Migrations[] = {
        {"1.3", AddRooms},        {"1.6", MakeUpForHeroLevels}, {"1.7", ResetCareersAndMakeUpForCosmetics},
        {"1.8", RevalueCurrency}, {"1.10", AddSearchName},      {CurrentVersion, FinishMigration}};
    Version applied =
        ParseVersion(meta.State.TechnicalState.LastMigrationVersionApplied.Get().value_or("1.0"));
    for (auto [version, migrate] : Migrations)
        if (applied < ParseVersion(version)) migrate(meta);
}

// The current version is stamped here, so MigrateIfNeeded, which StartSession calls next, finds
// nothing to do.
void FirstSession(Mechanics& meta) {
    meta.State.TechnicalState.LastMigrationVersionApplied.Set(std::string(CurrentVersion));
    meta.Ship.FirstSession();
    meta.Impact.Execute(SettingsOf(meta).FirstSessionImpact);
    meta.State.PlayerState->StartTime.Set(TimeController::GetStartDayTime(meta.Time.CurrentTime()));
    meta.Quests.FirstSession();
}

// It runs those whose time has NOT passed; the others are left to the client's ExecuteTimeRefresh. The design
// guards each impact against running early.
void RefreshAtStart(Mechanics& meta) {
    const Design::TimeStatic& time = meta.Static.TimeStatic;
    for (int id : time.TimeSettings->RefreshData) {
        const Design::TimeRefreshData* refresh = time.TimeRefreshData.Find(id);
        // An id without data is skipped. A time equal to the current one still runs.
        if (!refresh || meta.Time.CurrentTime() > meta.Formula.CalculateInt(refresh->TimeFormula)) continue;
        for (const Design::ImpactRoot& impact : refresh->RefreshImpacts)
            meta.Impact.Execute(impact);
    }
}

/// The context for the tutorial's rules; none, with an error line, if it may not run.
std::optional<ControllersContext> CheckTutorial(Mechanics& meta, int tutorialId, std::string_view refusal) {
    ControllersContext context{.Entity = meta.Entities.Get(tutorialId, EntityType::Tutorial)};
    // The same context serves the check and the caller's impacts, so both concern the same
    // tutorial.
    if (meta.Condition.Check(meta.Static.TutorialStatic.Settings->CheckTutorial, context)) return context;
    // A refusal is logged and not thrown, so the command ends normally without running an impact.
    meta.Log.Error(refusal, "TutorialModule");
    return std::nullopt;
}

} // namespace

void StartSessionModule::StartSession(Mechanics& meta) {
    auto& countSession = meta.State.TechnicalState.CountSession;
    auto& startSessionTime = meta.State.PlayerState->StartSessionTime;
    meta.State.TryMigrate();
    // A count of 0 marks a new account, so the count is raised further down, after this choice.
    countSession.Get() == 0 ? FirstSession(meta) : meta.Entities.Migrate();
    // Has to be worked out before the start time is overwritten below. It is sent as
    // IsFirstSession but tells whether this is the first session of the day.
    bool isFirstToday = TimeController::GetStartDayTime(startSessionTime.Get()) !=
                        TimeController::GetStartDayTime(meta.Time.CurrentTime());
    MigrateIfNeeded(meta);

    startSessionTime.Set(meta.Time.CurrentTime());
    countSession.Set(WrappingAdd(countSession.Get(), 1));
    meta.Impact.Execute(SettingsOf(meta).StartSessionImpact);
    meta.Analytic.Send(AnalyticEvent(AnalyticEventType::StartSession)
                           .AddParam(AnalyticDynamicParamBool::IsFirstSession, isFirstToday));

    meta.Heroes.StartSession();
    RefreshAtStart(meta);
    meta.Purposes.TryUpdateDeltaPurpose();
    meta.Cosmetics.StartSession();
    meta.Shop.StartSession();
    // A match result still waiting from before is applied last, when the rest of the session is
    // set up.
    if (meta.LastMatchResult()) meta.MatchResults.ApplyNetworkMatchResult(true);
}

// Whoever sends it has decided that it is due.
void TimeModule::ExecuteTimeRefresh(Mechanics& meta, int refreshableId) {
    // An unknown id does nothing. Unlike at the start of a session, the impacts get the refresh as
    // their context.
    if (const Design::TimeRefreshData* refresh = meta.Static.TimeStatic.TimeRefreshData.Find(refreshableId))
        for (const Design::ImpactRoot& impact : refresh->RefreshImpacts)
            meta.Impact.Execute(impact, ControllersContext::Of(EntityType::TimeRefreshData, refreshableId));
}

void TutorialModule::StartTutorial(Mechanics& meta, int tutorialId) {
    if (auto context = CheckTutorial(meta, tutorialId, "No started tutorial"))
        meta.Impact.Execute(meta.Static.TutorialStatic.Settings->StartTutorial, *context);
}

void TutorialModule::CompleteTutorial(Mechanics& meta, int tutorialId) {
    auto context = CheckTutorial(meta, tutorialId, "No complete tutorial");
    if (!context) return;
    // The tutorial's own impact runs before the common one. The condition was checked once for
    // both, so what the first changes can't stop the second.
    meta.Impact.Execute(meta.Static.TutorialStatic.Tutorials.at(tutorialId).Impact, *context);
    meta.Impact.Execute(meta.Static.TutorialStatic.Settings->CompleteTutorial, *context);
}

void TutorialModule::ExecuteImpactTutorial(Mechanics& meta, int tutorialSlideId) {
    const Design::TutorialSlide& slide = meta.Static.TutorialStatic.Slides.at(tutorialSlideId);
    if (slide.Type != TutorialSlideType::TutorialImpactSlide)
        throw std::invalid_argument("The slide " + std::to_string(tutorialSlideId) + " has no impact");
    meta.Impact.Execute(slide.Impact, ControllersContext::Of(EntityType::TutorialSlide, tutorialSlideId));
}

} // namespace Quarvel::Meta
