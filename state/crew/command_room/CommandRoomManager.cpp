/*
 * Stores the player's command room pieces and works out which are worn, which are free and which
 * could fill an empty place. Records are immutable and shared: an update swaps in a new one, so a
 * pointer held elsewhere keeps the old values. Pieces without a table row are dropped on arrival.
 * The red dots build on the same queries, from vehicle kind to place to the free pieces that fit
 * there.
 */
#include "state/crew/command_room/CommandRoomManager.h"

#include "base/Format.h"
#include "engine/log.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_commander.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <tuple>

namespace {

using Equip = CommandRoomManager::Equip;

std::uint32_t IdOf(const Equip& piece) { return piece->inst_id; }

auto RankOf(const Equip& piece) {  // the best first; equal pieces are grouped by slot and set
  const StdCommandRoom* row = CommandRoomManager::GetStdCommandRoom(*piece);
  // Compared from left to right in descending order, so slot and set are negated to put low
  // numbers first: slot 1 becomes -1 and precedes slot 2 with -2.
  return std::tuple(row ? row->Star : 0, row ? row->StarColour : 0, piece->level, piece->quality,
                    row ? -row->Trench : 0, row ? -row->Model : 0);
}

}  // namespace

// ---- messages of the server

void CommandRoomManager::ReceivAllCommandRoomEquiplist(std::vector<Piece> all) {
  mAllCommandEquips.clear();
  // The bonuses belong to the old list; the new ones arrive in a message of their own.
  mAllActiveEquipProps.clear();
  ReceivAddCommandRoomEquip(std::move(all));
}

void CommandRoomManager::ReceivAddCommandRoomEquip(std::vector<Piece> added) {
  // A piece is moved from only in the branch that stores it, so the warning can still read its id.
  for (Piece& piece : added)
    if (GetStdCommandRoom(piece))
      mAllCommandEquips.push_back(std::make_shared<const Piece>(std::move(piece)));
    else
      engine::LogWarning("command room piece {0} is newer than this game", piece.std_id);
}

void CommandRoomManager::ReceivUpdateCommandRoomEquipData(const std::vector<Piece>& changed) {
  for (const Piece& piece : changed) {
    const auto known = std::ranges::find(mAllCommandEquips, piece.inst_id, IdOf);
    // Unknown pieces are ignored, and so is a record with another `std_id`: an update can't turn a
    // piece into a different one.
    if (known != mAllCommandEquips.end() && (*known)->std_id == piece.std_id)
      *known = std::make_shared<const Piece>(piece);
  }
}

void CommandRoomManager::ReceivDelCommandRoomEquipData(const std::vector<std::uint32_t>& ids) {
  std::erase_if(mAllCommandEquips, [&ids](const Equip& piece) { return std::ranges::count(ids, piece->inst_id) > 0; });
}

// ---- the player's pieces

Equip CommandRoomManager::GetCommandRoomEquip(std::uint32_t id) const {
  const auto found = std::ranges::find(mAllCommandEquips, id, IdOf);
  return found == mAllCommandEquips.end() ? nullptr : *found;
}

std::uint32_t CommandRoomManager::GetHavaEquipCount(std::int32_t kind) const {
  // Here `kind` is a table id, not a vehicle kind. Worn pieces count too.
  return std::uint32_t(
      std::ranges::count(mAllCommandEquips, std::uint32_t(kind), [](const Equip& piece) { return piece->std_id; }));
}

std::vector<Equip> CommandRoomManager::GetCommandRoomEquipped(Kind kind) const {
  std::vector<Equip> worn;
  std::ranges::copy_if(mAllCommandEquips, std::back_inserter(worn), [kind](const Equip& piece) {
    // IsWorn has to come first, since `equip_slot` is dereferenced only for a worn piece.
    return CommandRoomRules::IsWorn(*piece) && piece->equip_slot->vehicle_type == kind;
  });
  return worn;
}

Equip CommandRoomManager::GetCommandRoomCurSlotNewEquipped(Kind kind, std::uint32_t place) const {
  const auto found = std::ranges::find_if(
      mAllCommandEquips, [&](const Equip& piece) { return CommandRoomRules::IsWorn(*piece, kind, place); });
  return found == mAllCommandEquips.end() ? nullptr : *found;
}

std::vector<Equip> CommandRoomManager::GetCommandRoomAllNotEquipped() const {
  std::vector<Equip> free;
  std::ranges::copy_if(mAllCommandEquips, std::back_inserter(free),
                       [](const Equip& piece) { return !CommandRoomRules::IsWorn(*piece); });
  // Stable, so pieces of equal rank stay in the order in which they are stored.
  std::ranges::stable_sort(free, std::greater(), RankOf);
  return free;
}

std::vector<Equip> CommandRoomManager::GetCommandRoomEquipbySlot(std::uint32_t place) const {
  std::vector<Equip> free = GetCommandRoomAllNotEquipped();
  // Erasing keeps the order, so the best fitting piece is still in front.
  std::erase_if(free, [place](const Equip& piece) {
    const StdCommandRoom* row = GetStdCommandRoom(*piece);
    return !row || std::uint32_t(row->Trench) != place;
  });
  return free;
}

bool CommandRoomManager::IsShowRedPointByVehicleType(Kind kind) const {
  // Places count from 1 to kPlaces inclusive. A filled place gives no red dot, even if a better
  // piece is free.
  for (std::uint32_t place = 1; place <= CommandRoomRules::kPlaces; ++place)
    if (!GetCommandRoomCurSlotNewEquipped(kind, place) && IsShowSlotRedPoint(place)) return true;
  return false;
}

bool CommandRoomManager::IsShowDepotRedPoint() const {
  return std::ranges::any_of(CommandRoomRules::kKinds, [this](Kind kind) { return IsShowRedPointByVehicleType(kind); });
}

// ---- texts and icons of a piece

std::string CommandRoomManager::GetIcon(const Piece& piece) {
  const StdCommandRoom* row = GetStdCommandRoom(piece);
  return row ? GamePathHelper::GetIconPath(row->Icon) : std::string();
}

std::string CommandRoomManager::GetModeIconSpriteName(int mode) {
  // Modes start at 1, which gives "tp_zh_1"; 0 or a number above kModes gives an empty name.
  return mode >= 1 && mode <= CommandRoomRules::kModes ? Format("tp_zh_{0}", mode) : std::string();
}
std::string CommandRoomManager::GetModeIconSpriteName(const StdCommandRoom* row) {
  return row ? GetModeIconSpriteName(row->Model) : std::string();
}

std::string CommandRoomManager::LevelText(const Piece& piece) {
  return Format(L(IsCanUpLevel(piece) ? "ID_Lv" : "ID_LvMax"), piece.level);
}
