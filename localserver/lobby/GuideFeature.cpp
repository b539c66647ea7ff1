#include "localserver/battle/Fights.h"
#include "localserver/garage/Equips.h"
#include "localserver/lobby/Guide.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_ROLE.h"
#include "rules/economy/Prices.h"
#include "tables/rows_guide.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <algorithm>

using namespace localserver;

namespace {

constexpr std::uint32_t kGuideEnd = 201502;                    // the guide's last step
constexpr std::uint32_t kFought[] = {209000, 209100, 209300};  // the steps after its battles

// Gives the experience that the player lacks for this rank.
void RiseTo(const Player& player, std::uint32_t rank) {
  const std::uint32_t experience = MoneyItem(PROTO_ITEMPACK::CurrencyType_Exp);
  std::int64_t missing = -player.Count(experience);
  for (std::uint32_t level = player.Level(); level < rank; ++level)
    if (const auto* row = GetMetaData<StdRoleInfo>(level)) missing += row->exp;
  if (player.Level() < rank && missing > 0)
    player.Give({{experience, missing}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
}

// After each battle of the guide the player gets at least one more rank, since the next lessons are about what that
// rank unlocks. Only battles that have ended count: players may continue the guide before that.
void RiseByGuide(const Player& player) {
  const auto count = [&player](const char* name) -> std::int64_t { return player.Tally(name, Period::Ever); };
  // The career counts a battle later than this feature, but already counted before this feature did.
  const std::int64_t battles =
      std::min(count("guide.battles"), std::max(count("guide.fought"), count("career.battles")));
  RiseTo(player, std::uint32_t(battles + 1));
  // The lesson after the first battle mounts a better gun on the Kestrel and upgrades it three times, for 900 silver.
  // Most of that is the battle's.
  constexpr std::uint32_t kSilver = 2002, kSteel = 1001, kKestrelGun = 20001;
  if (Counter given = player.Tally("guide.steel", Period::Ever); battles > 0 && given == 0) {
    given = 1;
    player.Give({{kSteel, 9}, {kSilver, 300}}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    PROTO_VEHICLE::stEquip gun;
    gun.EquipStdID = kKestrelGun;
    gun.Rank = 3;  // so that the difference can be felt
    gun.Level = 1;
    Equips::Add(player, gun);
  }
}

void StepOn(Player& player, const PROTO_ROLE::TCM_UPDATE_NOVICE_GUIDANCE& step) {
  if (!GetMetaData<StdFunctionGuideStep>(step.index_n)) return;
  // A finished guide can't restart.
  if (!player.db.Run("UPDATE role_facts SET guide = ? WHERE role = ? AND guide <> ?", step.index_n, player.role,
                     kGuideEnd))
    return;
  // Players who skip the guide still get a rank for each of their first battles.
  const std::int64_t battle = step.index_n == kGuideEnd
                                  ? std::ssize(kFought)
                                  : std::ranges::find(kFought, step.index_n) - std::begin(kFought) + 1;
  if (Counter led = player.Tally("guide.battles", Period::Ever); battle <= std::ssize(kFought) && led < battle)
    led = battle;
  RiseByGuide(player);
}

}  // namespace

bool localserver::IsInGuide(const Player& player) {
  return player.db.First<std::uint32_t>("SELECT guide FROM role_facts WHERE role = ?", player.role)
             .value_or(kGuideEnd) != kGuideEnd;
}

// A new player's progress in the lobby's guide, and its rewards.
void GuideFeature(Lobby& lobby) {
  lobby.On(StepOn);
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    if (!result.AgainstPlayers()) return;
    for (const BattleResult::Of& of : result.seats)
      if (const RoleId role = RoleOf(of.role)) {
        const Player player = lobby.Of(role);
        ++player.Tally("guide.fought", Period::Ever);
        RiseByGuide(player);
      }
  });
}
