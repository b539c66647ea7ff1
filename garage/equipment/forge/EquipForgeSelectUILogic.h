#pragma once

#include "state/garage/equipment/EquipPlaceParam.h"
#include "widgets/attributes/AttributeResults.h"

// Ten forgings of one slot, of which the player keeps one.
class EquipForgeSelectUILogic : public AttributeResults {
public:
  void ShowUI(const Param& param) override;  // EquipPlaceParam

private:
  std::string Owner() const override;
  std::vector<AttributeData> Current() const override;
  std::optional<Items> Price() const override;
  std::string Replaces() const override;
  void Roll() override;
  void Keep(std::uint32_t index) override;
  void ShowForged();

  EquipPlaceParam mShown;
};
