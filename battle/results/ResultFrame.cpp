/*
 * Runs the result screen for derived frames, which supply the report, the outcome and the panels
 * through virtual methods. `ShowUI` plays the outcome and opens the first tab half a second later,
 * unless the player has already chosen one; coming back from a covering screen reopens the
 * previous tab instead. `Open` replaces the panel pushed over the frame, and `HideUI` removes it.
 * `Quit` drops the report and resets the sound for the next outcome. Delayed steps that show
 * something test `IsVisible` first, as the screen may be gone by then.
 */
#include "battle/results/ResultFrame.h"

#include "base/Format.h"
#include "battle/arena/ArenaRoster.h"
#include "battle/arena/BattleReportDataManager.h"
#include "battle/results/ModePage.h"
#include "battle/results/ShowResults.h"
#include "core/Services.h"
#include "platform/phones/PhoneHints.h"
#include "state/lobby/GuideDatas.h"
#include "state/social/people/CommonReportParam.h"
#include "tables/enums.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/teams/TeamRooms.h"

#include <utility>

namespace {
constexpr double kFirstTab = 0.5, kTabLock = 0.8, kEffect = 1, kEffectsEnd = 5;  // s
}  // namespace

// Chooses the text of the quit button by where it leads. The custom room is recognised by its
// address, so `OwnTeamRoom` and `TeamRoomOf` must refer to the same objects.
const char* WayFromResult() {
  const TeamRoomKind* room = OwnTeamRoom();
  if (!room) return ReturnsToModePage() ? "ID_BattleContinue" : "ID_BattleQuit";
  return room == &TeamRoomOf(std::int64_t(EMatchMode::EMatchModeCustom)) ? "ID_ReturnFreedomRoom" : "ID_BackTeam";
}

void ResultFrame::LoadResource() {
  // A mission binds just one effect and leaves the other outcome nodes null, so `ShowOutcome` must
  // return from its mission branch before it reaches them.
  if (IsMission()) {
    need("razi_ui_renwujieshu_ui", mOverEffect);
  } else {
    need("MainVictorySprite", mVictory);
    need("MainFailSprite", mFail);
    need("razi_ui_zhandoushengli_ui", mVictoryEffect);
    need("razi_ui_zhandoujieshu_ui", mOverEffect);
    need("razi_ui_zhandoushibai_ui", mFailEffect);
  }
  ClosesWith("QuitBtn", &ResultFrame::Quit);
  need("OperateBox", mPlayerOperateBox);
}

void ResultFrame::AddTab(std::string_view button) {
  Ref<engine::Button> tab;
  // The index is captured before the tab is appended, so the first gets 0. `PanelOf` and
  // `FirstTab` count in this order of calls.
  need(button, tab).click({*this, [this, index = mTabs.size()](const Ref<engine::Node>&) { Open(index); }});
  mTabs.push_back(tab);
}

void ResultFrame::ShowUI(const Param& param) {
  if (!HasReport()) return;
  const bool returns = IsCovered();  // from a player's profile, for example
  mCover.emplace(BattleCover::kStopsCamera);
  Screen::ShowUI(param);
  EverySecond();
  // A lock left over from the last showing would make the `Open` below return without a panel.
  mLocked = false;
  if (returns && mChosen) return Open(mTab);
  mChosen = false;
  ShowOutcome();
  // A tap within the first half second sets `mChosen`, and this opening then gives way to it.
  After(kFirstTab, [this] {
    if (!mChosen && IsVisible()) Open(FirstTab());
  });
}

// The player's team may end while they read.
void ResultFrame::EverySecond() {
  if (HasReport()) UpdateLabel("QuitBtn", L(WayFromResult()));
}

void ResultFrame::ShowOutcome() {
  if (IsMission()) {
    UIHelper::PlayParitcle(mOverEffect, false);
    return After(kFirstTab, [this] {
      if (IsVisible()) UIHelper::PlayParticleFor(mOverEffect, kEffectsEnd - kFirstTab);
    });
  }
  const bool won = Won(), good = IsGood();
  UpdateActive(mVictory, good);
  UpdateActive(mFail, !good);
  for (const Ref<engine::Node>& effect : {mVictoryEffect, mOverEffect, mFailEffect})
    UIHelper::PlayParitcle(effect, false);
  for (const char* name : {"razi_ui_BattleResultFrame_lizi", "razi_ui_BattleResultFrame_lizi_2"})
    if (won && !IsMelee()) UIHelper::PlayParticleFor(Find<engine::Node>(name), kEffectsEnd);
  // A good place in a melee gets the neutral end effect, not the one for victory.
  const Ref<engine::Node> effect = !good ? mFailEffect : IsMelee() ? mOverEffect : mVictoryEffect;
  // `kEffectsEnd` counts from the start of the outcome: this effect begins after 1 s and runs for
  // 4, so it ends together with the particles that began at once.
  After(kEffect, [this, effect] {
    if (IsVisible()) UIHelper::PlayParticleFor(effect, kEffectsEnd - kEffect);
  });
  // The outcome can be shown again before the player quits, but its sound and hints are given
  // once. `Quit` resets the flag.
  if (std::exchange(mSoundPlayed, true)) return;
  SoundReplace::PlayUISound(won ? "胜利" : "失败");
  PhoneHints::WriteHints(won ? PhoneHints::Moment::Victory : PhoneHints::Moment::Defeat);
}

void ResultFrame::Open(std::size_t tab) {
  // While the lock holds, a tap is ignored, and the timer of the accepted one releases it after
  // 0.8 s. Where `LocksTabs` is false, the exchange stores false and the next tap passes.
  if (std::exchange(mLocked, LocksTabs())) return;
  After(kTabLock, [this] { mLocked = false; });
  mChosen = true;
  mTab = tab;
  for (std::size_t i = 0; i < mTabs.size(); ++i) UpdateEnabled(mTabs[i], i != tab);
  mPlayerOperateBox->Close();
  // Without a panel for this tab, the previous one stays where it is.
  if (const Ref<UIBase> panel = PanelOf(tab)) {
    PopAllUI();
    PushUIBase(panel);
  }
}

void ResultFrame::OnClickEventChat(const PlayerFacts& player, const Ref<engine::Node>& row) {
  if (GlobalDatas::Datas().IsSelf(player.roleId) || !GuideDatas::IsFinished()) return;
  const auto* report = Report().Find(player.roleId);
  // An AI entry may stand for a player who has left, whose id is then looked up by name. An empty
  // id means a bot, for which there is no menu.
  const std::string role = report && report->ai ? ArenaRoster::Ins().WhoLeft(player.name) : player.roleId;
  if (role.empty()) return UIHelper::ShowToast({Format(L("ID_Result_Bot"), player.name)});
  mPlayerOperateBox->Open(role, player.name, row, {{"ID_Report_Player", {this, &ResultFrame::ReportPlayer}}});
}

// The complaint contains the other player's statistics of this battle.
void ResultFrame::ReportPlayer(const std::string& role) {
  CommonReportParam complaint{.Type = ReportType::E_BattleResult, .ToRoleID = role};
  if (const auto* report = Report().Find(role))
    complaint.BattlePropParam = BattleReportDataManager::GetReportPropParam(report->stats);
  UIHelper::ShowReport(std::move(complaint));
}

void ResultFrame::Quit() {
  if (!GuideDatas::IsFinished()) Services::Ins().PointEvent("第一场战斗结算点返回", "");
  Forget();
  BattleReportDataManager::Ins().ConfirmUnlessUnread();
  mSoundPlayed = false;
  UISubsystem::CloseUI(this);
}

// `mChosen` and `mTab` are left alone, as `ShowUI` needs them to reopen the same tab.
void ResultFrame::HideUI() {
  PopAllUI();
  mCover.reset();
  UISubsystem::HideTip();
  Screen::HideUI();
}
