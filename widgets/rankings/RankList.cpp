/*
 * Shows a leaderboard as a scrolling list with cards for the first three and the player's own
 * place, and builds the table of its rewards. `Choose` sets the board, makes the columns, draws
 * what `RankBoards` already holds and then asks for more; answers come back through its `changed`
 * signal and lead to `ReloadDatas` again. Each `RankRow` must be given its board and columns
 * before its entry, because drawing reads them. The row then follows the summary of its player, or
 * of its guild and the guild's leader, and draws itself again when one changes.
 */
#include "widgets/rankings/RankList.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "core/util/AskAgain.h"
#include "core/util/ServerCalendar.h"
#include "resources/looks/Players.h"
#include "rules/activities/RankPrize.h"
#include "state/garage/items/ItemData.h"
#include "state/lobby/LobbyState.h"
#include "state/social/guild/LegionBasicInfoDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PersonName.h"
#include "tables/helpers.h"
#include "tables/row_names.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/TitleHeadControl.h"

#include <algorithm>
#include <utility>

// ---- RankRow: one player or guild

void RankRow::LoadUI() {
  // Both signals report an id, and each row hears of everybody; `OnChanged` picks out its own.
  OtherRoles::Ins().changed += {this, &RankRow::OnChanged};
  LegionBasicInfoDataManager::Ins().changed += {this, &RankRow::OnChanged};
  mColumns.Take(Part<engine::Node>("Columns"));
  mPrize.Take(Part<engine::Node>("Prize"));
  // The person is looked up at the moment of the tap, so a reused row reports the entry that it
  // shows now. Taps on the player's own row, or on a guild whose leader isn't known yet, do
  // nothing.
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     if (!Person().empty() && Person() != GlobalDatas::Datas().Uid) OnTap(*this);
                                   }});
}

// Refers to a member of the row: the text changes as soon as the row gets another entry or learns
// of another leader.
const std::string& RankRow::Person() const { return RankBoards::IsOfGuilds(board) ? mLeader : mTData.who; }

void RankRow::ReloadDatas(RankBoard::Entry entry) {
  mTData = std::move(entry);
  mLeader.clear();  // the row may have shown a guild before
  const bool guilds = RankBoards::IsOfGuilds(board);
  // Layouts without the medal show places 1 to 3 as digits, like the further ones.
  const bool medal = mTData.place >= 1 && mTData.place <= 3 && Part<engine::Node>("RankSprite");
  UpdateActive("RankSprite", medal);
  if (medal) UpdateSprite("RankSprite", Format("rank_no{0}", mTData.place));
  UpdateLabel("RankLabel", medal          ? std::string()
                           : mTData.place ? std::to_string(mTData.place)
                                          : L("ID_Rank_NotListed"));
  UpdateLabel("ValueLabel", RankUIHelper::GetValue(board, mTData.score));
  UpdateLabel("ValueTitle", title);
  if (prizeOf) mPrize.Show(prizeOf(mTData.place), &PublicRewardItem::ShowReward);
  // On guild boards the own guild is marked, not the player. The test for an empty id comes first,
  // because without a guild the player's `Id` is empty as well and would match an entry without an
  // owner.
  UpdateActive("HighLight", !mTData.who.empty() && mTData.who == (guilds ? LegionDataMod::Ins().Id
                                                                         : std::string(GlobalDatas::Datas().Uid)));
  // Draws at once with whatever is known. As long as a summary is missing, many parts stay blank
  // or hidden until `OnChanged` fills them.
  if (guilds)
    ShowGuild();
  else
    ShowPlayer(*OtherRoles::Ins().Follow(mTData.who));
}

void RankRow::OnChanged(const std::string& who) {
  // `mLeader` is empty on a player's row, so an empty `who` would match it if it weren't turned
  // away first.
  if (who.empty() || (who != mTData.who && who != mLeader)) return;
  if (RankBoards::IsOfGuilds(board))
    ShowGuild();
  else if (const auto player = OtherRoles::Ins().GetOtherRoleInfo(who))
    ShowPlayer(*player);
}

void RankRow::ShowPlayer(const OtherRoleInfo& who) {
  const auto& about = who.about;
  // Every board other than `WarWeek` gets the month's numbers.
  const bool week = board == BoardId::WarWeek;
  const std::uint32_t fights = week ? about.armybattle_count_week : about.armybattle_count_month;
  const std::uint32_t wins = week ? about.armybattle_win_week : about.armybattle_win_month;
  UpdateLabel("RoleName", PersonName(who));
  UpdateLabel("LegionName", about.army_name.empty() ? L("ID_Rank_Null") : std::string(about.army_name));
  UpdateLabel("Belongs", about.army_name);
  UpdateActive("Belongs", !about.army_name.empty());
  UpdateLabel("MilitaryLable", who.IsGetRoleInfo ? Format(L("ID_Lv"), about.Level) : "");
  UpdateActive("MilitarySprite", who.IsGetRoleInfo);
  UpdateActive("MilitaryLable", who.IsGetRoleInfo && board != BoardId::MilitaryRanks);  // else it stands there twice
  UpdateTexture("MilitarySprite", UICommonUtil::MilitaryRankPicture(about.Level));
  UpdateTexture("FlagSprite", UICommonUtil::CountryFlagPicture(int(about.country)));
  UpdateActive("FlagSprite", who.IsGetRoleInfo);
  // Three conditions: the board is one of a ladder, the summary is there, and the player has a
  // grade. Otherwise the picture is hidden and not loaded.
  const bool hasTier = RankBoards::IsOfLadder(board) && who.IsGetRoleInfo && who.HasLadder();
  UpdateActive("DanGradingSprite", hasTier);
  if (hasTier) UpdateTexture("DanGradingSprite", RankUIHelper::TierPicture(board, who));
  UpdateActive("Vip", about.vip_level > 0);
  UpdateSprite("Vip", UICommonUtil::GetVipSprite(about.vip_level));
  const std::uint32_t best = week ? about.armybattle_mvp_week : about.armybattle_mvp_month;
  // Whole numbers, rounded down: 7 wins in 12 fights give 700 / 12 = 58%. Multiplying first is
  // essential, since 7 / 12 would already be 0. Without fights it is 0%.
  UpdateLabel("WinRate", who.IsGetRoleInfo ? Format("{0}%", fights ? 100 * wins / fights : 0) : "");
  UpdateLabel("FightNum", who.IsGetRoleInfo ? std::to_string(fights) : "");
  UpdateLabel("BestNum", who.IsGetRoleInfo ? std::to_string(best) : "");
  UpdateSprite("CampSprite", Format("tp_zy_biaoshi{0}", about.camp));
  if (Part<engine::Node>("HeadPlace")) {
    UpdateTexture("Head", UICommonUtil::MilitaryRankPicture(about.Level));
    TitleHeadControl(RootObj).ReloadTitleHeadData(about);
  }
  ShowColumns(who);
}

// Fills itself in over several rounds. The guild's data names the leader, whose summary is then
// followed; when that arrives, `OnChanged` recognises the leader's id through `mLeader` and comes
// here again. Until then the leader's labels are blank.
void RankRow::ShowGuild() {
  const auto& about = LegionBasicInfoDataManager::Ins().Follow(mTData.who)->about;
  mLeader = about.MasterID;
  for (const char* name : {"LegionName", "RoleName"}) UpdateLabel(name, about.Name);
  UpdateLabel("MemberNum", about.MemberMax ? Format("{0}/{1}", about.Member, about.MemberMax) : "");
  UpdateLabel("LegionLevel", about.Level ? std::to_string(about.Level) : "");
  const auto leader = mLeader.empty() ? nullptr : OtherRoles::Ins().Follow(mLeader);
  UpdateActive("Belongs", true);
  for (const char* name : {"LegionLead", "Belongs"})
    UpdateLabel(name, leader ? std::string(leader->about.RoleName) : "");
  // The same row may have shown a player before, whose flag, rank and tier would otherwise remain.
  for (const char* name : {"FlagSprite", "MilitarySprite", "MilitaryLable", "Vip", "DanGradingSprite"})
    UpdateActive(name, false);
  // An unknown leader is replaced by an empty summary, so the guild's own columns can be shown
  // without waiting.
  ShowColumns(leader ? *leader : OtherRoleInfo(), &about);
}

void RankRow::ShowColumns(const OtherRoleInfo& who, const PROTO_ARMY_FRAME::TArmyInfo* guild) {
  if (!Part<engine::Node>("Columns")) return;
  // Entry and board are copied into the callback, but `who` and `guild` are only referred to. It
  // is therefore valid only during this call: `ShowGuild` passes a temporary summary.
  mColumns.Show(columns, [&, entry = mTData, id = board](RankColumnCell& cell, const RankColumn& column) {
    cell.Show(column, id, entry, who, guild);
  });
}

// ---- RankListUILogic: the list

void RankListUILogic::LoadResource() {
  need("ScrollView", mScrollView);
  mItemList.OnNew([this](RankRow& row) { Prepare(row); });
  need("Grid", mItemList);
  need("PersonalList", mSelf);
  // Optional. Without this heading there is no width to share out, so `MakeColumns` and `OnUpdate`
  // do nothing and the rows get no columns.
  if (const Ref<engine::Node> head = GetUIGameObject(mRoot, "HeadColumns")) {
    mHead.Take(head);
    mHeadArea = head->Get<engine::Widget>();
  }
  // A layout needs all three cards or none: `ReloadDatas` checks only the first and then uses each
  // of them.
  constexpr std::array kCards{"FirstItem", "SecondItem", "ThirdItem"};
  for (std::size_t i = 0; i < kCards.size(); ++i)
    if (const Ref<engine::Node> card = GetUIGameObject(mRoot, kCards[i]))
      Prepare(*(mTopThree[i] = MakeCell<RankRow>(card)));
  mScrollView->onDragFinished += {this, &RankListUILogic::AskForMore};
  mScrollView->onStoppedMoving += {this, &RankListUILogic::AskForMore};  // the mouse wheel, or a fling
}

// Passes a row's tap on to the list's own `OnTap`, which is read only when the tap happens and may
// thus be set later.
void RankListUILogic::Prepare(RankRow& row) {
  row.OnTap = {*this, [this](const RankRow& tapped) { OnTap(tapped); }};
}

void RankListUILogic::ShowUI(const Param& param) {
  Listen(RankBoards::Ins().changed, &RankListUILogic::OnBoard);
  // Without this the first `EverySecond` would compare today with 0 and take it for a change of
  // day.
  mToday = ServerCalendar::Today();
  Listen(DepotStageEvent::Events::Ins().OnReceiveMilitaryRank, &RankListUILogic::OnPromoted);
  Listen(LegionDataMod::Ins().OnReceiveLegionId, &RankListUILogic::OnGuild);
  OtherRoles::Ins().GetOtherRoleInfo(GlobalDatas::Datas().Uid, {}, true);  // the player may have been promoted
  Screen::ShowUI(param);
  if (mOwnBoard) Choose(mOwnBoard);
}

void RankListUILogic::OnPromoted() {
  OtherRoles::Ins().GetOtherRoleInfo(GlobalDatas::Datas().Uid, {}, true);
  // The other boards need only the new summary, which the rows receive through `OtherRoles`.
  if (mBoard == BoardId::MilitaryRanks) RankBoards::Ins().ShowAnew(mBoard);
}

// The player has joined or left a guild: the place below the list was another one's.
void RankListUILogic::OnGuild() {
  if (RankBoards::IsOfGuilds(mBoard)) RankBoards::Ins().ShowAnew(mBoard, mCourse);
}

// `mBoard` begins as the list's own board, so on the first showing the board and course may match
// already. That is why a return also requires that the screen was covered and that places are
// known.
void RankListUILogic::Choose(std::uint32_t board, std::uint32_t course) {
  // Back from another screen, such as somebody's profile, the player reads on at the same place.
  const bool returns = board == mBoard && course == mCourse && GetRootOwner()->IsCovered() &&
                       RankBoards::Ins().Of(board, course).Known() > 0;
  mBoard = board;
  mCourse = course;
  // Has to be set before `ReloadDatas`, which uses it up. The answers that arrive later then no
  // longer move the list.
  mFromStart = !returns;
  MakeColumns();
  ReloadDatas();
  if (returns)
    RankBoards::Ins().ShowAnew(board, course);
  else
    RankBoards::Ins().Show(board, mPage, course);
}

void RankListUILogic::MakeColumns() {
  if (!mBoard || !mHeadArea) return;
  const auto* row = GetMetaData<StdRank>(mBoard);
  const StdRank& board = row ? *row : StdRank();  // other publishers' contests needn't have one
  // The width is remembered exactly as it was used, which lets `OnUpdate` find a change by simple
  // comparison.
  mColumns = CreateRankColumn(board, mMadeFor = mHeadArea->size.x);
  mFacts = RankFacts(board);
  for (RankColumn& column : mColumns)
    if (column.ranked) column.title = valueTitle;
  // The first column keeps its width and heading but shows the place. The heading must be fetched
  // before `data` is overwritten, or it would become that of `Rank`.
  if (beginsWithPlace && !mColumns.empty()) {
    RankColumn& first = mColumns.front();
    if (first.title.empty()) first.title = RankUIHelper::GetTitle(first.data);
    first.data = ERankDataType::Rank;
  }
  mHead.Show(mColumns, &RankColumnCell::ShowTitle);
}

void RankListUILogic::OnUpdate(float) {
  if (!mHeadArea || mMadeFor == mHeadArea->size.x) return;  // unless the window has another shape now
  MakeColumns();
  ReloadDatas();
}

// Weeks and months end at midnight. The server's clock may be a moment behind. Others go on winning points meanwhile.
void RankListUILogic::EverySecond() {
  constexpr double kBehind = 2;  // s
  // The exchange stores the new day while it compares the old one, so the part below runs once for
  // each change of day. On all other seconds the shown board is at most asked for again.
  if (std::exchange(mToday, ServerCalendar::Today()) == ServerCalendar::Today()) {
    if (mBoard && IsTimeToAsk(30)) RankBoards::Ins().ShowAnew(mBoard, mCourse);
    return;
  }
  // `mBoard` is read when the delay is over, so a board chosen in the meantime is the one
  // requested.
  After(kBehind, [this] {
    RankBoards::Ins().Expire();
    if (mBoard) RankBoards::Ins().ShowAnew(mBoard, mCourse);
  });
}

void RankListUILogic::OnBoard(std::uint32_t board) {
  // The signal names no course, so news of another course of the same board also leads here;
  // `ReloadDatas` then draws the chosen course.
  if (board == mBoard) ReloadDatas();
}

void RankListUILogic::ReloadDatas() {
  const RankBoard& board = RankBoards::Ins().Of(mBoard, mCourse);
  // A copy, because the entries shown on cards are taken out of it below.
  std::vector<RankBoard::Entry> all = board.Entries();
  // An empty list means nobody only after an answer; before that it may still be loading.
  UpdateActive("NobodyLabel", all.empty() && board.answered > 0);
  const bool takesPart = !RankBoards::IsOfGuilds(mBoard) || !LegionDataMod::Ins().Id.empty();
  mSelf->SetActive(takesPart && (!all.empty() || board.ownScore > 0));  // the score can arrive before the ranking
  ShowRow(*mSelf, {RankBoards::IsOfGuilds(mBoard) ? LegionDataMod::Ins().Id : std::string(GlobalDatas::Datas().Uid),
                   board.ownScore, board.ownPlace});
  const auto* about = GetMetaData<StdRank>(mBoard);
  // The table can turn the cards off for a board even if the layout has them. The first three then
  // stay in the list.
  const bool cards = mTopThree[0] && !(about && about->specil_model == 1);
  if (mTopThree[0]) UpdateActive("TopThree", cards && !all.empty());
  if (cards) {
    // Cards take their heading from the column marked as ranked, or have none if no column is.
    // They get `mFacts` where the rows of the list get `mColumns`.
    const auto ranked = std::ranges::find(mColumns, true, &RankColumn::ranked);
    for (std::size_t i = 0; i < mTopThree.size(); ++i) {
      mTopThree[i]->SetActive(i < all.size());
      mTopThree[i]->board = mBoard;
      mTopThree[i]->columns = mFacts;
      mTopThree[i]->title = ranked == mColumns.end() ? "" : RankUIHelper::GetTitle(ranked->data);
      if (i < all.size()) mTopThree[i]->ReloadDatas(all[i]);
    }
    // With only two entries both are removed and the list below is empty; the limit keeps the
    // range from running past the end.
    all.erase(all.begin(), all.begin() + std::min<std::ptrdiff_t>(3, std::ssize(all)));
  }
  // Asks the board itself, since `all` may have just lost its entries to the cards.
  if (mTopThree[0] || mHeadArea) UpdateActive("HeadPanel", !board.Entries().empty());
  const auto fill = [this](RankRow& row, const RankBoard::Entry& entry) { ShowRow(row, entry); };
  // Jumps to the start only on the first drawing after `Choose` set the flag; the exchange clears
  // it, and later answers leave the list where the player has scrolled it.
  mItemList.Show(std::move(all), fill, std::exchange(mFromStart, false) ? WrapReload() : kKeepPlace);
}

void RankListUILogic::ShowRow(RankRow& row, const RankBoard::Entry& entry) const {
  row.board = mBoard;
  row.columns = mColumns;
  row.prizeOf = mPrizeOf;
  // Comes last, because it draws with the three fields set above.
  row.ReloadDatas(entry);
}

void RankListUILogic::AskForMore() {
  constexpr double kRequestPause = 2;  // s between two requests
  // `More` stands last so that nothing is requested unless the other tests pass. One fling can
  // raise both scroll events, and the pause stops the second from asking again. If `More`
  // declines, the time isn't renewed and the next scroll may try at once.
  if (!mBoard || !mScrollView->ShowsEnd() || Clock::Now() - mRefreshTime < kRequestPause ||
      !RankBoards::Ins().More(mBoard, mPage, mCourse))
    return;
  mRefreshTime = Clock::Now();
}

// ---- RankRewardUILogic: the rewards of each place

CommonRankData RankBand(int id, std::int64_t best, std::int64_t last, const std::vector<ItemCount>& prize) {
  // Places 1 to 1 are titled "1", 4 to 10 "4-10", and 101 to 9999 "101+". Equality is tested
  // first, so a band for a single place never gets the plus.
  constexpr std::int64_t kAllFurther = 9999;  // `last` without an end
  CommonRankData band{.CustomID = id,
                      .TitleName = best == last          ? std::to_string(best)
                                   : last >= kAllFurther ? Format("{0}+", best)
                                                         : Format("{0}-{1}", best, last)};
  // Prizes for which no item can be made are left out of the band.
  for (const ItemCount& one : prize)
    if (auto item = ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)))
      band.RewardItemDataList.push_back(std::move(item));
  return band;
}

void RankRewardUILogic::InitData() {
  // The screen may be filled again for another board after `Choose`.
  mRewardDatas.clear();
  for (const StdRankReward& row : GetMetaDataMap<StdRankReward>())
    if (row.rank_type == std::int64_t(mBoard))
      mRewardDatas.push_back(RankBand(int(row.ID), row.rank_max, row.rank_min, RankPrize::In(row)));
  // The rows' ids set the order of the bands, whatever the order in which the table is read or the
  // places that they cover.
  std::ranges::sort(mRewardDatas, {}, &CommonRankData::CustomID);
}
