/*
 * Turns stored weapons and advance parts into items. All three requests end in BreakEquips, which
 * looks up each id, removes the piece and collects what it returns, then gives everything in one
 * go and counts the pieces for tasks.
 */
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/AdvancePartStore.h"
#include "localserver/garage/Equips.h"
#include "rules/garage/AdvanceParts.h"
#include "rules/garage/EquipRules.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_equip.h"

#include <algorithm>
#include <set>

using namespace localserver;
using namespace PROTO_VEHICLE;

namespace {

// The most pieces that one request may name, counted without duplicates.
constexpr std::size_t kMostBroken = 500;

// Looks for the id among the parts first, then among the weapons, where Equips::Find refuses an
// unknown one. Mounted pieces and kinds without a StdEquip row are refused before anything is
// removed.
Items BreakOne(const Player& player, const std::vector<stAdvencePart>& parts, const std::string& id, int plan) {
  if (const auto part =
          std::ranges::find_if(parts, [&id](const stAdvencePart& one) { return one.AdvencePartID == id; });
      part != parts.end()) {
    const auto* row = GetMetaData<StdEquip>(part->AdvencePartStdID);
    if (!row || part->AdvencePartSlotStdID) throw Refused(eRoom_NotForSale);
    AdvancePartStore::Remove(player, *part);
    return Player::Known(BreakReturns(*row, int(part->Rank), 1, plan));
  }
  const stEquip equip = Equips::Find(player, id);
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  if (!row || equip.EquipSlotStdID) throw Refused(eRoom_NotForSale);
  Equips::Remove(player, equip);
  return Player::Known(BreakReturns(*row, int(equip.Rank), int(equip.Level), plan));
}

// Breaks up all of these, or none if one can't be.
void BreakEquips(Player& player, const std::set<std::string>& ids, std::uint32_t plan) {
  // The ids come as a set, so a piece named twice in a batch is broken up and paid for once.
  if (ids.empty()) throw Refused(eRoom_NotForSale);
  if (ids.size() > kMostBroken) throw Refused(eRoom_TooMuch);
  // Read once for the whole batch. The list still contains parts removed on the way, which does no
  // harm because no id comes twice.
  const std::vector<stAdvencePart> parts = AdvancePartStore::All(player);
  Items returns;
  // Plans above 3 count as 3, so a request with 7 is treated like one with 3.
  for (const std::string& id : ids)
    std::ranges::copy(BreakOne(player, parts, id, int(std::min(plan, 3u))), std::back_inserter(returns));
  // Equal items from several pieces are summed first, so the player gets a single gift.
  player.Give(Summed(returns));
  Did(player, PROTO_TASKCOND::ETaskCondType_EquipResolve, std::int64_t(ids.size()));
}

}  // namespace

// Players break up weapons and advance parts from their storage.
void EquipBreakFeature(Lobby& lobby) {
  lobby.On(
      [](Player& player, const TCM_EQUIP_BREAK& request) { BreakEquips(player, {request.EquipID}, request.Select); });
  lobby.On([](Player& player, const TCM_ADVENCEPART_BREAK& request) {
    BreakEquips(player, {request.AdvencePartID}, request.Select);
  });
  lobby.On([](Player& player, const TCM_EQUIP_BATCH_BREAK& request) {
    BreakEquips(player, std::set<std::string>(request.EquipID.begin(), request.EquipID.end()), request.Select);
  });
}
