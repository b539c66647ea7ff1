// Requests about the war of the camps, and the items that battles give for it.
#include "localserver/battle/Earnings.h"
#include "localserver/social/Abstracts.h"
#include "localserver/social/guild/CampWar.h"
#include "protocol/PROTO_CAMPMANEUVER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/social/CampRules.h"

using namespace localserver;
using namespace PROTO_CAMPMANEUVER;

namespace {

// Gives 2 pennants for a won battle and 1 for any other result, but none to players without a camp
// or while the war isn't on.
void FindPennants(const CampWar& war, Earned& earned) {
  constexpr float kLongEnough = 0.5f;  // share of the battle in which the player took part
  const auto now = war.Now();
  if (!now || !now->IsOn() || earned.of.share < kLongEnough || !war.CampOf(earned.player.role)) return;
  earned.found.push_back({Pennant::kItem, earned.result.Won(earned.of) ? 2 : 1});
}

// Indexed by CampWar::Phase. Phases count from 1, hence the empty first entry.
constexpr const char* kPhases[] = {"", "announced", "open", "in its last days", "over", "gone"};

}  // namespace

// Only connects requests and events to CampWar, which checks them itself and throws Refused.
void CampFeature(Lobby& lobby) {
  constexpr auto kArea = PROTO_CMD_TYPE::CMD_TYPE_CAMPMANEUVER;
  CampWar& war = lobby.Part<CampWar>();
  lobby.Part<Earnings>().changes.push_back([&war](Earned& earned) { FindPennants(war, earned); });
  lobby.Part<Abstracts>().parts.push_back([&war](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
    // Without a war the camp fields of the abstract are left untouched.
    if (!war.Now()) return;
    shown.camp = war.CampOf(player.role);
    shown.camp_score = war.PointsOf(player.role);
  });
  lobby.OnEnter([&war](Player& player) { war.Send(player); });

  lobby.On(kArea, CM_JOIN_CAMP, [&war](Player& player) { war.Join(player); });
  lobby.On(kArea, CM_INTEGRAL_REF, [&war](Player& player) { war.SendPoints(player); });
  lobby.On([&war](Player& player, const TCM_INTEGRAL_BUY_ITEM& request) { war.Buy(player, request.ItemCount); });
  lobby.On([&war](Player& player, const TCM_INTEGRAL_BUY_INTEGRAL& request) { war.Raise(player, request.ItemCount); });

  lobby.Cheat("camp", [&war](Player&, const Lobby::Words& words) {  // its next phase, or one from 1 to 5
    // The phase after the last one is the first again, so repeating the command goes round all
    // five.
    const int next = war.PhaseNow() == CampWar::Gone ? CampWar::Announced : war.PhaseNow() + 1;
    // Numbers outside the range are moved to its nearest end: 9 becomes 5. The answer asks for the
    // phase again and so names the one that really resulted.
    war.Put(CampWar::Phase(std::clamp<int>(words.Number(0, next), CampWar::Announced, CampWar::Gone)));
    return std::string("The camp war is ") + kPhases[war.PhaseNow()];
  });
}
