/*
 * Gathers the items that are given and received, and writes them into the prompt for a picked
 * count.
 */
#include "widgets/count/SelectControlParam.h"

#include "base/Format.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

namespace {

// The first group of an ItemId wins; the GroupCount of a later one is dropped, not added.
void Add(std::vector<SelectItemGroup>& list, std::span<const SelectItemGroup> groups) {
  for (const SelectItemGroup& group : groups)
    if (std::ranges::find(list, group.ItemId, &SelectItemGroup::ItemId) == list.end()) list.push_back(group);
}

// For a count of 3, groups of 5 and 2 items show 15 and 6.
std::string Prompt(std::span<const SelectItemGroup> groups, std::int64_t count) {
  std::string text;
  for (const SelectItemGroup& group : groups)
    AppendAnd(text, Format("{0}\u00A0×\u00A0{1}", group.Name, count * group.GroupCount));
  return text;
}

}  // namespace

void SelectControlParam::InitPromptInfo(std::span<const SelectItemGroup> useItems,
                                        std::span<const SelectItemGroup> exchangeItems) {
  Add(UseItemList, useItems);
  Add(ExchangeItemList, exchangeItems);
}

std::string SelectControlParam::SelectDes(std::int64_t count) const {
  if (Type != SelectType::E_Buy && Type != SelectType::E_Excahnge) return Des;
  // What the player receives fills {0}, what it takes fills {1}.
  return Format(L(Type == SelectType::E_Buy ? "ID_DialogInputBuyTip" : "ID_DialogExchangeTip"),
                Prompt(ExchangeItemList, count), Prompt(UseItemList, count));
}
