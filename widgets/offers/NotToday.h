#pragma once

#include "ui/LooseCell.h"

#include <string>
#include <string_view>

// "Don't show again today", on a screen that opens by itself: a `toggle "ID_TodayDontShow"` in the layout.
//
//   std::shared_ptr<NotToday> mNotToday;                                need("Toggle", mNotToday);
//   mNotToday->Show("PrefsType_PopWelfare", mSource == kPopUp);          // hidden when the player has opened it
//
// The code that opens the screen asks `NotToday::IsSet("PrefsType_PopWelfare")` first.
class NotToday : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;
  void Show(std::string setting, bool shown = true);

  static bool IsSet(std::string_view setting);
  // Asks `question`, unless the player has ticked the box today; then `yes` runs at once.
  static void Ask(std::string setting, std::string question, VoidFunctionCallback yes);

private:
  std::string mSetting;
};
