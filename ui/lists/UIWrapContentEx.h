#pragma once

#include "engine/ui/scroll/scroll_list.h"
#include "ui/lists/IUIWrapItem.h"

#include <memory>
#include <vector>

enum class EWrapDirection : std::int32_t { LeftToR, TopToB, RightToL, BottomToT };

// What a reload may ask for besides.
struct WrapReload {
  int uiShowCount = 0;          // cells to keep at least; the view may need more
  int rowOrColumnLimit = 0;     // cells per line; 0: as in the layout
  bool isResetPosition = true;  // only counts with isAllowRefrshSv; without that every reload goes back to the start
  int startIndex = 0;           // the entry to open at
  bool isForceRefresh = false;  // cells that were hidden get new wrappers
  bool isAllowRefrshSv = false;
};

// The list of nearly every lobby screen. The screen keeps the data; the list has cells for what can be seen, and asks
// the screen to fill them:
//
//   mWrap->ReloadDatas(mEmailItem, mails.size(), EWrapDirection::TopToB, {this, &EmailUILogic::OnInitializeItem},
//                      {this, &EmailUILogic::OnDelegateNewItem});
//   …
//   void EmailUILogic::OnInitializeItem(Ref<Node>, IUIWrapItem& uiItem, int, int realIndex) {
//     static_cast<EmailItem&>(uiItem).ReloadDatas(mails[realIndex]);
//   }
//   std::shared_ptr<IUIWrapItem> EmailUILogic::OnDelegateNewItem(Ref<Node> obj) { return MakeCell<EmailItem>(obj); }
//
// When the data changed: RefreshChildPositions(mails.size(), false).
class UIWrapContentEx : public engine::ScrollList {
public:
  static constexpr std::string_view kName = "UIWrapContentEx";
  using Object = Ref<engine::Node>;
  using OnInitializeItemT = Callback<void(Object go, IUIWrapItem& uiItem, int wrapIndex, int realIndex)>;
  using OnDelegateNewItem = Callback<std::shared_ptr<IUIWrapItem>(Object obj)>;

  // For cells that need nothing but their object.
  struct TestItem : IUIWrapItem {
    explicit TestItem(Object object) : object(std::move(object)) {}
    Object GetItemObj() const override { return object; }
    Object object;
  };

  void ReloadDatas(const Object& objTemplate, int count, EWrapDirection direction, OnInitializeItemT onUpdate,
                   OnDelegateNewItem onNewItem, const WrapReload& options = {});
  VoidFunctionCallback OnReloadDatasFinished;

  // Refills the cells for this many entries. `startIndex` is used with a reset; below 0 the view doesn't scroll.
  void RefreshChildPositions(int dataCount, bool isResetPosition = true, int startIndex = 0);
  void SetSlideArea(int count, EWrapDirection direction);  // more entries, while what is seen stays
  void WrapContent() { Refresh(Fill::Changed); }
  void refesh() { Refresh(Fill::All); }

  template <class T> std::vector<std::shared_ptr<T>> GetItemList() const {
    std::vector<std::shared_ptr<T>> list;
    for (int i = 0; i < CellCount(); ++i) list.push_back(std::dynamic_pointer_cast<T>(items_[std::size_t(i)]));
    return list;
  }

  float itemSize() const;  // from one line to the next
  Ref<engine::ScrollView> scroll() const { return View(); }

  // ---- Nothing in the game calls what follows.
  int ItemCounnt() const { return CellCount(); }
  template <class T> void SetItemList(const std::vector<std::shared_ptr<T>>& list) {
    items_.assign(list.begin(), list.end());
    std::vector<Object> cells;
    for (const auto& item : list) cells.push_back(item ? item->GetItemObj() : nullptr);
    TakeCells(std::move(cells));
  }
  // Where to open the list to find it as it is now: `realIndex` for startIndex. Stays as passed in when it never moved.
  void GetRealAndWrapIndex(int& wrapIndex, int& realIndex, int dataCount) const;

private:
  void SetDirection(EWrapDirection direction);

  std::vector<std::shared_ptr<IUIWrapItem>> items_;  // by their cells' numbers
  OnInitializeItemT onInitializeItemT_;
};
