/*
 * Answers questions about the subscription from two sources: the records in `list`, which server
 * messages fill, and the tables, which give the rewards and texts for kId. Whether it runs is
 * worked out from the server's time at each call, so an expired record can stay in the list.
 */
#include "state/economy/giftbags/SubscriptionDatas.h"

#include "rules/economy/Cards.h"
#include "tables/rows_shop.h"

#include <algorithm>

// Points into `list`, so the result must not be kept across a message that refills it.
const SubscriptionDatas::Info* SubscriptionDatas::Find() const {
  const auto info = std::ranges::find(list, kId, &Info::subuscribeId);
  return info == list.end() ? nullptr : &*info;
}

bool SubscriptionDatas::IsSubscription() const {
  return Find() && std::cmp_greater(Find()->expireTime, GlobalDatas::Datas().CurServerTime());
}

bool SubscriptionDatas::EndsSoon() const {
  return IsSubscription() && Cards::EndsSoon(std::int64_t(Find()->expireTime), GlobalDatas::Datas().CurServerTime());
}

Items SubscriptionDatas::DallyAward() {
  const auto* row = GetMetaData<StdSubscription>(kId);
  return row ? ReadPairs(*row, "EverydayReward{}", "EverydayNum{}", PairRule::StopAtEmptyPair) : Items();
}
Items SubscriptionDatas::MaidenAward() {
  const auto* row = GetMetaData<StdSubscription>(kId);
  return row ? ReadPairs(*row, "MaidenReward{}", "MaidenNum{}", PairRule::StopAtEmptyPair) : Items();
}

std::vector<const char*> SubscriptionDatas::DesInfo() {
  std::vector<const StdSubscriptionPrivilege*> rows;
  for (const StdSubscriptionPrivilege& row : GetMetaDataMap<StdSubscriptionPrivilege>())
    if (row.SubscriptionID == std::int64_t(kId)) rows.push_back(&row);
  // Puts the texts in the order of their row IDs, whatever order the table map has.
  std::ranges::sort(rows, {}, &StdSubscriptionPrivilege::ID);
  std::vector<const char*> texts;
  for (const auto* row : rows) texts.push_back(row->describe.c_str());
  return texts;
}
