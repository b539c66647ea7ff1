#pragma once

#include "core/app/ISubsystem.h"

#include <cstdint>

enum class SocketType : std::int32_t;

// How the player comes back when a connection drops: to the lobby, which names their battle again once it has let them
// in.
//
//          the line drops               it takes too long
//   Up ───────────────────> Trying ───────────────────────> Asking
//      <───────────────────        <───────────────────────
//      they are where they were                "Try again"
//
// While the player is asked, the game keeps trying, and closes the question once it has succeeded. Players in a battle
// who have only lost the lobby notice nothing until they need the lobby.
class ComingBack final : public ISubsystem {
public:
  static ComingBack& Ins();  // if the game hasn't started it: one that never runs

  enum class Phase { Up, Trying, Asking };
  Phase Now() const { return phase_; }

  void Update() override;
  void Clear() override;  // another player logs in

  // ---- what the connections tell (DepotServer.cpp, ArenaServer.cpp)
  void Connects(SocketType line);  // it is tried; from now on it is down
  void Enters(SocketType line);    // the lobby has accepted the login; it has named the player's battle
  void Drops(SocketType line);     // or couldn't be reached
  void NeedsLobby();               // tries, unless it does
  void Ask(const char* text);      // at once; the id of a text

  static void RegisterCommand();  // Whereabouts.cpp

  bool Plays() const;  // they drive a vehicle, and nothing is wrong with that

private:
  bool NeedsBattle() const;
  bool IsThere() const { return lobby_ && (battle_ || !NeedsBattle()); }
  void Begin(double next);
  void Try();
  void Listen();
  void ShowMark(bool on);

  Phase phase_ = Phase::Up;
  bool lobby_ = true, battle_ = true;  // whether they are in; true as long as nothing is known
  bool underWay_ = false;              // an attempt is
  double since_ = 0, next_ = 0;  // when it began to try; when the next attempt begins, or the running one times out
  int turns_ = 0;                // that the battle's server has opened
  double quiet_ = 0;             // seconds since the last of them
  double marked_ = 0;            // when the waiting overlay was last requested
};
