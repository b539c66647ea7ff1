#pragma once

#include <cstdint>

struct StdItem;
struct StdMember;

// How much the people of the members' club like a gift, for the server that counts it and for the screens that show it.

enum class E_MemberClubItemType : std::int32_t { Normal = 0, Like = 1, Ordinary = 2, Boring = 3 };

bool IsMemberGift(const StdItem* item);  // false also for a missing row
bool IsInClub(const StdMember* member);
E_MemberClubItemType LikingOf(const StdMember& member, std::int64_t gift);
std::uint32_t FriendshipOf(E_MemberClubItemType liking);                // friendship points for one such gift
std::uint32_t GiftsToFill(std::uint32_t missing, std::uint32_t worth);  // number of gifts for the missing points
