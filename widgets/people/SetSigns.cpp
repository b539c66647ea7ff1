/*
 * Turns the ids of a player's vehicle sets into a row of icons, leaving out ids without a table
 * row and sets without an icon.
 */
#include "widgets/people/SetSigns.h"

#include "resources/GamePathHelper.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/Screen.h"
#include "ui/WidgetHelper.h"

class SetSigns::Sign : public Cell<> {
public:
  using Cell<>::Cell;
  void Show(const StdCollection* set) {
    UIHelper::UpdateTexture(RootObj->Get<engine::Picture>(), GamePathHelper::GetIconPath(set->icon));
  }
};

void SetSigns::Show(const Ref<engine::Node>& row, const std::vector<std::uint32_t>& sets) {
  if (!row) return;
  // Binds the list only when the node differs from the last one, so redrawing the same player row
  // skips this.
  if (row != mRow) mSigns.Take(mRow = row);
  std::vector<const StdCollection*> known;
  for (const std::uint32_t id : sets)
    if (const auto* set = GetMetaData<StdCollection>(id); set && !set->icon.empty()) known.push_back(set);
  mSigns.Show(std::move(known), &Sign::Show);
}
