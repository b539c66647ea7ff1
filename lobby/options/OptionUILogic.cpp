/*
 * Builds the options screen from tables of tabs, sliders and choices, and keeps it in step with
 * the stored settings. LoadResource creates the controls; a press then changes a setting and calls
 * ReloadDatas, which asks each choice whether it is chosen and hides what doesn't belong to the
 * current stage. ShowUI takes a BattleCover, which HideUI or OnDestory gives back. The account
 * buttons lead to SDKChannelManager, with a warning first when a guest switches accounts or logs
 * out.
 */
#include "lobby/options/OptionUILogic.h"

#include "battle/arena/GameArenaManager.h"
#include "battle/hud/ArenaBattleUI.h"
#include "battle/hud/ArenaWatch.h"
#include "battle/hud/PlayedByFingers.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/state/ArenaMatch.h"
#include "engine/ui/controls/toggle.h"
#include "io/voice/VoiceChatSubSystem.h"
#include "lobby/options/LanguageAlterLogic.h"
#include "net/http/EngineWebRequestUtil.h"
#include "net/http/ResolveHost.h"
#include "platform/SDKChannelManager.h"
#include "platform/WebPage.h"
#include "platform/phones/FrameRateAvailable.h"
#include "state/lobby/login/LoginData.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "widgets/dialogs/DialogData.h"
#include "widgets/jumps/ShowOptions.h"

using engine::Node;

class ArenaCustomFuncPosUI;
class ScanQRCodeUILogic;
class TimeDialogUILogic;

namespace {

// Tab and the page it shows. ShowUI opens the first row, so the order matters.
constexpr std::pair<std::string_view, std::string_view> kPages[] = {
    {"GraphicsTab", "GraphicsPage"},
    {"ControlsTab", "ControlsPage"},
    {"SoundTab", "SoundPage"},
    {"OtherTab", "OtherPage"},
};

// The slider writes to the setting in its row and ReloadDatas reads it back through the same
// pointer.
constexpr std::pair<std::string_view, const Setting<float>*> kSliders[] = {
    {"RotateProgressBar", &GameSetting::CamRotateSpeed},
    {"RotateKickoffProgressBar", &GameSetting::CamKickoffRotateSpeed},
    {"SoundProgressBar", &GameSetting::SoundVolume},
    {"MusicProgressBar", &GameSetting::MusicVolume},
};

// Links to pages of the server, shown if it has them.
constexpr std::pair<std::string_view, std::string_view> kTerms[] = {
    {"UserProtoBtn", "/p/per_sdk.html"},
    {"ThirdProtoBtn", "/p/libraries.html"},
};

// Guests may lose their account, so the alternative is offered first, and `ok` can be pressed only after a while.
void WarnGuest(std::string_view text, std::string_view ok, VoidFunctionCallback onOk, std::string_view other,
               VoidFunctionCallback onOther) {
  constexpr float kThink = 10;  // s until `ok` can be pressed
  UISubsystem::PushUIPlugin<TimeDialogUILogic>(
      nullptr, TimeDiaLogData{{L(text), L(ok), std::move(onOk), L(other), std::move(onOther)}, kThink});
}

// Empty if players who leave the battle now lose nothing.
std::string WhetherToLeave() {
  const EMatchMode mode = ArenaMatch::Ins().MatchMode;
  // Map runs, test drives and watching give no question, so OnClickLeaveButton leaves at once. A
  // ladder match has its own text, and other modes share the general one.
  if (GameArenaManager::IsRunMapMode() || mode == EMatchMode::EMatchModeTestDrive || ArenaWatch::IsWatching())
    return {};
  return L(mode == EMatchMode::EMatchModeLadder ? "ID_OP_LeaveRanked" : "ID_OP_LeaveAsk");
}

// Empty while there is no server either.
std::string TermsPage(std::string_view path) {
  const std::string server = OptionUILogic::TermsServer();
  // The path brings its own leading slash and is appended as it is, so the address in TermsServer
  // should end without one.
  return server.empty() ? ResolveHost::LauncherUrl(path) : server + std::string(path);
}

}  // namespace

// Defined here, not in the header, because the header only declares LanguageAlterLogic and the
// unique_ptr needs the complete type to delete it.
OptionUILogic::OptionUILogic() = default;
OptionUILogic::~OptionUILogic() = default;

void OptionUILogic::Init(Ref<UIBase> Owner, Ref<Node> UIObj, OnDelegateCloseUI CloseUI) {
  // The default has to be chosen before UIBase::Init, which is handed the callback by move.
  if (!CloseUI) CloseUI = {this, &OptionUILogic::OnClickCloseButton};
  UIBase::Init(std::move(Owner), std::move(UIObj), std::move(CloseUI));
  ActiveRoot(false);
}

// ---- creating the controls

std::span<const OptionChoice> OptionUILogic::EditionChoices() const { return OptionChoices::Phone(); }
// LoadResource reaches this through the virtual call, so a computer gets these rows instead of the
// phone's, not in addition to them.
std::span<const OptionChoice> OptionPCUILogic::EditionChoices() const { return OptionChoices::Computer(); }

void OptionUILogic::LoadResource() {
  need("CloseButton").click(this, &OptionUILogic::OnClickCloseButton);
  for (const auto& [tab, page] : kPages) {
    Ref<engine::UIToggle> toggle;
    need(tab, toggle);
    if (toggle) toggle->onChange += {*this, [this](const Ref<engine::UIToggle>&) { ShowPages(); }};
  }
  AddChoices(OptionChoices::Common());
  AddChoices(EditionChoices());
  AddFrameRates();
  AddSliders();

  need("Setting91", hideArmor_);
  need("ChannelLabel", channel_);
  need("LanguageSetting", languageSetting_);
  // Needs languageSetting_, which is looked up just before. It must also exist before ShowPages at
  // the end, which uses it without a check.
  languageAlterLogic_ = std::make_unique<LanguageAlterLogic>(languageSetting_);
  need("LanguageBtn").click(this, &OptionUILogic::OnClickLanguageButton);
  find("CustomKeyButton", customKeyButton_).click(this, &OptionUILogic::OnClickCustomKeyButton);

  need("BindAccount", bindAccountBtn_).click(this, &OptionUILogic::OnBindAccountClick);
  need("SwitchAccount", switchAccountBtn_).click(this, &OptionUILogic::OnSwitchAccountCallBack);
  need("ScanQRCodeBtn", scanQRCodeBtn_).click(this, &OptionUILogic::OnScanQRCodeBtnCallBack);
  need("BackLoginButton", returnLoginButton_).click(this, &OptionUILogic::OnClickReturnLoginButton);
  // The address is worked out at the click, so a TermsServer that was changed after loading still
  // counts.
  for (const auto& [link, page] : kTerms)
    need(link).click({*this, [page](const Ref<Node>&) { OpenWebPage(TermsPage(page)); }});
  need("LeaveButton", leaveButton_).click(this, &OptionUILogic::OnClickLeaveButton);
  ShowPages();
}

void OptionUILogic::AddChoices(std::span<const OptionChoice> choices) {
  for (const OptionChoice& choice : choices) {
    Ref<Node> object;
    need(choice.object, object);
    // All buttons are refreshed, not just the pressed one, since one press can change several
    // options: a new frame rate also changes the quality, and choosing a level must unmark its
    // neighbour.
    const auto press = [this, press = choice.press] {
      press();
      ReloadDatas();
    };
    choices_.push_back(
        {MakeCell<OptionButton>(object, L(choice.text), VoidFunctionCallback(*this, press)), choice.chosen});
  }
}

void OptionUILogic::AddFrameRates() {
  Ref<engine::Grid> grid;
  need("FrameRateGrid", grid);
  // The grid's own "Item" is the template for one button per rate. It is hidden only after the
  // copies are made, and before the grid is laid out, so that it takes no place of its own.
  const Ref<Node> item = grid ? GetUIGameObject(&grid->Node(), "Item") : nullptr;
  for (const int rate : FrameRateAvailable::GetDatas()) {
    const auto press = [this, rate] {
      OptionChoices::PressFrameRate(rate);
      ReloadDatas();
    };
    const auto button =
        MakeCell<OptionButton>(NewUIObjectInstance(item), Format("{0} FPS", rate), VoidFunctionCallback(*this, press));
    // Shown explicitly, whatever state the template was in.
    button->EnableButton(true);
    // Marked only on an exact match, so a stored rate that isn't offered here marks none of these
    // buttons.
    choices_.push_back({button, [rate] { return GameSetting::HighFps() == rate; }});
  }
  UpdateActive(item, false);
  UpdateGridReposition(grid);
}

void OptionUILogic::AddSliders() {
  for (const auto& [object, setting] : kSliders) {
    Ref<engine::Slider> slider;
    need(object, slider);
    // A missing slider is left out of sliders_, so ReloadDatas meets only real ones.
    if (!slider) continue;
    slider->onChange += [setting](float value) {
      setting->Set(value);
      // All sliders share this callback, so the volume is refreshed after a camera slider moves,
      // too.
      GameSetting::UpdateMusicVolume();
    };
    sliders_.emplace_back(slider, setting);
  }
}

// ---- showing the screen

void OptionUILogic::ShowUI(const Param& param) {
  // A second ShowUI without a HideUI in between keeps the cover it already has.
  if (!cover_) cover_.emplace(BattleCover::kStopsAndHides | BattleCover::kStopsKeys);
  // While the screen is covered, the player's tab is kept and the terms aren't requested again.
  if (!IsCovered()) {
    GetUIComponet<engine::UIToggle>(mRoot, kPages[0].first)->SetValue(true);
    ShowTerms();
  }
  UIBase::ShowUI(param);
}

void OptionUILogic::ShowTerms() {
  for (const auto& [name, page] : kTerms) {
    const Ref<Node> link = GetUIGameObject(mRoot, name);
    // Hidden until the request's callback arrives, so a link from an earlier opening doesn't stay
    // visible while its page is being asked for again.
    UpdateActive(link, false);
    EngineWebRequestUtil{}.GetHttpContent(TermsPage(page), "",
                                          {*this, [link](const auto&) { UpdateActive(link, true); }}, {});
  }
}

void OptionUILogic::HideUI() {
  // The logic is null until LoadResource has run.
  if (languageAlterLogic_) languageAlterLogic_->SetLanguageDisplay(false);
  cover_.reset();
  // Presses and sliders change settings while the screen is open; the preferences are saved here,
  // when the player is done.
  GamePrefs::SaveGamePrefs();
  UIBase::HideUI();
}

// Gives the cover back if the screen is destroyed without HideUI; after HideUI it is empty already
// and the reset does nothing.
void OptionUILogic::OnDestory() { cover_.reset(); }

void OptionUILogic::ShowPages() {
  languageAlterLogic_->SetLanguageDisplay(false);
  // Pages follow the current values of their tabs, not the toggle that has just changed, so this
  // can be called at any time. A page whose tab is missing stays hidden.
  for (const auto& [tab, page] : kPages) {
    const auto toggle = GetUIComponet<engine::UIToggle>(mRoot, tab);
    UpdateActive(GetUIGameObject(mRoot, page), toggle && toggle->Value());
  }
}

void OptionUILogic::ReloadDatas() {
  for (const Choice& choice : choices_) choice.button->ActiveButton(choice.chosen());
  for (const auto& [slider, setting] : sliders_) UpdateValue(slider, (*setting)());
  languageAlterLogic_->ShowLanguages();  // maybe chosen in the options of the other edition
  ShowForStage();
  const auto* voice = GameManager::GetSubsystem<VoiceChatSubSystem>();
  const std::string channel = voice ? voice->ChannelName() : "";
  // Without voice chat or a channel the label is emptied, so that no former channel stays on it.
  UpdateLabel(channel_, channel.empty() ? "" : Format(L("ID_OP_Channel_ID"), channel));
}

// F11 switches the full screen, too.
void OptionPCUILogic::OnUpdate(float) {
  const bool full = GameSetting::EnabledFullScreen();
  // The exchange stores the new state and returns the shown one, so each change reloads once:
  // false to true reloads in this frame, and the next frame compares true with true.
  if (std::exchange(fullScreen_, full) != full) ReloadDatas();
}

void OptionUILogic::ShowForStage() {
  const StageType stage = StageSubsystem::CurStateType();
  // A map run is neither battle nor lobby: it shows the leave button but no account controls. Any
  // stage other than these two counts as the lobby.
  const bool battle = stage == StageType_Arena, lobby = !battle && stage != StageType_RunMap;
  const bool guest = SDKChannelManager::CheckIsVisitorLogin();
  UpdateActive(leaveButton_, !lobby);
  UpdateActive(hideArmor_, lobby);
  UpdateActive(languageSetting_, lobby);
  // The screen must be in the table as well, because OnClickCustomKeyButton pushes it without
  // asking. The same goes for the QR code button below.
  UpdateActive(customKeyButton_,
               battle && PlayedByFingers::Now() && ScreenTable::Ins().Find(kScreenType<ArenaCustomFuncPosUI>));
  UpdateActive(GetUIGameObject(mRoot, "Account"), lobby);
  UpdateActive(bindAccountBtn_, lobby && guest);
  UpdateActive(switchAccountBtn_, lobby);
  UpdateActive(scanQRCodeBtn_,
               lobby && LoginData::Ins().CanLetOthersIn() && ScreenTable::Ins().Find(kScreenType<ScanQRCodeUILogic>));
  UpdateActive(returnLoginButton_, lobby && SDKChannelManager::IsSupportReturnLogin());
  // For guests this button cleans the account instead of just logging out, hence the other text
  // and the look of danger.
  UpdateLabel(returnLoginButton_, "LoginText", L(guest ? "ID_Logout" : "ID_BackLogin"));
  if (returnLoginButton_)
    UpdateNormalSprite(returnLoginButton_->Get<engine::Button>(), guest ? "button.danger" : "button.quiet");
}

// ---- handling the buttons

void OptionUILogic::OnClickCloseButton(Ref<Node>) { UISubsystem::CloseUI(this); }

void OptionUILogic::OnClickLeaveButton(Ref<Node>) {
  // Runs at once or as the dialog's OK. On cancel nothing is called, and the options stay open.
  const auto leave = [this] {
    UISubsystem::CloseUI(this);
    ArenaBattleUI::BackToDepot();
  };
  const std::string question = WhetherToLeave();
  if (question.empty()) return leave();
  UIHelper::PushDialog(
      {.Desc = question, .OKStr = L("ID_BackDepotLabel"), .OKCallback = {*this, leave}, .CancelStr = L("ID_Cancel")});
}

void OptionUILogic::OnClickCustomKeyButton(Ref<Node>) {
  UISubsystem::CloseUI(this);
  UISubsystem::PushUIPlugin<ArenaCustomFuncPosUI>();
}

void OptionUILogic::OnClickLanguageButton(Ref<Node>) { languageAlterLogic_->SetLanguageDisplay(true); }

void OptionUILogic::OnBindAccountClick(Ref<Node>) { SDKChannelManager::BindingAccount(); }

void OptionUILogic::OnSwitchAccountCallBack(Ref<Node>) {
  // Only guests are warned. The alternative they are offered is to bind the account, which would
  // keep it.
  if (!SDKChannelManager::CheckIsVisitorLogin()) return SDKChannelManager::SwitchAccount();
  WarnGuest("ID_NotBindTips", "ID_OK", SDKChannelManager::SwitchAccount, "ID_BindAccount",
            SDKChannelManager::BindingAccount);
}

void OptionUILogic::OnClickReturnLoginButton(Ref<Node>) {
  static constexpr std::string_view kByPlayer = "3";
  if (!SDKChannelManager::CheckIsVisitorLogin()) return SDKChannelManager::Logout();
  // The alternative has no callback, so choosing it leaves the account as it is.
  WarnGuest("ID_Logout_account", "ID_Confirm_logout", [] { SDKChannelManager::CleanAccount(kByPlayer); },
            "ID_Cancel_cancellation", {});
}

void OptionUILogic::OnScanQRCodeBtnCallBack(Ref<Node>) { UISubsystem::PushUIPlugin<ScanQRCodeUILogic>(); }
