/*
 * Sorts a gift by what a crew member's row says about it and turns the result into friendship
 * points. LikingOf looks the gift up in the member's groups, FriendshipOf gives points for the
 * answer, and GiftsToFill tells how many gifts of that worth close a gap.
 */
#include "rules/crew/MemberGifts.h"

#include "rules/economy/ItemKind.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <initializer_list>

namespace {

// A row of StdMemberLoveGift is a group of gifts.
bool IsAmong(std::initializer_list<int> groups, std::int64_t gift) {
  return std::ranges::any_of(groups, [gift](int group) {
    const auto* row = GetMetaData<StdMemberLoveGift>(group);
    // A group without a row holds no gifts, so it simply never matches.
    if (!row) return false;
    for (const int item :
         {row->Item1, row->Item2, row->Item3, row->Item4, row->Item5, row->Item6, row->Item7, row->Item8, row->Item9})
      if (item == gift) return true;
    return false;
  });
}

}  // namespace

bool IsMemberGift(const StdItem* item) {
  constexpr int kGift = 12;  // StdItem::material_type
  return IsOfType(item, EStdItemType::Material) && item->material_type == kGift;
}
bool IsInClub(const StdMember* member) { return member && member->MakefriendsSwitch == 1 && member->KnowValue > 0; }

E_MemberClubItemType LikingOf(const StdMember& member, std::int64_t gift) {
  using enum E_MemberClubItemType;
  // Liked groups come first: a gift in both lists counts as liked.
  if (IsAmong({member.LoveGift1, member.LoveGift2}, gift)) return Like;
  return IsAmong({member.HateGift1, member.HateGift2}, gift) ? Boring : Ordinary;
}

std::uint32_t FriendshipOf(E_MemberClubItemType liking) {
  switch (liking) {
    case E_MemberClubItemType::Like: return 20;
    case E_MemberClubItemType::Boring: return 5;
    default: return 10;
  }
}

// Rounds up: 45 missing points at 20 each give (45 + 19) / 20 = 3 gifts, and 0 missing give 0.
// `worth` must not be 0.
std::uint32_t GiftsToFill(std::uint32_t missing, std::uint32_t worth) { return (missing + worth - 1) / worth; }
