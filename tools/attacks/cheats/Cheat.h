#pragma once

#include "battle/driving/FightPilot.h"
#include "localserver/battle/Battle.h"
#include "tests/rig/BattleRig.h"

#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

// A battle of whole games, which fight by themselves. The first one is modified: what its game sends can be changed on
// the way to the server, and it can say more.
class Fight {
public:
  static constexpr int kLiar = 1, kEnemy = 2, kFriend = 3;  // vehicles: the player 0, 1 and 2
  // What arrives instead of a message of the liar's game.
  using Lie = std::function<std::vector<MessageObject>(Fight&, MessageObject)>;

  Fight(BattleRig::Options options, Lie lie) : lie_(std::move(lie)), rig(WithLiar(std::move(options))) {
    rig.Battle().quit = nullptr;  // otherwise idle players would be removed
  }

  // Lets players fight by themselves: they drive to the nearest enemy and fire. Otherwise they only stand there.
  void LetFight(std::initializer_list<int> vehicles) {
    for (const int vehicle : vehicles) GameOf(vehicle).In([] { FightPilot::Ins().Start(true); });
  }
  BattleRig::Game& GameOf(int vehicle) { return rig[std::size_t(vehicle - 1)]; }
  localserver::Seat& Seat(int vehicle) { return *rig.Battle().Find(vehicle); }
  int Frame() { return rig.Battle().Frame(); }

  // The liar's game sends something that an honest one wouldn't.
  template <class Record> void Say(Record record) {
    GameOf(kLiar).In(
        [&] { NetSubsystem::SendNetMessage(SocketType::Socket_Arena, NetProtocolManager::MessageOf(record)); });
  }

private:
  // Finds out which connection is the liar's by its login.
  BattleRig::Options WithLiar(BattleRig::Options options) {
    options.server.filter = [this] {
      return [this, lies = false](MessageObject message, bool sent) mutable -> std::vector<MessageObject> {
        if (const auto login = message.Rec<PROTO_ARENA_MAIN::TCM_LOGIN>()) lies = login->roleid == "0";
        if (sent || !lies || !lie_ || !begun) return {std::move(message)};
        return lie_(*this, std::move(message));
      };
    };
    return options;
  }
  Lie lie_;

public:
  bool begun = false;  // from then on it lies
  BattleRig rig;       // the last member, since its games log in at once
};

struct Cheat {
  std::string_view name;  // what the liar does
  std::string_view gain;  // what it is measured by, and in which unit: "points dealt"
  BattleRig::Options battle{.players = 3};
  Fight::Lie lie{};
  std::function<void(Fight&)> begin{};  // brings everybody to their places, and lets them fight
  std::function<void(Fight&)> step{};   // what the liar also does in each frame. Honest players don't
  std::function<double(Fight&)> measure;
  double seconds = 20;
  std::optional<double> honest{};  // what an honest player gets, if another cheat has shown that already
  double most = 0;  // what it may bring more than to an honest player: chance, and what nobody would notice
};

// One function for each file beside this one.
std::vector<Cheat> ComputerCheats();
std::vector<Cheat> ContactCheats();
std::vector<Cheat> ModeCheats();
std::vector<Cheat> MovementCheats();
std::vector<Cheat> WeaponCheats();
