#pragma once

#include "net/wait/AnswerWait.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ReadingTime.h"
#include "widgets/items/PublicItemUI.h"

// On the garage's page: resets a vehicle to its first rank, or breaks it down. The player gets back much of what they
// spent on it.
class VehicleDestoryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // AVehicle
  void ReloadDatas() override;
  bool IsOutdated() const override;  // the server has done it
  bool IsHidePreUI() const override { return false; }

private:
  enum class DestoryType { Recycle, Destory };

  void OnRecycleUI();
  void OnDestoryUI();
  void OnBreak();
  void OnReceiveDeleteVe(std::uint32_t id);
  void OnReceiveUpdate(const VehicleUpdate& update);
  void OnReconnected();

  DestoryType curType_ = DestoryType::Destory;
  VehicleDatas::Vehicle data_;
  ReadingTime readingTime_;
  AnswerWait answer_;
  CellList<PublicItemUI> listItemUI_;
};
