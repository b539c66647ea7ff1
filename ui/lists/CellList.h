#pragma once

#include "ui/cells.h"
#include "ui/lists/UIWrapContentEx.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

// What CellList does for every class of cells.
class CellHolder : public Tracked {
public:
  // A `list` has cells for visible entries only, a `grid`, `row` or `col` one for each entry. All are copies of the
  // first child. A `scroll` can be used instead of its content. With a name, such as "sourceItem_{0}", the copies in a
  // grid, row or column are named that way with their numbers.
  void Take(Ref<engine::Node> object, std::string_view names = {});

  void Refresh();  // fills the cells again with what they have
  int Count() const { return mCount; }
  Ref<UIWrapContentEx> List() const { return mList; }  // none in a grid, row or column

protected:
  using Made = std::shared_ptr<IUIWrapItem>;
  using Fill = std::function<void(IUIWrapItem& cell, int index)>;
  using Make = Made (*)(const Ref<engine::Node>& object);

  void Show(int count, Make make, Fill fill, const WrapReload& options);
  // Plays those cells out, and then calls with whether there were any; at once when there were none. Of several calls
  // the last one counts.
  void Leave(const std::function<bool(int index)>& gone, std::function<void(bool left)> then);
  // The cells slide to their places from where they were seen, while others have left. `lines`: by how many a cell was
  // further down the list. `scrolled`: Scrolled() before.
  void CloseGap(const std::function<int(int index)>& lines, float scrolled);
  float Scrolled() const;                // units from the start of the list
  std::shared_ptr<const void> mShown;    // the data
  void ForEach(const Fill& call) const;  // cell that shows an entry
  std::function<void(IUIWrapItem& cell)> mOnNew;

private:
  Made New(const Ref<engine::Node>& object) const;

  Ref<UIWrapContentEx> mList;
  Ref<engine::Node> mParent, mTemplate;
  std::vector<Made> mCells;
  Make mMake = nullptr;
  Fill mFill;
  std::string mNames;
  int mCount = 0;
  std::vector<Ref<engine::Node>> mLeaving;
  std::function<void(bool left)> mThen;
};

// Shows data in equal cells, however many there are:
//
//   CellList<PublicRewardItem> mItems;
//
//   need("ItemWrap", mItems);
//   mItems.Show(rewards, &PublicRewardItem::ShowReward);
//
// The list keeps the data, and so may the cells: by reference until the next Show. A lambda may take the entry's index
// too:
//
//   mItems.Show(mails, [this](MailItem& cell, const Mail& mail, int index) { cell.Show(mail, index == mChosen); });
//
// The view goes back to the start; with `kKeepPlace` as third argument it stays.
template <class Cell> class CellList : public CellHolder {
public:
  template <class Data, class F> void Show(std::vector<Data> all, F fill, const WrapReload& options = {}) {
    const int count = int(all.size());
    const auto data = std::make_shared<const std::vector<Data>>(std::move(all));
    mShown = data;
    CellHolder::Show(
        count, &New,
        [data, fill](IUIWrapItem& cell, int index) {
          const Data& entry = (*data)[std::size_t(index)];
          if constexpr (std::is_invocable_v<const F&, Cell&, const Data&, int>)
            std::invoke(fill, static_cast<Cell&>(cell), entry, index);
          else
            std::invoke(fill, static_cast<Cell&>(cell), entry);
        },
        options);
  }
  void Clear() { CellHolder::Show(0, &New, {}, {}); }

  // Shows the same data after a change, without scrolling. Cells whose entries are gone leave first, by the layout's
  // tweens of group 11; those of group 12 then let the others close the gap, in a `list` from wherever they were.
  // Always the same type of data.
  template <class Data, class F> void Renew(std::vector<Data> all, F fill) {
    const auto before = std::static_pointer_cast<const std::vector<Data>>(mShown);
    const auto gone = [&](int index) {
      return before && std::size_t(index) < before->size() &&
             std::ranges::find(all, (*before)[std::size_t(index)]) == all.end();
    };
    std::function<void(bool)> then = [this, before, all, fill](bool left) {
      const float scrolled = Scrolled();
      Show(all, fill, {.isResetPosition = false, .isAllowRefrshSv = true});
      if (!left) return;
      const auto lines = [&](int index) {
        const auto old = std::ranges::find(*before, all[std::size_t(index)]);
        return old == before->end() ? 0 : int(old - before->begin()) - index;
      };
      CloseGap(lines, scrolled);
    };
    Leave(gone, std::move(then));
  }

  // Called once for each new cell: connect its callbacks there. Set it before the first Show.
  void OnNew(std::function<void(Cell& cell)> call) {
    mOnNew = [call = std::move(call)](IUIWrapItem& cell) { call(static_cast<Cell&>(cell)); };
  }
  // Calls with every cell that shows an entry, and that entry's index.
  void Each(const std::function<void(Cell& cell, int index)>& call) const {
    ForEach([&call](IUIWrapItem& cell, int index) { call(static_cast<Cell&>(cell), index); });
  }

private:
  static Made New(const Ref<engine::Node>& object) {
    if constexpr (std::is_constructible_v<Cell, int, Ref<engine::Node>>)
      return MakeCell<Cell>(0, object);  // cells with an id
    else
      return MakeCell<Cell>(object);
  }
};

inline constexpr WrapReload kKeepPlace{.isResetPosition = false, .isAllowRefrshSv = true};
