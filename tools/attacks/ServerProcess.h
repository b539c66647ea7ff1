#pragma once

#include "tests/rig/TempFolder.h"

#include <fcntl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <string>

// The tarskwar-server of this build, as a process of its own with an empty state folder. Everybody may cheat there.
//
//   ServerProcess server;
//   if (!server.Start()) …
//   Http(server.port, …);
class ServerProcess {
public:
  ServerProcess() = default;
  ~ServerProcess() { Stop(); }
  ServerProcess(const ServerProcess&) = delete;

  bool Start() {  // begins it, or restarts it with what it has stored
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "tarskwar-server";
    const std::string state = static_cast<const std::filesystem::path&>(folder_);
    int out[2];
    if (pipe(out)) return false;
    id = fork();
    if (!id) {
      prctl(PR_SET_PDEATHSIG, SIGTERM);
      dup2(out[1], 1);
      dup2(open("/dev/null", O_WRONLY), 2);  // it would write about thousands of the attackers' requests
      close(out[0]);
      execl(program.c_str(), program.c_str(), "--port", "0", "--state", state.c_str(), "--cheats", "*", nullptr);
      _exit(9);
    }
    close(out[1]);
    std::string text;  // "listening at 127.0.0.1:40001"
    char c;
    while (read(out[0], &c, 1) == 1 && c != '\n') text += c;
    close(out[0]);
    port = text.find(':') == text.npos ? 0 : std::atoi(text.c_str() + text.rfind(':') + 1);
    if (!port) Stop();
    return port != 0;
  }
  void Stop() {
    if (id <= 0) return;
    kill(id, SIGTERM);
    Wait();
  }
  void Wait() {  // until it has ended
    waitpid(id, nullptr, 0);
    id = 0;
  }

  std::filesystem::path Database() const { return folder_ / "state.db"; }

  int port = 0;  // the launcher's
  int id = 0;    // of the process

private:
  const TempFolder folder_{"attack"};
};
