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
// While they are asked the game goes on trying, and takes the question back once it has succeeded. A player who fights
// on, since only the lobby can't be reached, sees nothing of all this until they need the lobby.
class ComingBack final : public ISubsystem {
public:
  static ComingBack& Ins();  // one that nobody steps, where the game hasn't started it

  enum class Phase { Up, Trying, Asking };
  Phase Now() const { return phase_; }

  void Update() override;
  void Clear() override;  // another player logs in

  // ---- what the connections tell (DepotServer.cpp, ArenaServer.cpp)
  void Connects(SocketType line);  // it is tried; from now on it is down
  void Enters(SocketType line);    // the lobby has let them in; their battle has told where it is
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
  double since_ = 0, next_ = 0;  // when it began to try; when the next attempt begins, or the running one has failed
  int turns_ = 0;                // that the battle's server has opened
  double quiet_ = 0;             // seconds since the last of them
  double marked_ = 0;            // when the mark was last asked for
};
