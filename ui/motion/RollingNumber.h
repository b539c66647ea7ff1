#pragma once

#include "engine/ui/label.h"

#include <cstdint>
#include <string>

// Counts a label from the number that it shows to another one:
//
//   RollingNumber::Roll(mGold, 1200);
//   RollingNumber::Roll(mPoints, 40, L("ID_Points") + ": {0}");
class RollingNumber : public engine::Component {
public:
  static constexpr std::string_view kName = "RollingNumber";

  static void Roll(const Ref<engine::Label>& label, std::uint64_t number, std::string format = "{0}");
  static void Show(const Ref<engine::Label>& label, std::uint64_t number);  // at once

  void OnUpdate() override;

private:
  void Write();

  std::uint64_t mFrom = 0, mTo = 0, mShown = 0;
  float mPart = 1;  // of the way
  std::string mFormat, mWritten;
};
