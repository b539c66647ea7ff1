#include "resources/GamePathHelper.h"

#include "base/Format.h"
#include "base/Number.h"
#include "rules/economy/ItemKind.h"
#include "ui/language/IsChinese.h"

namespace GamePathHelper {
// Without a name there is no path: rows of tables needn't name a picture.
std::string Place::operator()(std::string_view name) const { return name.empty() ? "" : Format(pattern, name); }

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
  const bool commander = TurnsInto(stdItem, PROTO_ITEMPACK::ItemType_Commander);
  return (commander ? GetMemberPath : GetIconPath)(stdItem->item_icon);
}

}  // namespace GamePathHelper
