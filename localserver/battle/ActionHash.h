#pragma once

#include <cstdint>
#include <span>

namespace localserver {

// The command with which the server relays a client's action (153/…); 0: it isn't relayed.
int RelayedAs(int command);

// The checksum of a battle, which must be equal on the server and all clients, sums up the hashes of the actions: of
// their commands and packages, but not of the turns, which the server may change. How vehicles drive on isn't included
// (`Summed`): the server itself tells that.
bool Summed(int relayedAs);
std::uint64_t ActionHash(int relayedAs, std::span<const std::uint8_t> package);

}  // namespace localserver
