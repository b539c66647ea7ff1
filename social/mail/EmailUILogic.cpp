/*
 * Runs the mail screen. Its contents are drawn from MailDatas by ReloadDatas, both when MailDatas
 * reports a change and when the player opens a mail; the screen itself remembers just which mail
 * is open and which was on top. The buttons send requests and leave the drawing to the change that
 * follows. Between changes, OnUpdate refreshes only the remaining times.
 */
#include "social/mail/EmailUILogic.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/lobby/GuideDatas.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using namespace PROTO_EMAIL;

namespace {
constexpr int kMailOpens = 21;  // tween group
}  // namespace

// Unread mails raise no red dot until the guide is finished.
bool EmailUILogic::IsShowEmailRedpoint() {
  return GuideDatas::IsFinished() && MailDatas::Ins().GetUnreadEmailCount() > 0;
}

void EmailUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("RoleCurrencyGrid", mPlayerCurrency, this);
  need("EmailView", mView);
  need("EmailGrid", mEmailList);
  // The handler is attached when a row is made; the row passes its current mail's id, so it needs
  // no new handler when it shows another mail.
  mEmailList.OnNew([this](EmailItem& item) { item.onClickThis = {this, &EmailUILogic::OnClickOpenEmail}; });
  need("EmailContent", mEmailContent);
  need("GetRewardButton").click(this, &EmailUILogic::OnClickGetRewardBut);
  need("DeleteButton").click(this, &EmailUILogic::OnClickDeleteBut);
  need("OneKeyGetButton").click(this, &EmailUILogic::OnClickOneKeyGetBut);
  need("OneKeyDeleteButton").click(this, &EmailUILogic::OnClickOneKeyDeieteBut);
}

void EmailUILogic::ShowUI(const Param& param) {
  // uncovered again, for example after its rewards were shown: keep the opened mail
  if (!IsCovered()) mCurrentEmailId = 0;
  MailDatas::Ins().changed = {this, &EmailUILogic::OnMailsChanged};
  Screen::ShowUI(param);
  mPlayerCurrency->ShowUsual();
  UpdateScrollViewReposition(mView);
}

// HideUI isn't overridden to take the callback back, so a change can arrive while the screen is
// hidden. ShowUI sets it again each time.
void EmailUILogic::OnMailsChanged() {
  if (IsVisible()) ReloadDatas();
}

void EmailUILogic::ReloadDatas() {
  const MailDatas& mails = MailDatas::Ins();
  const bool any = !mails.GetEmailList().empty();
  UpdateActive("Body", any);
  // The list must be empty and UpdateActive must return true, so hiding the notice plays no tween.
  if (UpdateActive("NoEmail", !any) && !any) UICommonUtil::PlayTweenByTarget(Find<engine::Node>("NoEmail"), kMailOpens);
  UpdateLabel("UnreadNum", std::to_string(mails.GetUnreadEmailCount()));
  UpdateEnabled(Find<engine::Button>("OneKeyDeleteButton"), mails.GetReadEmainCount() > 0);
  UpdateEnabled(Find<engine::Button>("OneKeyGetButton"), mails.HasAwardEmail());

  const MailDatas::Mail* opened = mails.GetEmailDataById(mCurrentEmailId);
  // The opened mail may have been deleted since. The id has to be reset before the rows are drawn,
  // because they compare their own id with it.
  if (!opened) mCurrentEmailId = 0;
  mEmailContent->SetActive(opened != nullptr);
  UpdateActive("ChooseEmail", !opened);
  if (opened) mEmailContent->ReloadDatas(*opened);
  mEmailList.Show(
      mails.GetEmailList(),
      [this](EmailItem& item, const MailDatas::Mail& mail) { item.Show(mail, mail.emailId == mCurrentEmailId); },
      kKeepPlace);
  // Has to follow Show: it measures how far the new list has pushed down the mail that was on top
  // before.
  KeepRowsInPlace();
}

// New mails come on top. If the player has scrolled down, the others stay where they were.
void EmailUILogic::KeepRowsInPlace() {
  const auto& mails = MailDatas::Ins().GetEmailList();
  const auto first = std::ranges::find(mails, mFirstEmailId, &MailDatas::Mail::emailId);
  // With rows 100 high and two new mails on top, the old first mail is at index 2 and the view
  // moves 200 further down. If that mail is gone or the view is at the top, the offset stays.
  if (first != mails.end() && first != mails.begin() && mView->Offset().y > 0)
    mView->SetOffset({0, mView->Offset().y + float(first - mails.begin()) * mEmailList.List()->itemSize()});
  // Remembered for the next change; 0 stands for an empty list.
  mFirstEmailId = mails.empty() ? 0 : std::uint32_t(mails.front().emailId);
}

void EmailUILogic::OnUpdate(float) {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // Runs each frame, but the rows are touched only when the server's second has changed.
  if (std::exchange(mShownTime, now) != now) mEmailList.Each([](EmailItem& item, int) { item.SetLastTime(); });
}

void EmailUILogic::OnClickOpenEmail(std::uint32_t id) {
  if (id == mCurrentEmailId) return;
  // Set before ReloadDatas, which uses it to fill the pane and mark the row.
  mCurrentEmailId = id;
  ReloadDatas();
  UICommonUtil::PlayTweenByTarget(mEmailContent->GetItemObj(), kMailOpens);
  // Looked up afresh, and null if the mail is no longer held. A mail already read isn't reported
  // again.
  const MailDatas::Mail* mail = MailDatas::Ins().GetEmailDataById(id);
  if (mail && MailDatas::IsUnread(*mail)) NetSubsystem::Send(TCM_MARKREAD{.EmailId = id});
}

void EmailUILogic::OnClickGetRewardBut() { NetSubsystem::Send(TCM_GETITEM{.EmailId = mCurrentEmailId}); }
void EmailUILogic::OnClickDeleteBut() { NetSubsystem::Send(TCM_REMOVE{.EmailId = mCurrentEmailId}); }
void EmailUILogic::OnClickOneKeyGetBut() { NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_EMAIL, CM_ONEKYGETITEM); }

// Only the OK button has a callback, so cancelling deletes nothing.
void EmailUILogic::OnClickOneKeyDeieteBut() {
  UIHelper::ShowDialog({.Desc = L("ID_DeleteEmailWarnTip"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this, [] { MailDatas::Ins().DeleteAllReadEmail(); }},
                        .CancelStr = L("ID_Cancel")});
}
