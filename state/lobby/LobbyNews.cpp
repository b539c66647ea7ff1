/*
 * Queues texts and shows them as toasts in the order they were told, unless the player has left
 * the lobby.
 */
#include "state/lobby/LobbyNews.h"

#include "core/Services.h"
#include "core/stage/Practice.h"

#include <utility>

void LobbyNews::Tell(std::string text) {
  waiting_.push_back(std::move(text));
  ShowWaiting();
}

void LobbyNews::ShowWaiting() {
  if (HasLeftLobby()) return;
  for (const std::string& text : std::exchange(waiting_, {})) Services::Ins().Toast(text);
}
