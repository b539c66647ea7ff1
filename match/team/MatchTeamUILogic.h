#pragma once

#include "match/queue/BattleSellUILogic.h"
#include "match/team/TeamRoom.h"
#include "ui/controls/WidgetDropDown.h"
#include "widgets/offers/PVEBattleSellUILogic.h"

#include <cstdint>
#include <vector>

struct StdTeamMode;

// The room of teams that fight other teams (MatchDatas::mTeamInfodata).
class MatchTeamUILogic final : public TeamRoom {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;
  bool IsOutdated() const override;

  // The player's own place in their team.
  static bool IsTeam();  // with others
  static bool OwnerisCaptain();
  static bool OwnerisReady();

  void StopCountdown();  // after which a ready team acts without its captain

  // ---- Nothing in the game calls what follows.
  static bool B_IsTeam();  // the player is in a team, perhaps alone

protected:
  void OnUpdate(float seconds) override;

private:
  TeamRecord& Team() const override;
  void ShowMore(const ClassLimits& limits) override;
  void Fight() override;
  std::vector<const StdTeamMode*> Modes() const;
  void ShowModes();
  void OnModeSelection();
  void OnMode(const std::string&, int mode);
  void ShowOffers();
  void OnOffers();
  bool JudgAllPlayerIsReady(const ClassLimits& limits) const;
  void ActForCaptain();
  bool HasGreenhorns() const;

  bool mOffers = false;  // were open when another screen covered this one
  bool mAllReady = false;
  double mActsAt = 0;   // Clock::Now() at which a ready team acts without its captain; 0: it waits
  int mShownLeft = -1;  // seconds until then

  Ref<WidgetDropDown> mModes;
  Ref<BattleSellUILogic> mBattleSellUI;
  Ref<PVEBattleSellUILogic> mMissionCards;  // instead of them, before a mission
};
