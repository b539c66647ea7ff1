#include "platform/channels/LoginUI_LoginUserPassword.h"

#include "base/Split.h"
#include "core/util/Retry.h"
#include "engine/engine.h"
#include "engine/ui/layout.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using engine::Node;

void LoginUI_LoginUserPassword::Open(std::string_view titleId, const std::string& name, Entered entered,
                                     VoidFunctionCallback closed) {
  Open(titleId, name, true, std::move(entered), std::move(closed));
}

void LoginUI_LoginUserPassword::Repeat(const std::string& name, const std::string& password, VoidFunctionCallback same,
                                       VoidFunctionCallback closed) {
  const auto compare = [=](const std::string&, const std::string& again) {
    if (again == password) return same();
    UIHelper::ShowToast({.mDesc = L("ID_PasswordsDiffer"), .mColor = {1, 0, 0, 1}});
    Repeat(name, password, same, closed);
  };
  Open("ID_RepeatPassword", name, false, compare, closed);
}

void LoginUI_LoginUserPassword::Open(std::string_view titleId, const std::string& name, bool asksName, Entered entered,
                                     VoidFunctionCallback closed) {
  const Ref<UIBase> screen = UISubsystem::GetTopUI();
  if (!screen) return;
  if (UISubsystem::IsClosing(screen)) {  // the dialog that led here is still closing: retry
    constexpr double kSoon = 0.1;        // s
    return Later(kSoon, [=, title = std::string(titleId)] { Open(title, name, asksName, entered, closed); });
  }
  Ref<LoginUI_LoginUserPassword> box = screen->GetSubUI<LoginUI_LoginUserPassword>();
  if (!box) {
    box = screen->AddSubUI(std::make_unique<LoginUI_LoginUserPassword>());
    box->Init(screen, engine::Module<engine::Layouts>().Make("LoginUI_LoginUserPassword", screen->GetGameObject()), {});
  }
  box->mEntered = std::move(entered);
  box->mClosed = std::move(closed);
  screen->PushUIBase(box);
  UpdateLabel(box->mTitle, L(titleId));
  UpdateLabel(box->mUserInput, name);
  UpdateLabel(box->mPasswordInput, std::string());
  UpdateActive(box->mUserInput, asksName);
  if (!asksName && box->mPasswordInput) box->mPasswordInput->SetSelected(true);
}

void LoginUI_LoginUserPassword::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), {this, &LoginUI_LoginUserPassword::OnCloseLogin});
  ActiveRoot(false);
}

void LoginUI_LoginUserPassword::LoadResource() {
  need("Title", mTitle);
  need("UserNameInput", mUserInput);
  need("PasswordInput", mPasswordInput);
  need("CloseButton").click(this, &LoginUI_LoginUserPassword::OnCloseLogin);
  need("LoginButton").click(this, &LoginUI_LoginUserPassword::OnClickLogin);
}

void LoginUI_LoginUserPassword::OnClickLogin(Ref<Node>) {
  const std::string name(Trimmed(mUserInput ? mUserInput->Value() : ""));
  const std::string password(Trimmed(mPasswordInput ? mPasswordInput->Value() : ""));
  if (name.empty() || password.empty())
    return UIHelper::ShowToast({.mDesc = L("ID_AccountEmpty"), .mColor = {1, 0, 0, 1}});
  const Entered entered = mEntered;
  mClosed = {};
  OnCloseLogin(nullptr);
  entered(name, password);
}

void LoginUI_LoginUserPassword::OnCloseLogin(Ref<Node>) {
  if (mOwner) mOwner->PopUIBase();
  std::exchange(mClosed, {})();
}
