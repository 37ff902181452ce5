#include "tests/support/meta_account.h"

#include "design_data/authoring/source.h"

namespace Tests {

using namespace Meta;

const Design::StaticData& PackagedStatic() {
    static const Design::StaticData design = Design::Load(Design::ReadPackagedDocument());
    return design;
}

const Design::NameTable& PackagedNames() {
    static const Design::NameTable names = Design::ReadNames();
    return names;
}

int Id(std::string_view kindAndName) {
    std::size_t dot = kindAndName.find('.');
    const Engine::EnumName* kind = DescribeEnum(EntityType{}).Find(kindAndName.substr(0, dot));
    int id =
        kind ? PackagedNames().IdOf(static_cast<EntityType>(kind->Value), kindAndName.substr(dot + 1)) : 0;
    if (id == 0) throw std::invalid_argument("The design has no " + std::string(kindAndName));
    return id;
}

std::string Canonical(std::string_view json) {
    if (!json.starts_with('{')) return std::string(json);
    auto members = Engine::Json::Read<std::map<std::string, Engine::JsonText>>(json);
    for (auto& [key, value] : members)
        value.Text = Canonical(value.Text);
    return Engine::Json::Write(members);
}

MetaAccount::MetaAccount(const Edit& edit, const std::string& playerId) {
    Design::StaticData design = PackagedStatic();
    if (edit) edit(design);
    Static.Init(std::move(design));
    Replace(CreateDefaultData(playerId));
}

int MetaAccount::Amount(int currencyId) const {
    const CurrencyState* currency = Client->State().CurrenciesState->CurrencyCollection.Find(currencyId);
    return currency ? currency->Amount.Get() : 0;
}

void MetaAccount::Restart() {
    Client = std::make_unique<ClientMetaFacade>(Static, Settings, Storage, Log, [this] { return Now; });
}

void MetaAccount::Replace(const std::string& document) {
    for (MemoryAccount* side : {&Storage, &Backend}) {
        side->Texts.clear();
        side->SaveData(document, Settings.StatePrefix());
    }
    Restart();
}

std::optional<EmulateServerFacade::Answer> MetaAccount::Send() {
    CommandDataStorage& queue = Client->CommandStorage();
    auto batch = queue.TryTakeCommandsForProcessing();
    if (!batch) return std::nullopt;
    auto answer = Server.Execute(Engine::Json::Read<std::vector<CommandData>>(Compact(batch->Commands)));
    if (answer.Result.Valid) {
        queue.ProcessedCommandsAreValid();
    } else {
        Rejections++;
        queue.ProcessedCommandsAreInvalid();
        Client->StateStorage().SetState(answer.StateBefore);
    }
    return answer;
}

std::string MetaAccount::Disagreement() {
    while (auto answer = Send())
        if (!answer->Result.Valid)
            return answer->Result.Error->IndexCommand + ": " + answer->Result.Error->Message;
    std::string client = Document(), server = *Backend.LoadData<std::string>(Settings.StatePrefix());
    return client == server || Canonical(client) == Canonical(server) ? "" : client + "\nis not\n" + server;
}

ResultData MetaAccount::NextResult(bool isWon) {
    PlayerMatchStartParams next = Client->Mechanics().GetMatchParamData();
    return {.Type = BattleResultType::Complete,
            .WinnerTeam = isWon ? Team::Team1 : Team::Team2,
            .LevelPresetId = next.PresetId,
            .LevelId = next.LevelId,
            .ModifierType = Static.Data().MatchStatic.MatchModifierCollection.at(next.ModifierId).Type,
            .PlayerResults = {{.PlayerId = Client->State().TechnicalState.Id,
                               .Team = Team::Team1,
                               .NetworkId = 1},
                              {.PlayerId = "ally", .Team = Team::Team1, .IsBot = true, .NetworkId = 2},
                              {.PlayerId = "enemy", .Team = Team::Team2, .IsBot = true, .NetworkId = 3}},
            .MatchId = "match" + std::to_string(++_matches)};
}

std::optional<MatchResult> MetaAccount::Apply(const ResultData& result) {
    while (Send()) {
    }
    Backend.SaveData(result, Settings.LastResultPrefix());
    return Client->ApplyNetworkMatchResult(result, false);
}

} // namespace Tests
