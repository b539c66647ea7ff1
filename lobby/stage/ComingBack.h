#pragma once

#include "core/app/ISubsystem.h"

#include <cstdint>

enum class SocketType : std::int32_t;

// Reconnects the player after a lost connection: to the lobby first, whose server then names the battle to return to.
//
//          connection lost              takes too long
//   Up ───────────────────> Trying ───────────────────────> Asking
//      <───────────────────        <───────────────────────
//         reconnected                     "Try again"
//
// While the dialog is open, the game keeps trying, and closes it after a success. Players in a battle who have only
// lost the connection to the lobby notice nothing until they need the lobby. In the lobby, the waiting overlay also
// covers a connection that has gone silent: it may recover, and then transports what the player has tapped meanwhile.
//
// Players whom the server has removed from a battle may be away from the screen. They are told why, and the game waits
// for their answer before it reconnects (phase Removed).
class ComingBack final : public ISubsystem {
public:
  static ComingBack& Ins();  // an idle object if the game hasn't started the subsystem

  enum class Phase { Up, Trying, Asking, Removed };
  Phase Now() const { return phase_; }

  void Update() override;
  void Clear() override;  // when another player logs in

  // ---- events of the connections (DepotServer.cpp, ArenaServer.cpp)
  void Connects(SocketType line);      // an attempt begins; the connection counts as lost until it succeeds
  void Enters(SocketType line);        // the server has accepted the player
  void Drops(SocketType line);         // the connection was lost, or the attempt has failed
  void NeedsLobby();                   // starts to reconnect, unless that is in progress
  void ShowRemoval(const char* text);  // `text`: id of the reason

  static void RegisterCommand();  // Whereabouts.cpp

  bool Plays() const;        // the player is driving, with a working connection to the battle
  bool NeedsBattle() const;  // they are in a battle that isn't over, with or without a connection

private:
  bool IsThere() const { return lobby_ && (battle_ || !NeedsBattle()); }
  void Begin(double next);
  void Try();
  void Proceeds();
  void Ask();
  void Listen();
  bool IsLobbySilent();
  void ShowMark(bool on);

  Phase phase_ = Phase::Up;
  bool lobby_ = true, battle_ = true;  // connected; true until an attempt begins
  bool underWay_ = false;              // an attempt is in progress
  double since_ = 0, next_ = 0;  // start of the reconnect; time of the next attempt, or timeout of the current one
  int turns_ = 0;                // number of turns that the battle server has opened
  double quiet_ = 0;             // seconds since the last turn
  bool silent_ = false;          // the overlay covers the lobby, whose connection is silent
  double answered_ = 0;          // when the lobby's server had last answered everything
  double marked_ = 0;            // when the waiting overlay was last requested
};
