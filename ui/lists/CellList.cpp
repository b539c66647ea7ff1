/*
 * Shows entries in cells in one of two ways: through a UIWrapContentEx that recycles its cells, or
 * with copies of a template that are made, kept and hidden here. Take settles which, and has to
 * come before Show. Show stores the count and the fill function, which Refresh uses again. When
 * entries go away, Leave plays their cells out and then calls back; the callback can Show the new
 * data and let CloseGap slide the remaining cells into place.
 */
#include "ui/lists/CellList.h"

#include "base/Format.h"
#include "core/event/TimerSubsystem.h"
#include "engine/ui/arrange.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/tween_kinds.h"
#include "ui/WidgetHelper.h"
#include "ui/motion/TweenPlayback.h"

#include <cmath>
#include <utility>

using engine::Node;

void CellHolder::Take(Ref<Node> object, std::string_view names) {
  if (const auto view = object ? object->Get<engine::ScrollView>() : nullptr)
    if (const Ref<engine::Widget> content = view->Content()) object = &content->Node();
  mParent = std::move(object);
  mList = mParent ? mParent->Get<UIWrapContentEx>() : nullptr;
  mTemplate = mParent ? mParent->Child(0) : nullptr;
  mNames = names;
  mCells.clear();
  mCount = 0;
  // Without a list the first child is only the pattern for copies, so it is hidden and Show
  // activates each copy.
  if (!mList) UISetters::UpdateActive(mTemplate, false);
}

CellHolder::Made CellHolder::New(const Ref<Node>& object) const {
  Made cell = mMake(object);
  if (mOnNew) mOnNew(*cell);
  return cell;
}

void CellHolder::Leave(const std::function<bool(int index)>& gone, std::function<void(bool left)> then) {
  mThen = std::move(then);
  // While cells are still leaving, a further call only replaces the callback; its gone isn't
  // asked, and the timer already running serves it.
  if (!mLeaving.empty()) return;
  ForEach([&](IUIWrapItem& cell, int index) {
    if (gone(index)) mLeaving.push_back(cell.GetItemObj());
  });
  // mThen is emptied before the call, since the callback may run Show, which clears mThen and
  // would destroy the function while it runs.
  if (mLeaving.empty()) return std::exchange(mThen, nullptr)(false);
  double seconds = 0;
  // The longest tween decides: with 0.2 and 0.3 seconds the callback waits for 0.3.
  for (const Ref<Node>& cell : mLeaving)
    seconds = std::max<double>(seconds, UIHelper::PlayTweenWithGroup(cell, ItemTweenBase::kPop));
  TimerSubsystem::After(seconds, {*this, [this] {
                                    // Empty if Show has run in the meantime: the callback is then
                                    // dropped.
                                    if (mThen) std::exchange(mThen, nullptr)(true);
                                  }});
}

float CellHolder::Scrolled() const {
  const Ref<engine::ScrollView> view = mList ? mList->scroll() : nullptr;
  return !view ? 0 : mList->sideways ? view->Offset().x : view->Offset().y;
}

// At its end, a shorter list has moved the view back: then the cells above the gap come down.
void CellHolder::CloseGap(const std::function<int(int index)>& lines, float scrolled) {
  if (!mList)  // by as much as the layout says
    return ForEach([&](IUIWrapItem& cell, int index) {
      if (lines(index) > 0) UIHelper::PlayTweenWithGroup(cell.GetItemObj(), ItemTweenBase::kPushToUp);
    });
  constexpr float kVisible = 0.5f;  // units
  const float back = scrolled - Scrolled();
  ForEach([&](IUIWrapItem& cell, int index) {
    // With an itemSize of 50, a cell that was 1 line further starts 50 units further along. If the
    // view also went back from 200 to 150, that cell gets 0 and stays, and one with 0 lines gets
    // -50 and starts before its place.
    const float way = float(lines(index)) * mList->itemSize() - back;
    if (std::abs(way) < kVisible) return;
    for (const Ref<engine::Tween>& tween : engine::TweensBelow(cell.GetItemObj()))
      if (const auto slide = RefCast<engine::TweenPosition>(tween); slide && slide->group == ItemTweenBase::kPushToUp)
        slide->from = mList->sideways ? engine::Vec3{way, 0, 0} : engine::Vec3{0, -way, 0};
    UIHelper::PlayTweenWithGroup(cell.GetItemObj(), ItemTweenBase::kPushToUp);
  });
}

void CellHolder::Show(int count, Make make, Fill fill, const WrapReload& options) {
  // The cells that were played out will serve other entries, so their tweens are reset first.
  // Emptying mLeaving also lets the next Leave choose cells again.
  for (const Ref<Node>& cell : std::exchange(mLeaving, {}))
    UICommonUtil::ResetTweenByTarget(cell, ItemTweenBase::kPop, true);
  mThen = nullptr;
  mCount = count;
  mMake = make;
  mFill = std::move(fill);
  if (mList) {
    mList->ReloadDatas(mList->Template(), count, mList->sideways ? EWrapDirection::LeftToR : EWrapDirection::TopToB,
                       {*this,
                        [this](const Ref<Node>&, IUIWrapItem& cell, int, int index) {
                          if (index < mCount) mFill(cell, index);
                        }},
                       {*this, [this](const Ref<Node>& object) { return New(object); }}, options);
    return;
  }
  if (!mTemplate) return;
  // Copies are never removed: going from 5 entries to 3 hides two, and 4 entries later show one of
  // them again. Numbers in names start at 0.
  while (int(mCells.size()) < count) {
    const Ref<Node> copy = UIBinding::NewUIObjectInstance(mTemplate);
    if (!mNames.empty()) copy->name = Format(mNames, mCells.size());
    copy->SetActive(true);
    mCells.push_back(New(copy));
  }
  for (std::size_t i = 0; i < mCells.size(); ++i) UISetters::UpdateActive(mCells[i]->GetItemObj(), int(i) < count);
  Refresh();
  UISetters::UpdateGridReposition(mParent->Get<engine::Grid>());
  const bool keep = options.isAllowRefrshSv && !options.isResetPosition;
  if (const Ref<Node> above = mParent->Parent(); above && !keep)
    UISetters::UpdateScrollViewReposition(above->Get<engine::ScrollView>());
}

void CellHolder::Refresh() {
  if (mList) return mList->refesh();
  // Without a template mCount can exceed the number of cells, hence both limits. Hidden cells past
  // mCount aren't filled.
  for (int i = 0; i < mCount && i < int(mCells.size()); ++i) mFill(*mCells[std::size_t(i)], i);
}

void CellHolder::ForEach(const Fill& call) const {
  if (!mList) {
    for (int i = 0; i < mCount && i < int(mCells.size()); ++i) call(*mCells[std::size_t(i)], i);
    return;
  }
  const auto cells = mList->GetItemList<IUIWrapItem>();
  // In a recycled list a cell's number isn't its entry: cell 0 may show entry 12, and cells
  // without an entry are skipped.
  for (int i = 0; i < int(cells.size()); ++i)
    if (const int index = mList->IndexOf(i); index != UIWrapContentEx::kNothing && cells[std::size_t(i)])
      call(*cells[std::size_t(i)], index);
}
