#pragma once

#include "protocol/PROTO_MATCH.h"
#include "protocol/PROTO_TEAM.h"
#include "ui/Screen.h"

void ShowMatchWait(const PROTO_TEAM::TSM_TEAM_MATCH_ENTER& answer);  // opens the mode's screen (QueueMessages.cpp)

// Base of the screens on which a player waits for a battle: the clock, their vehicle, and the way out. They add what
// awaits them.
class MatchWait : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool CanReflesh() const override { return false; }
  bool IsOutdated() const override;  // the server has ended the wait

protected:
  // Where the layout has what all of them show.
  struct Names {
    const char *clock, *cancel, *vehicleIcon, *vehicleName;
  };
  explicit MatchWait(const Names& names) : mNames(names) {}

  void BeginWait(bool canCancel);  // the server has them in its queue: they can't just close the screen
  void EndWait();                  // or not yet
  bool Waits() const { return mWaits; }
  bool Counts() const { return mCounts; }         // the clock runs
  virtual bool Chooses() const { return false; }  // a battle: the end of an earlier wait changes nothing
  void Close();

  void OnUpdate(float) override;
  virtual void OnMatchTeamFightStart(const PROTO_TEAM::TSM_TEAM_FIGHT_START&);

private:
  void ShowVehicle();
  void OnClickCancleMatch();
  void OnRoomFightStart(const PROTO_MATCH::TSM_ROOM_FIGHT_START&) { OnMatchTeamFightStart({}); }
  void OnMatchTeamMatchCancel(const PROTO_TEAM::TSM_TEAM_MATCH_CANCEL& answer);
  void OnMatchTeamMatchLeave(const PROTO_TEAM::TSM_TEAM_MATCH_LEAVE&) {
    if (!Chooses()) Close();
  }

  const Names mNames;
  Ref<engine::Label> mTimeLabel;
  bool mWaits = false;
  bool mCounts = false;
  double mStartTime = 0;  // of the wait, or since when it is cancelled
  int mShownSecond = -1;
};
