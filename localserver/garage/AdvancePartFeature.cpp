/*
 * Handles the requests for advance parts: mounting, raising the rank, rolling attributes and
 * locking them. A handler typically reads a copy of the part through AdvancePartStore::Find,
 * checks the request, takes the payment, changes the copy and hands it to AdvancePartStore::Set,
 * which stores and sends it. Rolling ten times is split in two: RefineTenTimes only offers
 * results, and KeepRefined later writes the chosen one to the part. Remoulding draws other
 * attributes, while refining keeps them and rolls new colours and values.
 */
#include "base/Format.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/garage/AdvancePartStore.h"
#include "localserver/garage/Equips.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/economy/MissingInGold.h"
#include "rules/garage/EquipRules.h"
#include "rules/growth/VehicleSlots.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <functional>

using namespace localserver;
using namespace PROTO_VEHICLE;
using AdvanceParts::Work;

namespace {

// The kind of lock in lock requests: 1 is for remoulding, 2 for refining.
constexpr std::uint32_t kRemouldLock = 1, kTenTimes = 10;

// Leaves indexID and both locks of the place alone, so a roll can't move an attribute or change
// its locks.
void Put(stAdvencePartAttribute& place, const RolledAttribute& rolled) {
  place.AttributeNum = std::uint32_t(rolled.number);
  place.AttributeValue = rolled.value;
  place.Color = std::uint32_t(rolled.colour);
}

void SendAdvanceParts(const Player& player) {
  using PROTO_CMD_TYPE::CMD_TYPE_VEHICLE;
  player.Send(CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST_BEGIN);
  player.SendInParts(TSM_ADVENCEPART_LIST(), &TSM_ADVENCEPART_LIST::AdvencePart, AdvancePartStore::All(player), 200);
  player.Send(CMD_TYPE_VEHICLE, SM_ADVENCEPART_LIST_END);
}

const StdEquip& RowOfPart(const stAdvencePart& part) { return NeedRow<StdEquip>(part.AdvencePartStdID); }

// Materials that the player lacks are paid in gold.
void PayForWork(Player& player, const stAdvencePart& part, Work work, int times = 1) {
  // The whole price is worked out for all the times together, so ten refinements are one payment.
  const auto price = AdvanceParts::PriceOfWork(part, work, times);
  if (!price) throw Refused(eRoom_NotForSale);
  player.Pay(MissingInGold(*price, [&player](std::uint32_t item) { return player.Count(item); }));
}

void NeedUnlockedAttribute(const stAdvencePart& part, Work work) {
  // At least one attribute must be free to change, or the player would pay for nothing. With 3
  // attributes, 2 locks pass and 3 are refused. A part without attributes is refused as well,
  // since 0 >= 0.
  if (AdvanceParts::LocksOf(part, work) >= int(part.BaseAttribute.size())) throw Refused(eRoom_NotForSale);
}

// ---- requests

void MountAdvancePart(Player& player, const TCM_REPLACE_ADVENCEPART& request) {
  stAdvencePart part = AdvancePartStore::Find(player, request.PartID);
  const auto* slot = GetMetaData<StdEquipSlot>(request.PartSlotStdID);
  const auto vehicle = Garage::Find(player, request.VehicleStdID);
  if (!vehicle) throw Refused(eRoom_NotYourVehicle);
  // The slot must exist and belong to the requested vehicle, and the part must fit it at the
  // vehicle's rank. A part that is already mounted is refused: it has to be in the storage, with
  // slot 0.
  if (!slot || std::uint32_t(slot->vehicle_id) != vehicle->vehicle || part.AdvencePartSlotStdID ||
      !AdvanceParts::Fits(RowOfPart(part), *slot, int(vehicle->rank)))
    throw Refused(eRoom_NotForSale);
  Equips::NeedNotLent(request.PartSlotStdID);
  // The old part has to leave the slot in the database first. The unique index on role and slot
  // allows one part in a slot, so storing the new one before would fail. Parts in the storage have
  // slot 0, which the index leaves out.
  for (stAdvencePart& old : AdvancePartStore::Of(player, vehicle->vehicle)) {
    if (old.AdvencePartSlotStdID != request.PartSlotStdID) continue;
    old.AdvencePartSlotStdID = 0;
    AdvancePartStore::Set(player, old);
  }
  part.AdvencePartSlotStdID = request.PartSlotStdID;
  AdvancePartStore::Set(player, part);
}

void RaiseAdvancePart(Player& player, const TCM_ADVENCEPART_RANKUP& request) {
  stAdvencePart part = AdvancePartStore::Find(player, request.PartID);
  // Checked before the payment, so a finished part costs nothing.
  if (int(part.Rank) >= RowOfPart(part).rank_max) throw Refused(eGarage_Highest);
  player.Pay(AdvanceParts::PriceOfWork(part, Work::RankUp));
  AdvanceParts::Grow(part);
  // FillPlaces goes by the part's rank, so it runs after Grow. It must also come before Set, which
  // stores and sends the added attributes along with the rank.
  AdvancePartStore::FillPlaces(player, part);
  AdvancePartStore::Set(player, part);
}

// Draws other attributes: each place gets a new one, and none comes twice. A protected part keeps its colours.
void RemouldAdvancePart(Player& player, const TCM_ADVENCEPART_REMOULD& request) {
  stAdvencePart part = AdvancePartStore::Find(player, request.PartID);
  // This choice decides the price and which locks count in all the steps below.
  const Work work = request.IsReservedValue ? Work::ProtectedRemould : Work::Remould;
  NeedUnlockedAttribute(part, work);
  PayForWork(player, part, work);
  const auto library = LibraryOf<StdFightAdvenceAttribute>(AdvanceParts::LibraryAt(RowOfPart(part), int(part.Rank)));
  if (library.empty()) throw Refused(eRoom_NotForSale);
  std::mt19937& random = player.lobby.Random;
  // Attributes that stay in place are collected first, wherever they are, so that an earlier place
  // can't draw the number of a locked later one.
  std::vector<int> taken;
  for (const stAdvencePartAttribute& one : part.BaseAttribute)
    if (AdvanceParts::IsLocked(one, work)) taken.push_back(int(one.AttributeNum));
  for (stAdvencePartAttribute& one : part.BaseAttribute) {
    if (AdvanceParts::IsLocked(one, work)) continue;
    // The place's own old number is barred for this draw only, so that the attribute really
    // changes; later places may get it. With numbers 1, 2 and a locked 3, the first place avoids 3
    // and 1. If it gets 5, the second avoids 3, 5 and 2.
    std::vector<int> but = taken;
    but.push_back(int(one.AttributeNum));
    // Must be read before Put overwrites the colour.
    const int colour = request.IsReservedValue ? int(one.Color) : DrawColour(OddsOf(AdvanceParts::kOdds), random);
    Put(one, Roll(DrawKind(library, but, random), colour, random));
    taken.push_back(int(one.AttributeNum));
  }
  AdvancePartStore::Set(player, part);
  Did(player, PROTO_TASKCOND::ETaskCondType_AdvancePartRemould);
}

// The same attributes with new colours and values.
stAdvencePart Refined(Player& player, stAdvencePart part, int preferred) {
  // Works on its own copy of the part and stores nothing, so the caller can roll several times
  // from the same start. Attributes that are locked, or whose number has no kind for this part,
  // stay as they are.
  std::mt19937& random = player.lobby.Random;
  for (stAdvencePartAttribute& one : part.BaseAttribute)
    if (const auto kind = AdvanceParts::KindAt(part, int(one.AttributeNum)); kind && !one.isRefineLock)
      Put(one, Roll(*kind, DrawColour(OddsOf(AdvanceParts::kOdds), random, preferred), random));
  return part;
}

void RefineAdvancePart(Player& player, const TCM_ADVENCEPART_REFINE& request) {
  const stAdvencePart part = AdvancePartStore::Find(player, request.PartID);
  // Ten refinements have their own request, which offers the results instead of applying one.
  if (request.Count != 1) throw Refused(eRoom_NotForSale);
  NeedUnlockedAttribute(part, Work::Refine);
  PayForWork(player, part, Work::Refine);
  Did(player, PROTO_TASKCOND::ETaskCondType_AdvancePartRefined);
  // The wish for a colour comes from the client, so it is capped at kRed before it goes into the
  // draw.
  AdvancePartStore::Set(player, Refined(player, part, int(std::min(request.Color, std::uint32_t(kRed)))));
}

void RefineTenTimes(Player& player, const TCM_ADVENCEPART_REFINE_LIST& request) {
  const stAdvencePart part = AdvancePartStore::Find(player, request.PartID);
  if (request.Count != kTenTimes) throw Refused(eRoom_NotForSale);
  NeedUnlockedAttribute(part, Work::Refine);
  // All ten rolls are paid here, whether or not the player keeps one later.
  PayForWork(player, part, Work::Refine, int(kTenTimes));
  Did(player, PROTO_TASKCOND::ETaskCondType_AdvancePartRefined, kTenTimes);
  // The part as it was before the rolls goes into the offer; KeepRefined compares the current part
  // with it.
  TSM_ADVENCEPART_REFINE_LIST rolled{.AdvencePartID = part.AdvencePartID, .from = part};
  // Indexes run from 1 to 10, and KeepRefined looks for this number, not for the position in the
  // list. Each roll starts from the unchanged part, not from the roll before.
  for (std::uint32_t i = 1; i <= kTenTimes; ++i)
    rolled.AdvencePartRefine.push_back({.index = i, .RefineAttribute = Refined(player, part, 0).BaseAttribute});
  player.Offer(std::move(rolled));
}

// Chooses one of the ten offered results. They expire when anything but a lock has changed on the part, and can't be
// chosen while more attributes are locked than were paid for.
void KeepRefined(Player& player, const TCM_ADVENCEPART_REFINE_CHOOSE& request) {
  stAdvencePart part = AdvancePartStore::Find(player, request.AdvencePartID);
  // The results are read from the offer kept for the player; the request only names an index.
  const auto rolled = player.Offered<TSM_ADVENCEPART_REFINE_LIST>();
  if (!rolled || rolled->AdvencePartID != part.AdvencePartID || !AdvanceParts::SameAttributes(*rolled->from, part))
    throw Refused(eRoom_NotForSale);
  // Only new locks matter. An attribute that was locked for the roll and is unlocked now passes,
  // while one that was free and is locked now makes the whole choice fail.
  const auto lockedSince = [](const stAdvencePartAttribute& now, const stAdvencePartAttribute& before) {
    return now.isRefineLock && !before.isRefineLock;
  };
  // Compares the places pair by pair and also fails if their number differs, which keeps the index
  // in the loop below valid.
  if (!std::ranges::equal(part.BaseAttribute, rolled->from->BaseAttribute, std::not_fn(lockedSince)))
    throw Refused(eGarage_LockedSince);
  const auto& results = rolled->AdvencePartRefine;
  const auto chosen = std::ranges::find(results, request.Index, &stAdvencePartRefine::index);
  if (chosen == results.end()) throw Refused(eRoom_NotForSale);
  // Only number, value and colour are copied. Assigning the whole attribute would bring back the
  // locks from the time of the roll and undo any unlocking since.
  for (std::size_t i = 0; i < part.BaseAttribute.size(); ++i) {
    const stAdvencePartAttribute& one = chosen->RefineAttribute[i];
    Put(part.BaseAttribute[i], {int(one.AttributeNum), one.AttributeValue, int(one.Color)});
  }
  AdvancePartStore::Set(player, part);
  // Ends the offer once a result is stored, so a second one can't be chosen for the same payment.
  player.Withdraw<TSM_ADVENCEPART_REFINE_LIST>();
}

void LockAttribute(Player& player, const std::string& id, std::uint32_t kind, std::uint32_t place, bool lock) {
  stAdvencePart part = AdvancePartStore::Find(player, id);
  // The place is the attribute's indexID, which starts at 1, not its position in the list.
  const auto one = std::ranges::find(part.BaseAttribute, place, &stAdvencePartAttribute::indexID);
  if (one == part.BaseAttribute.end() || kind < kRemouldLock || kind > 2) throw Refused(eRoom_NotForSale);
  (kind == kRemouldLock ? one->isRemouldLock : one->isRefineLock) = lock;
  // Checked after the change but on the local copy, so a refused lock is never stored. With two
  // attributes and one of them locked, locking the other gives 2 >= 2 and is refused.
  NeedUnlockedAttribute(part, kind == kRemouldLock ? Work::Remould : Work::Refine);
  AdvancePartStore::Set(player, part);
}

// "@advance" gives one part of each kind, "@advance 30015" this kind, "@advance full" mounts finished ones in all
// unlocked slots of the first vehicle.
std::string CheatAdvance(Player& player, const Lobby::Words& words) {
  const std::string request = words.Text(0);
  if (request != "full") {
    // Without a kind, only the parts with five stars are given; a kind given by its id may have
    // any number of stars.
    int count = 0;
    for (const StdEquip& row : GetMetaDataMap<StdEquip>())
      if (AdvanceParts::IsPart(row) &&
          (request.empty() ? row.equip_star == 5 : request == std::to_string(row.equip_id))) {
        AdvancePartStore::AddNew(player, row);
        ++count;
      }
    return Format("{0} advance parts", count);
  }
  const Garage::Owned vehicle = Garage::Chosen(player, 0);
  // Empties the slots first, since the unique index would refuse a second part in any of them.
  AdvancePartStore::Unmount(player, vehicle.vehicle);
  for (const StdEquip& row : GetMetaDataMap<StdEquip>())
    for (const StdEquipSlot* slot : SlotsOf(vehicle.vehicle)) {
      if (row.equip_star != 5 || !AdvanceParts::IsPart(row) || !AdvanceParts::Fits(row, *slot, int(vehicle.rank)))
        continue;
      // The part is stored at rank 1 and in no slot; rank, attributes and slot are changed on this
      // copy and take effect with Set below.
      stAdvencePart part = AdvancePartStore::AddNew(player, row);
      part.Rank = std::uint32_t(row.rank_max);
      // Needs the final rank, which decides how many places are open.
      AdvancePartStore::FillPlaces(player, part);
      for (stAdvencePartAttribute& one : part.BaseAttribute)  // the first attributes of the part's library
        if (const auto kind = AdvanceParts::KindAt(part, int(one.indexID)))
          Put(one, {kind->number, kind->highest, kRed});
      part.AdvencePartSlotStdID = std::uint32_t(slot->id);
      AdvancePartStore::Set(player, part);
    }
  return "mounted";
}

}  // namespace

// Players mount advance parts, upgrade them, and roll their attributes.
void AdvancePartFeature(Lobby& lobby) {
  // AdvancePartStore inserts into both tables without naming the columns, so their order here must
  // match the order of the values there. The primary key of part and place lets it replace an
  // attribute in its place.
  lobby.Tables(
      "advance_parts",
      {"CREATE TABLE advance_part (id INTEGER PRIMARY KEY, role INTEGER, kind INTEGER, rank INTEGER, slot INTEGER)",
       "CREATE INDEX advance_part_role ON advance_part (role, slot)",
       "CREATE UNIQUE INDEX advance_part_place ON advance_part (role, slot) WHERE slot > 0",
       "CREATE TABLE advance_attribute (part INTEGER, place INTEGER, number INTEGER, value INTEGER, colour INTEGER, "
       "remould_lock INTEGER, refine_lock INTEGER, PRIMARY KEY (part, place))"});
  lobby.OnEnter(SendAdvanceParts, Lobby::Turn::AdvanceParts);
  lobby.On(MountAdvancePart);
  lobby.On(RaiseAdvancePart);
  lobby.On(RemouldAdvancePart);
  lobby.On(RefineAdvancePart);
  lobby.On(RefineTenTimes);
  lobby.On(KeepRefined);
  // Locking and unlocking share one function and differ only in the last argument.
  lobby.On([](Player& player, const TCM_ADVENCEPART_LOCK& request) {
    LockAttribute(player, request.PartID, request.Id, request.AttributeSlotId, true);
  });
  lobby.On([](Player& player, const TCM_ADVENCEPART_UNLOCK& request) {
    LockAttribute(player, request.PartID, request.Id, request.AttributeSlotId, false);
  });
  // Adds the parts mounted on the vehicle to its setup, read from the database each time the setup
  // is made.
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    setup.All<stAdvencePart>() = AdvancePartStore::Of(player, setup.vehicle);
  });
  lobby.Cheat("advance", CheatAdvance);
}
