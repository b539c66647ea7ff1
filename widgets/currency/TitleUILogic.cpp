/*
 * Runs a screen's top bar: the title, the currencies and the way back. ShowUI turns a text id into
 * Titlestr, and ReloadDatas writes it and chooses which currencies the bar shows. The Back button
 * and the close delegate given to UIBase both lead to OnBackClick.
 */
#include "widgets/currency/TitleUILogic.h"

#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"

class DepotMainUILogic;
class MatchTeamUILogic;
class VehicleUpgradeUILogic;

void TitleUILogic::Init(Ref<UIBase> Owner, Ref<engine::Node> UIObj, OnDelegateCloseUI) {
  UIBase::Init(std::move(Owner), std::move(UIObj), {this, &TitleUILogic::OnBackClick});
}

void TitleUILogic::LoadResource() {
  need("TitleLabel", mTitleLabel);
  need("BackButton", mBtnBack).click(this, &TitleUILogic::OnBackClick);
  need("RoleCurrencyGrid", mPlayerCurrency, mOwner);
}

void TitleUILogic::ShowUI(const Param& title) {
  if (const auto id = title.As<std::string>()) Titlestr = L(*id);
  UIBase::ShowUI(title);
}

void TitleUILogic::ReloadDatas() {
  if (!Titlestr.empty()) UpdateLabel(mTitleLabel, Titlestr);
  // The owner's own list wins over the rule for the match team screen, which otherwise has no
  // currency bar.
  if (OnActUpodateCurrency)
    mPlayerCurrency->ReloadDatas(OnActUpodateCurrency());
  else if (OwnedBy<MatchTeamUILogic>())
    mPlayerCurrency->SetActive(false);
  else
    mPlayerCurrency->ShowUsual();
}

Ref<UIEventListener> TitleUILogic::BackButton() const { return UIEventListener::Get(mBtnBack); }

void TitleUILogic::OnBackClick(Ref<engine::Node>) {
  if (CanBack) return;
  const VoidFunctionCallback& quit = Events::Ins().OnMainuiquit;
  // The step is read before it is reset to -1. With step 2, for instance, the depot opens on top
  // and nothing is closed here.
  if (OwnedBy<VehicleUpgradeUILogic>() && BackButton()) {
    const bool guided = BackButton()->GuideStepId() >= 1;
    BackButton()->SetGuideStepId(-1);
    if (guided) {
      UISubsystem::PushUIPlugin<DepotMainUILogic>();
      return quit();
    }
  }
  mOwner ? UISubsystem::CloseUI(GetRootOwner()) : UISubsystem::PopUIPlugin();
  quit();
}
