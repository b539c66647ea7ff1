/*
 * Decides which gifts are on offer and can still be bought, by combining the server's purchase
 * records with the display period of their event and the table rows. Every query on the records
 * goes through IsShown, so records of past events may stay in PacketList without effect.
 */
#include "state/economy/giftbags/GiftOfChoiceDatas.h"

#include "state/activities/ActivityDatas.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <map>
#include <tuple>

// The server may have removed the event, and still remember what was bought there.
static bool IsShown(const GiftOfChoiceDatas::Packet& packet) {
  const auto* event = ActivityDatas::Ins().Find(packet.activity_id);
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // The end is exclusive: with a period from 100 to 200, the event is shown at 100 and no longer
  // at 200.
  return event && event->show_start_time <= now && now < event->show_end_time;
}

const GiftOfChoiceDatas::Packet* GiftOfChoiceDatas::GetPacket(std::int32_t gift) const {
  const auto packet = std::ranges::find(PacketList, std::uint32_t(gift), &Packet::id);
  return packet == PacketList.end() || !IsShown(*packet) ? nullptr : &*packet;
}
std::uint32_t GiftOfChoiceDatas::Event() const {
  const auto packet = std::ranges::find_if(PacketList, &IsShown);
  return packet == PacketList.end() ? 0 : packet->activity_id;
}

// Gifts that nobody has bought yet may lack a record: one of another gift of their event is enough.
bool GiftOfChoiceDatas::IsOffered(const StdSelectGift& gift) const {
  return std::ranges::any_of(PacketList, [&gift](const Packet& packet) {
    return (std::cmp_equal(packet.id, gift.ID) || std::cmp_equal(packet.activity_id, gift.ActivityID)) &&
           IsShown(packet);
  });
}

bool GiftOfChoiceDatas::IsCanBuy(const StdSelectGift& gift) const {
  const Packet* packet = GetPacket(gift.ID);
  // A gift without a record counts as bought 0 times. With a limit of 3, a count of 2 still allows
  // a purchase and 3 doesn't.
  return IsOffered(gift) && std::cmp_less(packet ? packet->count : 0, gift.PurchaseLimit);
}

std::vector<const StdSelectGift*> GiftOfChoiceDatas::GiftOfChoiceInfo() const {
  std::vector<const StdSelectGift*> gifts;
  for (const StdSelectGift& gift : GetMetaDataMap<StdSelectGift>())
    if (IsOffered(gift)) gifts.push_back(&gift);
  // False sorts before true, hence the negated IsCanBuy. The minus sign puts higher Sequence
  // values first, and the ID settles ties.
  std::ranges::sort(
      gifts, {}, [this](const StdSelectGift* gift) { return std::tuple(!IsCanBuy(*gift), -gift->Sequence, gift->ID); });
  return gifts;
}

std::vector<GiftOfChoiceDatas::Group> GiftOfChoiceDatas::GetGiftAwardGroups(std::int32_t gift) {
  // The map yields the groups by ascending number, whatever the order of the rows. Within a group,
  // the highest Sequence comes first.
  std::map<std::int32_t, Group> groups;
  for (const StdSelectGiftAward& award : GetMetaDataMap<StdSelectGiftAward>())
    if (award.StdSelectGiftId == gift) groups[award.Group].push_back(&award);
  std::vector<Group> all;
  for (auto& [number, awards] : groups) {
    std::ranges::sort(awards, std::greater(), &StdSelectGiftAward::Sequence);
    all.push_back(std::move(awards));
  }
  return all;
}
