#pragma once

#include "base/Callback.h"

#include <nlohmann/json_fwd.hpp>

#include <string>
#include <thread>
#include <vector>

// Starts an independent program, which continues when the game exits. False if there is none.
bool StartProgram(const std::string& program, const std::vector<std::string>& arguments);

// A program of a platform that asks the player something in a window of its own. It answers on its standard output:
// messages of JSON, each behind its length in four bytes.
class HelperProgram {
public:
  using Message = TFunctionCallback<const nlohmann::ordered_json&>;

  // False if there is no such program in PATH. Messages arrive on the main thread; an empty one means that it has
  // ended.
  bool Start(const std::string& program, const std::vector<std::string>& arguments, Message onMessage);

private:
  // One reader per start: players may use the window that they opened first, though there is a newer one.
  std::vector<std::jthread> readers_;
};
