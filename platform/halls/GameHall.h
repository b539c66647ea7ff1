#pragma once

#include "base/Callback.h"
#include "platform/SDKConnectorBase.h"
#include "platform/halls/LaunchValues.h"

#include <functional>
#include <memory>
#include <string>

// The game hall or login program of an edition: it identifies the player and takes the payments. Each has its own file
// and a row in GameHall.cpp. If it isn't installed it returns false, and our own accounts and play money are used.
class GameHall : public Tracked {
public:
  virtual ~GameHall() = default;

  struct Player {
    std::string account, secret;  // empty: the player has cancelled
    HallValues more{};            // additional values of this hall, by the names of its edition (Editions.cpp)
  };
  using Answer = TFunctionCallback<const Player&>;
  virtual bool AskLogin(const Answer& done) = 0;     // the answer may take as long as the player does
  virtual bool AsksPlayer() const { return false; }  // else it names the same one each time
  virtual bool KeepsLogin() const { return false; }  // players stay logged in until the next start

  virtual bool Pay(const PaymentOrder&) { return false; }
  // Opens its window that sells a membership of the hall. Empty: our server sells it.
  virtual std::function<void()> OpenVIP() { return {}; }
  virtual void
  Restart();  // the hall or launcher that has started the game does it again, for another player or an update

  static std::unique_ptr<GameHall> OfEdition();  // null: it has none
};
