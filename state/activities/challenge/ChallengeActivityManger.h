#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_PEAK_CHALLENGE.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// The peak event: a vehicle that is rented by the battle, with three tasks a day. Players who have done them all can
// buy it for half the price.
struct ChallengeActivityManger : LoginDatas<ChallengeActivityManger> {
  std::int64_t BeginTime = 0, RewardTime = 0, EndTIme = 0;  // Unix seconds
  bool closed = false;                                      // the server has ended it

  std::uint32_t CountLimitStdVehicleID = 0;  // the vehicle for the event's tasks
  std::uint32_t PermanentStdVehicleID = 0;   // the vehicle that players can win permanently
  // the player has bought the permanent vehicle; has used the trial
  bool IsGetVehicled = false, LimitTmpVehicleGeted = false;
  std::uint32_t TrialVehicle = 0;  // that they have just got on trial, and for how long
  std::uint32_t TrialSeconds = 0;
  std::uint32_t TaskGroupID = 0;  // the price: a row of StdTopChallenge
  std::string szVehicleID;        // if that has no currency: the permanent vehicle's item for play money
  std::uint32_t LeaseOrderCount = 0;
  std::uint32_t NewGetLeaseOrder = 0;  // of these, the ones that the main screen hasn't announced yet
  double nextOrder = 0;                // Clock::Now()
  std::uint32_t CurrentTaskID = 0;
  std::uint32_t Days = 0;  // each has its card, also without tasks
  std::vector<PROTO_PEAK_CHALLENGE::TTask> AllTaskList;
  VoidFunctionCallback changed;
  TFunctionCallback<std::uint32_t> onLent;  // the player has got the vehicle on trial

  bool IsOpen() const;                                          // whether the event is visible, also before it starts
  bool IsOver() const { return EndTIme && !IsOpen(); }          // the rest comes by mail
  bool CanPlay() const;                                         // tasks can be done
  bool HasVehicle() const;                                      // the permanent one, also if it comes from elsewhere
  std::uint32_t Today() const;                                  // current day, from 1
  const PROTO_PEAK_CHALLENGE::TTask* CurChallengeTask() const;  // null: none
  std::vector<PROTO_PEAK_CHALLENGE::TTask> DayInTask(std::uint32_t day) const;
  int DoneOf(std::uint32_t day) const;      // number of finished tasks on this day
  bool IsDayOpen(std::uint32_t day) const;  // true if the previous day is done
  bool CanAccept(const PROTO_PEAK_CHALLENGE::TTask& task) const;
  // What each condition of the task asks for, localised: the lines of its description. An empty one isn't explained;
  // further lines belong to no condition.
  static std::vector<std::string> ConditionsOf(const PROTO_PEAK_CHALLENGE::TTask& task);
  static std::string InBattle(std::string_view condition);  // there only what stands behind its "：" is shown
  bool JudeCanRewardAllTasks() const;                       // a reward can be claimed
  std::int64_t TrialEnds() const;    // Unix time until which the event's vehicle can be had for a day, for free
  bool MayTryVehicle() const;        // now
  std::int64_t BattlesLeft() const;  // with the leased vehicle
  std::int64_t CanLease() const;     // battles that the player can add to these

  void Take(const PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO& info);
  void Take(const PROTO_PEAK_CHALLENGE::TSM_LEASE_ORDER_CHG& orders);
  void Take(const PROTO_PEAK_CHALLENGE::TSM_TASK_UPDATE_PROGRESS& update);
  void Take(const PROTO_PEAK_CHALLENGE::TSM_TASK_UPDATE_STATUS& update);
};
