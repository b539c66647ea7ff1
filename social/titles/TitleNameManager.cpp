/*
 * Keeps the player's titles and which one is worn of each kind, as the server last sent them. Use
 * sends a wish and leaves this state alone; ReceiveTitleInfo brings the result.
 */
#include "social/titles/TitleNameManager.h"

#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "tables/rows_social.h"
#include "tables/store.h"

#include <algorithm>

using namespace PROTO_TITLE;

void TitleNameManager::RequestTitle() { NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_TITLE, CM_TITLE); }

void TitleNameManager::ReceiveTitleInfo(const TSM_TITLE& all) {
  mWorn.clear();
  for (const std::uint32_t id : all.equip_list)
    if (const StdTitle* row = GetMetaData<StdTitle>(id)) mWorn[Kind(row->Type)] = id;
  // An empty list keeps the known titles, while the worn ones are replaced with each message.
  if (!all.title_list.empty()) mListTitledata = all.title_list;
  OnReceiveTitleInfoCallBack();
}

bool TitleNameManager::IsGet(std::uint32_t id) const {
  return std::ranges::find(mListTitledata, id, &TTitleData::title_id) != mListTitledata.end();
}

std::uint32_t TitleNameManager::Worn(Kind kind) const {
  const auto worn = mWorn.find(kind);
  // 0 stands for nothing worn.
  return worn == mWorn.end() ? 0 : worn->second;
}

std::vector<const StdTitle*> TitleNameManager::TitleIDList(Kind kind) const {
  std::vector<const StdTitle*> titles;
  for (const TTitleData& title : mListTitledata)
    if (const StdTitle* row = GetMetaData<StdTitle>(title.title_id); row && row->Type == int(kind)) titles.push_back(row);
  // Stable, so titles with equal Sequence keep the server's order.
  std::ranges::stable_sort(titles, {}, &StdTitle::Sequence);
  return titles;
}

void TitleNameManager::Use(const StdTitle& title) const {
  TCM_TITLE_EQUIP wish;
  // One entry per kind, in order: the others repeat what is worn, or 0. This relies on the kinds
  // being consecutive numbers.
  for (int kind = eTitleType_Title; kind <= eTitleType_DieEffect; ++kind)
    wish.equip_list.push_back(kind == title.Type ? std::uint32_t(title.ID) : Worn(Kind(kind)));
  NetSubsystem::Send(wish);
}
