#pragma once

#include "localserver/activities/Activities.h"
#include "localserver/lobby/ServerData.h"

// Begins every event of the calendar, for days.
inline void StartAllEvents(localserver::Lobby& lobby) {
  lobby.Do("all events", [&] {
    for (const localserver::DataRow& row : localserver::ServerRows(lobby, "activities.tsv"))
      lobby.Part<localserver::Activities>().Start(row.Text("name"), 400'000);
  });
}
