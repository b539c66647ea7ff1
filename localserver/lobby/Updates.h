#pragma once

#include "localserver/http/Http.h"
#include "localserver/lobby/Lobby.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace localserver {

// What games download at their start: files that tools/publisher has published, and the tables. Whoever runs a server
// can change data/tables, such as prices or vehicles, but players have their own copy of them, and would see and drive
// something else than the server. So our games say which tables they came with, and get the server's if these differ,
// as do games that don't say it.
class Updates {
public:
  explicit Updates(Lobby& lobby);

  // The check file for a game that came with these tables; empty if it has everything.
  std::string For(std::string_view gamesTables) const;

private:
  HttpAnswer Published(std::string_view name) const;
  std::string PublishedText(std::string_view name) const;  // empty without such a file
  // The same with the tables.
  HttpAnswer WithTables(std::string_view name) const;
  std::string CheckFileWithTables() const;
  std::string ListWithTables() const;

  const std::filesystem::path published_;  // empty for a server in memory
  const std::string tables_;               // the version that the server has read
};

}  // namespace localserver
