#include "localserver/battle/Buffs.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Traps.h"
#include "tables/rows_science.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;

namespace {

using BattleCheat = std::string(Seat& seat, const Lobby::Words& words);

// The player's own vehicle, or an enemy's if there is one more word.
Seat& OwnerOf(Seat& seat, const Lobby::Words& words, std::size_t index) {
  auto& seats = seat.battle.Seats();
  const auto enemy = std::ranges::find_if(seats, [&](const Seat& other) { return other.camp != seat.camp; });
  return words.size() > index && enemy != seats.end() ? *enemy : seat;
}

// "@buff 1005" gives the player's vehicle a buff of StdScienceBuff.
std::string CheatBuff(Seat& seat, const Lobby::Words& words) {
  GiveBuff(seat, seat, words.Number<std::uint32_t>(0));
  return std::to_string(seat.buffs.size()) + " buffs";
}

// "@skill 7011" gives the player's vehicle an ability of StdScience, "@skill 7011 enemy" lets an enemy use it against
// the player.
std::string CheatSkill(Seat& seat, const Lobby::Words& words) {
  const auto* science = GetMetaData<StdScience>(words.Number(0));
  if (!science) return "no such ability";
  Seat& owner = OwnerOf(seat, words, 1);
  const auto wait = std::uint32_t(science->cd_par1);
  const TSkill skill{.instID = 201 + std::uint32_t(owner.vehicle.skills.size()),
                     .stdID = std::uint32_t(science->id),
                     .level = 1,
                     .escapeTime = int(wait),
                     .coolDownTime = wait,
                     .type = 1};
  owner.vehicle.skills.push_back(skill);
  TSM_APPEND_SKILL granted{.remoteID = owner.id};
  granted.skill.Make() = skill;
  owner.battle.ToAll(granted);
  if (&owner == &seat) return "as its ability " + std::to_string(owner.vehicle.skills.size());
  TSM_SKILL_CAST cast{.remoteID = owner.id, .instID = skill.instID, .gameTurn = owner.battle.Frame()};
  cast.pos = PositionOf(seat.place);
  cast.targetPos = PositionOf(owner.place);
  owner.battle.ToAll(cast);
  return "take cover";
}

// "@trap 10008 20" places a trap of this row (StdTrap) 20 metres ahead, "@trap 20010 20 enemy" one that belongs to an
// enemy.
std::string CheatTrap(Seat& seat, const Lobby::Words& words) {
  const TPosition at = PositionOf(Ahead(seat.place, words.Number<float>(1)));
  return std::to_string(LayTrap(OwnerOf(seat, words, 2), words.Number<std::uint32_t>(0), at));
}

// "@hurt 9000" hurts the player's vehicle, "@hurt 9000 enemies" all enemies, "@hurt 9000 target" the mission's target.
std::string CheatHurt(Seat& seat, const Lobby::Words& words) {
  const std::string target = words.Text(1);
  int lost = 0;
  for (Seat& other : seat.battle.Seats())
    if (target == "target" ? other.id == seat.battle.plan.target
        : target.empty()   ? &other == &seat
                           : other.camp != seat.camp)
      lost += seat.battle.Hurt(other, seat, words.Number(0, 1000), eDamage_Normal);
  return std::to_string(lost);
}

// "@win" and "@lose" end the battle, to test what follows.
template <bool kWins> std::string CheatEnd(Seat& seat, const Lobby::Words&) {
  seat.battle.End(kWins ? seat.camp : 1 - seat.camp % 2, BATTLEPROP::EBattleWinReasonDefaultKillCount);
  return "The battle is over";
}

constexpr std::pair<const char*, BattleCheat*> kBattleCheats[] = {{"buff", CheatBuff},     {"skill", CheatSkill},
                                                                  {"trap", CheatTrap},     {"hurt", CheatHurt},
                                                                  {"win", CheatEnd<true>}, {"lose", CheatEnd<false>}};

}  // namespace

// Cheats for the battle in which the player is.
void BattleCheatFeature(Lobby& lobby) {
  for (const auto& [name, cheat] : kBattleCheats)
    lobby.Cheat(name, [cheat](Player& player, const Lobby::Words& words) -> std::string {
      Seat* seat = player.lobby.Part<Fights>().SeatOf(player);
      return seat ? cheat(*seat, words) : "not in a battle";
    });
}
