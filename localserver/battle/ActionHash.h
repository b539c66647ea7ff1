#pragma once

#include <cstdint>
#include <span>

namespace localserver {

// As what the server passes a client's action (153/…) on; 0: it doesn't.
int RelayedAs(int command);

// Stands for one action in a sum over all of a battle, which must be the same on the server and for every client: by
// the command under which it is passed on, and its package. The turn, which the server may change, doesn't count.
// Reports of places aren't summed: who comes later gets some in another form.
bool Summed(int relayedAs);
std::uint64_t ActionHash(int relayedAs, std::span<const std::uint8_t> package);

}  // namespace localserver
