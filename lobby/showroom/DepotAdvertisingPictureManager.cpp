#include "lobby/showroom/DepotAdvertisingPictureManager.h"

#include "engine/engine.h"
#include "lobby/notice/NoticePicture.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "state/economy/funds/GrowFundDataManager.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "state/lobby/CustomParams.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/enums.h"
#include "tables/rows_general.h"
#include "tables/store.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>

class DepotMainUILogic;

namespace {

// What the player can buy; the first advert that is due is shown. Features that are still locked aren't advertised.
struct Advert {
  std::string_view picture;
  FunctionType leads;  // the quick jump that a tap opens
  bool (*due)();
};

template <FunctionType card> bool IsNew() { return ChargeDatas::Ins().IsNewCard(card); }
// Its rewards take several days to claim, in which it isn't for sale any more.
bool FirstPaymentIsAhead() {
  const auto offers = FirstRechargeDataManager::Ins().GetFirstRecharges(FirstRechargeType::E_FirstRecharge);
  return !offers.empty() && std::ranges::none_of(offers, [](const auto* offer) {
    return offer->cur_day > 0 || !FirstRechargeDataManager::IsBuyOpen(*offer);
  });
}

using enum FunctionType;
constexpr Advert kAdverts[] = {{"graphic1", FirstRecharge, FirstPaymentIsAhead},
                               {"graphic2", MonthCard, IsNew<MonthCard>},
                               {"graphic3", LifeLongCard68, IsNew<LifeLongCard68>},
                               {"graphic4", LifeLongCard98, IsNew<LifeLongCard98>},
                               {"graphic5", Fund, [] { return !GrowFundDataManager::Ins().IsAnyFundBuy(); }}};
constexpr std::string_view kNothingToSell = "graphic6";

bool CanOpen(const Advert& advert) {
  const StdQuickJump* jump = GetMetaData<StdQuickJump>(int(advert.leads));
  return jump && ScreenTable::Ins().FindByName(jump->script_name) &&
         FunctionUnlockManager::QueryFunctionUnlockState(int(advert.leads));
}

// The address of the server's own picture; empty if the server sends none.
std::string Address() {
  constexpr std::uint32_t kPoster = 1;  // id of the parameter: address of the picture, "1" if it is used
  const auto* words = CustomParams::Ins().Find(kPoster);
  return words && words->size() > 1 && (*words)[1] == "1" ? (*words)[0] : "";
}

}  // namespace

void DepotAdvertisingPictureManager::OnStart() { Hang("SceneAdvert", "DropShadowGraphic"); }

void DepotAdvertisingPictureManager::ReloadChargeData() {
  const auto advert = std::ranges::find_if(kAdverts, [](const Advert& one) { return CanOpen(one) && one.due(); });
  const std::string_view name = advert == std::end(kAdverts) ? kNothingToSell : advert->picture;
  const std::string address = Address();
  if (name == mAdvertisingName && address == mAddress) return;
  mAdvertisingName = name;
  mAddress = address;
  const std::string icon = GamePathHelper::GetIconPath(name);
  if (address.empty()) return UIHelper::UpdateTexture(mPicture, icon);
  // The game's own picture stays if the server's can't be downloaded.
  if (mPicture) mPicture->SetTexture(ResourceSubsystem::LoadResourceSync<engine::Texture>(icon));
  ShowNoticePicture(mPicture, address, true);
}

void DepotAdvertisingPictureManager::OnUpdate() {
  constexpr float kLooksEvery = 1;  // seconds
  if (mPicture) mPicture->SetEnabled(!IsCovered());
  if (!mPicture || !UISubsystem::IsTop<DepotMainUILogic>()) return;
  if ((mLooksAgain -= engine::Time().delta) <= 0) {
    mLooksAgain = kLooksEvery;
    ReloadChargeData();
  }
  if (!IsTapped()) return;
  const auto advert = std::ranges::find(kAdverts, mAdvertisingName, &Advert::picture);
  if (advert != std::end(kAdverts)) UICommon::ShowQuickUI({int(advert->leads)});
}
