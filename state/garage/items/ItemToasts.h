#pragma once

#include "protocol/PROTO_ITEMPACK.h"

// Toasts after using or selling something from the storage.
namespace ItemToasts {

void ShowUsed(const PROTO_ITEMPACK::TSM_ITEMPACK_USE& used);  // only for items that turn into something else
void ShowSold(const PROTO_ITEMPACK::TSM_ITEMPACK_SELL_ADD& sold);

}  // namespace ItemToasts
