#pragma once

#include "core/stage/IStageEventProcessor.h"
#include "core/state/RunDatas.h"

#include <span>

// The player's balances, from the lobby server.
std::span<const StageMessage> CurrencyMessages();

// For screens that show them. By then all visible screens have copied their data again.
struct CurrencyEvents : RunDatas<CurrencyEvents> {
  VoidFunctionCallback OnReceiveCurrencyupdate;
  VoidFunctionCallback OnReceiveCurrenMiliRankExp;  // the experience alone, before the other one
};
