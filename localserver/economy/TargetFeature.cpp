/*
 * Lets players fire shots at a board of prizes, with their progress held in four tallies. Battles
 * add shots through Earn up to a daily limit, and Shoot spends one along with fuel, draws prizes
 * and marks holes in the targets that show them. PrizesOf works out the same board each time from
 * the odds, the role and the number of boards finished, so only the holes need storing. After the
 * last shot of a board the holes are cleared and SendBoard sends the next one.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/economy/Draws.h"
#include "localserver/economy/Fuel.h"
#include "localserver/economy/Winnings.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_SHOOTING.h"
#include "rules/economy/TargetRules.h"
#include "rules/lobby/Errors.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_SHOOTING;

namespace {

constexpr char kDraw[] = "targets";

Counter Shots(const Player& player) { return player.Tally("targets.shots", Period::Ever); }  // left to fire
Counter Earned(const Player& player) { return player.Tally("targets.earned", Period::Day); }
Counter Fired(const Player& player) { return player.Tally("targets.fired", Period::Ever); }  // in total
Counter Holes(const Player& player) { return player.Tally("targets.holes", Period::Ever); }  // 4 bits a target

// Stops at 0, because a negative rest would become a huge unsigned number.
std::uint32_t StillToEarn(const Player& player) {
  return std::uint32_t(std::max<std::int64_t>(0, TargetRules::kShotsADay - Earned(player)));
}

// ---- the board. It isn't stored: draws.tsv defines the prizes, likely ones take more targets, and the number of the
// board shuffles them.

std::vector<ItemCount> PrizesOf(const Player& player) {
  // Each prize gets one target, then the spare ones go one by one to the prize with the largest
  // share per target. With shares of 60, 30 and 10 on six targets, the first gets two more and the
  // second one more, which makes 3, 2 and 1. A tie goes to the earlier prize.
  const std::vector<Chance> odds = player.lobby.Part<Draws>().OddsOf(player, kDraw);
  std::vector<int> places(odds.size(), 1);
  for (int left = TargetRules::kTargets - int(odds.size()); left > 0 && !odds.empty(); --left) {
    std::size_t next = 0;
    for (std::size_t i = 1; i < odds.size(); ++i)
      if (odds[i].share / places[i] > odds[next].share / places[next]) next = i;
    ++places[next];
  }
  std::vector<ItemCount> prizes;
  for (std::size_t i = 0; i < odds.size(); ++i) prizes.insert(prizes.end(), std::size_t(places[i]), odds[i].item);
  // The whole division gives the number of the board, so the seed stays the same for all shots of
  // one board and changes with the next.
  auto mixed = std::uint32_t(player.role * 7919 + Fired(player) / TargetRules::ShotsPerBoard() * 104729);
  // Shuffles from the back with a linear congruential generator, whose high bits vary better than
  // its low ones. Changing the constants or the order of steps would rearrange boards in progress,
  // while their holes stay at the old positions.
  for (std::size_t i = prizes.size(); i > 1; --i) {
    mixed = mixed * 1664525 + 1013904223;
    std::swap(prizes[i - 1], prizes[(mixed >> 16) % i]);
  }
  return prizes;
}

// Each target has room for 0 to 15 holes, and a 64-bit tally for 16 targets. A sixteenth hole
// would carry over into the next target's bits.
constexpr int kBits = 4;
// With holes at 0x21, target 0 has 1 hole and target 1 has 2.
std::uint32_t HolesIn(std::int64_t holes, std::size_t target) {
  return std::uint32_t(holes >> (std::int64_t(target) * kBits)) & ((1u << kBits) - 1);
}
TTarget TargetOf(const std::vector<ItemCount>& prizes, std::int64_t holes, std::size_t target) {
  return {.idx = std::uint32_t(target),
          .std_id = std::uint32_t(prizes[target].id),
          .hit_count = HolesIn(holes, target),
          .item_count = std::uint32_t(prizes[target].count)};
}

// Later than `last`, the newest entry that the game has: some games would show it again.
std::vector<TLog> ShotLogOf(const std::vector<Winnings::Win>& wins, std::uint64_t last) {
  std::vector<TLog> log;
  for (const Winnings::Win& win : wins)
    if (std::uint64_t(win.time) > last)
      log.push_back({.role_id = std::to_string(win.role),
                     .std_id = win.item,
                     .time = std::uint64_t(win.time),
                     .item_count = std::uint32_t(win.count),
                     .id = std::uint32_t(win.id)});
  const auto most = std::size_t(TargetRules::LogLines());
  // Cuts from the front, so the entries that stay are the last ones in the order of the list.
  if (log.size() > most) log.erase(log.begin(), log.end() - std::ptrdiff_t(most));
  return log;
}

void SendBoard(Player& player) {
  TSM_SHOOTING_RESULT board{.shoot_count = std::uint32_t(Shots(player)),
                            .extra_list = ListOf<PROTO_SHOOTING::TItemInfo>(Items{TargetRules::kExtra}),
                            .inc_count = StillToEarn(player)};
  const auto prizes = PrizesOf(player);
  const std::int64_t holes = Holes(player);
  for (std::size_t i = 0; i < prizes.size(); ++i) board.target.push_back(TargetOf(prizes, holes, i));
  board.log = ShotLogOf(player.lobby.Part<Winnings>().Latest(kDraw), 0);
  player.Send(std::move(board));
}

void SendShots(Player& player) {
  player.Send(TSM_SEND_COUNT{.shoot_count = std::uint32_t(Shots(player)), .inc_count = StillToEarn(player)});
}

// ---- a shot

// Of the targets with this prize, the one with the fewest holes.
std::size_t FindTarget(const std::vector<ItemCount>& prizes, std::int64_t holes, const ItemCount& prize) {
  // The size of the list stands for "not found", and Shoot tests for it. If the prize is on
  // targets 2 and 5 with 1 and 0 holes, the result is 5; a tie goes to the lower number.
  std::size_t found = prizes.size();
  for (std::size_t i = 0; i < prizes.size(); ++i)
    if (prizes[i] == prize && (found == prizes.size() || HolesIn(holes, i) < HolesIn(holes, found))) found = i;
  return found;
}

void Shoot(Player& player, const TCM_SHOOT& request) {
  player.Need(FunctionType::Turntable);
  Counter shots = Shots(player), fired = Fired(player), holes = Holes(player);
  // Tested before Fuel::Take, so that a player without shots loses no fuel.
  if (request.count != 1 || shots < 1) throw Refused(eRoom_TooMuch);
  if (!Fuel::Take(player, TargetRules::FuelPerShot())) throw Refused(eRoom_ItemNotEnough);
  // Must be read before fired goes up, because on the last shot of a board the new number would
  // already give the next board.
  const auto prizes = PrizesOf(player);
  const auto shot = std::size_t(fired % TargetRules::ShotsPerBoard());
  // How many prizes this shot draws depends on its place in the board. Shots past the end of the
  // table use its last entry: with three entries, the sixth shot still reads the third.
  const int hits = TargetRules::kHits[std::min(shot, std::size(TargetRules::kHits) - 1)];

  TSM_TARGET_UPDATE update;
  std::vector<std::size_t> hit;
  for (const Won& won : player.lobby.Part<Draws>().Take(player, kDraw, hits)) {
    const std::size_t target = FindTarget(prizes, holes, won.item);
    const GotItems got = player.Give(won.item, {.show = PROTO_ITEMPACK::emItemShowType_None});
    player.lobby.Part<Winnings>().Note(player, kDraw, got, {.mark = std::int64_t(target)});
    for (const GotItem& one : got) update.item_list.push_back({one.item, std::uint32_t(one.count)});
    if (target == prizes.size()) continue;  // draws.tsv has changed since this board began
    // Adds one hole to this target's four bits. FindTarget sees it on the next turn of the loop,
    // so equal prizes of one shot spread over their targets.
    holes += std::int64_t{1} << (std::int64_t(target) * kBits);
    if (!std::ranges::count(hit, target)) hit.push_back(target);
  }
  player.Give(TargetRules::kExtra, {.show = PROTO_ITEMPACK::emItemShowType_None});
  update.extra_list = ListOf<PROTO_SHOOTING::TItemInfo>(Items{TargetRules::kExtra});
  // Built after the loop, so that a target hit twice is sent once with its final number of holes,
  // and before the holes are cleared for a new board.
  for (const std::size_t target : hit) update.target_list.push_back(TargetOf(prizes, holes, target));
  Did(player, PROTO_TASKCOND::ETaskCondType_Targeting);
  --shots;
  ++fired;
  const bool last = fired % TargetRules::ShotsPerBoard() == 0;
  if (last) holes = 0;
  update.shoot_count = std::uint32_t(shots);
  update.refresh = last;
  update.inc_count = StillToEarn(player);
  player.Answer(std::move(update));
  // Follows the answer, so the result of the last shot goes out before the board that replaces it.
  if (last) SendBoard(player);
}

// Gives one shot to each player who fought, until the daily limit is reached. Earned starts again
// each day while Shots carries over, so unused shots add up.
void Earn(Lobby& lobby, const BattleResult& result) {
  for (const BattleResult::Of& of : result.seats) {
    const RoleId role = RoleOf(of.role);
    if (!role || !HasFought(of)) continue;
    Player player = lobby.Of(role);
    if (!player.MayUse(FunctionType::Turntable) || !StillToEarn(player)) continue;
    ++Earned(player);
    ++Shots(player);
    SendShots(player);
  }
}

}  // namespace

// A shooting range with materials as prizes. Battles give shots, and each shot costs fuel.
void TargetFeature(Lobby& lobby) {
  lobby.OnEnter(SendShots);
  lobby.OnNewDay(SendShots);
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) { Earn(lobby, result); });
  lobby.On(PROTO_CMD_TYPE::CMD_TYPE_SHOOTING, CM_SHOOTING_REQUEST, SendBoard);
  lobby.On(Shoot);
  // Sends just the entries after the time that the game names, while SendBoard passes 0 to get
  // them regardless of time.
  lobby.On([](Player& player, const TCM_LOG_ADD& request) {
    player.Send(TSM_LOG_ADD{.log_list = ShotLogOf(player.lobby.Part<Winnings>().Latest(kDraw), request.log_time)});
  });
  lobby.Cheat("shots", [](Player& player, const Lobby::Words& words) {
    Shots(player) = std::clamp(words.Number(0, 10), 0, 1000);
    SendShots(player);
    return std::string();
  });
}
