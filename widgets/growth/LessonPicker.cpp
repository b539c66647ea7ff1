/*
 * Lets the player pick amounts of the materials that teach one thing, and adds up the experience
 * they give. Show lists the matching items, a cell reports each new count through
 * AddDelbutHandler, and the picker passes that on as OnPicked. The panel then asks for Exp, Picked
 * and Price, works out the level and hands it back through ShowLevel. Update has to be called
 * regularly after that, as it moves the bar towards the new value.
 */
#include "widgets/growth/LessonPicker.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "rules/economy/ItemKind.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "widgets/items/GoodsSourceParam.h"

#include <algorithm>

void LessonItem::LoadUI() {
  need("Item", mItem);
  mItem->SetItemClickCallBack({this, &LessonItem::OnTapped});
  need("Picker", mPicker, CountPicker::CountChanged{this, &LessonItem::OnPicked});
}

void LessonItem::Init(const std::uint32_t& item) {
  // Limited to the highest int, because the picker takes the count as one.
  const std::uint32_t owned = std::uint32_t(std::min<std::int64_t>(ItemManager::HowMany(item), INT32_MAX));
  mItemdata = ItemData::CreatItemData(item, owned);
  mPicker.ReloadDatas(int(owned));
  mItem->Init(mItemdata, 0, UICommonUtil::Ink("text"));
}

void LessonItem::Pick(std::uint32_t count) {
  mPicker.ReloadDatas(int(mPicker.GetItemMaxCount()), int(count));
  ShowPicked();
}

void LessonItem::ShowPicked() {
  const std::uint32_t count = mPicker.GetItemCount();
  mItem->Init(mItemdata, int(count), UICommonUtil::Ink(count ? "accent" : "text"));
}

// The tile says by itself where to get more of what the player has.
void LessonItem::OnTapped(const std::shared_ptr<ItemData>& item) {
  if (!item->mItem.Num) UISubsystem::ShowGoodsSource({{ItemData::CreatItemData(item->ItemStdID(), 1)}, {}});
}

void LessonItem::OnPicked(std::uint32_t) {
  // The tile shows the new count before the listeners hear of it.
  ShowPicked();
  AddDelbutHandler();
}

void LessonPicker::LoadUI() {
  // OnPicked is looked up when a count changes, so the panel can set it after the picker has been
  // loaded.
  mItems.OnNew([this](LessonItem& cell) { cell.AddDelbutHandler = {*this, [this] { OnPicked(); }}; });
  need("LessonGrid", mItems);
}

void LessonPicker::Show(bool keepsPicked) {
  std::vector<std::uint32_t> items;
  for (const StdItem& row : GetMetaDataMap<StdItem>())
    if (Teaches(&row)) items.push_back(std::uint32_t(row.id));
  // By id, so the front one becomes mSimplest. It has to be read before the list is moved into the
  // grid.
  std::ranges::sort(items);  // the simplest first
  mSimplest = items.empty() ? 0 : items.front();
  mHasNone = std::ranges::none_of(items, [](std::uint32_t item) { return ItemManager::HowMany(item) > 0; });
  mItems.Show(std::move(items), [keepsPicked](LessonItem& cell, const std::uint32_t& item) {
    // Read before Init, which loads the picker anew.
    const std::int64_t picked = keepsPicked ? cell.Picked().count : 0;
    cell.Init(item);
    if (picked) cell.Pick(std::uint32_t(picked));
  });
}

std::optional<Items> LessonPicker::Price() const {
  // Without any material the price is one of the simplest item, which the player lacks, so the
  // button can point to its sources. Otherwise the price is empty once the picks give experience,
  // and null while they give none.
  if (mHasNone) return Items{{mSimplest, 1}};
  return Exp() ? std::optional(Items()) : std::nullopt;
}

// Has an entry for each cell, also for those with a count of 0.
Items LessonPicker::Picked() const {
  Items picked;
  mItems.Each([&picked](LessonItem& cell, int) { picked.push_back(cell.Picked()); });
  return picked;
}

bool LessonPicker::Teaches(const StdItem* item) const {
  return IsOfType(item, EStdItemType::Material) && item->item_to_param1 == mTeaches;
}

// Two items worth 100 and three worth 500 make 1700. The count is widened first, so the product is
// calculated in 64 bits.
std::int64_t LessonPicker::Exp() const {
  std::int64_t exp = 0;
  for (const ItemCount& one : Picked())
    if (const auto* row = GetMetaData<StdItem>(one.id); Teaches(row))
      exp += row->item_to_param2 * std::int64_t(one.count);
  return exp;
}

void LessonPicker::ShowLevel(int now, int next, float share, int highest) {
  const bool full = next >= highest;
  UpdateActive("LevelItems", now < highest);
  mItems.Each([full](LessonItem& cell, int) { cell.SetFull(full); });
  UpdateLabel("LevelNow", std::to_string(now));
  UpdateLabel("AddLevel", next > now ? Format("+{0}", next - now) : "");
  // Level 3 with a share of 0.4 becomes 3.4. At the highest level the share is dropped, so the bar
  // ends exactly there.
  mBar.To(float(next) + (full ? 0 : share), highest);
}

void LessonPicker::Jump() {
  mBar.Jump();
  ShowExp();
}

void LessonPicker::Update(float seconds) {
  if (mBar.Step(seconds)) ShowExp();
}

void LessonPicker::ShowExp() { UpdateFillAmount(Find<engine::Sprite>("NextExpLine"), mBar.Share()); }
