#pragma once

#include "match/queue/BattleSellUILogic.h"
#include "match/team/TeamRoom.h"
#include "widgets/offers/PVEBattleSellUILogic.h"

#include <cstdint>

struct StdTeamMode;

// The room of teams that fight other teams (MatchDatas::mTeamInfodata).
class MatchTeamUILogic final : public TeamRoom {
public:
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;

  // The player's own place in their team.
  static bool B_IsTeam();  // they are in one, perhaps alone
  static bool IsTeam();    // with others
  static bool OwnerisCaptain();
  static bool OwnerisReady();
  static std::uint32_t GetTeamSelectVehicleID();
  static void DemountVehicle();

private:
  TeamRecord& Team() const override;
  std::string Headline() const override;
  void ShowMore(const ClassLimits& limits) override;
  void Fight() override;
  const StdTeamMode* NextMode() const;
  void OnModeSelection();
  void ShowOffers();
  void OnOffers();
  void JudgAllPlayerIsReady(const ClassLimits& limits);
  void GiveUpTeam(int round);
  void BeginMission(int round);
  bool HasGreenhorns() const;

  Ref<BattleSellUILogic> mBattleSellUI;
  Ref<PVEBattleSellUILogic> mMissionCards;  // instead of them, before a mission
};
