#pragma once

#include <cstddef>
#include <cstdint>
#include <set>
#include <span>
#include <string>

namespace localserver {

class Battle;

// The battle's interface to a player's connection.
class BattleClient {
public:
  virtual ~BattleClient() = default;
  virtual void Send(std::span<const std::uint8_t> package) = 0;
  virtual void Close() = 0;  // called when the battle closes the connection
  virtual std::string Network() const { return {}; }
};

// What a battle knows about a player's connection: how far their game has entered, and when it sent what arrives now.
//
// Games send something every fifth of a second. If nothing arrives for longer, the connection pauses: it delivers
// everything late then, but in its order.
class PlayerConnection {
public:
  static constexpr double kSilence = 5;  // s without a message until a player counts as gone

  explicit PlayerConnection(Battle& battle) : battle_(battle) {}

  // ---- how far the player's game has entered (BattleEntry.cpp)

  void Begin(BattleClient& with);  // it loads
  void Play();                     // it takes part from now on
  void End();

  BattleClient* client = nullptr;  // null: the player isn't connected
  // Loaded: the scene is loaded, and the game receives everything that happens.
  enum State { Away, Loading, Loaded, Playing } state = Away;
  int progress = 0;       // percent of its loading screen
  bool prepared = false;  // it has received everything that it needs before the start
  // Whether it is our game, which drives computer players with orders. For others the server leads them along paths.
  bool steers = false;
  int computes = 0;                 // number of vehicles without a player that it computes
  std::set<std::uint32_t> awaited;  // vehicles that count as players for it: it waits for them, whoever drives them
  std::string Network() const { return client ? client->Network() : ""; }

  // ---- its messages

  void Receive(std::size_t length);  // one arrives, of so many bytes; refuses it if there are too many
  bool CountRefusal();               // one was refused. True: so many were that the connection has to be closed
  void HeldUp(double seconds);       // the server was blocked for so long, and couldn't receive anything

  bool IsLost() const;     // a player who takes part was silent for so long that they count as gone
  bool IsPausing() const;  // or what a pause has held up may still arrive
  // The earliest frame in which the message can have been sent that is handled now, apart from the line's usual delay:
  // after other messages have arrived, nothing older can.
  float SentSince() const;
  // The same for where vehicles are, which games report all the time: what piled up may arrive in pieces.
  float DroveSince() const;

private:
  bool IsCatchingUp(double when) const;
  void EndPause();

  Battle& battle_;
  // Times in seconds, as in `Battle::Now`.
  double lastMessage_ = 0;
  double pausedAt_ = 0, resumedAt_ = 0;      // the last pause
  double behindSince_ = 0;                   // when the pause began of which messages may still arrive
  double messagesLeft_ = 0, countedAt_ = 0;  // messages that may arrive at once, and when that was calculated
  double refusals_ = 0, refusedAt_ = 0;      // recent refused messages, and when that number was calculated
};

}  // namespace localserver
