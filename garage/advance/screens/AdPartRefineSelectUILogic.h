#pragma once

#include "state/garage/advance/AdvancePartParam.h"
#include "widgets/attributes/AttributeResults.h"

// Ten refinings of an advance part, of which the player keeps one.
class AdPartRefineSelectUILogic : public AttributeResults {
public:
  void ShowUI(const Param& param) override;  // AdvancePartParam

  // Locks an attribute, or frees it. One must stay free.
  static void SwitchLock(const AdvanceParts::Part& part, AdvanceParts::Work work, int place);

private:
  std::string Owner() const override { return Part().AdvencePartID; }
  std::vector<AttributeData> Current() const override;
  std::optional<Items> Price() const override;
  std::string Replaces() const override;
  void Roll() override;
  void Keep(std::uint32_t index) override;
  void SwitchLock(int place) override { SwitchLock(Part(), AdvanceParts::Work::Refine, place); }

  AdvanceParts::Part Part() const { return mShown.Mounted().value_or(AdvanceParts::Part()); }
  void ShowRefined();

  AdvancePartParam mShown;
};
