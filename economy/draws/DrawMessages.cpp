/*
 * Passes the server's odds on to the listeners of DrawOddsEvents. Nothing is stored here, so a
 * screen must listen before it asks.
 */
#include "core/stage/IStageEventProcessor.h"
#include "economy/draws/DrawOdds.h"
#include "protocol/PROTO_CMD_TYPE.h"

std::span<const StageMessage> DrawMessages() {
  using namespace PROTO_SHOP;
  static constexpr StageMessage kMessages[] = {{PROTO_CMD_TYPE::CMD_TYPE_SHOP, SM_DRAW_ODDS,
                                                [](const TSM_DRAW_ODDS& odds) { DrawOddsEvents::Ins().OnOdds(odds); }}};
  return kMessages;
}
