#pragma once

#include "battle/replay/Recording.h"
#include "core/stage/IStageEventProcessor.h"

#include <map>
#include <set>
#include <string>

// Plays a recorded run again and compares the logic's state after every game frame. At a frame rate of its own it only
// uses the player's recorded orders; otherwise, input and engine frames are repeated as they were. For a battle on a
// server, the server's messages are repeated, too.
//
//   Replay replay(Recording::Read("data/replays/bridge.txt"), 144);
//   replay.Enter();
//   while (!replay.Done() && replay.Difference().empty()) game.Step(replay.NextFrame());
class Replay : public Tracked {
public:
  explicit Replay(Recording recording, double frameRate = 0);
  bool Enter();  // sets the settings and leads to the map; false when that isn't there
  const std::string& Map() const { return recording_.Text("map"); }

  double NextFrame();  // seconds; the frame's input is fed
  bool Done() const { return done_; }
  // "game frame 12, vehicle 10001 CheckDestPos.x: 12.5 and 12.500001"; empty as long as all is equal.
  const std::string& Difference() const { return difference_; }
  int GameFrames() const { return gameFrames_; }
  std::uint64_t Hash() const { return hash_; }  // of the last state

private:
  void EnterArena();
  void Answer();
  void ReplayFrameMessages();
  void Start();
  void GameFrame();
  void GiveOrders();

  const Recording recording_;
  const double frameRate_;
  // Positions in the recording: of the server's next message before the run, of the next engine frame, of the next game
  // frame.
  std::size_t received_ = 0, frame_ = 0, state_ = 0;
  std::set<std::string> asked_;  // commands that the game has sent before the run
  IStageEventProcessor lobby_;   // handles the messages that lead into battles
  StateReader states_;
  std::map<int, int> runtimes_;  // turn → ms
  bool started_ = false, done_ = false;
  int gameFrames_ = 0;
  std::uint64_t hash_ = 0;
  std::string difference_;
};
