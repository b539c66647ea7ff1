#pragma once

#include "localserver/activities/Activities.h"
#include "localserver/lobby/ServerData.h"

// Begins every event of the calendar, for days, but those of a rank, which each player has already: one for everybody
// would end theirs, and other servers can't tell the game so. "never" are switches, such as that which closes the chat.
inline void StartAllEvents(localserver::Lobby& lobby) {
  lobby.Do("all events", [&] {
    for (const localserver::DataRow& row : localserver::ServerRows(lobby, "activities.tsv"))
      if (const std::string when = row.Text("when"); !when.starts_with("rank ") && when != "never")
        lobby.Part<localserver::Activities>().Start(row.Text("name"), 400'000);
  });
}
