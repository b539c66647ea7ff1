#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Lobby.h"

using namespace localserver;

// Stands in for a push service: each device that asks gets a name of its own, which its lobby server then keeps
// (RoleFeature.cpp).
void PushFeature(Lobby& lobby) {
  lobby.OnHttp("/push", [](const HttpRequest&) {
    return JsonAnswer({{"InitStage", "1"}, {"JPushRegistrationID", Accounts::RandomText()}});
  });
}
