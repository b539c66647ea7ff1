/*
 * Runs the two contest pages, one with a leaderboard of players and one in which guilds collect
 * items. Each holds a ranking panel and a rewards panel and switches between them with SetShown;
 * the guild page has a third part with the guild's own data. While a page is shown, AskBy makes
 * the shared RankBoards send that page's kind of request. HideUI has to undo this with AskAsUsual,
 * or the board would go on asking in the page's way after it has closed.
 */
#include "activities/centre/ActivityRankPages.h"

#include "base/Format.h"
#include "core/util/AskAgain.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_RANK.h"
#include "rules/activities/RankPrize.h"
#include "state/activities/ActivityDateManager.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/social/guild/GuildRequests.h"
#include "state/social/guild/LegionDataMod.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "ui/language/HasText.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/PageSlide.h"

#include <algorithm>
#include <utility>

namespace {

// A panel that is already in the wanted state is left alone, so that repeated switches don't show
// it anew.
void SetShown(UIBase& panel, bool shown) {
  if (panel.IsVisible() == shown) return;
  if (shown)
    panel.ShowUI({});
  else
    panel.HideUI();
}

}  // namespace

// ---- leaderboards of players

void ActivityRankAwardLogic::LoadResource() {
  ActivityPage::LoadResource();
  mRanking = AddSubUI<RankListUILogic>("Ranking");
  mRewards = AddSubUI<RankRewardUILogic>("Rewards");
  need("CheckButton").click({*this, [this](const Ref<engine::Node>&) {
                               mIsRankPart = !mIsRankPart;
                               SwitchRankAwardUI();
                               SlideIn(Find<engine::Node>("Body"));
                             }});
}

void ActivityRankAwardLogic::ShowUI(const Param& activity) {
  // Each contest begins with its ranking, unless the player returns from another screen, or the contest ends meanwhile.
  if (!IsVisible() && !GetRootOwner()->IsCovered()) mIsRankPart = true;
  ActivityPage::ShowUI(activity);
  const Activity* event = Event();
  if (!event) return;
  const std::uint32_t board = event->cumstom_param;
  // When the page goes from one contest to another without HideUI, the old board gets its usual
  // requests back before the new one is taken over.
  if (const std::uint32_t before = std::exchange(mBoard, board); before != board) RankBoards::Ins().AskAsUsual(before);
  // The request names the event and not the board. The callback holds its own copy of the ID, so a
  // later change of mActivity doesn't redirect it.
  RankBoards::Ins().AskBy(board, [id = mActivity](std::uint32_t from, std::uint32_t to) {
    NetSubsystem::Send(PROTO_RANK::TCM_RANK_REQUEST{.rank_id = id, .from_idx = from, .to_idx = to});
  });
  mRewards->Choose(board);
  SwitchRankAwardUI();
}

void ActivityRankAwardLogic::HideUI() {
  // mBoard returns to 0, so that the next ShowUI doesn't release this board a second time.
  RankBoards::Ins().AskAsUsual(std::exchange(mBoard, 0));
  SetShown(*mRanking, false);
  SetShown(*mRewards, false);
  ActivityPage::HideUI();
}

void ActivityRankAwardLogic::SwitchRankAwardUI() {
  const Activity* event = Event();
  if (!event) return;
  // One of three things is visible: the ranking, the rewards, or a prompt in place of the ranking
  // while the event isn't open. The rewards can be read at any time.
  const bool ranking = mIsRankPart && IsOpen();
  SetShown(*mRanking, ranking);
  SetShown(*mRewards, !mIsRankPart);
  UpdateActive("UnOpenPanelPrompt", mIsRankPart && !ranking);
  // The button names the part that a press leads to, not the one on view.
  UpdateLabel("CheckButton", L(mIsRankPart ? "ID_Activity_LookAward" : "ID_Activity_LookRank"));
  const auto* about = GetMetaData<StdRank>(event->cumstom_param);
  const std::string counts = about ? about->rank_name + "Text" : "";  // other publishers' boards don't have it
  UpdateLabel("Counts", !mIsRankPart ? L("ID_ActivityRankEndDesc") : TextOr(counts, ""));
  if (ranking) mRanking->Choose(event->cumstom_param);
}

// ---- leaderboard of guilds

namespace {

// The row's type_int is the ID of the collected item. ShowStock stops if the row is null.
const StdOther* Collected() { return GetMetaData<StdOther>(OtherRow::GuildCollectionItem); }

// As many as the board shows: the player's guild may be the last of them.
std::uint32_t Places() {
  constexpr std::uint32_t kUsual = 50;
  const auto* board = GetMetaData<StdRank>(RankBoards::OfCollection());
  // A missing row or a shownum of 0 gives 50. A shownum of 100 makes the page ask for places 1 to
  // 100.
  return board && board->shownum > 0 ? std::uint32_t(board->shownum) : kUsual;
}

}  // namespace

void ActivityLegionUILogic::LoadResource() {
  ActivityPage::LoadResource();
  mRanking = AddSubUI<RankListUILogic>("RankParent");
  mRewards = AddSubUI<RankRewardUILogic>("AwardParent");
  need("RecordWrap", mMembers);
  need("RewardWrap", mPrize);
  need("DonatePublicItem", mDonatePublicItem);
  mCount.Init(
      Find<engine::Node>("CountControler"),
      {*this, [this](std::uint32_t count) { UpdateLabel("DonateBtn", Format(L("ID_Legion_Donate_Title2"), count)); }});
  need("DonateBtn").click(this, &ActivityLegionUILogic::Donate);
  mWait.Holds(Find<engine::Node>("DonateBtn"));
  need("CheckRankBtn").click({*this, [this](const Ref<engine::Node>&) {
                                // Leads from the guild's data to the ranking, and from the ranking
                                // or the rewards back to the guild's data.
                                SwitchTemplateUI(mPanel == Panel::Info ? Panel::Rank : Panel::Info);
                                SlideIn(Find<engine::Node>("Body"));
                              }});
  need("RewardPreviewBtn").click({*this, [this](const Ref<engine::Node>&) {
                                    SwitchTemplateUI(Panel::Award);
                                    SlideIn(Find<engine::Node>("Body"));
                                  }});
}

void ActivityLegionUILogic::ShowUI(const Param& activity) {
  Listen(ActivityDateManager::Ins().DonationsChanged, &ActivityLegionUILogic::ShowGuild);
  Listen(LegionDataMod::Ins().changed, &ActivityLegionUILogic::ReloadDatas);  // only members can give
  Listen(LegionDataMod::Ins().OnReceiveLegionId, &ActivityLegionUILogic::OnGuild);
  Listen(ItemPackEvents::Ins().changed, &ActivityLegionUILogic::ShowStock);
  // Comes before the base call, because ShowStock reads and clears mFromOne.
  if (!GetRootOwner()->IsCovered()) mFromOne = true;  // else the player returns, and has chosen how many to give
  ActivityPage::ShowUI(activity);
  OnGuild();
  if (const Activity* event = Event()) mRewards->Choose(event->cumstom_param);
  RankBoards::Ins().AskBy(RankBoards::OfCollection(), [](std::uint32_t from, std::uint32_t to) {
    // SendLegionRank takes the first place and a number of places, hence the + 1: from 51 to 100
    // are 50 places.
    ActivityDateManager::SendLegionRank(int(from), int(to - from + 1));
  });
  // Players who return from another screen, such as the chat, read on where they were.
  SwitchTemplateUI(!IsOpen() ? Panel::Award : GetRootOwner()->IsCovered() ? mPanel : Panel::Info);
  // Needs the AskBy above, so that the request already goes out in the guilds' form. On the
  // ranking panel, Choose takes care of the board.
  if (mPanel != Panel::Rank) RankBoards::Ins().Show(RankBoards::OfCollection(), Places());  // for the guild's own place
}

void ActivityLegionUILogic::HideUI() {
  RankBoards::Ins().AskAsUsual(RankBoards::OfCollection());
  SetShown(*mRanking, false);
  SetShown(*mRewards, false);
  ActivityPage::HideUI();
}

void ActivityLegionUILogic::SwitchTemplateUI(Panel panel) {
  mPanel = panel;
  UpdateActive("LegionParent", panel == Panel::Info);
  SetShown(*mRanking, panel == Panel::Rank);
  SetShown(*mRewards, panel == Panel::Award);
  // While the event isn't open this button is gone, so the player stays on the rewards that ShowUI
  // has picked.
  UpdateActive("CheckRankBtn", IsOpen());
  UpdateActive("RewardPreviewBtn", panel != Panel::Award);
  UpdateLabel("CheckRankBtn", L(panel == Panel::Info ? "ID_ActivityLegionCheckRank" : "ID_ActivityMyLegion"));
  if (panel == Panel::Rank) mRanking->Choose(RankBoards::OfCollection());
}

void ActivityLegionUILogic::ReloadDatas() {
  ActivityPage::ReloadDatas();
  ShowGuild();
  ShowStock();
}

// Other members and guilds give meanwhile.
void ActivityLegionUILogic::EverySecond() {
  ActivityPage::EverySecond();
  // The tick comes every second; IsTimeToAsk keeps the requests rarer than that.
  if (!IsOpen() || !IsTimeToAsk()) return;
  OnGuild();
  ActivityDateManager::SendLegionRank(1, int(Places()));
}

void ActivityLegionUILogic::OnGuild() {
  if (!LegionDataMod::Ins().Exist()) return;
  DepotStageEvent::CheckLegionInfoExist();  // for the name
  ActivityDateManager::SendMemberIntegral();
}

// Redraws the guild's part, and asks for the ranks again if its points differ from those in
// mPoints. The comparison stores the new points at once, so a rise from 100 to 120 sends one
// request and a second redraw at 120 sends none.
void ActivityLegionUILogic::ShowGuild() {
  const ActivityDateManager& all = ActivityDateManager::Ins();
  const LegionDataMod& guild = LegionDataMod::Ins();
  // Name is read through Info, so a guild whose Info isn't there yet counts as no guild.
  const bool member = guild.Exist() && guild.Info;
  // 0 means that the guild isn't listed, which also hides the prize.
  const std::uint32_t place = member ? all.DonateRank(guild.Id) : 0;
  UpdateLabel("LegionName", member ? std::string(guild.Info->Name) : L("ID_ActivityUnJoinLegion"));
  UpdateLabel("LegionInfoRankLabel", place ? std::to_string(place) : L("ID_Rank_NotListed"));
  UpdateLabel("LegionIntegral", std::to_string(member ? all.ActivityArmyIntegral : 0));
  // The guild's rank may have changed with its points.
  if (std::exchange(mPoints, all.ActivityArmyIntegral) != all.ActivityArmyIntegral)
    ActivityDateManager::SendLegionRank(1, int(Places()));
  mPrize.Show(RankPrize::Of(RankBoards::OfCollection(), place), &PublicRewardItem::ShowReward);
  UpdateActive("Prize", place > 0);
  // Members without points are left out and the rest are numbered without gaps: if the second of
  // three gave nothing, the third gets place 2.
  std::vector<RankBoard::Entry> given;
  if (member)
    for (const ActivityDateManager::Points& one : all.DonateMemberInfo)
      if (one.RoleIntegral) given.push_back({one.RoleID, one.RoleIntegral, std::uint32_t(given.size() + 1)});
  // For a member the hint also waits for hasMembers, since an empty list alone may just mean that
  // the data haven't come.
  UpdateActive("Nobody", given.empty() && (!member || all.hasMembers));
  mMembers.Show(std::move(given), &RankRow::ReloadDatas, kKeepPlace);
}

void ActivityLegionUILogic::ShowStock() {
  const StdOther* item = Collected();
  if (!item) return;
  const std::int64_t owned = ItemManager::HowMany(std::uint32_t(item->type_int));
  mDonatePublicItem->Init(ItemData::CreatItemData(std::uint32_t(item->type_int), std::uint32_t(owned)));
  UpdateLabel("DonateDes", Format(L("ID_ActivityLegionDonateDes"), item->type_float, owned));
  // The range reaches at least 1 even if the player owns nothing; the button is disabled then. The
  // chosen number survives a change of stock, except after mFromOne was set.
  mCount.ReloadDatas(std::uint32_t(std::max<std::int64_t>(owned, 1)),
                     std::exchange(mFromOne, false) ? 1 : mCount.GetItemCount());
  UpdateEnabled(Find<engine::Button>("DonateBtn"), owned > 0 && LegionDataMod::Ins().Exist());
}

void ActivityLegionUILogic::Donate() {
  mWait.Around([&] { ActivityDateManager::SendActivityDonate(mCount.GetItemCount()); });
  // The next ShowStock, after the stock has changed, puts the counter back to 1.
  mFromOne = true;
}
