/*
 * Draws one task in a row, or in another layout with some of the same widgets, and passes the
 * player's taps on. LoadUI binds the widgets once, then ReloadDatas stores a task in mTData and
 * sets the widgets from it. Claim, Go and FlyRewards later read mTData again, so they act on the
 * task that was drawn last. TaskSubUI calls FlyRewards after a claim has succeeded and before it
 * fills the cells with the new list.
 */
#include "widgets/tasks/TaskItemBase.h"

#include "base/Format.h"
#include "engine/ui/controls/slider.h"
#include "resources/looks/Ink.h"
#include "rules/economy/Prices.h"
#include "tables/rows_item.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/currency/CurrencyBars.h"
#include "widgets/currency/TrailingUILogic.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/toast/Unseen.h"

void TaskItemBase::LoadUI() {
  if (const auto rewards = Part<engine::Node>("ItemView")) mRewards.Take(rewards);
  // Binds a button to one of the methods. A layout without this button is skipped.
  const auto click = [this](const char* name, void (TaskItemBase::*act)()) {
    if (const auto button = Part<engine::Node>(name))
      AddWidgetClickCallback(button, {*this, [this, act](const Ref<engine::Node>&) { (this->*act)(); }});
  };
  click("GetButton", &TaskItemBase::Claim);
  click("GotoButton", &TaskItemBase::Go);
  // The whole row takes the tap, but only in layouts that have this sign. `more` is tested at the
  // tap, because the cell can show another task by then.
  if (Part<engine::Node>("MoreSign"))
    AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                       if (mTData.more) OnMore(mTData.id);
                                     }});
}

void TaskItemBase::ReloadDatas(TaskData task) {
  // The particles that Claim started belong to the old task, so a cell that gets another id drops
  // them. The same task keeps them. This must precede the move, which overwrites the old id.
  if (mTData.id != task.id) mRewards.Each([](PublicRewardItem& reward, int) { reward.HideGetParticle(); });
  mTData = std::move(task);
  const bool open = mTData.locked.empty(), runs = mTData.status == kTaskRuns, waits = mTData.status == kTaskWaits;
  // An empty text also hides its widget.
  const auto text = [this](const char* name, const std::string& words) {
    UpdateLabel(name, words);
    UpdateActive(name, !words.empty());
  };
  text("TaskName", mTData.name);
  text("TaskDes", mTData.text);
  text("Process", ProgressText(mTData));
  UpdateColor(Part<engine::Label>("Process"), UICommonUtil::Ink(runs ? "text" : "accent"));
  text("AddValue", mTData.points ? Format("+{0}", mTData.points) : "");
  UpdateActive("MoreSign", mTData.more);
  UpdateSprite("TaskIcon", mTData.icon);
  UpdateActive("TaskIcon", !mTData.icon.empty());
  mRewards.Show(mTData.rewards, &PublicRewardItem::ShowReward);

  // A running task without a jump gets no button, but the label "ID_OP_UnFinished" below.
  const bool leads = open && runs && mTData.jump;
  UpdateActive("GetButton", open && waits);
  UpdateActive("GotoButton", leads);
  // The label stands where a button would be, so it is empty if one of the two is shown. The lock
  // comes first, as it hides both buttons whatever the status is.
  text("GetButtonLabel", !open                           ? mTData.locked
                         : mTData.status == kTaskClaimed ? L("ID_OP_Received")
                         : waits || leads                ? std::string()
                                                         : L("ID_OP_UnFinished"));
  constexpr float kDim = 0.45f;
  UpdateAlpha(Part<engine::Widget>("OpenParent"), open && mTData.status != kTaskClaimed ? 1 : kDim);
}

void TaskItemBase::Claim() {
  SoundReplace::PlayUISound("点击领取");
  Unseen::Comes(RootObj, mTData.rewards);
  OnClaim(mTData.id);
  mRewards.Each([](PublicRewardItem& reward, int) { reward.ShowGetParticle(); });
}

void TaskItemBase::Go() {
  SoundReplace::PlayUISound("点击前往");
  UICommon::ShowQuickUI({mTData.jump});
}

// Needs the data of the claimed task: after ReloadDatas with its next state, the wrong rewards
// could fly.
void TaskItemBase::FlyRewards(const std::vector<Ref<engine::Node>>& points) {
  if (!RootObj->Active()) return;  // the player has gone to another screen before the answer
  SoundReplace::PlayUISound("任务完成领取");
  UpdateActive("GetButton", false);  // the row stays until it has left: a double tap would claim once more
  constexpr int kTrails = 4;         // of each reward
  mRewards.Each([&](PublicRewardItem& cell, int place) {
    const auto item = std::int32_t(mTData.rewards[std::size_t(place)].id);
    // Rewards that aren't a currency, or whose currency has no icon in the bars, don't fly.
    const auto currency = std::int32_t(CurrencyOf(GetMetaData<StdItem>(item)));
    const Ref<engine::Node> to = currency ? CurrencyBars::Ins().IconOf(currency) : nullptr;
    if (!to) return;
    for (int i = 0; i < kTrails; ++i) TrailingUILogic::PlayTrailingAnimation(cell.GetItemObj(), to, currency, i);
    UISoundPlayer::PlayCurrencyUpSound(item);
  });
  // The points start at the task's icon, or at the row itself if the icon is absent or hidden.
  const auto icon = Part<engine::Node>("TaskIcon");
  const Ref<engine::Node> from = icon && icon->Active() ? icon : RootObj;
  if (mTData.points)
    for (const Ref<engine::Node>& bar : points) TrailingUILogic::PlayTrailingSpecialAnimation(from, bar, 1);
}
