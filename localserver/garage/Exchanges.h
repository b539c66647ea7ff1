/*
 * Routes an exchange request to the handler stored under its type: features fill the map through
 * On, and the lambda registered with the lobby looks it up.
 */
#pragma once

#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Refused.h"
#include "protocol/PROTO_EXCHANGE.h"
#include "rules/lobby/Errors.h"

#include <functional>
#include <map>
#include <utility>

namespace localserver {

// One request serves several features. Each handles its own type:
//
//   lobby.Part<Exchanges>().On(PROTO_EXCHANGE::EExchangeType_VehicleFactory, TakeMadeVehicle);
class Exchanges {
public:
  using Handler = std::function<void(Player& player, const PROTO_EXCHANGE::TCM_EXCHANGE& request)>;

  explicit Exchanges(Lobby& lobby) {
    // The lambda keeps `this`, so the object must stay at its address while the lobby can call it.
    lobby.On([this](Player& player, const PROTO_EXCHANGE::TCM_EXCHANGE& request) {
      const auto handler = handlers_.find(request.exchange_type);
      if (handler == handlers_.end()) throw Refused(eRoom_NotForSale);
      handler->second(player, request);
    });
  }
  // A second handler for the same type replaces the first.
  void On(std::uint32_t type, Handler handler) { handlers_[type] = std::move(handler); }

private:
  std::map<std::uint32_t, Handler> handlers_;
};

}  // namespace localserver
