/*
 * Searches a converted document for what a game would miss and returns one line for each gap. A
 * first walk through the sections asks their records for needed fields, links, arguments, usable
 * weights and order; the checks after it look mostly across collections. They share the place that
 * a report begins with, so it has to be set before a report that names no entity. Several checks
 * follow links without a test, so the document must be one in which FindMistakes found nothing.
 */
#include "design_data/authoring/gaps.h"

#include "design_data/authoring/text/source_reader.h"
#include "design_data/records/collections.h"
#include "design_data/records/kinds.h"
#include "design_data/runtime/cosmetics_static_extension.h"
#include "design_data/runtime/root_static.h"

namespace Quarvel::Design {

namespace {

/// What the game takes for granted of a record, for one of its kinds or for all of them.
struct Need {
    // Compared by address with the type that the walk has reached, so it must come from TypeOf.
    const Engine::Type* Record;
    std::string_view Key;
    // 0 asks it of all kinds, so a kind whose enum value is 0 can't have a need of its own.
    int Kind = 0;
};

template<class Record>
Need Needs(std::string_view key, auto kind) {
    return {&Engine::TypeOf<Record>, key, static_cast<int>(kind)};
}
template<class Record>
Need Needs(std::string_view key) {
    return {&Engine::TypeOf<Record>, key};
}

// CheckRecord looks each key up and uses the field without a test, so a key must be spelled as in
// its record. A need with a kind also requires that its record type has a KindTable.
const std::vector<Need>& AllNeeds() {
    using enum RewardGeneratorType;
    static const std::vector<Need> needs = {
        Needs<Hero>("hero_cards_currency"),
        Needs<Hero>("career_quests"),
        Needs<HeroLevel>("upgrade_price"),
        Needs<HeroSettings>("start_heroes"),
        Needs<AddingHero>("level"),
        Needs<Ability>("slot_id"),
        Needs<Perk>("hero_id"),
        Needs<Perk>("slot_id"),
        Needs<Task>("type"),
        Needs<Task>("finish_match_impact"),
        Needs<Quest>("task_id"),
        Needs<Quest>("max_progress"),
        Needs<CareerNode>("quest_id"),
        Needs<CareerNode>("dialog_id"),
        Needs<CareerNode>("reward_id"),
        Needs<Road>("counter_id"),
        Needs<Road>("levels"),
        Needs<Road>("unlock_level_price"),
        Needs<RoadLevel>("reward"),
        Needs<Level>("level_name"),
        Needs<LevelConfig>("game_mode"),
        Needs<CosmeticsItem>("type"),
        Needs<CosmeticsItem>("rarity"),
        Needs<CosmeticsRaritySettings>("price"),
        Needs<PremiumProduct>("price"),
        Needs<PremiumProduct>("buy_product_impact"),
        Needs<TimeRefreshData>("time_formula"),
        Needs<Reward>("values"),
        Needs<RewardItem>("amount"),
        Needs<Price>("type"), // without one it is free
        Needs<Price>("amount", PriceType::VirtualPrice),
        Needs<RewardDescription>("amount", RewardDescriptionType::CurrencyRewardDescription),
        Needs<Product>("type"),
        Needs<Product>("price", ProductType::StaticProduct),
        Needs<Product>("reward", ProductType::StaticProduct),
        Needs<Product>("price", ProductType::HeroCardsRandomProduct),
        Needs<Product>("amount", ProductType::HeroCardsRandomProduct),
        Needs<Product>("rewards", ProductType::RandomProduct),
        Needs<Product>("products", ProductType::LogicProduct),
        Needs<CosmeticsTypeDistributionElement>("rarity_distribution"),
        Needs<RewardGenerator>("type"),
        Needs<RewardGenerator>("reward_generators", CompositeRewardGenerator),
        Needs<RewardGenerator>("cosmetics_type_distribution", CosmeticsRewardGenerator),
        Needs<RewardGenerator>("amount_distribution", CurrencyRewardGenerator),
        Needs<RewardGenerator>("heroes_count", HeroCurrencyRewardGenerator),
        Needs<RewardGenerator>("currency_amount", HeroCurrencyRewardGenerator),
        Needs<RewardGenerator>("multiplier", MultiplierRewardGenerator),
        Needs<RewardGenerator>("reward_generator", MultiplierRewardGenerator),
    };
    return needs;
}

/// Converting makes the records that were left out, so an empty one counts as none.
bool IsEmpty(const Engine::Type& type, const void* value) {
    // A record counts as empty when all its fields do, however deep they are nested. One field
    // that is set, even in an inner record, makes the whole count as given.
    if (type.Shape == Engine::Shape::Record)
        return std::ranges::all_of(type.Record().Fields, [&](const Engine::Field& field) {
            return IsEmpty(*field.Type, field.In(value));
        });
    if (type.Shape != Engine::Shape::Optional) return IsReset(type, value);
    // An optional can hold a record with nothing set in it. That is as empty as one that holds
    // nothing.
    const void* held = Held(type, value);
    return !held || IsEmpty(*type.Element, held);
}

/// The numbers that the formula can give, as far as they stand in it.
void CollectResults(const FormulaNode& formula, std::vector<double>& results) {
    // Only plain values and the two branches of an If are followed; the condition isn't weighed,
    // and other templates add nothing. An If with 1 in Then and, in Else, an If between 2 and a
    // Rand gives 1 and 2.
    if (formula.TemplateId == FormulaTemplate::FormulaValue) results.push_back(formula.Value);
    if (formula.TemplateId != FormulaTemplate::FormulaIf) return;
    for (const auto* branch : {&formula.Then, &formula.Else})
        if (*branch) CollectResults(**branch, results);
}

// Made for one search: the checks add to _gaps as they go, and Run moves the list out at its end.
class GapFinder {
public:
    // Keeps references only, so the document and the source must outlive it.
    GapFinder(const StaticData& data, const Source& source)
        : _data(data), _source(source), _names(source.Names) {}

    std::vector<std::string> Run() {
        // The general walk comes first. Later checks can therefore pass over a missing link in
        // silence where the walk has already reported it.
        for (const Engine::Field& section : StaticData::DescribeRecord().Fields)
            CheckSection(section);
        CheckHeroes();
        CheckPerks();
        CheckRoads();
        CheckLeagues();
        CheckTypes();
        CheckImpacts();
        for (const auto& [id, product] : _data.ShopStatic.Products)
            CheckIndex(id, product);
        for (const auto& [id, quest] : _data.QuestStatic.QuestCollection)
            if (!HasReward(quest))
                Report(EntityType::Quest, id,
                       fmt::format("settings.rewards has nothing for its type and difficulty, {0} and {1}",
                                   Engine::EnumText(quest.Type), Engine::EnumText(quest.Difficulty)));
        // The flags AllLevels and AllModifiers stand in for their lists, so an empty list matters
        // only while its flag is off.
        for (const auto& [id, preset] : _data.MatchStatic.LevelConfigCollection) {
            if (!preset.AllLevels && preset.AvailableLevels.empty())
                Report(EntityType::LevelConfig, id, "it needs a level");
            if (!preset.AllModifiers && preset.AvailableModifiers.empty())
                Report(EntityType::LevelConfig, id, "it needs a modifier, if only None");
        }
        return std::move(_gaps);
    }

private:
    /// Its entities one by one, and the rest of it.
    void CheckSection(const Engine::Field& section) {
        // Graph sections are left out of this walk, but CheckImpacts does go through them.
        if (IsGraphSection(section)) return;
        for (const Engine::Field& member : section.Type->Record().Fields) {
            const void* value = member.In(section.In(&_data));
            // A member whose key links to a kind of entity is a collection, and its reports name
            // the entity. Any other member, such as settings, is walked as one value under the
            // file and its own key.
            auto kind = member.Type->Key ? KindOfLink(*member.Type->Key) : std::nullopt;
            if (!kind) {
                _place = fmt::format("{0}: {1}", FileOfSection(section), member.Key);
                CheckNeeds(*member.Type, value);
                continue;
            }
            member.Type->Each(value, [&](const void* id, const void* entity) {
                _place = PlaceOf(std::get<EntityType>(*kind), *static_cast<const int*>(id));
                CheckNeeds(*member.Type->Element, entity);
            });
        }
    }

    // Walks down through records, lists and optionals, and lets _place grow with it: ".levels",
    // then ".2", then ".reward" for the reward of a road's second level. Each step cuts _place
    // back to its former length. Nothing called from here may therefore use the Report that names
    // an entity, since that one replaces _place.
    void CheckNeeds(const Engine::Type& type, const void* value, bool isRow = false) {
        const std::size_t length = _place.size();
        auto checkInside = [&](std::string_view key, const Engine::Type& inner, const void* held) {
            if (!key.empty()) _place.append(".").append(key);
            // Only a direct element of a list is a row. The fields inside it are reached through a
            // record, so they are not.
            CheckNeeds(inner, held, type.Shape == Engine::Shape::List);
            _place.resize(length);
        };
        // A record is always checked, but an optional or a list only if it isn't empty. So a Price
        // that was left out isn't asked for its "type"; whether there must be a Price is a need of
        // the record that holds it, as with PremiumProduct.
        if (type.Shape == Engine::Shape::Record) {
            CheckRecord(type, value);
            // A rule node may leave links unset that its kind doesn't need as a row would, so only
            // the arguments of its call are looked at.
            IsRuleNode(type) ? CheckArguments(type, value) : CheckLinks(type, value, isRow);
            for (const Engine::Field& field : type.Record().Fields)
                checkInside(field.Key, *field.Type, field.In(value));
        } else if (type.Each && !IsEmpty(type, value)) {
            int row = 0;
            // The key that Each hands over is ignored: the place shows the position, counted from
            // 1. What an optional holds adds nothing to the place, as there is only one.
            type.Each(value, [&](const void*, const void* element) {
                bool isAlone = type.Shape == Engine::Shape::Optional;
                checkInside(isAlone ? "" : std::to_string(++row), *type.Element, element);
            });
        }
    }

    // Asks for the needs of the record's type and of its present kind. A Product of the kind
    // RandomProduct must have "type" and "rewards", but isn't asked for a "price".
    void CheckRecord(const Engine::Type& type, const void* record) {
        for (const Need& need : AllNeeds()) {
            if (need.Record != &type || (need.Kind != 0 && need.Kind != KindsOf(type)->CodeOf(record)))
                continue;
            const Engine::Field& field = *type.Record().Find(need.Key);
            if (IsEmpty(*field.Type, field.In(record))) Report(fmt::format("it needs \"{0}\"", need.Key));
        }
        CheckWeights(type, record);
        CheckOrder(type, record);
    }

    /// A row of a list is about what it links to, and so is a record whose kind has a link. Only a bonus may
    /// be missing.
    void CheckLinks(const Engine::Type& type, const void* record, bool isRow) {
        const KindTable* kinds = KindsOf(type);
        const KindTable::Row* row = kinds ? kinds->RowOf(record) : nullptr;
        // In a row without kinds each link is needed; in a row with kinds, those that its kind
        // uses. Outside a list only the links among the fields of the record's kind count, so a
        // record without kinds, or with one that has no row in the table, is asked for none.
        for (const Engine::Field& field : type.Record().Fields)
            if (KindOfLink(*field.Type) && IsReset(*field.Type, field.In(record)) &&
                field.Key != "bonus_reward_generator" &&
                (isRow ? !kinds || kinds->Uses(row, field) : row && std::ranges::count(row->Fields, &field)))
                Report(fmt::format("it needs \"{0}\"", field.Key));
    }

    /// A call that the designers' tool has made starts without them.
    void CheckArguments(const Engine::Type& type, const void* node) {
        // Stays null when the node calls no graph. Then there are no values either, and the loop
        // at the end does nothing.
        const Graph* called = nullptr;
        std::vector<std::optional<int>> values; // none is handed on by the caller
        if (&type == &Engine::TypeOf<ImpactNode>) {
            auto& impact = *static_cast<const ImpactNode*>(node);
            called = _source.FindGraph(ControllerType::Impact, impact.ImpactId);
            if (called) values.assign(impact.IntParam->begin(), impact.IntParam->end());
        } else if (&type == &Engine::TypeOf<ConditionNode>) {
            auto& condition = *static_cast<const ConditionNode*>(node);
            called = _source.FindGraph(ControllerType::Condition, condition.ConditionId);
            if (called) values.assign(condition.IntParam->begin(), condition.IntParam->end());
        } else {
            auto& formula = *static_cast<const FormulaNode*>(node);
            called = _source.FindGraph(ControllerType::Formula, formula.FormulaId);
            // Only a parameter of the type Value holds its number here. For the others the place
            // in the list is kept with none, or the later values would be matched with the wrong
            // parameters.
            if (called)
                for (const InternalParam& param : *formula.InternalParams)
                    values.push_back(param.ParamType == InternalParam::Type::Value
                                         ? std::optional(param.Index)
                                         : std::nullopt);
        }
        // The value at i belongs to the graph's parameter at i. With the values 7 and none for two
        // links, the first is reported if no entity of its kind has a name under 7, and the second
        // is passed over. A call may not hold more values than the graph has parameters, as at()
        // would throw.
        for (std::size_t i = 0; i < values.size(); i++) {
            const GraphParam& param = called->Params.at(i);
            if (values[i] && param.Type == ParamType::Link &&
                _names.NameOf(param.EntityType, *values[i]).empty())
                Report(fmt::format("{0} needs its {1}", called->Name, param.Description));
        }
    }

    /// One of a list is drawn by its weight, unless all are used.
    void CheckWeights(const Engine::Type& type, const void* record) {
        if (&type == &Engine::TypeOf<RewardGenerator> &&
            static_cast<const RewardGenerator*>(record)->UseAllGenerators)
            return;
        // Works for any list whose elements have a "weight", so a new record with such a list is
        // covered without a change here. The field must be an int, because it is read as one.
        for (const Engine::Field& list : type.Record().Fields) {
            const Engine::Type* element =
                list.Type->Shape == Engine::Shape::List ? list.Type->Element : nullptr;
            const Engine::Field* weight =
                element && element->Record ? element->Record().Find("weight") : nullptr;
            if (!weight) continue;
            int sum = 0, count = 0;
            list.Type->Each(list.In(record), [&](const void*, const void* each) {
                sum += *static_cast<const int*>(weight->In(each));
                count++;
            });
            // An empty list is left to the needs. The weights 0 and 3 pass, as one row can be
            // drawn; 0 and 0 are reported.
            if (count > 0 && sum <= 0)
                Report(fmt::format("the weights of its \"{0}\" sum to {1}", list.Key, sum));
        }
    }

    void CheckOrder(const Engine::Type& type, const void* record) {
        // Equal ends pass: 3 to 3 is a range with one value, while 5 to 3 is reported.
        auto checkRange = [&](const auto& range) {
            if (range.MinValue > range.MaxValue)
                Report(fmt::format("its \"min_value\" {0} is above its \"max_value\" {1}", range.MinValue,
                                   range.MaxValue));
        };
        if (&type == &Engine::TypeOf<IntegerDistributionRange>)
            checkRange(*static_cast<const IntegerDistributionRange*>(record));
        if (&type == &Engine::TypeOf<DecimalDistributionRange>)
            checkRange(*static_cast<const DecimalDistributionRange*>(record));
        if (&type != &Engine::TypeOf<CosmeticsTypeSettings>) return;
        // The last one that a player's rating reaches counts.
        const auto& steps = static_cast<const CosmeticsTypeSettings*>(record)->BotProbabilities;
        // With a first step at 100, a player with a rating of 50 would reach no step at all.
        if (steps.empty() || steps.front().MaxPlayerRating > 0)
            Report("its \"bot_probabilities\" must begin at the rating 0");
        // Finds a neighbour that is equal or lower, so 0, 100, 100 is reported just as 0, 200, 100
        // is. The last step reached is unambiguous only if they rise strictly.
        if (std::ranges::adjacent_find(steps, std::ranges::greater_equal(),
                                       &CosmeticsBotProbability::MaxPlayerRating) != steps.end())
            Report("its \"bot_probabilities\" must stand by rising rating");
    }

    // Required points must rise strictly from level to level. With 0, 50 and 50 the third is
    // reported: i is 2 there, and the message counts from 1.
    void CheckRoads() {
        for (const auto& [id, road] : _data.RoadsStatic.RoadCollection)
            for (std::size_t i = 1; i < road.Levels.size(); i++)
                if (road.Levels[i].RequiredPoints <= road.Levels[i - 1].RequiredPoints)
                    Report(EntityType::Road, id,
                           fmt::format("level {0} asks for no more than the one before", i + 1));
        // Both the free and the premium reward of a level are looked at, and 0 means that it has
        // no cosmetics item. Any other id is taken to exist in the collection.
        for (const auto& [id, road] : _data.RoadsStatic.RoadCollection)
            for (const RoadLevel& level : road.Levels)
                for (int item : {level.Reward->CosmeticsItem, level.PremiumReward->CosmeticsItem})
                    if (item != 0 && !_data.CosmeticsStatic.Cosmetics.at(item).IsProfileCosmetics())
                        Report(EntityType::Road, id,
                               fmt::format("its signs can't show {0}",
                                           _names.NameOf(EntityType::CosmeticsItem, item)));
        const auto& statuses = _data.DeltaPurposesStatic.Settings->RefreshCurrentPurposeDataList;
        for (const auto& [id, purpose] : _data.DeltaPurposesStatic.PurposesCollection) {
            // Find gives null for a purpose without a road, and the checks of the level and the
            // status then have nothing to go by. Levels count from 1, so a road with three of them
            // takes 1 to 3.
            const Road* road = _data.RoadsStatic.RoadCollection.Find(purpose.Road);
            if (!road)
                Report(EntityType::DeltaPurpose, id, "it needs \"road\"");
            else if (purpose.RoadLevel < 1 || purpose.RoadLevel > std::ssize(road->Levels))
                Report(EntityType::DeltaPurpose, id,
                       fmt::format("its road has no level {0}", purpose.RoadLevel));
            // The statuses are a plain list, so the one for the road is searched by its id. An
            // entry whose formula is empty counts as none.
            auto status =
                std::ranges::find(statuses, purpose.Road.Id, [](const auto& each) { return each.Road.Id; });
            if (road &&
                (status == statuses.end() || IsEmpty(Engine::TypeOf<Box<FormulaRoot>>, &status->GetStatus)))
                Report(EntityType::DeltaPurpose, id,
                       "settings.refresh_current_purpose_data_list has no status for its road");
        }
    }

    /// A match pays the rating by the player's league, and the lobby shows how much.
    void CheckLeagues() {
        _place = "Leagues.jsonc: league_collection";
        if (std::ranges::none_of(_data.LeaguesStatic.LeagueCollection,
                                 [](const auto& entry) { return entry.second.RequiredRating <= 0; }))
            Report("no league begins at 0, where everybody starts");
        const MatchRewardsSettings& rewards = *_data.MatchResultStatic.DefaultRewardSettings;
        for (const auto& [leagueId, league] : _data.LeaguesStatic.LeagueCollection) {
            // The change for a loss is added, so it is negative where a loss costs rating. A
            // league that requires 10 and changes by -15 could lead to -5 and is reported.
            if (league.RequiredRating + league.LoseRatingChange < 0)
                Report(EntityType::League, leagueId, "a loss could lead below 0");
            // The same comparison for a win and for a loss: the ids of the default rewards next to
            // the number that the league shows.
            for (auto [ids, shown] : {std::pair(&rewards.WinRewards, league.WinRatingChange),
                                      std::pair(&rewards.LoseRewards, league.LoseRatingChange)}) {
                // Several rewards can pay the rating, so their sum counts. If a league shows 20,
                // rewards of 15 and 5 pass, but 15 alone is reported.
                int paid = 0;
                for (int id : *ids)
                    paid += RatingPaid(id, leagueId);
                if (paid != shown)
                    Report(EntityType::League, leagueId,
                           fmt::format("it shows a change of the rating by {0}, but a match pays {1}", shown,
                                       paid));
            }
        }
    }

    // What one reward adds to the rating in the given league. Rewards for another counter add 0,
    // and a logic that doesn't go by league pays the same in all of them.
    int RatingPaid(int rewardId, int leagueId) {
        const MatchRewardType& reward = _data.MatchResultStatic.RewardTypes.at(rewardId);
        if (reward.Target->CounterId != _data.MatchmakingStatic.RatingSettings->RatingCounterId) return 0;
        const MatchRewardLogic& logic = *reward.Logic;
        if (logic.Type != MatchRewardLogicType::LeagueMatchRewardLogic) return logic.Value;
        auto value =
            std::ranges::find(logic.Values, leagueId, [](const auto& each) { return each.LeagueId.Id; });
        if (value != logic.Values.end()) return value->Value;
        // Reported at the reward, not at the league, because the value has to be added there. The
        // 0 lets the sum go on, so the league may be reported too when its shown change differs.
        Report(
            EntityType::MatchRewardType, rewardId,
            fmt::format("it has no value for the league {0}", _names.NameOf(EntityType::League, leagueId)));
        return 0;
    }

    /// Each of these enums names what the code looks for.
    void CheckTypes() {
        const std::vector<CounterLabel>& labels = _data.CountersStatic.Settings->CounterTypeCollection;
        _place = "Counters.jsonc: settings.counter_type_collection";
        // Exactly one: none is reported, and so are two, since a search by type couldn't tell them
        // apart.
        for (const Engine::EnumName& type : DescribeEnum(CounterLabelType{}).Names)
            if (std::ranges::count(labels, static_cast<CounterLabelType>(type.Value), &CounterLabel::Type) !=
                1)
                Report(fmt::format("it needs one counter of the type {0}", type.Name));

        _place = "Match.jsonc: match_modifier_collection";
        // Here one or more will do, and All is left out because it needs no modifier of its own.
        for (const Engine::EnumName& type : DescribeEnum(MatchModifierType{}).Names)
            if (static_cast<MatchModifierType>(type.Value) != MatchModifierType::All &&
                std::ranges::none_of(_data.MatchStatic.MatchModifierCollection, [&](const auto& entry) {
                    return entry.second.Type == static_cast<MatchModifierType>(type.Value);
                }))
                Report(fmt::format("it needs one of the type {0}", type.Name));

        _place = "Roads.jsonc: settings.map";
        // Only the view types of existing roads are asked for, so a type that no road has needs no
        // room.
        for (const auto& [id, road] : _data.RoadsStatic.RoadCollection)
            if (std::ranges::count(_data.RoadsStatic.Settings->Map, road.ViewType, &RoadToRoomMap::Road) != 1)
                Report(fmt::format("it needs one room for {0}", Engine::EnumText(road.ViewType)));
    }

    /// The backend replays every impact, and can't know what only a client sees.
    void CheckImpacts() {
        // Graph sections are included here, so impacts in shared rules are checked as well as
        // those within entities. The walk gives no path to a record, so a report names only the
        // section's file, or "Rules".
        for (const Engine::Field& section : StaticData::DescribeRecord().Fields) {
            _place = IsGraphSection(section) ? "Rules" : FileOfSection(section);
            // The outer walk looks for impacts, and the inner one goes through all that an impact
            // holds. A Rand in a formula outside an impact is therefore no gap. The const_cast
            // only suits the signature of EachRecord; nothing is written.
            EachRecord(*section.Type, const_cast<void*>(section.In(&_data)),
                       [&](const Engine::Type& type, void* record) {
                           if (&type == &Engine::TypeOf<ImpactNode>) EachRecord(type, record, _checkQuestion);
                       });
        }
    }

    // Reports what a formula or condition asks, then goes on into the shared rule that it calls,
    // which may ask the same. The place remains that of the impact's section. A called impact
    // isn't followed, as CheckImpacts meets the shared ones by itself. Rules that call each other
    // in a circle would never end here, so they must have been refused before.
    void CheckQuestion(const Engine::Type& type, void* record) {
        const ControllerElementsStatic& shared = _data.ControllerElementsStatic;
        // Walks a shared rule with the same callback, so calls within it are followed too. TypeOf
        // needs the plain type, without the const and the reference that the parameter brings.
        auto follow = [&](const auto& rule) {
            EachRecord(Engine::TypeOf<std::remove_cvref_t<decltype(rule)>>,
                       const_cast<void*>(static_cast<const void*>(&rule)), _checkQuestion);
        };
        if (&type == &Engine::TypeOf<FormulaNode>) {
            auto& formula = *static_cast<const FormulaNode*>(record);
            if (formula.TemplateId == FormulaTemplate::FormulaRand) ReportQuestion("Rand");
            if (formula.FormulaId) follow(shared.FormulaCollection.at(formula.FormulaId));
        } else if (&type == &Engine::TypeOf<ConditionNode>) {
            using enum ConditionTemplate;
            auto& condition = *static_cast<const ConditionNode*>(record);
            // The conditions that only a client can answer. A new one of that sort has to be added
            // here, or an impact could ask it unnoticed.
            for (ConditionTemplate kind :
                 {ConditionWindow, ConditionControl, ConditionScene, ConditionDialogShown,
                  ConditionMatchError, ConditionMatchChangeHeroHp})
                if (condition.TemplateId == kind) ReportQuestion(Engine::EnumText(kind));
            if (condition.ConditionId) follow(shared.ConditionCollection.at(condition.ConditionId));
        }
    }
    void ReportQuestion(std::string_view question) {
        Report(fmt::format("an impact asks {0}, which the backend can't answer", question));
    }

    void CheckIndex(int id, const Product& product) {
        std::vector<double> indexes;
        // Only a LogicProduct picks by index, and its formula may be absent.
        if (product.Type == ProductType::LogicProduct && product.GetProductIndex->Value)
            CollectResults(*product.GetProductIndex->Value, indexes);
        // Three products take the indexes 0 to 2, so a 3 in the formula is reported. A computed
        // index isn't among the results and passes unchecked.
        for (double index : indexes)
            if (index < 0 || index >= static_cast<double>(product.Products.size()))
                Report(EntityType::Product, id, fmt::format("it has no product {0}; the first is 0", index));
    }

    void CheckHeroes() {
        _place = "Cosmetics.jsonc: cosmetics_settings.settings_map";
        for (const auto& [type, settings] : _data.CosmeticsStatic.CosmeticsSettings->SettingsMap)
            for (const CosmeticsRaritySettings& rarity : settings.Rarities)
                if (rarity.Price->Type == PriceType::RealPrice)
                    Report(fmt::format("a {0} can't be paid with real money", Engine::EnumText(type)));
        for (const auto& [id, hero] : _data.HeroesStatic.HeroCollection) {
            // Null when the link leads to no list. The need for "career_quests" reports a link
            // that isn't set, so only a list without entries is reported here.
            const auto* career = _data.CountersStatic.ConstantEntityListCollection.Find(hero.CareerQuests);
            if (career && career->Value->Entities.empty())
                Report(EntityType::Hero, id, "its career has no chapter");
            for (CosmeticsType type :
                 {CosmeticsType::HeroSkin, CosmeticsType::HeroWeaponSkin, CosmeticsType::HeroVictoryPose})
                CheckLooks(id, type);
        }
    }

    void CheckPerks() {
        const HeroesStatic& heroes = _data.HeroesStatic;
        // A perk names its hero and slot, while the ability lists its perks. Both sides must
        // agree: a perk of one slot that only an ability of another slot lists gives a count of 0
        // and is reported. Without a hero nothing is counted or reported, since the need for
        // "hero_id" covers that.
        for (const auto& [id, perk] : _data.PerksStatic.PerkCollection) {
            const Hero* hero = heroes.HeroCollection.Find(perk.HeroId);
            std::ptrdiff_t count = 0;
            for (int ability : hero ? hero->Abilities : Links<EntityType::Ability>())
                if (const Ability& each = heroes.AbilityCollection.at(ability); each.SlotId == perk.SlotId)
                    count += std::ranges::count(each.PerkIds, id);
            if (hero && count != 1)
                Report(EntityType::Perk, id,
                       count == 0 ? "no ability of its hero and slot has it" : "its ability has it twice");
        }
    }

    /// Everybody wears the default one, and bots draw others.
    void CheckLooks(int heroId, CosmeticsType type) {
        const CosmeticsStatic& cosmetics = _data.CosmeticsStatic;
        auto count = [&](int rarity) {
            return CosmeticsStaticExtension::GetCommonCosmeticsItemIds(cosmetics, type, rarity, heroId)
                .size();
        };
        // Exactly one, as with two there would be no telling which is the default.
        if (count(cosmetics.CosmeticsSettings->DefaultRarity) != 1)
            Report(EntityType::Hero, heroId,
                   fmt::format("it needs one {0} of the default rarity", Engine::EnumText(type)));
        const CosmeticsTypeSettings* settings = cosmetics.CosmeticsSettings->SettingsMap.Find(type);
        // A rarity helps only if it has both a weight for bots and an item for this hero. If the
        // hero's only items are of rarities with the weight 0, it is reported.
        if (settings && std::ranges::none_of(settings->Rarities, [&](const CosmeticsRaritySettings& rarity) {
                return rarity.BotWeight > 0 && count(rarity.Rarity) > 0;
            }))
            Report(EntityType::Hero, heroId,
                   fmt::format("it needs a {0} of a rarity that bots draw", Engine::EnumText(type)));
    }

    /// That of a career quest belongs to its chapter.
    bool HasReward(const Quest& quest) const {
        if (quest.Type == QuestType::Career) return true;
        // Looked up by type first and then by difficulty; either one missing means no reward.
        const auto* ofType = _data.QuestStatic.Settings->Rewards.Find(quest.Type);
        return ofType && ofType->DifficultyRewards.contains(quest.Difficulty);
    }

    // Gives the file, the key of the collection and the entity's name, which a designer can search
    // for, rather than its id.
    std::string PlaceOf(EntityType kind, int id) const {
        const Collection& collection = *CollectionOf(kind);
        return fmt::format("{0}: {1}.{2}", FileOfSection(*collection.Section), collection.Member->Key,
                           _names.NameOf(kind, id));
    }
    // Uses _place as it stands, so the caller must have set it.
    void Report(std::string_view message) { _gaps.push_back(fmt::format("{0}: {1}", _place, message)); }
    // Leaves _place at this entity afterwards. A check that then uses the other Report has to set
    // its own place first.
    void Report(EntityType kind, int id, std::string_view message) {
        _place = PlaceOf(kind, id);
        Report(message);
    }

    const StaticData& _data;
    const Source& _source;
    const NameTable& _names;
    // Kept as a member so that the nested walks can all pass the same callback. It is bound to
    // this object, so a copy of a GapFinder would still report into the first one.
    std::function<void(const Engine::Type&, void*)> _checkQuestion =
        std::bind_front(&GapFinder::CheckQuestion, this);
    std::string _place;
    std::vector<std::string> _gaps;
};

} // namespace

std::vector<std::string> FindGaps(const StaticData& document, const Source& source) {
    // What Load returns lives at least until the end of this statement. That is long enough for
    // the references in GapFinder, because Run returns its lines by value.
    return GapFinder(Load(document), source).Run();
}

} // namespace Quarvel::Design
