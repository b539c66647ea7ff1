#include "rules/crew/CommandRoomRules.h"

// Adds the pieces that are fitted for this kind of vehicle, and the bonuses of the sets that the server counts.
void CommandRoomGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto add = [&shares](const Attribute& attribute) {
    AddAttribute(shares, PropertySource::S_CommandRoom, attribute);
  };
  for (const CommandRoomRules::Piece& piece : setup.All<CommandRoomRules::Piece>())
    std::ranges::for_each(CommandRoomRules::Working(piece), add);
  for (const CommandRoomRules::Suit& suit : setup.All<CommandRoomRules::Suit>())
    add(CommandRoomRules::BonusOf(suit).attribute);
}
