#include "rules/crew/CommandRoomRules.h"

// Adds the pieces that are fitted for this kind of vehicle, and the bonuses of their sets.
void CommandRoomGrowth(const VehicleSetup& setup, FightShares& shares) {
  const auto worn = setup.All<CommandRoomRules::Piece>();
  if (worn.empty()) return;
  const auto bring = [&shares](const Attribute& attribute) { Bring(shares, PropertySource::S_CommandRoom, attribute); };
  for (const CommandRoomRules::Piece& piece : worn) std::ranges::for_each(CommandRoomRules::Working(piece), bring);
  for (const CommandRoomRules::Suit& suit :
       CommandRoomRules::ActiveSuits(worn, CommandRoomRules::KindOf(setup.vehicle)))
    bring(CommandRoomRules::BonusOf(suit).brings);
}
