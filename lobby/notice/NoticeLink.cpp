/*
 * Decides whether a notice has a link to offer, and follows it to a web page, a shop, a gift bag
 * or another place in the game.
 */
#include "lobby/notice/NoticeLink.h"

#include "base/Number.h"
#include "engine/log.h"
#include "platform/WebPage.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"

class ShopRecommendUILogic;
class TimedBagUILogic;

using namespace PROTO_ACTIVITY;

namespace NoticeLink {

// 0 is no place in the game and no event, but any gift bag or shop.
bool IsThere(const TNOTICE& notice) {
  // So "0" counts for ELINK_SHOP but not for ELINK_ACTIVITY. The comparison relies on the order of
  // the link types in the protocol.
  return !notice.link_value.empty() && (notice.link_value != "0" || notice.link_type >= ELINK_FLASHGIFT);
}

bool Follow(const TNOTICE& notice) {
  const std::string value = notice.link_value;
  // Empty if the value is no number. Activities and the default case then end at the error below,
  // while the shops take the value as text.
  const auto number = ReadNumber<std::int32_t>(value);
  const auto jump = [](int id, Param about = {}) {
    UICommon::ShowQuickUI({id, std::move(about)});
    return true;
  };
  switch (notice.link_type) {
    // False, since a web page isn't a screen of the game.
    case ELINK_URL: return OpenWebPage(value), false;
    case ELINK_ACTIVITY:
      if (number) return jump(QUI_ActiveFun, *number);
      break;
    case ELINK_FLASHGIFT:
      if (TimedBagDatas::Ins().ToBuy(BagPlace::Hall).empty()) return UIHelper::ShowToast({L("ID_NoOffer")}), false;
      // A value that isn't a number opens the gift bags as 0 does, with no particular one asked
      // for.
      UISubsystem::PushUIPlugin<TimedBagUILogic>(nullptr, number.value_or(0));
      return true;
    case ELINK_SHOPRECOMMEND: UISubsystem::PushUIPlugin<ShopRecommendUILogic>(nullptr, value); return true;
    case ELINK_SHOP: return jump(QUI_TradeShop, value);
    default:
      if (number) return jump(*number);
  }
  engine::LogError("The link of the notice {0} leads nowhere: {1}", notice.record_id, value);
  return false;
}

}  // namespace NoticeLink
