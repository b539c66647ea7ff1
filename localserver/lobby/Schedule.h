#pragma once

#include "localserver/lobby/Player.h"

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>

class IoLoop;

namespace localserver {

// The lobby's work that waits: for its time, or until the server has time for it. Each call is a request of its own
// (Lobby.h). What waits is lost if the server exits before.
//
//   lobby.schedule.Every(1, [&lobby] { EndLoans(lobby); });
class Schedule {
public:
  Schedule(Lobby& lobby, std::shared_ptr<IoLoop> loop) : lobby_(lobby), loop_(std::move(loop)) {}
  Schedule(const Schedule&) = delete;
  Schedule& operator=(const Schedule&) = delete;

  void After(double seconds, std::function<void()> work);
  void Every(double seconds, std::function<void()> work);  // repeatedly, even if one call fails
  // For work that takes long: calls `step` again and again, each as a request of its own, until it returns false. In
  // each turn of the loop it gets a few milliseconds, as the requests of one network do.
  void Gradually(std::function<bool()> step);

  // For whatever players can change again and again while others see it, such as their vehicle in a team: calls `send`,
  // which sends the current state. Modified games could flood others' with it. So further calls `about` the same within
  // a second are delayed to its end, when only the last one is made. Answer the player themselves at once.
  void TellOthers(const std::string& about, std::function<void()> send);

  // ---- for the server itself

  // Runs `call` at this time of `Clock::Now`, but not as a request.
  void At(double time, std::function<void()> call);
  // `call` for those who may outlive the lobby: then it does nothing.
  std::function<void()> WhileOpen(std::function<void()> call) const;

  // Runs `work` for each player who is online, one after the other (Lobby::ForAll).
  void ForOnline(const std::function<void(Player&)>& work);
  void CatchUp(RoleId role);                            // runs what waits for this player now
  void Forget(RoleId role) { forPlayer_.erase(role); }  // they have left, or get everything anew

private:
  void Repeat(double seconds, const std::shared_ptr<const std::function<void()>>& work);
  void GoOnAt(double time, const std::shared_ptr<const std::function<bool()>>& step);
  void GoOn(double due, const std::shared_ptr<const std::function<bool()>>& step);
  void WorkOff(RoleId role);  // the first thing that waits for this player

  Lobby& lobby_;
  const std::shared_ptr<IoLoop> loop_;
  const std::shared_ptr<bool> open_ = std::make_shared<bool>(true);
  std::map<std::string, std::function<void()>> told_;  // what others got in the last second, and what they get next
  std::map<RoleId, std::deque<std::function<void(Player&)>>> forPlayer_;  // who are online
  RoleId caughtUp_ = 0;                                                   // the last one for whom some of it was done
  bool catchesUp_ = false;
};

}  // namespace localserver
