#include "rules/crew/CommandRoomRules.h"

// Adds the pieces that are fitted for this kind of vehicle, and the bonuses of their sets.
void CommandRoomGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto worn = setup.All<CommandRoomRules::Piece>();
  if (worn.empty()) return;
  const auto add = [&shares](const Attribute& attribute) {
    AddAttribute(shares, PropertySource::S_CommandRoom, attribute);
  };
  for (const CommandRoomRules::Piece& piece : worn) std::ranges::for_each(CommandRoomRules::Working(piece), add);
  for (const CommandRoomRules::Suit& suit :
       CommandRoomRules::ActiveSuits(worn, CommandRoomRules::KindOf(setup.vehicle)))
    add(CommandRoomRules::BonusOf(suit).attribute);
}
