#include "app/options.h"
#include "app/run.h"

#include <csignal>

int main(int count, char** arguments) {
  std::signal(SIGPIPE, SIG_IGN);  // else the next message ends a game whose output went to a program that has exited
  int exitCode = 0;
  const auto options = ReadOptions(count, arguments, exitCode);
  return options ? Run(*options) : exitCode;
}
