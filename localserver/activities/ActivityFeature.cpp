#include "localserver/activities/Activities.h"

// Tells who enters what goes on.
void ActivityFeature(localserver::Lobby& lobby) {
  lobby.OnEnter([](localserver::Player& player) { player.lobby.Part<localserver::Activities>().Tell(player); });
}
