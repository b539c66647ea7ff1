#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "core/state/RunDatas.h"

#include <span>

// The player's balances, from the lobby server.
std::span<const StageMessage> CurrencyMessages();

// For screens that show currencies. All visible screens have reloaded their data before.
struct CurrencyEvents : RunDatas<CurrencyEvents> {
  VoidFunctionCallback OnReceiveCurrencyupdate;
  VoidFunctionCallback OnReceiveCurrenMiliRankExp;  // only for experience; called before the other event
};
