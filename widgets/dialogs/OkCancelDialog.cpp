/*
 * Asks the player a question and runs the callback of the answer they choose. ReloadDatas fills
 * the labels from the record and derives from its empty strings which buttons are there. A click
 * calls Close(), which hands back the record, and its callback runs after that. Shown dialogs
 * share one list, which InFront reads and tidies.
 */
#include "widgets/dialogs/OkCancelDialog.h"

#include "core/state/RunDatas.h"

#include <algorithm>

using engine::Node;

namespace {

struct ShownDialogs : RunDatas<ShownDialogs> {
  std::vector<Ref<OkCancelDialog>> all;  // in the order in which they were opened
};

}  // namespace

Ref<OkCancelDialog> OkCancelDialog::InFront() {
  auto& all = ShownDialogs::Ins().all;
  // HideUI leaves its entry in the list, so hidden dialogs are dropped here.
  std::erase_if(all, [](const Ref<OkCancelDialog>& one) { return !one || !one->IsVisible(); });
  const auto last =
      std::find_if(all.rbegin(), all.rend(), [](const auto& one) { return !UISubsystem::IsExistUI(one); });
  return last == all.rend() ? nullptr : *last;
}

void OkCancelDialog::LoadResource() {
  need("OKLabel", mOKDesc);
  need("CancelLabel", mCancelDesc);
  need("DialogDescTmp", mDialogDescTmp);
  need("OKButton", mOkButton).click(this, &OkCancelDialog::OnOKClick);
  need("CancelButton", mCancelButton).click(this, &OkCancelDialog::OnCancelClick);
  need("CloseButton", mCloseButton).click(this, &OkCancelDialog::OnCloseWindow);
}

void OkCancelDialog::ShowUI(const Param& param) {
  UISubsystem::HideTip();
  // Showing an open dialog again keeps the cover it has; HideUI gives it up.
  if (!mCover) mCover.emplace(BattleCover::kHidesControls);
  RecordDialog::ShowUI(param);
  auto& all = ShownDialogs::Ins().all;
  // A dialog that is shown again moves to the end instead of being listed twice.
  std::erase(all, Ref<OkCancelDialog>(this));
  all.emplace_back(this);
}

void OkCancelDialog::HideUI() {
  RecordDialog::HideUI();
  mCover.reset();
}

void OkCancelDialog::ReloadDatas() {
  if (!mData) return;
  UpdateLabel(mDialogDescTmp, mData->Desc);
  UpdateLabel(mOKDesc, mData->OKStr);
  UpdateLabel(mCancelDesc, mData->CancelStr);
  UpdateActive(mOkButton, !mData->OKStr.empty());
  UpdateActive(mCancelButton, !mData->CancelStr.empty());
  // A dialog with one answer can only be closed by it.
  UpdateActive(mCloseButton, mData->OKStr.empty() == mData->CancelStr.empty());
  PlaceButtons(135, -50);
}

void OkCancelDialog::PlaceButtons(float side, float height) {
  // Without a Cancel text OK is in the middle, at x = 0; with one, a side of 135 puts OK at 135
  // and Cancel at -135.
  const bool two = mData && !mData->CancelStr.empty();
  UpdatePosition(mOkButton, {two ? side : 0, height, 0});
  UpdatePosition(mCancelButton, {-side, height, 0});
}

void OkCancelDialog::OnCloseWindow(Ref<Node> clicked) {
  // The record's own CloseCallback goes first, then a lone OK, which still has to pass MayAnswer;
  // otherwise closing counts as Cancel.
  if (mData && mData->CloseCallback)
    (*Close()->CloseCallback)();
  else if (mData && mData->CancelStr.empty() && !mData->OKStr.empty())
    OnOKClick(clicked);
  else
    OnCancelClick(clicked);
}
void OkCancelDialog::OnOKClick(Ref<Node>) {
  if (!MayAnswer()) return;
  if (const auto asked = Close()) asked->OKCallback();
}
void OkCancelDialog::OnCancelClick(Ref<Node>) {
  if (const auto asked = Close()) asked->CancelCallback();
}
