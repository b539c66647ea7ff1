#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "rules/economy/Prices.h"
#include "state/activities/tasks/TaskData.h"
#include "state/economy/RewardBox.h"

#include <cstdint>
#include <optional>
#include <set>
#include <vector>

// The content of the activity centre's events, from the server: tasks, a box that they open, goods, and exchanges.
// Events are identified by their ids (ActivityDatas.h).
struct ActivityLines : LoginDatas<ActivityLines> {
  // Goods for money, or an exchange of items.
  struct Trade {
    std::uint32_t id = 0;
    bool sold = false;  // for money
    Items takes{}, gives{};
    std::int64_t before = 0;           // the price without the discount; 0: there is none
    std::int64_t done = 0;             // purchases so far
    std::optional<std::int64_t> most;  // their limit; nullopt: there is none
    bool IsLeft() const { return !most || done < *most; }
    bool IsOwned() const;  // it gives something that players can have only once, and they do
    int Possible() const;  // how many times the player can pay the price now; 0 for what isn't given any more
  };

  std::vector<PROTO_ACTIVITY::TACTIVITY_TASK> tasks;
  std::vector<PROTO_ACTIVITY::TACTIVITY_BUY> goods;
  std::vector<PROTO_ACTIVITY::TACTIVITY_EXCHANGE> exchanges;
  PROTO_ACTIVITY::TSM_ACTIVITY_ENERGY energy;  // the gift of fuel
  std::set<std::uint32_t> looked;              // exchanges whose page the player has seen since the login
  VoidFunctionCallback changed;

  void UpdataActivityTask(const PROTO_ACTIVITY::TACTIVITY_TASK& task);
  void UpdataActvityBuy(std::uint32_t id, std::uint32_t count);
  void UpdateExchange(std::uint32_t id, std::uint32_t count);
  // Exchanges stay: servers may list the event again without them.
  void Remove(const std::vector<std::uint32_t>& activities);

  std::vector<TaskData> TasksOf(std::uint32_t activity) const;  // without tasks whose prerequisite isn't done
  std::vector<Trade> TradesOf(std::uint32_t activity) const;    // the most attractive ones first
  // The event's box, and how far it is: tasks open it, or it is exchanged for something.
  struct Box {
    RewardBox box;
    std::int64_t progress = 0;
    bool exchanged = false;
  };
  std::optional<Box> BoxOf(std::uint32_t activity) const;

  // Cheap, since red dots call it several times a second.
  bool TaskWaits(std::uint32_t activity) const;
  bool EnergyWaits() const;
  bool Waits(const PROTO_ACTIVITY::TACTIVITY& activity) const;  // the event has something to claim or to exchange

private:
  bool IsListed(const PROTO_ACTIVITY::TACTIVITY_TASK& task) const;
};
