#pragma once

#include "base/Param.h"
#include "engine/ui/tween_kinds.h"
#include "ui/binding.h"
#include "ui/lists/IUIWrapItem.h"

#include <memory>
#include <string>
#include <utility>

// What a screen repeats: rows, tiles, tabs. A cell is an object of the screen and a class that fills it. The screen
// makes it with MakeCell and keeps it, or gives it to a list (ui/lists/UIWrapContentEx.h):
//
//   class EmailItem : public UIItemBase<Mail> {
//     using UIItemBase::UIItemBase;
//     void LoadUI() override { need("EmailName", mName); }
//     void ReloadDatas(Mail mail) override { UpdateLabel(mName, mail.title); }
//     Ref<engine::Label> mName;
//   };
//   auto item = MakeCell<EmailItem>(object);
class CellBase : public Tracked, public UIBinding, public IUIWrapItem {
public:
  explicit CellBase(Ref<engine::Node> object) : RootObj(std::move(object)) {}
  Ref<engine::Node> GetItemObj() const override { return RootObj; }

  // Finds and binds the widgets, after the constructor. Only runs when there is an object.
  virtual void LoadUI() {}
  virtual void Begin() {
    if (RootObj) LoadUI();
  }

protected:
  Ref<engine::Node> BindingRoot() const override { return RootObj; }
  Ref<engine::Node> RootObj;
};

template <class T, class... A> std::shared_ptr<T> MakeCell(A&&... arguments) {
  const auto cell = std::make_shared<T>(std::forward<A>(arguments)...);
  cell->Begin();
  return cell;
}

// Data of any type, read as one: 0 or nothing when it is another.
template <class T> T DataAs(const Param& data) {
  if constexpr (std::integral<T> || std::is_enum_v<T>)
    return T(data.Int().value_or(0));
  else {
    const auto value = data.As<T>();
    return value ? *value : T();
  }
}

// With an id: of a table row, a tab, or its place.
class ItemBase : public CellBase {
public:
  ItemBase(int id, Ref<engine::Node> object) : CellBase(std::move(object)), ItemID(id) {}
  virtual int BaseID() const { return ItemID; }
  virtual void RestItem() {}
  virtual void ReloadDatas(const Param& data) { mTData = data; }

  const Param& ItemDatas() const { return mTData; }
  template <class T> T ItemDataT() const { return DataAs<T>(mTData); }
  void ActiveItem(bool active) { UpdateActive(RootObj, active); }

  int ItemID;

protected:
  Param mTData;
};

// With data of one type, or of any. `IsClick` makes the whole cell a button.
template <class T = Param> class UIItemBase : public CellBase {
public:
  explicit UIItemBase(Ref<engine::Node> object, bool IsClick = false)
      : CellBase(std::move(object)), mIsCanClick(IsClick) {}
  void Begin() override {
    SetActive(true);
    if (mIsCanClick) AddWidgetClickCallback(RootObj, {this, &UIItemBase::OnClickItem});
    CellBase::Begin();
  }

  virtual void ReloadDatas(T data) { mTData = std::move(data); }
  virtual void OnClickItem(Ref<engine::Node>) {}
  virtual void SetActive(bool active) { UpdateActive(RootObj, active); }
  // Hidden by its scale a cell keeps its place in the list. Typed cells are also switched on when they are shown so.
  virtual void SetScale(bool active) {
    UpdateLocalScale(RootObj, active ? 1.0f : 0.0f);
    if (active && !std::same_as<T, Param>) SetActive(true);
  }
  virtual void OnDestroy() { engine::DestroyNow(RootObj); }

  const T& ItemDatas() const { return mTData; }
  template <class D> D ItemDataT() const
  requires std::same_as<T, Param>
  {
    return DataAs<D>(mTData);
  }
  bool IsCanClick() const { return mIsCanClick; }
  bool IsVisible() const { return RootObj && RootObj->Active(); }

protected:
  T mTData{};

private:
  const bool mIsCanClick;
};

// A row of a list that can be removed with an animation: it slides out (group 11), and its neighbours close the gap
// upwards (12) or downwards (13). The layout defines the tweens, the list the offset of a whole row.
class ItemTweenBase : public CellBase {
public:
  static constexpr int kPop = 11, kPushToUp = 12, kPushToDown = 13;
  using Finished = Callback<void(int wrapIndex, int realIndex)>;

  explicit ItemTweenBase(Ref<engine::Node> object, Param key = {});

  // ---- Nothing in the game calls what follows.
  const Param& ItemBaseID() const { return mItemBaseID; }  // whose row it is
  int RealIndex() const { return mRealIndex; }
  int WrapIndex() const { return mWrapIndex; }
  virtual void ReloadIndex(int wrapIndex, int realIndex);
  virtual void ReloadItemRootTweenPos(engine::Vec3 offset);  // from the row's current position
  // Returns its duration; without a tween of this group that is 0, and there is no callback.
  virtual float PlayTweenAnimation(int group, Finished finishCallBack = {});

protected:
  int mRealIndex = 0, mWrapIndex = 0;
  Param mItemBaseID;
  Ref<engine::TweenPosition> ItemRootTweenPosPop, ItemRootTweenPosPushToUp, ItemRootTweenPosPushToDown;
};
