#pragma once

#include "match/GamePlayType.h"
#include "match/queue/BattleSellUILogic.h"
#include "match/queue/MatchModeProfile.h"
#include "match/queue/MatchTimeMapDescribe.h"
#include "protocol/PROTO_TEAM.h"
#include "ui/CellList.h"
#include "ui/Screen.h"

#include <memory>

// On the way into a battle: the modes that a player alone can choose from, and then the clock until the battle begins. It is
// shown with a GamePlayType. Who has only one mode to choose from waits at once.
class MatchTimeUILogic : public Screen {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;
  bool CanReflesh() const override { return false; }
  void LoadResource() override;

protected:
  void OnUpdate(float) override;

private:
  void OnQuitMatch();
  void OnClickCancleMatch();
  void OnMatchTeamMatchEnter(const PROTO_TEAM::TSM_TEAM_MATCH_ENTER& answer);
  void OnMatchTeamMatchCancel(const PROTO_TEAM::TSM_TEAM_MATCH_CANCEL& answer);
  void OnMatchTeamMatchLeave(const PROTO_TEAM::TSM_TEAM_MATCH_LEAVE&) { Close(); }
  void OnMatchTeamFightStart(const PROTO_TEAM::TSM_TEAM_FIGHT_START&);
  void Close();

  bool ShowModes();
  void ShowMatchTime();
  void ShowVehicle();
  const StdRoomMatchMode* CurrentMode() const;

  CellList<MatchModeProfile> mModes;
  std::shared_ptr<MatchTimeMapDescribe> mCurMatchDescribe;
  Ref<BattleSellUILogic> mBattleSellUI;
  Ref<engine::Label> mTimeLabel;
  GamePlayType mCurGameMatchType = GamePlayType::Single_Game;
  bool mChooses = false;     // the cards are shown
  bool mWaits = false;       // the server has him in its queue: he can't just close the screen
  bool mCounts = false;      // the clock runs
  double mStartTime = 0;
  int mShownSecond = -1;
};
