#pragma once

#include "base/Callback.h"

#include <nlohmann/json_fwd.hpp>

#include <string>
#include <thread>
#include <vector>

// Where a program lies: its own path, or the first of that name in PATH. Empty when it can't be run.
std::string FindProgram(const std::string& name);

// Starts a program that goes its own way, also when the game ends. False when there is none.
bool StartProgram(const std::string& program, const std::vector<std::string>& arguments);

// A program of a platform that asks the player something in a window of its own. It answers on its standard output:
// messages of JSON, each behind its length in four bytes.
class HelperProgram {
public:
  using Message = TFunctionCallback<const nlohmann::ordered_json&>;

  // False when there is no such program in PATH. Messages arrive on the main thread; an empty one tells that it has
  // ended.
  bool Start(const std::string& program, const std::vector<std::string>& arguments, Message onMessage);

private:
  std::jthread reader_;  // one program, one reader: an old one's end doesn't concern the new one
};
