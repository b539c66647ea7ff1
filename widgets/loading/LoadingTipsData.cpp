#include "widgets/loading/LoadingTipsData.h"

#include "base/Number.h"
#include "base/Split.h"
#include "core/state/GlobalDatas.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/language/TextForControls.h"

#include <random>

namespace {

constexpr int kNoRank = 99999;  // row for players who haven't logged in yet

// A random number from `first` up to, but not including, `end`; `first` if the range is empty.
int Draw(int first, int end) {
  std::random_device random;
  return end > first ? std::uniform_int_distribution(first, end - 1)(random) : first;
}
template <class T> T AnyOf(const std::vector<T>& all) {
  return all.empty() ? T() : all[std::size_t(Draw(0, int(all.size())))];
}

using Ids = std::vector<int>;

// The sets of tips in a row: "12" is tip 12, "5:9" one of the tips 5 to 8. Empty texts and "0" are left out.
std::vector<Ids> SetsOf(const StdReminder& row) {
  std::vector<Ids> sets;
  for (const std::string* set : {&row.StdRemindercontentID1, &row.StdRemindercontentID2, &row.StdRemindercontentID3}) {
    Ids ids;
    ForEachPart(*set, ":", [&ids](std::string_view id) { ids.push_back(ReadNumber<int>(id).value_or(0)); });
    if (ids != Ids{0}) sets.push_back(std::move(ids));
  }
  return sets;
}

int AnyTip() {
  Ids all;
  for (const StdRemindercontent& tip : GetMetaDataMap<StdRemindercontent>()) all.push_back(tip.ID);
  return AnyOf(all);
}

}  // namespace

std::string LoadingTipsData::GetRandomTip() {
  const int rank = int(GlobalDatas::Datas().Militaryrank());
  const auto* row = GetMetaData<StdReminder>(rank ? rank : kNoRank);
  const Ids ids = row ? AnyOf(SetsOf(*row)) : Ids();
  const bool isSet = ids.size() == 1 || ids.size() == 2;
  const auto* tip = GetMetaData<StdRemindercontent>(isSet ? Draw(ids.front(), ids.back()) : AnyTip());
  return tip ? TextForControls(tip->Remindercontent) : "";
}
