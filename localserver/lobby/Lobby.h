#pragma once

#include "base/Number.h"
#include "base/RateLimit.h"
#include "localserver/Database.h"
#include "localserver/http/Http.h"
#include "localserver/lobby/Player.h"
#include "localserver/lobby/Refused.h"
#include "localserver/lobby/Schedule.h"
#include "net/codec/NetProtocolManager.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <random>
#include <set>
#include <span>
#include <string>
#include <string_view>
#include <typeindex>
#include <vector>

struct StdItem;
class VehicleSetup;

namespace localserver {

class Connection;
class World;

// Connects the features of the server. A feature is one file, localserver/<folder>/…Feature.cpp, with one function of
// the same name, which the build finds:
//
//   void SettingsFeature(Lobby& lobby) {
//     lobby.Tables("settings", {"CREATE TABLE setting (role, id, number, text, PRIMARY KEY (role, id))"});
//     lobby.OnEnter([](Player& player) { player.Send(TSM_SETTING{.Settings = Read(player)}); });
//     lobby.On([](Player& player, const TCM_SETTING& request) {
//       if (request.Settings.size() > 32) throw Refused(kTooMany);
//       …
//     });
//   }
//
// Each request is one transaction, and so are each login, timer and HTTP request: its messages are sent after the
// commit. An exception undoes everything, and only a `Refused` sends an answer: its error. Data that a feature keeps in
// memory isn't undone: change it last.
class Lobby {
public:
  Lobby(World& world, Database& db, std::shared_ptr<IoLoop> loop, std::uint32_t seed);
  ~Lobby();
  Lobby(const Lobby&) = delete;
  Lobby& operator=(const Lobby&) = delete;

  World& world;
  Database& db;
  std::mt19937 Random;  // equal seeds give equal numbers
  Schedule schedule;    // for what happens later, again and again, or takes long

  // ---- registration, for features

  // Each step runs once per database: only add steps at the end.
  void Tables(std::string_view feature, const std::vector<std::string>& steps) { db.Tables(feature, steps); }

  // The handler of a request with this record. Players who haven't chosen a name may send only the few requests for
  // `Anybody`.
  enum class Who { Named, Anybody };
  template <class F> void On(F handler, Who who = Who::Named) { OnRecord(std::function(std::move(handler)), who); }
  // The same for a command without a record.
  template <class Type, class Command>
  void On(Type type, Command command, std::function<void(Player&)> handler, Who who = Who::Named) {
    Handle(
        {std::uint8_t(type), std::uint8_t(command)},
        [handler = std::move(handler)](Player& player, const MessageObject&) { handler(player); }, who);
  }

  using PlayerStep = std::function<void(Player&)>;
  // Initial data of a new role; messages aren't sent.
  void OnNewRole(PlayerStep make) { newRole_.push_back(std::move(make)); }
  // Updates data before the player enters; messages aren't sent.
  void BeforeEnter(PlayerStep settle) { beforeEnter_.push_back(std::move(settle)); }
  // Sends the feature's data to an entering player. The garage comes first, in this order: the list of weapons clears
  // all equipment of a game, and only promotions of vehicles that it knows are possible.
  enum class Turn { Weapons, AdvanceParts, Vehicles, Others };
  void OnEnter(PlayerStep send, Turn turn = Turn::Others) { enter_[turn].push_back(std::move(send)); }
  // The same after the game's lobby has opened.
  void OnEntered(PlayerStep send) { entered_.push_back(std::move(send)); }
  void OnLeave(PlayerStep leave) { leave_.push_back(std::move(leave)); }  // also after a login from another device
  // The player deletes their account. Their data is still there, and they have left the lobby.
  void OnDelete(PlayerStep settle) { delete_.push_back(std::move(settle)); }
  // Once a day for each role: at midnight, or before the next login, when messages aren't sent.
  void OnNewDay(PlayerStep begin) { newDay_.push_back(std::move(begin)); }
  // Before that, once for each day on which the player was here: Day(), Week(), Time() and all counters are still those
  // of the ended day. For what was earned and not claimed, use `UnclaimedRewards` (activities/UnclaimedRewards.h).
  void OnDayEnded(PlayerStep settle) { dayEnded_.push_back(std::move(settle)); }

  // Handles a path at the launcher's port; a path that ends in "/" includes everything below. `Refused` is answered
  // with {"error": number, "message": text}. `longest`: the most bytes that a request may send.
  void OnHttp(std::string path, HttpHandler handler, std::size_t longest = kUsualBody) {
    http_[std::move(path)] = {std::move(handler), longest};
  }

  // "@rank 5" in the cheat console calls "rank" with {"5"}. The returned text is shown to the player.
  struct Words : std::vector<std::string> {
    using std::vector<std::string>::vector;
    std::string Text(std::size_t place) const { return place < size() ? (*this)[place] : std::string(); }
    // `fallback` if there is no such word, or it isn't a valid number.
    template <class T = int> T Number(std::size_t place, std::type_identity_t<T> fallback = {}) const {
      return ReadNumber<T>(Text(place)).value_or(fallback);
    }
  };
  using CheatWork = std::function<std::string(Player&, const Words&)>;
  void Cheat(std::string name, CheatWork work) { cheats_[std::move(name)] = std::move(work); }

  // Items that turn into something else, by StdItem::item_to_param1: when players get them, or when they use them
  // (can_use). After this call, every list of rewards can contain such items.
  //
  //   Lobby::Instead GiveVehicle(Player& player, const StdItem& item, std::int64_t count) {
  //     if (Add(player, item.item_to_param2)) --count;
  //     return {count, {{kSilver, 5000 * count}}};  // for each one that the player can't get
  //   }
  //   lobby.Goods(ItemType_Vehicle, {.give = GiveVehicle});
  struct Instead {
    std::int64_t count = 0;  // how many of the items the player can't get
    // The replacement for these. `give` must not give it itself, so that everything is shown together.
    Items items = {};
  };
  struct Kind {
    std::function<Instead(Player&, const StdItem& item, std::int64_t count)> give;
    std::function<std::int64_t(const Player&, const StdItem& item)> count{};       // default: 0
    std::function<void(Player&, const StdItem& item, std::int64_t count)> take{};  // default: no price can contain it
    // How many more the player has room for; default: any number. The others come by mail, and wait there for room.
    std::function<std::int64_t(const Player&, const StdItem& item)> room{};
  };
  void Goods(PROTO_ITEMPACK::ItemType type, Kind kind) { goods_[type] = std::move(kind); }
  const Kind* KindOf(const StdItem* item) const;  // null: a plain item, or an unsupported kind
  // Also null for items that stay in the bag until they are used.
  const Kind* BecomesAtOnce(const StdItem* item) const;

  // Adds to the strength of a player's vehicles (rules/growth/VehicleSetup.h): puts the feature's records of the
  // vehicle or its driver into the set-up for a battle.
  using Fitting = std::function<void(const Player&, VehicleSetup&)>;
  void AddFitting(Fitting fit) { fittings_.push_back(std::move(fit)); }

  // ---- functions for features

  void Fit(const Player& player, VehicleSetup& setup) const {  // calls all registered functions
    for (const Fitting& fit : fittings_) fit(player, setup);
  }

  // An object that several features use: one T per lobby, created on first use as T(Lobby&) or T().
  template <class T> T& Part() {
    if (const auto part = parts_.find(typeid(T)); part != parts_.end()) return *static_cast<T*>(part->second.get());
    std::shared_ptr<T> made;
    if constexpr (std::is_constructible_v<T, Lobby&>)
      made = std::make_shared<T>(*this);
    else
      made = std::make_shared<T>();
    parts_[typeid(T)] = made;
    madeParts_.push_back(made);
    return *made;
  }

  Player Of(RoleId role) { return Player(*this, role); }  // online or not
  // A counter like a player's (Player.h), but shared by all players.
  Counter Tally(std::string name, Period period) { return Of(0).Tally(std::move(name), period); }
  std::optional<Player> Online(RoleId role);  // nothing unless the player is in the lobby
  std::int64_t LoginOf(RoleId role) const;    // Unix time, from which their game counts; 0: they aren't connected
  std::vector<Player> Online();
  // Runs `work` for each player who is online, gradually: battles would stand still if it ran for a thousand players at
  // once. It comes before the player's own next request. Players who leave are left out, since they get everything on
  // entering.
  void ForAll(PlayerStep work);

  // Scrolls a line over all players' screens: a row of StdNotice, the values for its placeholders, and the player it is
  // about.
  void Bulletin(std::uint32_t notice, std::vector<std::string> gaps, RoleId about = 0);

  std::int64_t Day() const;   // since 1970; days begin at local midnight
  std::int64_t Week() const;  // begins on Monday
  std::int64_t Time() const;  // Unix time; while an ended day is settled (OnDayEnded), its last second
  // While an ended day is settled: for how many days something that lasts until `due` pays, from that day until
  // yesterday. The player has been away since.
  std::int64_t PaidDays(std::int64_t due) const;

  // Calls `OnDayEnded`, unless it has been called since the player's last day. Before something is counted for players
  // who may be away: a battle can end after midnight, when its player has left.
  void EndDays(Player& player);

  // Runs `work` as a request of its own, or within the running one. False if it threw an exception, which is logged.
  bool Do(std::string_view name, const std::function<void()>& work);
  bool Running() const { return running_; }  // a request is running
  // Whether messages reach the player: they are in the lobby, and the running step isn't silent.
  bool Reaches(RoleId role) const { return visits_.contains(role) && role != quiet_; }
  // Runs `work` as a request of its own after the player's game has received everything that the running request sends;
  // never if the connection drops before.
  void WhenReceived(RoleId role, std::function<void()> work);
  // For data in memory: `undo` undoes the change if the running request fails, as the database does.
  void IfUndone(std::function<void()> undo) { undos_.push_back(std::move(undo)); }

  // ---- for the server itself

  void Start();                                                        // after all features are registered
  void Receive(Connection& connection, const MessageObject& message);  // a request from the lobby's port
  struct Outcome {
    bool granted = false;
    std::uint32_t refusal = 0;  // the error number that was sent; 0: an internal error
  };
  Outcome Serve(RoleId role, const MessageObject& message);  // the same for a player who is already in the lobby
  void Left(Connection& connection);                         // the connection has been closed
  HttpAnswer Answer(const HttpRequest& request);             // a request from the launcher's port
  std::size_t LongestBody(const std::string& path) const;    // that such a request may have
  void Enter(Player& player);                                // calls everything that OnEnter has registered
  void CreateRole(Player& player, const std::string& name);  // after the player has chosen a name
  void Kick(RoleId role, std::uint32_t reason);              // PROTO_ROOM_MAIN::ERefuseLoginReason
  void End(RoleId role);                                     // ends the visit: later requests are ignored
  void Delete(RoleId role);  // ends the visit, and calls everything that OnDelete has registered
  const CheatWork* FindCheat(std::string_view name) const;
  std::string HostFor(RoleId role) const;     // the server's address, as this player reached it
  std::string WebAddress(RoleId role) const;  // "http://host:port" of data/server/web, for this player
  bool MayCheat(const Player& player) const;
  std::string NetworkOf(RoleId role) const;  // the player's, for NetworkLimits; empty if they are away
  using Command = std::pair<std::uint8_t, std::uint8_t>;
  const std::set<Command>& Unhandled() const { return unknown_; }  // requests without a handler
  bool Handles(Command request) const { return handlers_.contains(request); }

private:
  friend class Player;
  using Handler = std::function<void(Player&, const MessageObject&)>;
  struct Handling {
    Handler handler;
    Who who;
  };
  struct HttpPath {
    HttpHandler handler;
    std::size_t longest;
  };
  const HttpPath* FindHttp(const std::string& path) const;
  struct Visit {
    std::weak_ptr<Connection> connection;
    bool entered = false;
    std::int64_t since = 0;  // Unix time of the login
  };

  template <class T> void OnRecord(std::function<void(Player&, const T&)> handler, Who who) {
    Handle(
        CommandOf(T::kRecord),
        [handler = std::move(handler)](Player& player, const MessageObject& message) {
          const auto record = message.Rec<T>();
          handler(player, record ? *record : T{});
        },
        who);
  }
  static Command CommandOf(const proto::Record& type);
  void Handle(Command command, Handler handler, Who who);

  void Run(const std::function<void()>& work);  // a transaction; rethrows exceptions after the rollback
  void Undo(std::size_t from);                  // calls what was passed to `IfUndone`, from this one on
  void Flush();
  void Post(RoleId to, MessageObject message);
  std::shared_ptr<Connection> ConnectionOf(RoleId role) const;
  void Dispatch(RoleId role, const MessageObject& message);
  void Login(Connection& connection, const MessageObject& message);
  void Tick();
  void TurnDay();
  void BeginDay(Player& player);
  // Runs the steps; a failed one is undone without affecting the others.
  void Each(Player& player, const std::vector<PlayerStep>& steps);
  void Quietly(const Player& player, const std::vector<PlayerStep>& steps);  // without sending messages

  std::map<Command, Handling> handlers_;
  std::vector<PlayerStep> newRole_, beforeEnter_, entered_, leave_, delete_, dayEnded_, newDay_;
  std::map<Turn, std::vector<PlayerStep>> enter_;
  std::map<std::string, HttpPath, std::less<>> http_;
  std::map<std::string, CheatWork, std::less<>> cheats_;
  std::map<std::uint32_t, Kind> goods_;
  std::vector<Fitting> fittings_;
  std::map<std::type_index, std::shared_ptr<void>> parts_;
  std::vector<std::shared_ptr<void>> madeParts_;  // in the order of creation

  std::map<RoleId, Visit> visits_;                // one per role: a new login ends the old one
  std::map<const Connection*, RoleId> visitors_;  // messages of other connections are ignored
  // How often a player may get all of their data: it costs as much as hundreds of other requests.
  RateLimits<RoleId> entries_{10, 0.5};
  bool running_ = false;
  std::vector<std::function<void()>> undos_;
  RoleId quiet_ = 0;  // this player gets no messages at the moment
  std::vector<std::pair<std::weak_ptr<Connection>, MessageObject>> sent_;
  std::vector<std::pair<std::weak_ptr<Connection>, std::function<void()>>> whenReceived_;
  std::vector<PlayerStep> forAll_;  // of the running request
  std::set<Command> unknown_;       // already logged
  std::int64_t day_ = 0;
  std::optional<std::int64_t> endedDay_;  // set while `OnDayEnded` runs
  std::int64_t nextDay_ = 0;              // the first day after it that isn't settled
};

using LobbyFeature = void(Lobby&);

}  // namespace localserver

std::span<localserver::LobbyFeature* const> AllFeatures();  // all …Feature.cpp files, gathered by the build
