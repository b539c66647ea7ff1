/*
 * Looks up items in the table StdItem by id and builds the texts and picture names that screens
 * show for them. The coloured variants wrap the result of GetItemName in mark-up, so they share
 * its treatment of counts and of unknown ids. GetItemNames joins such names through Listed.
 */
#include "resources/looks/Items.h"

#include "base/Format.h"
#include "base/Utf8.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "rules/activities/Medals.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

namespace UICommonUtil {

std::string GetItemName(std::int64_t id, std::uint32_t count) {
  const StdItem* item = GetMetaData<StdItem>(id);
  if (!item) return {};
  // A count of 0 means "show no number", not "none left".
  return count ? Format("{0} × {1}", L(item->item_name), count) : L(item->item_name);
}

std::string GetItemNameIncludeColor(std::int64_t id, std::string_view color, std::uint32_t count) {
  const std::string name = GetItemName(id, count);
  return name.empty() ? name : Format("[{0}]{1}[-]", color, name);
}

std::string GetItemNameIncludeColor(std::int64_t id, std::uint32_t count) {
  const StdItem* item = GetMetaData<StdItem>(id);
  return item ? GetItemNameIncludeColor(id, Quality16Color(item->item_quality), count) : "";
}

std::string GetItemNameIncludeColorByLegionLog(std::int64_t id, std::uint32_t count) {
  const StdItem* item = GetMetaData<StdItem>(id);
  return item ? GetItemNameIncludeColor(id, Quality16ColorByLegionLog(item->item_quality), count) : "";
}

std::string GetItemNames(const std::vector<ItemCount>& goods) {
  std::string all;
  for (const ItemCount& one : goods) {
    // One piece is named without a number, hence the 0 in place of a count of 1.
    const std::string name = GetItemName(one.id, one.count > 1 ? std::uint32_t(one.count) : 0);
    all = Listed(all, name);
  }
  return all;
}

std::string Listed(const std::string& names, const std::string& next) {
  return names.empty() ? next : Format("{0}, {1}", names, next);
}

std::string BuyQuestion(const ItemCount& price, const std::string& goods) {
  return Format(L("ID_Shop_BuyNamed"), goods, price.count, GetItemName(price.id));
}

std::string GetItemIcon(std::int64_t id) {
  const StdItem* item = GetMetaData<StdItem>(id);
  return item ? GamePathHelper::GetIconPath(item->item_icon) : "";
}

std::string MedalIcon(int medal) {
  const int kind = medal - int(kFirstMedal);
  // `kind` counts from 0 but the sprites from 1: kFirstMedal itself gives "gx_cl1".
  return kind >= 0 && kind < int(kMedalKinds) ? Format("gx_cl{0}", kind + 1) : "";
}

// The path doesn't tell the item's id, so the icon paths of the items are built and compared one
// after the other. The test of the folder spares other pictures this walk through the table. If
// items share an icon, the first one found names it.
std::string GetIconMark(std::string_view path) {
  if (!path.starts_with("GUI/Icons/")) return {};
  for (const StdItem& item : GetMetaDataMap<StdItem>())
    if (GamePathHelper::GetIconPath(item.item_icon) == path) {
      const std::string name = L(item.item_name);
      std::size_t end = 0;
      // `end` counts bytes, and a character may take several in UTF-8, so a fixed length of 1
      // could cut one apart.
      if (!name.empty()) NextCharacter(name, end);
      return name.substr(0, end);
    }
  return {};
}

}  // namespace UICommonUtil
