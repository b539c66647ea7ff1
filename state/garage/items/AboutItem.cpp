#include "state/garage/items/AboutItem.h"

#include "base/Format.h"
#include "rules/garage/PaintRules.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "ui/language/StringMessageLoc.h"

// The table can't name new texts: servers also send it to games of the last release, which lack them.
std::string AboutItem(const StdItem& item) {
  const StdPaint* paint = PaintOf(item);
  if (!paint) return L(item.item_desc);
  std::string only = PaintUIHelper::GetExtraName(*paint);
  if (only.empty() && paint->type > kPaintsOfParts) only = PaintUIHelper::GetPaintTypeName(EPaintType(paint->type));
  return only.empty() ? L(item.item_desc) : Format(L("ID_Paint_Extra"), only);
}
