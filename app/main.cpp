#include "app/options.h"
#include "app/run.h"

int main(int count, char** arguments) {
  int exitCode = 0;
  const auto options = ReadOptions(count, arguments, exitCode);
  return options ? Run(*options) : exitCode;
}
