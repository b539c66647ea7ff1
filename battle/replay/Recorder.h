#pragma once

#include "battle/replay/Recording.h"
#include "core/event/MessageObject.h"

#include <string>

// Records the next run of a battle. It listens to messages and input, so no feature depends on it.
class Recorder : public Tracked {
public:
  explicit Recorder(std::string file);
  ~Recorder() override { Save(); }
  bool Save();  // false when the file can't be written

private:
  void Start();
  void NoteEntry(std::string_view kind, const MessageObject& message);
  void Add(std::string_view kind, std::string_view text);
  void AddMessage(std::string_view kind, const MessageObject& message);

  std::string file_, text_;
  std::string entry_;  // how the player came into a server's battle; empty on a map without one
  StateWriter states_;
  bool running_ = false;
};
