/*
 * Stores the pieces that a player owns and lets them be worn, raised, stepped up and broken into
 * remains. A request reads its piece from the table, checks it, pays where there is a price,
 * stores the result and sends it. A worn piece has a place above 0 and a kind of vehicles; any
 * other has place 0 and eNone. The active suits are not stored but worked out from the worn
 * pieces, so a change must be stored before SendSuits. Worn pieces and suits also go into the
 * setup of each vehicle of their kind.
 */
#include "base/Format.h"
#include "base/Number.h"
#include "base/Split.h"
#include "localserver/garage/Garage.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/NeedRow.h"
#include "rules/crew/CommandRoomRules.h"
#include "rules/economy/ItemSums.h"
#include "rules/growth/VehicleSetup.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_commander.h"
#include "tables/rows_item.h"

#include <algorithm>
#include <map>
#include <utility>

using namespace localserver;
using namespace PROTO_COMMAND_ROOM;
using CommandRoomRules::Piece;

namespace {

// ---- the store. Attributes are stored as "3:12:4|1:7:0": number in their library, value, colour.

std::string WriteAttributes(std::span<const RolledAttribute> rolled) {
  // The text is still empty only at the first attribute, so the separator stands between
  // attributes and never at an end.
  std::string text;
  for (const RolledAttribute& one : rolled)
    text += Format("{0}{1}:{2}:{3}", text.empty() ? "" : "|", one.number, one.value, one.colour);
  return text;
}

std::vector<RolledAttribute> ReadAttributes(std::string_view text) {
  std::vector<RolledAttribute> rolled;
  // A piece without attributes is stored as empty text and reads back as an empty list.
  if (text.empty()) return rolled;
  ForEachPart(text, "|", [&](std::string_view part) {
    // Missing or unreadable numbers stay 0, and numbers after the third are dropped: "3:12" gives
    // 3, 12, 0.
    int numbers[3]{}, read = 0;
    ForEachPart(part, ":", [&](std::string_view number) {
      if (read < 3) numbers[read++] = ReadNumber<int>(number).value_or(0);
    });
    rolled.push_back({numbers[0], numbers[1], numbers[2]});
  });
  return rolled;
}

// The text in `which` becomes part of the SQL itself, so pass only fixed text there. Anything that
// comes from a request belongs in `values`, one for each question mark and in the same order; the
// role always takes the first one.
template <class... V> std::vector<Piece> ReadPieces(const Player& player, std::string_view which, const V&... values) {
  std::vector<Piece> all;
  for (const auto& [id, kind, level, step, vehicles, place, attributes] :
       player.db
           .Rows<std::uint32_t, std::uint32_t, std::uint32_t, std::uint32_t, std::int32_t, std::uint32_t, std::string>(
               Format("SELECT id, kind, level, step, vehicles, place, attributes FROM command_piece WHERE role = ? {0} "
                      "ORDER BY id",
                      which),
               player.role, values...)) {
    // The columns have other names than the message: kind is std_id, step is quality, vehicles is
    // vehicle_type and place is slot_index.
    Piece piece{.inst_id = id, .std_id = kind, .level = level, .quality = step};
    if (!CommandRoomRules::RowOf(piece)) continue;  // removed from the tables
    piece.equip_slot.Make() = {.vehicle_type = CommandRoomRules::Kind(vehicles), .slot_index = place};
    CommandRoomRules::PutAttributes(piece, ReadAttributes(attributes));
    all.push_back(std::move(piece));
  }
  return all;
}

// The query is limited to the player's role, so the id of another player's piece is refused like
// an unknown one.
Piece PieceOf(const Player& player, std::uint32_t id) {
  auto found = ReadPieces(player, "AND id = ?", id);
  if (found.empty()) throw Refused(eRoom_NotForSale);
  return std::move(found.front());
}

std::vector<Piece> WornPieces(const Player& player, CommandRoomRules::Kind kind) {
  return ReadPieces(player, "AND vehicles = ? AND place > 0", int(kind));
}

// A new piece starts at level 1 and step 1, unworn. Its attributes are rolled here once;
// StorePiece does not write them, so they stay the same for good. It is read back from the table
// so that it has the same form as any other piece.
Piece NewPiece(const Player& player, const StdCommandRoom& row) {
  player.db.Run(
      "INSERT INTO command_piece (role, kind, level, step, vehicles, place, attributes) VALUES (?, ?, 1, 1, ?, 0, ?)",
      player.role, row.ID, int(BATTLEPROP::eNone),
      WriteAttributes(CommandRoomRules::RollAttributes(row, player.lobby.Random)));
  // LastId refers to the latest insertion, so no other one may come between.
  return PieceOf(player, std::uint32_t(player.db.LastId()));
}

// The slot is read without a test, so the piece must have one; ReadPieces gives one to each piece,
// worn or not.
void StorePiece(const Player& player, const Piece& piece) {
  player.db.Run("UPDATE command_piece SET level = ?, step = ?, vehicles = ?, place = ? WHERE role = ? AND id = ?",
                piece.level, piece.quality, int(piece.equip_slot->vehicle_type), piece.equip_slot->slot_index,
                player.role, piece.inst_id);
}

// The same values as for a new piece. Place 0 is outside the unique index, so any number of pieces
// can be unworn.
void TakeOff(Piece& piece) { piece.equip_slot.Make() = {.vehicle_type = BATTLEPROP::eNone, .slot_index = 0}; }

void SendSuits(const Player& player) {
  TSM_COMMAND_ROOM_PROP_ACTIVE message;
  // Builds the list for all kinds from the table, not only for the kind that has changed.
  for (const CommandRoomRules::Kind kind : CommandRoomRules::kKinds)
    std::ranges::copy(CommandRoomRules::ActiveSuits(WornPieces(player, kind), kind),
                      std::back_inserter(message.active_list));
  player.Send(std::move(message));
}

// ---- requests

// Puts a piece into a place, and takes out the piece that was there.
void Fit(const Player& player, Piece piece, CommandRoomRules::Kind kind, std::uint32_t place) {
  // One message carries both the piece that leaves the place and the one that takes it.
  TSM_COMMAND_ROOM_UPDATE_EQUIP changed;
  for (Piece& old : WornPieces(player, kind))
    if (CommandRoomRules::IsWorn(old, kind, place) && old.inst_id != piece.inst_id) {
      // The old piece must be stored as unworn before the new one is stored: the unique index
      // allows only one piece for each role, kind and place.
      TakeOff(old);
      StorePiece(player, old);
      changed.equip_list.push_back(std::move(old));
    }
  piece.equip_slot.Make() = {.vehicle_type = kind, .slot_index = place};
  StorePiece(player, piece);
  changed.equip_list.push_back(std::move(piece));
  player.Send(std::move(changed));
  SendSuits(player);
}

void FitPiece(Player& player, const TCM_COMMAND_ROOM_EQUIP& request) {
  player.Need(FunctionType::CommandRoom);
  Piece piece = PieceOf(player, request.inst_id);
  const CommandRoomRules::Kind kind = request.slot->vehicle_type;
  const std::uint32_t place = request.slot->slot_index;
  // A piece fits only the place that its row names in Trench: one with Trench 4 is refused for
  // place 3. The kind must be one of kKinds.
  const bool fits =
      std::ranges::count(CommandRoomRules::kKinds, kind) && int(place) == CommandRoomRules::RowOf(piece)->Trench;
  // A worn piece can't move straight to another kind; it has to be taken off first.
  if (!fits || CommandRoomRules::IsWorn(piece)) throw Refused(eRoom_NotForSale);
  Fit(player, std::move(piece), kind, place);
}

void TakePieceOff(Player& player, const TCM_COMMAND_ROOM_TAKE_OFF& request) {
  player.Need(FunctionType::CommandRoom);
  Piece piece = PieceOf(player, request.inst_id);
  if (!CommandRoomRules::IsWorn(piece)) throw Refused(eRoom_NotForSale);
  TakeOff(piece);
  StorePiece(player, piece);
  player.Send(TSM_COMMAND_ROOM_UPDATE_EQUIP{.equip_list = {piece}});
  SendSuits(player);
}

void RaisePiece(Player& player, const TCM_COMMAND_ROOM_Level_Up& request) {
  player.Need(FunctionType::CommandRoom);
  Piece piece = PieceOf(player, request.inst_id);
  const int left = CommandRoomRules::LevelsLeft(piece);
  if (!left) throw Refused(eGarage_Highest);
  // The special mode stops at the highest level: if 10 levels at once are allowed and 4 are left,
  // it raises and charges 4. Any other mode raises one.
  const int levels = request.mode == LEVEL_UP_SPECIAL ? std::min(CommandRoomRules::LevelsAtOnce(), left) : 1;
  // The price depends on the piece as it is now, so it is worked out before the level changes.
  player.Pay(CommandRoomRules::PriceOfLevels(piece, levels));
  piece.level += std::uint32_t(levels);
  StorePiece(player, piece);
  player.Send(TSM_COMMAND_ROOM_UPDATE_EQUIP{.equip_list = {piece}});
}

void StepPieceUp(Player& player, const TCM_COMMAND_ROOM_Quality_Up& request) {
  player.Need(FunctionType::CommandRoom);
  Piece piece = PieceOf(player, request.inst_id);
  if (!CommandRoomRules::HasNextStep(piece)) throw Refused(eGarage_Highest);
  // As with levels, the price is that of the step ahead, so pay before raising the quality.
  player.Pay(CommandRoomRules::PriceOfStep(piece));
  ++piece.quality;
  StorePiece(player, piece);
  player.Send(TSM_COMMAND_ROOM_UPDATE_EQUIP{.equip_list = {piece}});
  SendSuits(player);
}

void BreakPieces(Player& player, const TCM_COMMAND_ROOM_EQUIP_BREAK& request) {
  // The limit is the most pieces that a player can have, so a longer list can't be honest.
  // cmp_greater compares the unsigned size with it correctly whatever the limit's type.
  if (request.inst_id_list.empty() || std::cmp_greater(request.inst_id_list.size(), CommandRoomRules::kMostPieces))
    throw Refused(eRoom_TooMuch);
  std::map<std::uint32_t, Piece> left;
  // Only unworn pieces are candidates, so a worn one is refused below just like an unknown id.
  for (Piece& piece : ReadPieces(player, "AND place = 0")) left[piece.inst_id] = std::move(piece);
  Items remains;
  for (const std::uint32_t id : request.inst_id_list) {
    const auto piece = left.extract(id);  // empty if the id comes twice
    // Pieces from earlier in the list are already deleted here, so this relies on a refusal
    // undoing the whole request.
    if (!piece) throw Refused(eRoom_NotForSale);
    AddTo(remains, CommandRoomRules::RemainsOf(piece.mapped()));
    player.db.Run("DELETE FROM command_piece WHERE role = ? AND id = ?", player.role, id);
  }
  player.Send(TSM_COMMAND_ROOM_DEL_EQUIP{.inst_id_list = request.inst_id_list});
  SendSuits(player);  // other games list the pieces until the next message
  player.Give(remains);
}

// ---- rewards and cheats

std::int64_t RoomForPieces(const Player& player, const StdItem&) {
  // Counts the stored rows, including pieces that ReadPieces skips because their kind has left the
  // tables.
  return CommandRoomRules::kMostPieces -
         player.db.First<std::int64_t>("SELECT COUNT(*) FROM command_piece WHERE role = ?", player.role).value_or(0);
}

// Stores each piece by itself but announces them together. A count of 0 or less adds and sends
// nothing.
void AddPieces(const Player& player, const StdCommandRoom& row, std::int64_t count) {
  std::vector<Piece> added;
  for (; count > 0; --count) added.push_back(NewPiece(player, row));
  if (!added.empty()) player.SendInParts(TSM_COMMAND_ROOM_ADD_EQUIP(), &TSM_COMMAND_ROOM_ADD_EQUIP::equip_list, added);
}

// "@piece 40503" gives this piece, "@piece 300" this number of random ones, "@piece full" finished ones in all places
// for the kind of the first vehicle.
std::string CheatPiece(Player& player, const Lobby::Words& words) {
  const int number = words.Number(0, 18);
  // A number that is the ID of a row means that piece; only other numbers are taken as an amount.
  if (const auto* row = GetMetaData<StdCommandRoom>(number)) {
    AddPieces(player, *row, 1);
    return Format("place {0}", row->Trench);
  }
  const auto rows = GetMetaDataMap<StdCommandRoom>();
  if (words.Text(0) != "full") {
    // -5 becomes 0, and 9999 becomes 500.
    const int count = std::clamp(number, 0, 500);
    for (int i = 0; i < count; ++i) AddPieces(player, rows[std::ptrdiff_t(player.lobby.Random() % rows.size())], 1);
    return Format("{0} pieces", count);
  }
  constexpr int kOneMode = 3;
  const CommandRoomRules::Kind kind = CommandRoomRules::KindOf(Garage::Chosen(player, 0).vehicle);
  for (const StdCommandRoom& row : rows) {
    if (!row.StarColour || row.Model != kOneMode) continue;
    Piece piece = NewPiece(player, row);
    // LvMax and TrenchNumber serve as the final level and the final step.
    piece.level = std::uint32_t(row.LvMax);
    piece.quality = std::uint32_t(row.TrenchNumber);
    StorePiece(player, piece);
    // Announced as new first, because Fit only sends it as a change to a piece that the game
    // already has.
    player.Send(TSM_COMMAND_ROOM_ADD_EQUIP{.equip_list = {piece}});
    Fit(player, std::move(piece), kind, std::uint32_t(row.Trench));
  }
  return "six pieces";
}

}  // namespace

// The command room: pieces that help all vehicles of one kind (rules/crew/CommandRoomRules.h).
void CommandRoomFeature(Lobby& lobby) {
  // The last index covers only rows with a place above 0. It keeps two pieces out of the same
  // place, and leaves unworn pieces, which all have place 0, alone.
  lobby.Tables("command_room",
               {"CREATE TABLE command_piece (id INTEGER PRIMARY KEY AUTOINCREMENT, role INTEGER NOT NULL, kind INTEGER "
                "NOT NULL, "
                "level INTEGER NOT NULL, step INTEGER NOT NULL, vehicles INTEGER NOT NULL, place INTEGER NOT NULL, "
                "attributes TEXT NOT NULL)",
                "CREATE INDEX command_piece_of ON command_piece (role, vehicles)",
                "CREATE UNIQUE INDEX command_piece_worn ON command_piece (role, vehicles, place) WHERE place > 0"});
  lobby.OnEnter([](Player& player) {
    constexpr std::size_t kFirst = 500;  // such a list replaces all earlier ones, so the rest is sent as additions
    std::vector<Piece> all = ReadPieces(player, "");
    // With 620 pieces this copies the last 120; with 300 it starts at the end and copies none. It
    // must happen before the resize cuts them off.
    std::vector<Piece> others(all.begin() + std::ptrdiff_t(std::min(all.size(), kFirst)), all.end());
    all.resize(std::min(all.size(), kFirst));
    player.Send(TSM_COMMAND_ROOM_EQUIP_LIST{.equip_list = std::move(all), .most = CommandRoomRules::kMostPieces});
    if (!others.empty())
      player.SendInParts(TSM_COMMAND_ROOM_ADD_EQUIP(), &TSM_COMMAND_ROOM_ADD_EQUIP::equip_list, others);
    SendSuits(player);
  });
  lobby.On(FitPiece);
  lobby.On(TakePieceOff);
  lobby.On(RaisePiece);
  lobby.On(StepPieceUp);
  lobby.On(BreakPieces);
  lobby.AddFitting([](const Player& player, VehicleSetup& setup) {
    const CommandRoomRules::Kind kind = CommandRoomRules::KindOf(setup.vehicle);
    // The suits on the next line are worked out from the pieces stored here, so the order matters.
    setup.All<Piece>() = WornPieces(player, kind);
    setup.All<CommandRoomRules::Suit>() = CommandRoomRules::ActiveSuits(setup.All<Piece>(), kind);
  });
  lobby.Goods(PROTO_ITEMPACK::ItemType_CommandRoomEquip,
              {.give = [](Player& player, const StdItem& item, std::int64_t count) -> Lobby::Instead {
                 // The item's second parameter is the ID of the piece's row. Each piece of the
                 // count gets its own row in the table and its own attributes.
                 AddPieces(player, NeedRow<StdCommandRoom>(item.item_to_param2), count);
                 return {};
               },
               .count =
                   [](const Player& player, const StdItem& item) {
                     // Counts worn and unworn pieces of this kind alike.
                     return player.db
                         .First<std::int64_t>("SELECT COUNT(*) FROM command_piece WHERE role = ? AND kind = ?",
                                              player.role, item.item_to_param2)
                         .value_or(0);
                   },
               .room = RoomForPieces});
  lobby.Cheat("piece", CheatPiece);
}
