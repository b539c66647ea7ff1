#pragma once

#include "engine/routine.h"
#include "net/wait/AnswerWait.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/growth/CostView.h"

#include <array>
#include <optional>

// Builds vehicles from parts that the player finds. A claw moves each from the belt to its place; six parts complete an
// order, which gives pieces of the vehicle.
class VehicleFactoryUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  class FactoryGroupItem;
  class FactoryPartsItem;
  using Found = std::vector<PROTO_VEHICLE_FACTORY::TSALVAGE>;
  enum class Step { None, Begin, Search, Finish, Exchange };

  Step Next() const;  // the next possible action
  void SetOnShowVehicle(std::span<const std::uint32_t> parts);
  void SetProgress();
  void SetButtons();
  std::string ExchangeText() const;

  void SelectFactory(std::uint32_t factory);
  void OnSeekClick();
  void OnStartBtnClick();
  void OnFinalAwardClick();

  // The claw and the belt (FactorySalvage.cpp).
  void SetMaterials(const Found& found);
  void TakeToItsPlace(engine::Routine& steps, int slot, std::uint32_t place);
  void Glide(engine::Routine& steps, std::vector<Ref<engine::Node>> together, engine::Vec2 to, double seconds);
  void OnFinishedAVehicle(engine::Routine& steps);
  void StopSalvage();

  CellList<FactoryGroupItem> mGroupItemList;
  CellList<PublicItemUI> mAwardItemList;
  std::array<std::shared_ptr<FactoryPartsItem>, 4> mPartsItemList;  // the objects on the conveyor belt
  std::shared_ptr<CostView> mFind;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  AnswerWait mAnswer;                       // orders, searches and exchanges are requested once
  std::optional<engine::Routine> mSalvage;  // runs while the claw moves something
  Found mFound;                             // what it moves
};
