#include "localserver/http/Json.h"
#include "localserver/lobby/Accounts.h"
#include "localserver/lobby/Lobby.h"
#include "protocol/PROTO_ROLE.h"
#include "rules/lobby/Errors.h"

using namespace localserver;

// Replaces a push service: each device that asks gets a random id, which is stored with its player's role.
void PushFeature(Lobby& lobby) {
  lobby.On([](Player& player, const PROTO_ROLE::TCM_UPDATE_PUSH_TOKEN& push) {
    if (push.token.size() + push.SDKType.size() > 1000) throw Refused(eRoom_NameLength);
    player.db.Run("UPDATE role_facts SET push = ? WHERE role = ?", push.SDKType + " " + push.token, player.role);
  });
  lobby.OnHttp("/push", [](const HttpRequest&) {
    return JsonAnswer({{"InitStage", "1"}, {"JPushRegistrationID", Accounts::RandomText()}});
  });
}
