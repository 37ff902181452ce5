#include "app/guest.h"

#include "app/match_content.h"
#include "engine/random/random.h"
#include "engine/time/frame_loop.h"
#include "foundation/settings/settings_container.h"

namespace Quarvel {

using Engine::MainLoop;

Guest::Guest(const SettingsContainer& settings, const MatchContent& content, SyncFactory& factory, Road road,
             StartData data, int playerId)
    : _settings(settings), _factory(factory), _road(road),
      _handler(factory.CreatePresentation(playerId, road.IsLocalProtocol, settings.MatchShared->FixedTime,
                                          std::move(data))),
      _views(*_handler, content.Levels, content.Templates),
      _connection(*_handler, road.Transport, _ping, playerId) {
    _handler->SetListener(this);
    _subscriptions = {_views.OnLog.Subscribe([this](const MatchResultLog& line) { Tell(line); }),
                      _connection.OnReadPackage.Subscribe([this](int) { _packages++; }),
                      MainLoop().On(Engine::Phase::Update, [this] { _connection.Update(); }),
                      MainLoop().On(Engine::Phase::FixedStep, [this] { _connection.FixedUpdate(); }),
                      MainLoop().On(Engine::Phase::LateUpdate, [this] { Act(); })};
}

Engine::Task<bool> Guest::Play(std::string address, int port) {
    bool isIn = co_await _connection.BindConnection(address, port, _settings.MatchClient->MaxTryReconnect);
    if (isIn) {
        _connection.FirstConnect();
        int attempts = 0;
        while (!_end.Done()) {
            co_await MainLoop().NextFrame();
            if (_connection.Status() == ConnectStatus::Connect) attempts = 0;
            if (_connection.Status() != ConnectStatus::Disconnect) continue;
            if (attempts++ >= _settings.MatchClient->MaxTryReconnect) break;
            co_await MainLoop().AfterRealTime(_settings.MatchClient->PauseReconnect);
            if (!_end.Done()) _connection.Reconnect();
        }
    }
    Engine::Task<> leaving = _connection.ClearBind();
    co_await leaving;
    if (_road.IsLocalProtocol) _factory.ClearLocalPresentation();
    co_return _end.Done();
}

void Guest::SetResult(const ResultData&) {
    _end.Complete(true);
}

void Guest::Act() {
    TellDamage();
    auto self = _views.Players.find(_handler->Output().PlayerNetworkId());
    if (self == _views.Players.end() || _connection.Status() != ConnectStatus::Connect) return;
    MatchViews::Player& player = self->second;
    if (int spawns = player.Respawn.Last<"RespawnCounter">(); spawns != _spawns) {
        _spawns = spawns;
        _handler->Input().SetValue<ISpawnInputComponent>();
    }
    auto hero = _views.Heroes.find(player.Hero.Last<"HeroNetworkId">());
    if (hero != _views.Heroes.end() && player.State.Last<"State">() == PlayerState::Live) Fight(hero->second);
}

/// Runs to the point that is fought for, and looks at the nearest enemy, whom the weapon then aims at.
void Guest::Fight(MatchViews::Hero& hero) {
    glm::vec3 place = hero.Place.Last<"Position">();
    float step = glm::distance(place, std::exchange(_place, place));
    if (step < 1) _way += step; // else it was put there

    MatchViews::Hero* enemy = NearestEnemy(hero);
    glm::vec3 goal = _views.Points.empty() ? glm::vec3(0) : _views.Points.begin()->second.Position;
    glm::vec3 look = (enemy ? enemy->Place.Last<"Position">() : goal) - place;
    float angle = std::atan2(look.x, look.z);
    _handler->Input().SetValue<IRotateInputComponent>(RotateData{glm::degrees(angle)});

    // The stick's way is seen from the hero.
    glm::vec3 way = FindWay(place, goal) - place;
    float right = way.x * std::cos(angle) - way.z * std::sin(angle);
    float forward = way.x * std::sin(angle) + way.z * std::cos(angle);
    float length = std::hypot(right, forward);
    bool isThere = length < 2;
    _handler->Input().SetValue<IMoveInputComponent>(isThere ? MoveData{}
                                                            : MoveData{forward / length, right / length});

    if (!enemy || hero.Abilities.empty() || MainLoop().Clock.Time < _nextShot) return;
    _nextShot = MainLoop().Clock.Time + 1;
    int ability = hero.Abilities[_shots++ % hero.Abilities.size()];
    _handler->Input().SetValue<IChangeAbilityInputComponent>(ability);
}

/// Straight to the goal; where that leads no further, somewhere else for a while.
glm::vec3 Guest::FindWay(const glm::vec3& place, const glm::vec3& goal) {
    double now = MainLoop().Clock.Time;
    if (now < _nextLook) return _detour.value_or(goal);
    _nextLook = now + 0.7;
    bool isStuck = glm::distance(place, std::exchange(_lastLook, place)) < 1;
    _detour.reset();
    if (isStuck && glm::distance(place, goal) > 3)
        _detour =
            place + glm::vec3(Engine::Random::Range(-9.0f, 9.0f), 0, Engine::Random::Range(-9.0f, 9.0f));
    return _detour.value_or(goal);
}

MatchViews::Hero* Guest::NearestEnemy(MatchViews::Hero& hero) {
    glm::vec3 place = hero.Place.Last<"Position">();
    MatchViews::Hero* nearest = nullptr;
    float least = INFINITY;
    for (auto& [id, other] : _views.Heroes) {
        if (other.Team == hero.Team || !other.Enabled.Last<"IsEnabled">()) continue;
        float distance = glm::distance(place, other.Place.Last<"Position">());
        if (distance >= least) continue;
        least = distance;
        nearest = &other;
    }
    return nearest;
}

std::string Guest::NameOf(int playerNetworkId) const {
    auto player = _views.Players.find(playerNetworkId);
    return player == _views.Players.end() ? "nobody" : player->second.Name;
}

void Guest::Tell(const MatchResultLog& line) {
    _lines++;
    std::string owner = NameOf(line.OwnerId), target = NameOf(line.TargetId);
    switch (line.LogType) {
    case MatchLogType::Damage:
        _damage[{owner, target}] += line.Value;
        break;
    case MatchLogType::Heal:
    case MatchLogType::MedKitHeal:
        Say(fmt::format("{0} heals {1}: {2}", owner, target, line.Value));
        break;
    case MatchLogType::Elimination:
        Say(fmt::format("{0} beats {1}", owner, target));
        break;
    case MatchLogType::EliminationCombo:
        Say(fmt::format("{0} has beaten {1} in a row", owner, line.Count));
        break;
    default:
        break;
    }
}

/// A weapon hits many times a second: that is told once a second.
void Guest::TellDamage() {
    double now = MainLoop().Clock.Time;
    if (now < _nextDamage) return;
    _nextDamage = now + 1;
    for (const auto& [who, damage] : std::exchange(_damage, {}))
        Say(fmt::format("{0} hits {1}: {2}", who.first, who.second, damage));
}

void Guest::Say(const std::string& text) {
    int seconds = _handler->Mehanic().CurrentTime() / 1000;
    OnNews(fmt::format("{0}:{1:02}  {2}", seconds / 60, seconds % 60, text));
}

std::string Guest::Report() {
    return fmt::format("{0} datagrams, {1} lines of the battle log, ran {2:.0f} m, asked {3} times for an "
                       "ability, ping {4} ms",
                       _packages, _lines, _way, _shots, _connection.GetPing(80));
}

} // namespace Quarvel
