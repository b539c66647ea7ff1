#pragma once

#include "ui/uibase.h"

#include <string>

// Asks for the name and password of an account, above any screen.
//
// Players can't see what they type, and nobody can restore a password: new accounts ask for it twice.
class LoginUI_LoginUserPassword : public UIBase {
public:
  using Entered = Callback<void(const std::string& name, const std::string& password)>;
  static void Open(std::string_view titleId, const std::string& name, Entered entered,
                   VoidFunctionCallback closed = {});
  // Asks for the same password again, until it is that or the player gives up.
  static void Repeat(const std::string& name, const std::string& password, VoidFunctionCallback same,
                     VoidFunctionCallback closed = {});

  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;

private:
  static void Open(std::string_view titleId, const std::string& name, bool asksName, Entered entered,
                   VoidFunctionCallback closed);
  void OnClickLogin(Ref<engine::Node>);
  void OnCloseLogin(Ref<engine::Node>);

  Ref<engine::Label> mTitle;
  Ref<engine::InputField> mUserInput, mPasswordInput;
  Entered mEntered;
  VoidFunctionCallback mClosed;  // without an answer
};
