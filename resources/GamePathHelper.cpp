#include "resources/GamePathHelper.h"

#include "base/Format.h"
#include "base/Number.h"
#include "tables/rows_item.h"
#include "ui/language/IsChinese.h"

namespace GamePathHelper {
std::string Place::operator()(std::string_view name) const { return Format(pattern, name); }

std::string GetSoundPath(std::string_view SoundPath) {
  if (SoundPath.empty() || SoundPath.find("Sounds/") != SoundPath.npos) return std::string(SoundPath);
  return "Sounds/" + std::string(SoundPath);
}

// From level 11 on the pictures contain words.
std::string GetBigVipIcon(std::string_view lv) {
  const bool words = ReadNumber<int>(lv).value_or(0) >= 11;
  return Format("GUI/Icons/BigVipIcon/IconVipX_{0}{1}", lv, words && !IsChinese() ? "_hw" : "");
}

std::string GetStdItemIconPath(const StdItem* stdItem) {
  if (!stdItem) return {};
  const bool member = stdItem->item_type == 3 && stdItem->item_to_param1 == 9;
  return (member ? GetMemberPath : GetIconPath)(stdItem->item_icon);
}

}  // namespace GamePathHelper
