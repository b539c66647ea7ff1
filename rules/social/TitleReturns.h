#pragma once

#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/Prices.h"

// What players get instead of a title, portrait or frame that they already own.
inline ItemCount TitleReturns() { return {MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver), 20000}; }
