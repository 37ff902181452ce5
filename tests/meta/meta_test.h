// An account in its first session. Each test ends with the server agreeing to all that was done.
#pragma once

#include <gmock/gmock.h>

#include "design_data/authoring/rule_text.h"
#include "tests/support/meta_account.h"

namespace Tests {

struct MetaTest : testing::Test {
    /// Starts anew, on a design that is changed so.
    MetaAccount& Begin(const MetaAccount::Edit& edit = nullptr) {
        Account.emplace(edit);
        EXPECT_TRUE(Account->Do().StartSession());
        Events();
        return *Account;
    }
    void TearDown() override {
        if (Account) {
            EXPECT_EQ(Account->Disagreement(), "");
        }
    }

    /// Of the last command that failed.
    std::string Failure() { return Account->Log.Exceptions.empty() ? "" : Account->Log.Exceptions.back(); }
    /// Since the last call.
    std::vector<AnalyticEvent> Events(std::optional<AnalyticEventType> type = std::nullopt) {
        auto events = (*Account)->Mechanics().GetCurrentEvents();
        std::erase_if(events, [&](const AnalyticEvent& event) { return type && event.Type != type; });
        return events;
    }
    void SetAmount(std::string_view currency, int amount) {
        Account->Cheat().WithdrawCurrency(Id(currency), Account->Amount(Id(currency)));
        Account->Cheat().AddCurrency(Id(currency), amount);
    }
    int Amount(std::string_view currency) { return Account->Amount(Id(currency)); }
    std::int64_t Counter(std::string_view name) { return (*Account)->Mechanics().GetValue(Id(name)); }

    static Design::Price Costs(int amount, std::string_view currency) {
        return {.Type = PriceType::VirtualPrice, .CurrencyId = {Id(currency)}, .Amount = amount};
    }
    static Design::ImpactRoot Does(std::string_view text) {
        return {Design::RuleFromText<Design::ImpactNode>(text, PackagedNames())};
    }

    std::optional<MetaAccount> Account;
};

} // namespace Tests
