/*
 * Chooses the path of the picture for an item or a gift bag, and gives an empty path where there
 * is none to show.
 */
#include "state/garage/items/ItemPicture.h"

#include "core/util/AssetLoads.h"
#include "resources/GamePathHelper.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "tables/rows_item.h"

std::string PictureOfItem(const StdItem& item) {
  // Must come before the test for an empty icon, or paints without an icon would get no picture.
  if (const StdPaint* paint = PaintOf(item)) return PaintUIHelper::GetPaintPicture(*paint);
  if (item.item_icon.empty()) return {};
  return item.membertype > 0 ? GamePathHelper::GetMemberPath(item.item_icon)
                             : GamePathHelper::GetStdItemIconPath(&item);
}

std::string PictureOfBag(const std::string& name) {
  const std::string path = GamePathHelper::GetFlashGiftTexturePath(name);
  return !name.empty() && AssetLoads::Exists<engine::Texture>(path) ? path : std::string();
}
