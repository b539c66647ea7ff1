#pragma once

#include "core/setting/Setting.h"
#include "io/input/BattleCover.h"
#include "lobby/options/OptionButton.h"
#include "lobby/options/choices.h"
#include "ui/uibase.h"

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

class LanguageAlterLogic;

// The options, on pages. Each press is stored and acts at once; the screen shows what is stored and remembers nothing.
// Over a battle it shows what belongs there, and the battle's controls hide.
class OptionUILogic : public UIBase {
public:
  static constexpr Setting<std::string_view> TermsServer{"PrefsType_TermsServer", "",
                                                         "address of the terms' pages; empty: the server's own"};

  OptionUILogic();
  ~OptionUILogic() override;
  void Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI CloseUI) override;
  bool IsHidePreUI() const override { return false; }
  bool IsBaseUI() const override { return true; }
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  void OnDestory() override;
  virtual std::span<const OptionChoice> EditionChoices() const;  // that only this edition has

private:
  struct Choice {
    std::shared_ptr<OptionButton> button;
    std::function<bool()> chosen;
  };
  void AddChoices(std::span<const OptionChoice> choices);
  void AddFrameRates();
  void AddSliders();
  void ShowPages();
  void ShowForStage();
  void ShowTerms();

  void OnClickCloseButton(Ref<engine::Node>);
  void OnClickLeaveButton(Ref<engine::Node>);
  void OnClickCustomKeyButton(Ref<engine::Node>);
  void OnClickLanguageButton(Ref<engine::Node>);
  void OnBindAccountClick(Ref<engine::Node>);
  void OnSwitchAccountCallBack(Ref<engine::Node>);
  void OnClickReturnLoginButton(Ref<engine::Node>);
  void OnScanQRCodeBtnCallBack(Ref<engine::Node>);

  std::vector<Choice> choices_;
  std::vector<std::pair<Ref<engine::Slider>, const Setting<float>*>> sliders_;
  std::unique_ptr<LanguageAlterLogic> languageAlterLogic_;
  Ref<engine::Node> bindAccountBtn_, switchAccountBtn_, scanQRCodeBtn_, returnLoginButton_, customKeyButton_,
      leaveButton_;
  Ref<engine::Node> hideArmor_, languageSetting_;
  Ref<engine::Label> channel_;
  std::optional<BattleCover> cover_;
};

// Of the editions for computers: a window, and keys to drive with.
class OptionPCUILogic : public OptionUILogic {
protected:
  std::span<const OptionChoice> EditionChoices() const override;
  void OnUpdate(float DeltaTime) override;

private:
  bool fullScreen_ = false;  // as shown
};
