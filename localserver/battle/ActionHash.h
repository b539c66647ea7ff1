#pragma once

#include <cstdint>
#include <span>

namespace localserver {

// As what the server passes a client's action (153/…) on; 0: it doesn't.
int RelayedAs(int command);

// The hash of one action, for a sum over the whole battle that must be equal on the server and every client. It covers
// the action's command and package, but not the turn, which the server may change. Reported positions aren't summed:
// players who join late get some in another form.
bool Summed(int relayedAs);
std::uint64_t ActionHash(int relayedAs, std::span<const std::uint8_t> package);

}  // namespace localserver
