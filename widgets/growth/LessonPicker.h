#pragma once

#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/Prices.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/count/CountControler.h"
#include "widgets/growth/LevelBar.h"
#include "widgets/items/PublicItemUI.h"

#include <optional>

// One kind of learning material, and how much of it to use.
class LessonItem : public Cell<> {
public:
  using Cell<>::Cell;
  VoidFunctionCallback AddDelbutHandler;  // another number

  void LoadUI() override;
  void Init(const std::uint32_t& item);
  void Pick(std::uint32_t count);  // as many as the player has, without calling AddDelbutHandler
  void SetFull(bool full) { mPicker.RefreshSelectAddBtnUpper(full); }  // they can't learn more
  ItemCount Picked() const { return {mItemdata->mItem.ItemStdID, mPicker.GetItemCount()}; }

private:
  void OnPicked(std::uint32_t);
  void OnTapped(const std::shared_ptr<ItemData>& item);
  void ShowPicked();
  std::shared_ptr<ItemData> mItemdata;
  std::shared_ptr<PublicItemUI> mItem;
  SelectInputControler mPicker;
};

// The player chooses learning material, and sees the resulting progress. A GrowthPanel's layout contains the widgets
// (MemberLevelUpExpend.ui); the panel requests all of them at once:
//
//   need("More", mLessons, PROTO_ITEMPACK::ItemType_MemberExp);
//   mLessons->OnPicked = {this, &MemberLevelUpExpend::OnAddDelBtnhandle};
//   mLessons->Show();
class LessonPicker : public Cell<> {
public:
  LessonPicker(Ref<engine::Node> object, PROTO_ITEMPACK::ItemType teaches)
      : Cell<>(std::move(object)), mTeaches(teaches) {}
  VoidFunctionCallback OnPicked;

  void LoadUI() override;
  void Show(bool keepsPicked = false);  // all items that teach this
  std::int64_t Exp() const;             // of all that is picked
  Items Picked() const;
  // For the panel's button: the cost is what was selected. Players who have no material are told where to get the
  // simplest one.
  std::optional<Items> Price() const;

  // From one level to another; `share`: of the way to the next one, which from the highest there isn't.
  void ShowLevel(int now, int next, float share, int highest);
  void Jump();                 // sets the bar without an animation
  void Update(float seconds);  // the bar follows the selected items

private:
  bool Teaches(const StdItem* item) const;
  void ShowExp();
  const PROTO_ITEMPACK::ItemType mTeaches;
  CellList<LessonItem> mItems;
  std::uint32_t mSimplest = 0;
  bool mHasNone = false;
  LevelBar mBar;
};
