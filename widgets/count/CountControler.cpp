#include "widgets/count/CountControler.h"

#include "ui/WidgetHelper.h"

#include <algorithm>

// ---- CountPicker: what both controls share

void CountPicker::Init(const Ref<engine::Node>& root, CountChanged callback) {
  mObj = root;
  mAddButton = UIBinding::GetUIComponet<engine::Button>(root, "AddButton");
  mDisButton = UIBinding::GetUIComponet<engine::Button>(root, "DisButton");
  mInput = UIBinding::GetUIComponet<engine::InputField>(root, "Input");
  mCallback = std::move(callback);
  Listen(mAddButton, +1);
  Listen(mDisButton, -1);
  if (mInput) mInput->onChange += {this, &CountPicker::OnTyped};
}

void CountPicker::Listen(const Ref<engine::Button>& button, int step) {
  const auto press = [=, this](const Ref<engine::Node>&, bool down) { OnPress(button, step, down); };
  UIBinding::AddWidgetPressCallback(UIHelper::ObjectOf(button), {*this, press});
}

void CountPicker::UpdateItem() {
  mItemCount = std::max(std::min(mItemCount, mMaxCount), mMinCount);
  UISetters::UpdateLabel(mInput, std::to_string(mItemCount));
  UIHelper::SetButtonEnabled(mAddButton, mItemCount < mMaxCount);
  UIHelper::SetButtonEnabled(mDisButton, mItemCount > mMinCount);
}

void CountPicker::Pick(std::int64_t count) {
  mItemCount = count;
  UpdateItem();
  mCallback(GetItemCount());
}

void CountPicker::OnPress(const Ref<engine::Button>& button, int step, bool down) {
  constexpr double kLongClick = 0.7;  // seconds; then one step per frame
  if (mPress) mPress->Stop();
  mPress.reset();
  if (!down) return;
  mPress = engine::Routine(*this).Wait(kLongClick).Until([=, this] {
    if (!button || !button->IsEnabled()) return true;
    Pick(mItemCount + step);
    return false;
  });
  Pick(mItemCount + step);  // last, since it may close the screen
}

// Text that isn't a number counts as 0, and a number that is too long as the largest one.
void CountPicker::OnTyped(const std::string& text) {
  if (text == std::to_string(mItemCount)) return;  // UpdateItem has written this text
  std::int64_t count = 0;
  for (const char c : text) {
    if (c < '0' || c > '9') return Pick(0);
    count = std::min(count * 10 + (c - '0'), kLargest);
  }
  const bool goesOn = count > 0 && count < mMinCount && mInput && mInput->IsSelected();
  if (!goesOn) return Pick(count);
  // Where at least 20 are needed, "40" begins with a 4. If nothing follows, the least count replaces it.
  mItemCount = mMinCount;
  engine::Routine(*this).Until([this] {
    if (mInput && mInput->IsSelected()) return false;
    UpdateItem();
    return true;
  });
  mCallback(GetItemCount());
}

// ---- CountControler: counts from 1

void CountControler::ReloadDatas(std::uint32_t maxCount, std::uint32_t defaultCount) {
  const bool choice = maxCount > 1;
  UISetters::UpdateActive(mAddButton, choice);
  UISetters::UpdateActive(mDisButton, choice);
  UIHelper::EnableBoxCollider(mInput, choice);
  mMaxCount = maxCount > 0 ? maxCount : kLargest;
  Pick(defaultCount);
}

// ---- SelectInputControler: counts from 0

void SelectInputControler::ReloadDatas(int maxCount, int defaultCount) {
  mMaxCount = std::max(maxCount, 0);
  mItemCount = defaultCount;
  UpdateItem();
}

void SelectInputControler::RefreshSelectAddBtnUpper(bool isUpper, int count) {
  if (count != 0) mItemCount = count;
  UpdateItem();
  if (isUpper) UIHelper::SetButtonEnabled(mAddButton, false);
}

void SelectInputControler::UpdateItem() {
  CountPicker::UpdateItem();
  UIHelper::EnableBoxCollider(mInput, mMaxCount > 0);
}
