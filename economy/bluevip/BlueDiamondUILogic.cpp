/*
 * Shows the membership's packages, the player's status and ways to join or renew. The state lives
 * in `BlueVipDatas`; its `changed` event runs `ReloadDatas`, which sorts the packages and redraws
 * everything. Claims of single packages and of all at once go through the same wait, that of
 * `mOneKey`. Where the game hall has a window of its own for buying, its button replaces the three
 * price buttons.
 */
#include "economy/bluevip/BlueDiamondUILogic.h"

#include "base/Format.h"
#include "economy/bluevip/BlueVipDatas.h"
#include "platform/Payment.h"
#include "platform/WebPage.h"
#include "platform/halls/LaunchValues.h"
#include "resources/looks/Players.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/HasText.h"
#include "widgets/items/PublicItemUI.h"

#include <algorithm>

using namespace PROTO_TENCENTBLUEVIP;

namespace {

// The title says who gets the package.
std::string NameOfBag(const StdBlueDiamond& row) {
  // The package decides first. Those that are neither for newcomers nor for a rank leave this
  // switch and are named by their kind below.
  switch (BlueVip::Package(row.Package)) {
    case BlueVip::Package::GreenHand: return L("ID_BlueVip_Fun_Title_4");
    case BlueVip::Package::GrowUp:
      return Format(L("ID_BlueVip_Rank"), UICommonUtil::GetMilitaryRankName(row.Lv), row.Lv);
    default: break;
  }
  switch (BlueVip::Kind(row.BlueDiamondtypid)) {
    case BlueVip::Kind::Year: return L("ID_BlueVip_Fun_Title_3");
    case BlueVip::Kind::Luxury: return L("ID_BlueVip_Fun_Title_2");
    default: return Format(L("ID_BlueVip_Level"), row.BlueDiamondlv);
  }
}

std::string SignOfBag(const StdBlueDiamond& row) {
  const auto kind = BlueVip::Kind(row.BlueDiamondtypid);
  // A row with level 0 takes the player's level, for example 3. A player without a level has 0,
  // which the maximum below raises to 1.
  const std::uint32_t level = row.BlueDiamondlv > 0 ? std::uint32_t(row.BlueDiamondlv)  // others are for all levels
                                                    : BlueVipDatas::Ins().state.blue_vip_level;
  return UICommonUtil::GetBlueDiamondIconByLevel(std::max(1u, level), kind == BlueVip::Kind::Luxury,
                                                 kind == BlueVip::Kind::Year, false);
}

}  // namespace

// One package: its name, a sign or rank picture, the rewards and a claim button. `LoadUI` must
// have found the button before `Await` uses it.
class BlueDiamondUILogic::BlueDiamondGiftBagItem : public Cell<const StdBlueDiamond*> {
public:
  using Cell<const StdBlueDiamond*>::Cell;
  void LoadUI() override {
    need("Awards", mAwards);
    need("GetButton", mGet);
  }
  // One for all packages, since the server gives nothing if one of them has been claimed already.
  void Await(AnswerWait& answer) {
    answer.Holds(mGet->GetItemObj());
    // The row is read at the click, so a cell that gets another package needs no new handler. The
    // wait is held by reference and belongs to the screen's `mOneKey`, which must outlive the
    // cells' clicks.
    mGet->OnClaim = {
        *this, [this, &answer] { answer.Send(TCM_TENCENTBLUEVIP_GETAWARD{.id = {std::uint32_t(mTData->indexid)}}); }};
  }
  void ReloadDatas(const StdBlueDiamond* row) override {
    mTData = row;
    const BlueVip::State& state = BlueVipDatas::Ins().state;
    UpdateLabel("BagName", NameOfBag(*row));
    // Rank and sign exclude each other: one is hidden while the other gets its picture.
    const bool forRank = BlueVip::Package(row->Package) == BlueVip::Package::GrowUp;
    UpdateActive("BagRank", forRank);
    UpdateActive("BagSign", !forRank);
    if (forRank)
      UpdateTexture("BagRank", UICommonUtil::MilitaryRankPicture(row->Lv));
    else
      UpdateSprite("BagSign", SignOfBag(*row));
    mAwards.Show(BlueVip::ItemsOf(*row), &PublicItemUI::ShowReward);
    mGet->first = !state.is_blue_vip ? L("ID_Not_BlueVip") : NameOfBag(*row);
    // Taken is tested first, so a claimed package never shows as ready, whatever `CanGet` says.
    mGet->Show(BlueVip::IsTaken(state, *row)                                       ? Claim::Taken
               : BlueVip::CanGet(state, *row, GlobalDatas::Datas().Militaryrank()) ? Claim::Now
                                                                                   : Claim::NotYet);
  }

private:
  CellList<PublicItemUI> mAwards;
  std::shared_ptr<ClaimButton> mGet;
};

void BlueDiamondUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("BagGrid", mBags);
  need("OneKeyButton", mOneKey);
  mOneKey->OnClaim = {this, &BlueDiamondUILogic::OnClickGet};
  // Needs `mOneKey` from above, since the cells borrow its wait.
  mBags.OnNew([this](BlueDiamondGiftBagItem& cell) { cell.Await(mOneKey->wait); });
  // The hall is asked at the click; without a window it gives an empty function and nothing
  // happens.
  need("BDButton").click({*this, [](const Ref<engine::Node>&) {
                            if (const auto open = SDKChannelManager::OpenVIP()) open();
                          }});
  need("Tiplabel").click(this, &BlueDiamondUILogic::OnClickReminder);
  need("MonthButton", mMonth);
  need("YearButton", mYear);
  need("LuxuryButton", mLuxury);
  need("Wallet", mWallet);
}

void BlueDiamondUILogic::ShowUI(const Param& param) {
  Listen(BlueVipDatas::Ins().changed, &BlueDiamondUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

// Packages that can be claimed come first.
void BlueDiamondUILogic::ReloadDatas() {
  const BlueVip::State& state = BlueVipDatas::Ins().state;
  std::vector<const StdBlueDiamond*> rows;
  // By reference, because the list keeps addresses of the table's rows; a copy would be gone after
  // each pass.
  for (const StdBlueDiamond& row : GetMetaDataMap<StdBlueDiamond>())
    if (BlueVip::IsListed(row)) rows.push_back(&row);
  // False sorts before true, hence the negation: a package 5 that can be claimed precedes a
  // package 1 that can't. The rest is a fixed order, with `indexid` to settle ties, as this sort
  // doesn't keep equal rows in place.
  std::ranges::sort(rows, {}, [&state](const StdBlueDiamond* row) {
    return std::tuple(!BlueVip::CanGet(state, *row, GlobalDatas::Datas().Militaryrank()), row->Package,
                      row->BlueDiamondtypid, row->BlueDiamondlv, row->Lv, row->indexid);
  });
  mBags.Show(std::move(rows), &BlueDiamondGiftBagItem::ReloadDatas, kKeepPlace);
  // The button for everything is ready as soon as one package waits.
  const auto waits = BlueVipDatas::Ins().CanGet();
  mOneKey->Show(waits.empty() ? Claim::NotYet : Claim::Now, L("ID_ReceiveAll"));
  UpdateLabel("Level", state.is_blue_vip ? Format(L("ID_BlueVip_Member"), state.blue_vip_level) : L("ID_Not_BlueVip"));
  UpdateActive("LevelSign", state.is_blue_vip);
  UpdateSprite("LevelSign", UICommonUtil::GetBlueDiamondIconByLevel(state.blue_vip_level, state.is_super_blue_vip,
                                                                    state.is_blue_year_vip, false));
  UpdateLabel("Tiplabel", Reminder());
  // Without this text the fallback is empty and the whole part is hidden.
  const std::string privileges = TextOr("ID_BlueVip_ Privilege_Des", "");  // of halls that give more than packages
  UpdateActive("Privileges", !privileges.empty());
  UpdateLabel("Privileges", privileges);
  // Either the hall's button or the prices are visible. The price buttons are filled in both
  // cases.
  const bool hallSells = bool(SDKChannelManager::OpenVIP());
  UpdateActive("BDButton", hallSells);
  UpdateActive("Prices", !hallSells);
  mMonth->Show({.tag = "bluevip.month", .caption = L("ID_BlueVip_Month")});
  mYear->Show({.tag = "bluevip.year", .caption = L("ID_BlueVip_Year")});
  mLuxury->Show({.tag = "bluevip.luxury", .caption = L("ID_BlueVip_Luxury")});
}

// The player may have become a member in the window of the game hall.
void BlueDiamondUILogic::OnApplicationFocus(bool focus) {
  // Just asks for the state; the redraw follows from `changed`.
  if (focus && IsVisible()) BlueVipDatas::Ins().Ask();
}

// The first flag that is set wins: if both the yearly and the luxury membership are running out,
// the yearly one is named. Without any, the label leads to more information.
std::string BlueDiamondUILogic::Reminder() const {
  const auto& reminder = BlueVipDatas::Ins().reminder;
  return reminder.vip_ExpirationTips         ? L("ID_BlueVip_daoqi")
         : reminder.year_vip_ExpirationTips  ? L("ID_BlueVip_nianfeidaoqi")
         : reminder.super_vip_ExpirationTips ? L("ID_BlueVip_haohuadaoqi")
                                             : L("ID_BlueVip_More_URL");
}

// To the hall's window that renews the membership; without anything to renew, to the page about it that the launcher of
// this edition names.
void BlueDiamondUILogic::OnClickReminder(Ref<engine::Node>) {
  const auto& reminder = BlueVipDatas::Ins().reminder;
  // The same three flags as in `Reminder`, so that the click does what the label says. Change both
  // together.
  const bool ends =
      reminder.vip_ExpirationTips || reminder.year_vip_ExpirationTips || reminder.super_vip_ExpirationTips;
  if (!ends) {
    const std::string page = LaunchValues::Of("MEMBERS_PAGE");
    // An empty address is passed on as it is; the suffix alone would make it look like a page.
    return void(OpenWebPage(page.empty() ? page : page + "?ADTAG=VIP.WEB.pvrn"));  // tells the hall who comes from here
  }
  if (const auto open = SDKChannelManager::OpenVIP()) open();
}

void BlueDiamondUILogic::OnClickGet() {
  // Collects the packages anew at the click instead of keeping the list from the last redraw.
  mOneKey->Send(TCM_TENCENTBLUEVIP_GETAWARD{.id = BlueVipDatas::Ins().CanGet()});
}
