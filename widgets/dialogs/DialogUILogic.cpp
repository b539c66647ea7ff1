/*
 * Tracks whether the lobby dialog is visible and moves the line of waiting questions on. ShowUI
 * marks it as shown and tells WaitingQuestions; HideUI marks it as hidden, closes a loading screen
 * that waited for it, and asks for the next question.
 */
#include "widgets/dialogs/DialogUILogic.h"

#include "core/state/RunDatas.h"
#include "engine/engine.h"
#include "widgets/dialogs/WaitingQuestions.h"

namespace {

struct Shown : RunDatas<Shown> {
  DialogUILogic::Visible visible = DialogUILogic::kHidden;
};

}  // namespace

DialogUILogic::Visible DialogUILogic::IsDialogVisible() { return Shown::Ins().visible; }
void DialogUILogic::SetDialogVisible(Visible visible) { Shown::Ins().visible = visible; }

void DialogUILogic::ShowUI(const Param& param) {
  SetDialogVisible(kShown);
  WaitingQuestions::Ins().Shown();
  OkCancelDialog::ShowUI(param);
}

void DialogUILogic::HideUI() {
  // Must be read before the next line overwrites it with kHidden.
  const bool loadingWaits = IsDialogVisible() == kLoadingWaits;
  SetDialogVisible(kHidden);
  OkCancelDialog::HideUI();
  if (loadingWaits) UIHelper::CloseLoadingUI();
  // Posted, so that the next question doesn't open from inside this call. A dialog that is only
  // covered is still unanswered and lets none follow.
  if (!IsCovered()) engine::MainThread::Post([] { WaitingQuestions::Ins().AskNext(); });
}

// Questions still in line are dropped together with the screens.
void DialogUILogic::PrePopAllUI() { WaitingQuestions::Ins().all.clear(); }

// ---- CDNDialogUILogic: a dialog with a title

void CDNDialogUILogic::LoadResource() {
  need("DialogDescWifi", mDialogDescWifi);
  need("TitleLabel", mTitleLabel);
  DialogUILogic::LoadResource();
}

void CDNDialogUILogic::ReloadDatas() {
  DialogUILogic::ReloadDatas();
  if (!mData) return;
  UpdateLabel(mDialogDescWifi, mData->Desc2);
  UpdateLabel(mTitleLabel, mData->Title);
  PlaceButtons(135, -90);
}
