#pragma once

#include "state/crew/command_room/CommandRoomManager.h"
#include "ui/LooseCell.h"
#include "widgets/items/StarManager.h"

// A piece of the command room, or an empty place for one, in any layout that has some of these widgets, such as a
// `CommandRoomSlot`.
class CommandRoomPiece : public LooseCell<> {
public:
  using Equip = CommandRoomManager::Equip;
  using LooseCell<>::LooseCell;
  void LoadUI() override { mStars = StarManager(Part<engine::Node>("StartGrid")); }

  void Show(const Equip& equip);  // none: an empty place
  void SetRed(bool red) { UpdateActive("RedPoint", red); }
  void SetSelected(bool selected) { UpdateActive("SelectSprite", selected); }

private:
  StarManager mStars;
};

// One line of a piece's effects.
struct PieceValue {
  Attribute now{};
  double gain = 0;           // with the next level
  int step = 0, colour = 0;  // step: upgrade that unlocks the effect, 0 for basic ones; colour: quality
  bool locked = false;       // dim, but with its value: players compare pieces by it
};
std::vector<PieceValue> ValuesOf(const CommandRoomRules::Piece& piece, bool gains = false);

class PieceProperty : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void Show(const PieceValue& value);
};

namespace CommandRoomText {

std::string Stars(const StdCommandRoom& row);  // "Red 5 stars"
// "+0.45%", also of a skill that improves an attribute; of other skills the level.
std::string ValueOf(const Attribute& attribute);
// Asks whether to dismantle the pieces, names what the player gets for them, and does it after a yes.
void AskToBreak(const std::vector<CommandRoomManager::Equip>& pieces, const VoidFunctionCallback& agreed = {});

}  // namespace CommandRoomText
