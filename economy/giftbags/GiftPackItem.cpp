/*
 * Fills the cell of one pack from its table row and the player's purchase state. Name, content and
 * price go through GoodsView; the status then decides between the place to buy and the claim
 * button, and possible extras get a list of their own. ReloadData also keeps the row's ID, which
 * the claim button sends, so the cell must be filled before a claim.
 */
#include "economy/giftbags/GiftPackItem.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "resources/looks/Players.h"
#include "state/economy/vip/VipDatas.h"
#include "tables/rows_shop.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_GIFT_PACK;

namespace {

struct Chance {
  ItemCount item;
  int probability = 0;  // in ten-thousandths
};

// The first extra without an ID or a count ends the list, so a second one behind an empty first is
// not shown.
std::vector<Chance> ChancesOf(const StdDailyGift& row) {
  std::vector<Chance> chances;
  for (const Chance& one : {Chance{{row.EXitemid1, row.EXcount1}, row.EXprobability1},
                            Chance{{row.EXitemid2, row.EXcount2}, row.EXprobability2}}) {
    if (!one.item.id || !one.item.count) break;
    chances.push_back(one);
  }
  return chances;
}

}  // namespace

class GiftPackItem::ExtraObtainItemData : public Cell<> {
public:
  using Cell<>::Cell;
  void LoadUI() override { need("ExtraItem", mItem); }
  void ReloadData(const Chance& chance) {
    constexpr int kCertain = 10000;
    // Rounds to tenths of a per cent: 1234 becomes 123 and 1235 becomes 124. The certain case
    // below is tested on the unrounded value, so 9995 still gets the text with a number although
    // it rounds to 1000.
    const std::string percent = GameUtil::PercentText((chance.probability + 5) / 10);
    mItem->ShowReward(chance.item);
    UpdateLabel("Probability", chance.probability == kCertain ? L("ID_DailyGift_probability_2")
                                                              : Format(L("ID_DailyGift_probability_3"), percent));
  }

private:
  std::shared_ptr<PublicItemUI> mItem;
};

void GiftPackItem::LoadUI() {
  GoodsView::LoadUI();
  need("ExtraObtainGrid", mExtraObtainItems);
  need("GetButton", mGetButton);
  mGetButton->OnClaim = {this, &GiftPackItem::OnClickGetButton};
}

void GiftPackItem::ReloadData(const GiftPackData& data) {
  const StdDailyGift& row = *data.std;
  mId = std::uint32_t(row.id);
  // With a limit of 3, one purchase leaves 2, and a count of 5 leaves 0 instead of -2. The limit
  // itself must not be negative, as clamp needs an ordered range.
  const int left = std::clamp(row.buyNum - int(data.proto.buy_count), 0, row.buyNum);
  // A VIP level that is too low doesn't hide the pack; it only gives the button a reason to be
  // blocked.
  const bool tooLow = std::cmp_less(VipDatas::Ins().GetVipLv(), row.viplevel);
  Goods goods{.name = L(row.describe),
              .items = ReadPairs(row, "itemid{}", "count{}", PairRule::StopAtEmptyPair),
              .price = {.tag = row.Product,
                        .activity = Format("GiftPack:{0}", row.id),
                        .blocked = tooLow ? Format(L("ID_VipNeeds"), row.viplevel) : std::string()},
              .left = Format(L(Format("ID_DailyGift_BuyBUtton_{0}", row.type + 1)), left, row.buyNum)};
  ShowGoods(goods);
  // Any status but emNotBuy counts as sold. Of these, emNotGet can be claimed now, and the others
  // are shown as taken.
  const bool sold = data.proto.status != emNotBuy;
  UpdateActive("BuyPlace", !sold);
  UpdateActive("GetButton", sold);
  UpdateActive("Waits", data.proto.status == emNotGet);
  mGetButton->Show(data.proto.status == emNotGet ? Claim::Now : Claim::Taken);
  UpdateActive("Vip", row.viplevel > 0);
  UpdateSprite("Vip", UICommonUtil::GetVipSprite(std::uint32_t(row.viplevel)));
  const std::vector<Chance> chances = ChancesOf(row);
  UpdateActive("Extra", !chances.empty());
  mExtraObtainItems.Show(chances, &ExtraObtainItemData::ReloadData);
}

void GiftPackItem::OnClickGetButton() { mGetButton->Send(TCM_GET_GIFT_PACK{.std_id = mId}); }
