#pragma once

#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tests/rig/LobbyClient.h"

#include <cstdint>
#include <string>

// Payments with play money, as done by the game and the payment page. Both functions return the error number; 0 if it
// was paid.

inline std::int64_t PayOrder(LobbyClient& client, const std::string& order) {
  const auto paid =
      client.Ask("/platform/pay", {{"uid", client.name}, {"token", "secret of " + client.name}, {"order", order}});
  client.Settle();
  return paid.value("error", 0);
}

inline std::int64_t BuyAs(LobbyClient& client, const std::string& item, const std::string& activity = {}) {
  using namespace PROTO_CHARGE;
  using PROTO_CMD_TYPE::CMD_TYPE_CHARGE;
  client.Forget();
  client.Send(TCM_CREATE_ORDER{.ItemID = item, .Activity = activity});
  client.Until([&] {
    return client.Received(CMD_TYPE_CHARGE, SM_CHARGE_ORDER) || client.Received(CMD_TYPE_CHARGE, SM_CHARGE_ERROR);
  });
  if (client.Received(CMD_TYPE_CHARGE, SM_CHARGE_ERROR)) return client.Await<TSM_CHARGE_ERROR>().error;
  return PayOrder(client, client.Await<TSM_CHARGE_ORDER>().OrderID);
}
