/*
 * Works out which vehicle sets a player has completed, and hands them to the vehicle setups and to
 * the abstract shown to others.
 */
#include "localserver/garage/Garage.h"
#include "localserver/social/Abstracts.h"
#include "rules/garage/Collections.h"

using namespace localserver;

// Complete sets of vehicles: they improve their owner's vehicles, and friends see them.
void CollectionFeature(Lobby& lobby) {
  // Nothing is stored: the sets follow from the vehicles owned at that moment. Both callbacks hold
  // a copy of this lambda, because they are called after this function has returned.
  const auto completeOf = [](const Player& player) {
    std::vector<std::int32_t> vehicles;
    for (const Garage::Owned& one : Garage::All(player)) vehicles.push_back(std::int32_t(one.vehicle));
    return Collections::CompleteWith(vehicles);
  };
  lobby.AddFitting([completeOf](const Player& player, VehicleSetup& setup) {
    setup.All<Collections::Complete>() = completeOf(player);
  });
  lobby.Part<Abstracts>().parts.push_back(
      [completeOf](const Player& player, PROTO_ROLEABSTRACT::stRoleAbstract& shown) {
        for (const Collections::Complete& set : completeOf(player)) shown.colloctions.push_back(std::uint32_t(set.id));
      });
}
