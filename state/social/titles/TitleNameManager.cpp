/*
 * Holds the server's last list of the player's titles and what they wear of each kind, and answers
 * the screens from this copy. Requests to wear or change a look don't touch the copy; only
 * ReceiveTitleInfo does, and it then notifies the listeners. Marks for new titles are kept apart
 * from it, in GamePrefs.
 */
#include "state/social/titles/TitleNameManager.h"

#include "base/Format.h"
#include "base/Split.h"
#include "core/setting/GamePrefs.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_social.h"
#include "tables/store.h"

#include <algorithm>
#include <tuple>

using namespace PROTO_TITLE;

namespace {

// Title 12 of player "abc" gives "PrefsType_GetNewTitle_12_abc". With the Uid in the key, accounts
// on one device don't share marks.
std::string NewKey(std::uint32_t id) {
  return Format("{0}_{1}_{2}", "PrefsType_GetNewTitle", id, GlobalDatas::Datas().Uid);
}

}  // namespace

// ---- requests and messages

void TitleNameManager::RequestTitle() {
  mCanUnlock = true;
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_TITLE, CM_TITLE);
}

void TitleNameManager::SendToServerUseTitle(std::vector<std::uint32_t> worn) {
  NetSubsystem::Send(TCM_TITLE_EQUIP{.equip_list = std::move(worn)});
}
void TitleNameManager::SendToServerCloneTitle(std::uint32_t title, std::uint32_t look) {
  NetSubsystem::Send(TCM_TITLE_CHANGE_SHOW{.title_list = {{.title_id = title, .show_id = look}}});
}

void TitleNameManager::ReceiveTitleInfo(const TSM_TITLE& all) {
  mWorn.clear();
  // An id without a row is left out, as its kind is unknown. Of two with the same kind, the later
  // one stays.
  for (const std::uint32_t id : all.equip_list)
    if (const StdTitle* row = GetMetaData<StdTitle>(id)) mWorn[Kind(row->Type)] = id;
  // The list is tested first, so a message with nothing to claim doesn't use up the permission.
  // After a claim, further messages claim nothing until RequestTitle allows it again.
  if (!all.can_unlock.empty() && std::exchange(mCanUnlock, false))
    NetSubsystem::Send(TCM_TITLE_UNLOCK{.title_id = all.can_unlock});
  // Must run before the list is replaced below, because IsGet still searches the old one: with 1
  // and 2 known, a list of 1, 2 and 5 marks only 5.
  if (!mListTitledata.empty())  // after the login everything would count as new
    for (const TTitleData& title : all.title_list)
      if (!IsGet(title.title_id)) GamePrefs::SetIntValue(NewKey(title.title_id), int(title.title_id));
  if (!all.title_list.empty()) mListTitledata = all.title_list;
  mListed = GlobalDatas::Datas().CurServerTime();
  // Comes last, so that listeners already see the new state.
  OnReceiveTitleInfoCallBack();
}

// ---- the player's titles

const TTitleData* TitleNameManager::GetSTData(std::uint32_t id) const {
  // The pointer leads into mListTitledata: don't keep it beyond the next ReceiveTitleInfo, which
  // may replace the elements.
  const auto own = std::ranges::find(mListTitledata, id, &TTitleData::title_id);
  return own == mListTitledata.end() ? nullptr : &*own;
}

bool TitleNameManager::IsLimit(std::uint32_t id) const {
  const TTitleData* own = GetSTData(id);
  return own && own->expire != 0;
}

std::string TitleNameManager::LimitLabel(std::uint32_t id) const {
  return IsLimit(id) ? GameUtil::FormatTimerToStringEx(std::int64_t(GetSTData(id)->expire) -
                                                       GlobalDatas::Datas().CurServerTime())
                     : "";
}

bool TitleNameManager::HasEnded() const {
  constexpr std::int64_t kBehind = 5;  // s that the server's clock may be behind
  return std::ranges::any_of(mListTitledata, [this, now = GlobalDatas::Datas().CurServerTime()](const TTitleData& one) {
    const auto end = std::int64_t(one.expire);
    // With an end of 1000, a list from 990 counts as outdated from 1000 on, and so does one from
    // 1003. One that arrived at 1005 or later doesn't, even if the title is still in it, so
    // callers that ask again on true come to a stop.
    return end != 0 && end <= now && mListed < end + kBehind;  // servers may go on listing it
  });
}

std::uint32_t TitleNameManager::GetShowTitleID(std::uint32_t id) const {
  const TTitleData* own = GetSTData(id);
  return own && own->show_id ? std::uint32_t(own->show_id) : id;
}

const StdTitle* TitleNameManager::GetShowTitle(const StdTitle* title) const {
  // Null stays null, and a look without a row falls back to the title itself.
  const StdTitle* shown = title ? GetMetaData<StdTitle>(GetShowTitleID(std::uint32_t(title->ID))) : nullptr;
  return shown ? shown : title;
}

std::uint32_t TitleNameManager::Worn(Kind kind) const {
  const auto worn = mWorn.find(kind);
  return worn == mWorn.end() ? 0 : worn->second;
}

std::vector<std::uint32_t> TitleNameManager::Looks() const {
  std::vector<std::uint32_t> looks;
  for (const auto& [kind, id] : mWorn) looks.push_back(GetShowTitleID(id));
  return looks;
}

std::vector<const StdTitle*> TitleNameManager::TitleIDList(Kind kind) const {
  std::vector<const StdTitle*> titles;
  for (const StdTitle& row : GetMetaDataMap<StdTitle>())
    if (row.Type == int(kind) && row.IsShow == 1) titles.push_back(&row);
  // False sorts before true, hence the negation: an owned title with Sequence 9 comes before a
  // missing one with 2. Equal ones keep the table's order.
  std::ranges::stable_sort(
      titles, {}, [this](const StdTitle* row) { return std::tuple(!IsGet(std::uint32_t(row->ID)), row->Sequence); });
  return titles;
}

std::vector<const StdTitle*> TitleNameManager::TitleGetNeverList(Kind kind, std::uint32_t protoId) const {
  std::vector<const StdTitle*> titles = TitleIDList(kind);
  std::erase_if(titles, [&](const StdTitle* row) {
    const auto id = std::uint32_t(row->ID);
    return id == protoId || !IsGet(id) || IsLimit(id);
  });
  return titles;
}

// ---- new titles

bool TitleNameManager::IsNew(std::uint32_t id) { return GamePrefs::GetIntValue(NewKey(id)) != 0; }
void TitleNameManager::SetSeen(std::uint32_t id) {
  if (IsNew(id)) GamePrefs::SetIntValue(NewKey(id), 0);
}
bool TitleNameManager::HasNew(int kind) const {
  // A mark alone isn't enough: titles without a row, hidden ones and those of disabled kinds don't
  // count, though their marks remain.
  return std::ranges::any_of(mListTitledata, [kind](const TTitleData& one) {
    const StdTitle* row = IsNew(one.title_id) ? GetMetaData<StdTitle>(one.title_id) : nullptr;
    return row && (kind == 0 || row->Type == kind) && row->IsShow == 1 && IsOpen(Kind(row->Type));
  });
}

// The server's setting has a number for each kind, such as "1;1;0", with 0 for disabled ones.
bool TitleNameManager::IsOpen(Kind kind) {
  const StdOther* row = GetMetaData<StdOther>(OtherRow::TitleKinds);
  int number = 0;
  bool open = true;
  ForEachPart(row ? row->type_string : std::string(), ";", [&](std::string_view part) {
    // Parts count from 1, like the kinds. In "1;1;0" kind 3 is disabled, while kind 4 has no part
    // and stays enabled, as every kind does without the row.
    if (++number == int(kind)) open = part != "0";
  });
  return open;
}

std::vector<PropShowProperty> TitleNameManager::CollectionPropertyOrSkill(const StdTitle& title) {
  return VehiclePropertyManager::GetPropertys(GetMetaData<StdFightProp>(title.fightpropid),
                                              GetMetaData<StdFightConvert>(title.fightconvertid));
}
