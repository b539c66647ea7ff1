#pragma once

#include "battle/lockstep/LogicState.h"

#include <string>
#include <string_view>
#include <vector>

// One run of a battle as text: what came in, what went out, and the logic's state after every game frame.
//
//   map ProvingGround
//   setting PrefsType_ControlType 1        also: f0.5 and "text
//   random 1 2 3 4
//   vehicle 10001 110037                   the player's, in this battle, and the row of its kind
//   told 99…                               in a server's battle: what it said before the run
//   asked 151 4                            and which command of the game came first
//   start 0.033333335                      the run begins, in an engine frame of so many seconds
//   key w down                             input, as input scripts write it
//   frame 0.033333335                      an engine frame
//   order 990004…                          the player's action between two game frames, as package
//   merge 10001 65537                      an order that joined a collision of that vehicle
//   sent 99…, received 99…                 packages of the battle's connection
//   runtime 12 34                          turn 12 told of 34 ms
//   values battle 0 GameTurn|…             names of the state's values from here on; ~ marks those with a fraction
//   game 3=2a 17=41200000                  a game frame has ended; what changed since the last one
struct Recording {
  struct Line {
    std::string kind, text;
  };
  std::vector<Line> lines;
  const std::string& Text(std::string_view kind) const;  // of the first such line; empty if there is none

  // Throws std::runtime_error for anything else.
  static Recording Read(const std::string& file);
};

// Writes the states one after the other, each as its difference to the last one; and reads them back.
class StateWriter {
public:
  std::string Next(const std::vector<LogicState::Value>& values);  // one or two lines

private:
  std::vector<LogicState::Value> last_;
};
class StateReader {
public:
  void Names(std::string_view text);
  const std::vector<LogicState::Value>& Next(std::string_view text);

private:
  std::vector<LogicState::Value> last_;
};
