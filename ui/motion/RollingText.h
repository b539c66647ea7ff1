#pragma once

#include "engine/ui/label.h"

#include <string>

// Counts a label to another text if only one number differs: from "54.8 km/h" to "57 km/h". Other texts appear at once.
//
//   RollingText::Roll(mValue, "57 km/h");
class RollingText : public engine::Component {
public:
  static constexpr std::string_view kName = "RollingText";

  static void Roll(const Ref<engine::Label>& label, std::string text);
  static void Show(const Ref<engine::Label>& label, std::string text);  // at once, whatever differs

  void OnUpdate() override;

private:
  bool Begin(const std::string& from);

  std::string mText, mBefore, mAfter;  // the new text, and what is around its number
  double mFrom = 0, mTo = 0;
  int mDecimals = 0;
  float mPart = 1;  // of the way
};
