#pragma once

#include "engine/routine.h"
#include "ui/binding.h"

#include <cstdint>
#include <optional>
#include <string>

// Lets the player choose a number: a minus and a plus button, which repeat while they are held and look disabled at the
// bounds, and a text field. Any screen can include one, as `CountControler CountControler` in its layout, and with
//
//   mCountControler.Init(mCountObj, {this, &ShopUILogic::OnUpdateBuyCountCallback});
//   …
//   mCountControler.ReloadDatas(most);
class CountPicker : public Tracked {
public:
  using CountChanged = Callback<void(std::uint32_t count)>;

  void Init(const Ref<engine::Node>& root, CountChanged callback = {});
  // So that `need` of a screen can make one (ui/Screen.h).
  void Take(const Ref<engine::Node>& root, CountChanged callback = {}) { Init(root, std::move(callback)); }
  std::uint32_t GetItemCount() const { return std::uint32_t(mItemCount); }
  void SetActive(bool active) { UISetters::UpdateActive(mObj, active); }

protected:
  static constexpr std::int64_t kLargest = UINT32_MAX;

  explicit CountPicker(std::int64_t minCount) : mMinCount(minCount) {}
  virtual void UpdateItem();      // clamps the count and shows it
  void Pick(std::int64_t count);  // also calls the callback

  Ref<engine::Node> mObj;
  Ref<engine::Button> mAddButton, mDisButton;
  Ref<engine::InputField> mInput;  // may be absent
  std::int64_t mItemCount = 0, mMinCount, mMaxCount = kLargest;

private:
  void Listen(const Ref<engine::Button>& button, int step);
  void OnPress(const Ref<engine::Button>& button, int step, bool down);
  void OnTyped(const std::string& text);

  CountChanged mCallback;
  std::optional<engine::Routine> mPress;  // while a button is held
};

// Starts at 1, for buying or using items. Its buttons are hidden if there is no choice. It also calls its callback at
// each reload, so the screen has one place that computes the price.
class CountControler : public CountPicker {
public:
  CountControler() : CountPicker(1) {}
  void ReloadDatas(std::uint32_t maxCount, std::uint32_t defaultCount = 1);  // maxCount 0: no upper bound
};

// From 0 on. Its buttons stay if there is no choice.
class SelectInputControler : public CountPicker {
public:
  SelectInputControler() : CountPicker(0) {}

  void ReloadDatas(int maxCount, int defaultCount = 0);  // without calling the callback
  // `isUpper`: something else allows no more for now. A count other than 0 replaces the picked one.
  void RefreshSelectAddBtnUpper(bool isUpper, int count = 0);
  std::uint32_t GetItemMaxCount() const { return std::uint32_t(mMaxCount); }

private:
  void UpdateItem() override;
};
