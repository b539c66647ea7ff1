#pragma once

#include "social/guild/screens/GuildScreen.h"
#include "ui/WidgetHelper.h"
#include "widgets/count/CountControler.h"

#include <array>

// One end of a range.
class LegionFilterFindCountControler : public CountPicker {
public:
  LegionFilterFindCountControler() : CountPicker(1) {}
  // The text stays, since the player may be typing it.
  void RefrshMinCount(std::int64_t count) {
    mMinCount = count;
    UIHelper::SetButtonEnabled(mDisButton, mItemCount > mMinCount);
  }
  void RefrshMaxCount(std::int64_t count) {
    mMaxCount = count;
    UIHelper::SetButtonEnabled(mAddButton, mItemCount < mMaxCount);
  }
  void Set(std::int64_t count) { Pick(count); }
};

// What kind of guild the player looks for. The screen below shows those that fit.
class LegionFilterFindSubUI final : public GuildWindow {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;

private:
  void UpdateCountControler(std::uint32_t);
  void OnClickFilterFind();

  struct Range {
    LegionFilterFindCountControler lowest, highest;
  };
  std::array<Range, 4> ranges_;  // by the rows of StdlegionConditions
  bool mayRefresh_ = false;      // else the pickers are being filled
};
