#pragma once

#include "ui/LooseCell.h"

#include <cstdint>
#include <limits>
#include <string>

// Counts down to a moment of the server's clock, by itself, as long as it is seen. It is a `Countdown` or a
// `CountdownDigits` in the layout, or any label:
//
//   std::shared_ptr<Countdown> mLeft;                  need("Left", mLeft);
//   mLeft->OnEnd = {this, &MineUILogic::ReloadDatas};
//
//   mLeft->Until(bag.EndTime);                         // Unix seconds; 0 or kNever: nothing is shown
//   mLeft->Until(bag.EndTime, "ID_ClosesIn");          // a text with a gap for the time
class Countdown : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override;

  // The end of events that have none.
  static constexpr std::int64_t kNever = std::numeric_limits<std::uint32_t>::max();

  void Until(std::int64_t unixTime, std::string text = {});
  void UntilChangeOf(std::uint32_t event);  // its start, then its end (ActivityDatas::EndOf)
  std::int64_t Left() const;                // seconds, at least 0
  VoidFunctionCallback OnEnd;               // once for each moment, never from within `Until`

  static std::string TextOf(std::int64_t seconds);  // "3 d 07:42:10", "07:42:10"

private:
  class Tick;
  void Refresh();
  void ShowDigits(const char* place, std::int64_t value);

  std::int64_t mUntil = 0;
  std::string mText;
  bool mEnded = true;  // and the callback has been called
  bool mComes = true;  // it has just appeared: its digits spin before they settle
};
