/*
 * Small helpers that show objects, round numbers for display and rank tasks; none keeps any state.
 */
#include "ui/ObjectUtil.h"

#include <cmath>

bool UICommonUtil::SetActive(const Ref<engine::Node>& obj, bool active) {
  if (!obj || obj->ActiveSelf() == active) return false;
  obj->SetActive(active);
  return true;
}

void UICommonUtil::SetScale(const Ref<engine::Node>& obj, bool shown) {
  SetScale(obj, shown ? engine::kOne : engine::Vec3());
  // An object may have been switched off by other means, and then its scale alone wouldn't show
  // it.
  if (shown) SetActive(obj, true);
}

float UICommonUtil::GetFloatValue(float value, int decimalCount) {
  // For one decimal the step is 0.04: 1.28 becomes 1.24 and rounds to 1.2, while 1.295 becomes
  // 1.255 and rounds to 1.3.
  const float step = float(4 / std::pow(10.0, decimalCount + 1));
  const double scale = std::pow(10.0, decimalCount);
  return float(std::nearbyint(double(value - step) * scale) / scale);  // rounds halves to even
}

int UICommonUtil::GetSortIDByStatus(int status, int sort) {
  constexpr int kAfter[] = {200, 100, 300};  // in progress, claimable, rewarded
  return sort + (status >= 0 && status < int(std::size(kAfter)) ? kAfter[status] : 0);
}
