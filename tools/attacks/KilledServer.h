#pragma once

#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>

// A tarskwar-server of its own, for programs that kill it and check what it has stored.
struct KilledServer {
  const char* program;
  const char* state;  // folder
  int process = 0;

  // Returns the server's port; 0 if it doesn't start.
  int Start() {
    int out[2];
    if (pipe(out)) return 0;
    process = fork();
    if (!process) {
      dup2(out[1], 1);
      close(out[0]);
      execl(program, program, "--port", "0", "--state", state, nullptr);
      _exit(9);
    }
    close(out[1]);
    std::string text;
    char c;
    while (read(out[0], &c, 1) == 1 && c != '\n') text += c;
    close(out[0]);
    return text.find(':') == text.npos ? 0 : std::atoi(text.c_str() + text.rfind(':') + 1);
  }
  void Wait() const { waitpid(process, nullptr, 0); }
  void Stop() const {
    kill(process, SIGTERM);
    Wait();
  }
  // Returns another process, which kills the server after this many seconds.
  int KillAfter(double seconds) const {
    const int killer = fork();
    if (killer) return killer;
    usleep(useconds_t(seconds * 1e6));
    kill(process, SIGKILL);
    _exit(0);
  }
};

inline std::vector<std::vector<long>> Query(const std::string& file, const std::string& sql) {
  sqlite3* db = nullptr;
  sqlite3_open(file.c_str(), &db);
  std::vector<std::vector<long>> rows;
  char* error = nullptr;
  sqlite3_exec(
      db, sql.c_str(),
      [](void* to, int count, char** cells, char**) {
        auto& row = static_cast<std::vector<std::vector<long>>*>(to)->emplace_back();
        for (int i = 0; i < count; ++i) row.push_back(cells[i] ? std::atol(cells[i]) : 0);
        return 0;
      },
      &rows, &error);
  if (error) std::printf("SQL: %s\n", error);
  sqlite3_close(db);
  return rows;
}
