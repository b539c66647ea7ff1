#pragma once

#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "rules/crew/CommandRoomRules.h"

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

struct StdCommandRoom;

// The player's pieces for the command room. Only the server's messages change them (CommandRoomMessages.cpp). Each
// change creates a new record, so screens store a piece's `inst_id`.
struct CommandRoomManager : LoginDatas<CommandRoomManager> {
  using Piece = CommandRoomRules::Piece;
  using Equip = std::shared_ptr<const Piece>;
  using Kind = CommandRoomRules::Kind;

  // ---- what the server says
  void ReceivAllCommandRoomEquiplist(std::vector<Piece> all);
  void ReceivAddCommandRoomEquip(std::vector<Piece> added);
  void ReceivUpdateCommandRoomEquipData(const std::vector<Piece>& changed);  // of those that they have
  void ReceivDelCommandRoomEquipData(const std::vector<std::uint32_t>& ids);
  std::vector<CommandRoomRules::Suit> mAllActiveEquipProps;  // the sets that count

  // ---- what they have
  std::uint32_t GetHavaEquipCount(std::int32_t kind) const;  // StdCommandRoom
  std::vector<Equip> GetCommandRoomEquipped(Kind kind) const;
  Equip GetCommandRoomCurSlotNewEquipped(Kind kind, std::uint32_t place) const;
  std::vector<Equip> GetCommandRoomAllNotEquipped() const;  // the best first
  std::uint32_t most = 0;                                   // for which there is room; 0: the server doesn't say
  bool IsFull() const { return most && mAllCommandEquips.size() >= most; }
  std::vector<Equip> GetCommandRoomEquipbySlot(std::uint32_t place) const;  // of these, what fits there

  // They have something for an empty place.
  bool IsShowSlotRedPoint(std::uint32_t place) const { return !GetCommandRoomEquipbySlot(place).empty(); }
  bool IsShowRedPointByVehicleType(Kind kind) const;
  bool IsShowDepotRedPoint() const;

  // ---- what its row says of a piece; null, false or empty without one
  static const StdCommandRoom* GetStdCommandRoom(const Piece& piece) { return CommandRoomRules::RowOf(piece); }
  static bool IsCanUpLevel(const Piece& piece) { return CommandRoomRules::LevelsLeft(piece) > 0; }
  static std::string GetIcon(const Piece& piece);  // its picture's path
  static std::string GetModeIconSpriteName(int mode);
  static std::string GetModeIconSpriteName(const StdCommandRoom* row);
  static std::string LevelText(const Piece& piece);  // "Lv.10 (max)"

  // ---- Nothing in the game calls what follows.
  Equip GetCommandRoomEquip(std::uint32_t id) const;  // null: it no longer exists

private:
  std::vector<Equip> mAllCommandEquips;
};

// For screens that show them. The store has changed already.
struct CommandRoomEvents : RunDatas<CommandRoomEvents> {
  VoidFunctionCallback OnActUpdateCommandRoomData;
};
