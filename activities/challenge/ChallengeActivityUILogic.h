/*
 * Declares the screen of the peak event, whose state is a selected day plus two lists of cells,
 * for days and for tasks. Beside them it keeps copies of what is on display, so that freshly read
 * values can be compared with the drawn ones. Whether the screen is out of date is not stored but
 * asked of ChallengeActivityManger at each call.
 */
#pragma once

#include "activities/challenge/ChallengeGetVehicleUILogic.h"
#include "lobby/showroom/PreviewController.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/PriceButton.h"
#include "widgets/offers/VehicleIn.h"

#include <memory>
#include <string>

// The peak event: its days, the tasks of the selected day, and the vehicle for them.
class ChallengeActivityUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  void EverySecond() override;
  bool IsOutdated() const override { return ChallengeActivityManger::Ins().IsOver(); }

private:
  struct Hours {  // what changes with the time alone
    std::uint32_t day = 0;
    bool plays = false, lends = false;
    // The defaulted comparison covers every field, so one added to Hours takes part by itself: {2,
    // true, false} and {2, true, true} differ.
    bool operator==(const Hours&) const = default;
  };
  static Hours HoursNow();
  // Both cell types are only declared here; code that uses the members of their lists needs the
  // full definitions first.
  class TaskDayCard;
  class TaskCardItem;
  void ChooseDay(std::uint32_t day);
  void ShowVehicle();
  void OnRentVehicleClick();
  void OnReceiveAddVe(std::uint32_t vehicle);
  void OnReceiveVehicleUpdate(std::uint32_t vehicle);
  void ShowLent(std::uint32_t vehicle);
  static std::string TipOf(std::uint32_t day);

  std::uint32_t selectDayIndex_ = 1;
  Hours hours_;              // as displayed
  std::int64_t orders_ = 0;  // as displayed
  CellList<TaskDayCard> dayCards_;
  CellList<TaskCardItem> taskCards_;
  std::shared_ptr<VehicleIn> vehicle_;
  std::shared_ptr<PriceButton> buyButton_, ordersButton_;
  AnswerWait wait_;
  PreviewController preview_;
  Ref<ChallengeGetVehicleUILogic> lent_;
  std::unique_ptr<PlayerCurrencyUI> playerCurrencyUI_;
};
