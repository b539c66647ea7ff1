/*
 * Lets other battle rules restore a plate's hit points and report them.
 */
#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

void RepairPlate(Seat& of, PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int hp);

}  // namespace localserver
