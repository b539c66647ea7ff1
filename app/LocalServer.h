#pragma once

#include "localserver/RunningServer.h"

#include <sys/types.h>

#include <array>
#include <deque>
#include <filesystem>
#include <optional>
#include <string>

// The server for this machine: joined if one runs, else started as a process of its own. Its sockets belong to the
// game, so that a request may leave before the server is up, and waits while it restarts.
class LocalServer {
public:
  // Where it keeps the players.
  explicit LocalServer(std::filesystem::path state);
  ~LocalServer();
  LocalServer(const LocalServer&) = delete;
  LocalServer& operator=(const LocalServer&) = delete;

  // "host:port" of its launcher service. Starts the server if none is running. If that fails, requests fail too, and
  // Problem says why.
  std::string Address();
  void Watch();  // each frame: starts it again when it has died, at most 3 times a minute
  const std::string& Problem() const { return problem_; }  // the last output of a server that crashed or couldn't start

private:
  void Join();
  void Start();
  void GiveUp();
  std::string Explain(std::string error) const;

  const std::filesystem::path state_;
  std::optional<localserver::RunningServer> running_;  // this game's server
  std::array<int, 3> sockets_{-1, -1, -1};             // launcher, lobby, battle
  std::string address_, problem_;
  pid_t process_ = 0;
  int input_ = -1;  // the server exits soon after this is closed
  std::deque<double> starts_;
};
