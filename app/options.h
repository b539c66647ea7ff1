#pragma once

#include <optional>
#include <string>

// What the command line asks for.
struct Options {
  bool headless = false;
  int width = 1280, height = 720;
  std::string shot;      // picture file to write at the end
  std::string script;    // run to play
  std::string console;   // file of console commands; "-": standard input
  std::string map;       // where to drive; empty: the first map
  int targets = 0;       // vehicles that stand there as targets; 0: none
  std::string record;    // file for a recording of the next battle
  std::string replay;    // recording to play again
  std::string server;    // host or host:port to play at; empty: this machine's own
  std::string player;    // whose settings and account; empty: the one of this machine's user
  std::string edition;   // of platform/Editions.h; empty: our own
  double seconds = 0;    // 0: until the player quits or the script is done
  double frameRate = 0;  // headless: frames a second of game time; 0 is the game's own rate
};

// Reads the command line. When the program should end instead (--help, or a wrong argument, which gives one line),
// nothing comes back and `exitCode` is set.
std::optional<Options> ReadOptions(int count, char** arguments, int& exitCode);
