// Reads all files of data/server when the server starts, and within seconds after each change: operators then find a
// wrong line in the log before a player needs it.
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/ServerColumns.h"
#include "localserver/lobby/ServerData.h"

using namespace localserver;

void FileCheckFeature(Lobby& lobby) {
  constexpr double kInterval = 5;  // s
  const auto check = [&lobby] {
    for (const std::string& file : DeclaredFiles()) Guard(file, [&] { ServerRows(lobby, file); });
  };
  check();
  lobby.schedule.Every(kInterval, check);
}
