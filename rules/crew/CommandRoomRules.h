#pragma once

#include "protocol/PROTO_COMMAND_ROOM.h"
#include "rules/economy/Prices.h"
#include "rules/growth/RolledAttributes.h"

#include <array>
#include <span>
#include <vector>

struct StdCommandRoom;
struct StdCommandRoomSuit;

// The command room: for each kind of vehicle six places, into which pieces are fitted that help all vehicles of that
// kind. For the server and for the screens.
namespace CommandRoomRules {

using Piece = PROTO_COMMAND_ROOM::TCommandRoomEquip;
using Suit = PROTO_COMMAND_ROOM::TCommandRoomSuit;
using Kind = BATTLEPROP::eVehicleType;

inline constexpr std::uint32_t kPlaces = 6;
inline constexpr std::int64_t kMostPieces = 1000;  // for which a player has room
inline constexpr int kModes = 3, kBonuses = 3;
inline constexpr std::array kKinds = {BATTLEPROP::eRazi, BATTLEPROP::eArmouredCar, BATTLEPROP::eHelicopter,
                                      BATTLEPROP::eHuoJianPaoChe};
Kind KindOf(std::uint32_t vehicle);  // for this row of StdVehicle; eNone: there is no such vehicle

const StdCommandRoom* RowOf(const Piece& piece);
inline bool IsWorn(const Piece& piece) { return piece.equip_slot->slot_index != 0; }
bool IsWorn(const Piece& piece, Kind kind, std::uint32_t place);

// ---- what a piece brings
std::vector<Attribute> Basics(const Piece& piece, std::uint32_t level);  // by its level
Attribute Rolled(const Piece& piece,
                 const PROTO_COMMAND_ROOM::TCommandRoomEquipProp& one);  // by itself, from a step on
std::vector<Attribute> Working(const Piece& piece);                      // all that count now

// The attributes of a new one, all different: one for each of its steps.
std::vector<RolledAttribute> RollAttributes(const StdCommandRoom& row, std::mt19937& random);
void PutAttributes(Piece& piece, std::span<const RolledAttribute> rolled);

// ---- sets: what several pieces of one mode bring together
struct SuitBonus {
  int pieces = 0;  // that it needs
  Attribute attribute{};
};
std::array<SuitBonus, kBonuses> BonusesOf(const StdCommandRoomSuit& row);
std::vector<const StdCommandRoomSuit*> SuitsOf(Kind kind, int mode);  // fewest stars first, then plain before red
// Of each mode and number of pieces the best grade counts that enough pieces reach; better pieces count for lower
// grades. Their places are counted over all bonuses of that mode, from 1 on.
std::vector<Suit> ActiveSuits(std::span<const Piece> worn, Kind kind);
const StdCommandRoomSuit* RowOf(const Suit& suit);
SuitBonus BonusOf(const Suit& suit);

// ---- what is paid for one, and what remains of it
int LevelsAtOnce();                  // that one request can raise it
int LevelsLeft(const Piece& piece);  // to its highest
bool HasNextStep(const Piece& piece);
std::optional<Items> PriceOfLevels(const Piece& piece, int levels);
std::optional<Items> PriceOfStep(const Piece& piece);
std::optional<Items> RemainsOf(const Piece& piece);

}  // namespace CommandRoomRules
