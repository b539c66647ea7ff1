#pragma once

#include "state/social/people/OtherRoleInfo.h"
#include "tables/enums.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <array>
#include <memory>
#include <string>

class ChangeCountryFlagLogic;
class ChangeNameLogic;
class SeasonLadderAwardUILogic;
class UserMilitaryAwardLogic;

// A player's statistics for a class of vehicles.
struct VehicleStatics {
  EVehicleType type = EVehicleType::Vehicle_Razi;
  std::uint32_t vehicles = 0, battles = 0, wins = 0;
};
class VehicleStaticsItem : public Cell<VehicleStatics> {
public:
  using Cell<VehicleStatics>::Cell;
  void ReloadDatas(VehicleStatics done) override;
};

struct StatisticsFigure {
  const char* name = "";  // text id
  std::string value;
};
class StatisticsItem : public Cell<StatisticsFigure> {
public:
  using Cell<StatisticsFigure>::Cell;
  void ReloadDatas(StatisticsFigure figure) override;
};

// The profile of a player: the one whose role is the parameter, or else the player themselves, who can change their
// name, country and hall here.
class UserInfoUILogic final : public Screen {
public:
  bool EnableGameCamera() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void OnSyncFunctionSwitchState() override;

protected:
  bool IsNeedSyncServerFunctionSwitch() const override { return true; }

private:
  bool IsOwn() const { return otherRoleID_.empty(); }
  void OnPerson(const std::string& role);
  void ShowPerson(const OtherRoleInfo& who);
  void ShowRank(std::uint32_t rank);
  void ShowLadder(const OtherRoleInfo& who);
  void RefreshCountryFlag(std::uint32_t country);
  void OnReceiveChangeNameResult();
  void OnReceiveChangeCountryResult();

  std::string otherRoleID_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrency_;
  Ref<UserMilitaryAwardLogic> militaryAwards_;
  Ref<SeasonLadderAwardUILogic> ladderAwards_;
  Ref<ChangeNameLogic> changeNameLogic_;
  Ref<ChangeCountryFlagLogic> changeFlagLogic_;
  CellList<VehicleStaticsItem> vehicleList_;
  std::array<CellList<StatisticsItem>, 2> statistics_;  // side by side
};
