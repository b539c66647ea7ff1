/*
 * Shows a long text under a title, either from the parameter given to ShowUI or from the
 * launcher's notice. ShowUI stores the parameter, ReloadDatas fills the labels from it, and HideUI
 * forgets it when the screen really closes. A subclass can supply another text through NoticeDes.
 */
#include "lobby/login/LoginNoticeUILogic.h"

#include "base/Archive.h"
#include "base/Split.h"
#include "core/setting/GamePrefs.h"
#include "engine/ui/scroll/scroll_view.h"
#include "platform/updates/LauncherManager.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

using engine::Node;

void LoginNoticeUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), {this, &LoginNoticeUILogic::OnClickCloseButton});
  ActiveRoot(false);
}

void LoginNoticeUILogic::LoadResource() {
  need("TitleLabel", noticeTitle_);
  need("NoticeDes", mNoticeDes);
  need("Scroll View", noticeScrollView_);
  need("WindowCloseButton").click(this, &LoginNoticeUILogic::OnClickCloseButton);
  LoadResourceEx();
}

void LoginNoticeUILogic::ShowUI(const Param& param) {
  if (param) noticeParam_ = param.As<LoginNoticeParam>();
  UIBase::ShowUI(param);
}

void LoginNoticeUILogic::HideUI() {
  // While another screen covers this one the parameter stays, so the same text is there when the
  // player returns.
  if (!IsCovered()) noticeParam_ = nullptr;
  UIBase::HideUI();
}

void LoginNoticeUILogic::ReloadDatas() {
  // LoginStageEvent compares this hash with the current notice to decide whether to open the
  // screen by itself. A parameter with an empty title counts as none, so the notice is shown and
  // marked as read.
  if (!HasParam()) GamePrefs::SetStringValue(PrefsType_Notice, GameUtil::GetStringMd5Hash(LauncherManager::Notice()));
  UpdateLabel(noticeTitle_, HasParam() ? noticeParam_->Title : L("ID_Notice"));
  UpdateLabel(mNoticeDes, NoticeDes());
  UpdateScrollViewReposition(noticeScrollView_);
}

// The lines of the server's notice are texts, or ids of texts.
std::string LoginNoticeUILogic::NoticeDes() const {
  if (HasParam()) return noticeParam_->NoticeDes;
  std::string text;
  ForEachPart(LauncherManager::Notice(), "\n", [&text](std::string_view line) { text += L(line) + "\n"; });
  return std::string(Trimmed(text));
}

void LoginNoticeUILogic::OnClickCloseButton(Ref<Node>) { UISubsystem::CloseUI(this); }
