/*
 * Stores advance parts in two tables, one row for the part and one for each of its attributes, and
 * sends changes to the player. ReadAdvanceParts serves all the reading functions, which differ
 * only in the end of the query. Callers get copies: a changed part takes effect only when it goes
 * back through Set. A part lies in the storage when its slot is 0.
 */
#include "localserver/garage/AdvancePartStore.h"

#include "base/Format.h"
#include "localserver/garage/Equips.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

using namespace PROTO_VEHICLE;

namespace localserver {
namespace {

// The text in which becomes part of the SQL, so it must be a fixed text from the code. Anything
// from a request belongs in values, which are bound in order after the role.
template <class... V>
std::vector<stAdvencePart> ReadAdvanceParts(const Player& player, std::string_view which, const V&... values) {
  std::vector<stAdvencePart> all;
  for (const auto& [id, kind, rank, slot] : player.db.Rows<std::int64_t, std::uint32_t, std::uint32_t, std::uint32_t>(
           Format("SELECT id, kind, rank, slot FROM advance_part WHERE role = ? {0}", which), player.role, values...)) {
    stAdvencePart& part = all.emplace_back();
    part.AdvencePartID = std::to_string(id);
    part.AdvencePartStdID = kind;
    part.Rank = rank;
    part.AdvencePartSlotStdID = slot;
    for (const auto& [place, number, value, colour, remould, refine] :
         player.db.Rows<std::uint32_t, std::uint32_t, std::int32_t, std::uint32_t, std::uint32_t, std::uint32_t>(
             "SELECT place, number, value, colour, remould_lock, refine_lock FROM advance_attribute WHERE part = ? "
             "ORDER BY place",
             id))
      part.BaseAttribute.push_back({.indexID = place,
                                    .AttributeNum = number,
                                    .AttributeValue = value,
                                    .Color = colour,
                                    .isRemouldLock = remould,
                                    .isRefineLock = refine});
    // The next values are not in the tables but worked out from the part, so this has to wait
    // until its attributes are read.
    AdvanceParts::FillNextValues(part);
  }
  return all;
}

// Replaces by part and place: known places are overwritten and new ones added. It deletes nothing,
// so an attribute dropped from the list would keep its row.
void StoreAttributes(const Player& player, const stAdvencePart& part) {
  for (const stAdvencePartAttribute& one : part.BaseAttribute)
    player.db.Run("INSERT OR REPLACE INTO advance_attribute VALUES (?, ?, ?, ?, ?, ?, ?)",
                  std::stoll(part.AdvencePartID), one.indexID, one.AttributeNum, one.AttributeValue, one.Color,
                  one.isRemouldLock, one.isRefineLock);
}

}  // namespace

std::vector<stAdvencePart> AdvancePartStore::All(const Player& player) {
  return ReadAdvanceParts(player, "ORDER BY id");
}

std::vector<stAdvencePart> AdvancePartStore::Of(const Player& player, std::uint32_t vehicle) {
  // Slot ids are the vehicle's id times 100 plus a number up to 99, so vehicle 301 has the slots
  // 30100 to 30199. Parts in the storage, with slot 0, are outside this range for every vehicle id
  // above 0.
  return ReadAdvanceParts(player, "AND slot BETWEEN ? AND ? ORDER BY slot", vehicle * 100, vehicle * 100 + 99);
}

stAdvencePart AdvancePartStore::Find(const Player& player, const std::string& id) {
  auto found = ReadAdvanceParts(player, "AND id = ?", id);
  if (found.empty()) throw Refused(eRoom_NotForSale);
  return std::move(found.front());
}

// Changes only the given part; the caller has to store it. An unknown kind or an empty library
// leaves the part as it is.
void AdvancePartStore::FillPlaces(const Player& player, Part& part) {
  const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
  const auto library = row ? LibraryOf<StdFightAdvenceAttribute>(AdvanceParts::LibraryAt(*row, int(part.Rank)))
                           : std::vector<AttributeKind>();
  if (library.empty()) return;
  std::mt19937& random = player.lobby.Random;
  // Begins after the attributes that the part has, so these are kept, and a second call at the
  // same rank adds none. With 2 attributes and 4 places it runs for 2 and 3 and adds the indexIDs
  // 3 and 4.
  for (int place = int(part.BaseAttribute.size()); place < AdvanceParts::PlacesAt(*row, int(part.Rank)); ++place) {
    // Collected anew for each place, so that it includes the attribute added just before and no
    // number comes twice.
    std::vector<int> taken;
    for (const stAdvencePartAttribute& one : part.BaseAttribute) taken.push_back(int(one.AttributeNum));
    const auto rolled = Roll(DrawKind(library, taken, random), DrawColour(OddsOf(AdvanceParts::kOdds), random), random);
    part.BaseAttribute.push_back({.indexID = std::uint32_t(place + 1),
                                  .AttributeNum = std::uint32_t(rolled.number),
                                  .AttributeValue = rolled.value,
                                  .Color = std::uint32_t(rolled.colour)});
  }
  AdvanceParts::FillNextValues(part);
}

stAdvencePart AdvancePartStore::AddNew(const Player& player, const StdEquip& row) {
  Part part{.AdvencePartID = std::to_string(Equips::NewId(player)),
            .AdvencePartStdID = std::uint32_t(row.equip_id),
            .Rank = 1};
  FillPlaces(player, part);
  // The last value is the slot: new parts start in the storage.
  player.db.Run("INSERT INTO advance_part VALUES (?, ?, ?, ?, 0)", std::stoll(part.AdvencePartID), player.role,
                part.AdvencePartStdID, part.Rank);
  StoreAttributes(player, part);
  TSM_ADVENCEPART_ADD added;
  added.AdvencePart.Make() = part;
  player.Send(std::move(added));
  return part;
}

void AdvancePartStore::Set(const Player& player, const Part& part) {
  // Only rank and slot can change here; the kind and the owner of a part stay as they were
  // inserted.
  player.db.Run("UPDATE advance_part SET rank = ?, slot = ? WHERE role = ? AND id = ?", part.Rank,
                part.AdvencePartSlotStdID, player.role, part.AdvencePartID);
  StoreAttributes(player, part);
  TSM_ADVENCEPART_UPDATE changed;
  // The assignment yields the copy inside the message, so the next values are filled in there and
  // the caller's const part stays untouched.
  AdvanceParts::FillNextValues(changed.AdvencePart.Make() = part);
  player.Send(std::move(changed));
}

void AdvancePartStore::Remove(const Player& player, const Part& part) {
  // The attributes hang on the part's id alone and nothing in the tables deletes them with the
  // part, so they need their own statement.
  player.db.Run("DELETE FROM advance_attribute WHERE part = ?", std::stoll(part.AdvencePartID));
  player.db.Run("DELETE FROM advance_part WHERE role = ? AND id = ?", player.role, part.AdvencePartID);
  player.Send(TSM_ADVENCEPART_DEL{.AdvencePartID = part.AdvencePartID});
}

void AdvancePartStore::Unmount(const Player& player, std::uint32_t vehicle) {
  // Goes over a list that was already read, so clearing slots doesn't disturb the loop. Each part
  // is stored and sent by itself.
  for (Part& part : Of(player, vehicle)) {
    part.AdvencePartSlotStdID = 0;
    Set(player, part);
  }
}

}  // namespace localserver
