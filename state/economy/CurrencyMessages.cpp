/*
 * Writes the balances that the lobby server reports into GlobalDatas, has the screens reload, and
 * only then raises OnReceiveCurrencyupdate. Fuel data goes to MatchDatas, and fuel errors are
 * shown as refusals.
 */
#include "state/economy/CurrencyMessages.h"

#include "core/Services.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "protocol/PROTO_ROLE.h"
#include "state/match/MatchDatas.h"

namespace {

void ReceivcurrencyUpdate(const MessageObject& Msg) {
  auto& events = CurrencyEvents::Ins();
  if (const auto change = Msg.Rec<PROTO_ROLE::TSM_CURRENCY_UPDATE>()) {
    // A null balance means that this type has no place here: nothing is stored, but the refresh
    // and the general event still follow.
    if (std::uint32_t* balance = GlobalDatas::Datas().Balance(std::int32_t(change->type))) *balance = change->value;
    if (std::int32_t(change->type) == PROTO_ITEMPACK::CurrencyType_Exp) events.OnReceiveCurrenMiliRankExp();
  }
  Services::Ins().RefreshScreens();
  events.OnReceiveCurrencyupdate();
}

}  // namespace

std::span<const StageMessage> CurrencyMessages() {
  using namespace PROTO_CMD_TYPE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ROLE, PROTO_ROLE::SM_CURRENCY_UPDATE, &ReceivcurrencyUpdate},
      {CMD_TYPE_FUEL, PROTO_FUEL::SM_FUEL_INFO,
       [](const PROTO_FUEL::TSM_FUEL_INFO& fuel) { MatchDatas::Ins().UpdateFuelInfo(fuel); }},
      {CMD_TYPE_FUEL, PROTO_FUEL::SM_FUEL_ERROR,
       [](const PROTO_FUEL::TSM_FUEL_ERROR& error) { Services::Ins().ShowRefusal(error.error); }},
  };
  // The span may outlive the call because kMessages is static.
  return kMessages;
}
