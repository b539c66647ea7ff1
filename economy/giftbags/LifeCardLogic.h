#pragma once

#include "economy/giftbags/MonthCardUILogic.h"
#include "widgets/offers/VehicleIn.h"

class ChargeEquipPreViewLogic;
struct Stdmultiselect;

// The lifetime card with a vehicle, which can be viewed and test-driven before the purchase.
class LifeCardLogic final : public CardScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClickTryOut();
  std::shared_ptr<CardPanel> mCard;
  std::shared_ptr<VehicleIn> mVehicle;
  AnswerWait mTrying;
};

// Permanent cards whose owner chooses one set of weapons.
class EquipLifeCardUILogic : public CardScreen {
public:
  EquipLifeCardUILogic() : EquipLifeCardUILogic(Cards::kWeapons) {}
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  explicit EquipLifeCardUILogic(std::string_view card) : mName(card) {}

private:
  class EquipChoiceItem;
  void OnClickLookEquip(std::uint32_t set);

  const std::string_view mName;
  std::shared_ptr<CardPanel> mCard;
  CellList<EquipChoiceItem> mChoices;
  Ref<ChargeEquipPreViewLogic> mPreview;
};

class Welfare198LifeCardUILogic final : public EquipLifeCardUILogic {
public:
  Welfare198LifeCardUILogic() : EquipLifeCardUILogic(Cards::kBestWeapons) {}
};
