/*
 * Shortens a number by the largest unit that its digits reach; units are collected from the table
 * once and kept sorted.
 */
#include "ui/language/GlobaConvertManager.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "core/util/Text.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

void GlobaConvertManager::InitCarrying() {
  if (!CarryingDataList.empty()) return;
  for (SystemLanguage language : {StringMessageLoc::GameLanguage(), SystemLanguage::English}) {
    for (const StdCarrying& row : GetMetaDataMap<StdCarrying>())
      if (row.language == Num(language) && row.number_length > 0) CarryingDataList.push_back(&row);
    // English units serve only a language that has none of its own.
    if (!CarryingDataList.empty()) break;
  }
  std::ranges::stable_sort(CarryingDataList, std::greater(), &StdCarrying::number_length);
}

std::string GlobaConvertManager::GetCarrying(std::uint64_t number, std::size_t most) {
  InitCarrying();
  std::string digits = std::to_string(number);
  const auto unit = std::ranges::find_if(
      CarryingDataList, [&](const StdCarrying* row) { return std::size_t(row->number_length) <= digits.size(); });
  if (unit == CarryingDataList.end()) return digits;
  // 12345 with a number_length of 4 keeps 5 - 4 + 1 = 2 whole digits and, with most = 4, gets the
  // part "34": "12.34", cut rather than rounded.
  const std::size_t whole = digits.size() - std::size_t((*unit)->number_length) + 1;
  std::string shown = digits.substr(0, whole);
  std::string part = whole < most ? digits.substr(whole, most - whole) : "";
  // For a part of zeros alone npos + 1 is 0, which empties it.
  part.resize(part.find_last_not_of('0') + 1);
  if (!part.empty()) shown += "." + part;
  return Format("{0}{1}", GameUtil::Localized(shown), L((*unit)->show_name));
}
