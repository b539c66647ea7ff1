#pragma once

#include "protocol/PROTO_ITEMPACK.h"

// What toasts tell a player who used or sold something from their storage.
namespace ItemToasts {

void ShowUsed(const PROTO_ITEMPACK::TSM_ITEMPACK_USE& used);  // only of items that become something else
void ShowSold(const PROTO_ITEMPACK::TSM_ITEMPACK_SELL_ADD& sold);

}  // namespace ItemToasts
