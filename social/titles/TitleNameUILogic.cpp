/*
 * Lets the player try on titles and decorations, and give a title another look. mPicks holds one
 * pick for each kind, starting from what is worn; a tap changes a pick, and ShowItems redraws the
 * list and then the preview from it. While mProto is set, the same list offers looks for that
 * title and taps go to mLook. The class doesn't change what is worn itself: it sends requests, and
 * ReloadDatas redraws when the manager reports new data.
 */
#include "social/titles/TitleNameUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Players.h"
#include "state/social/titles/TitleNameManager.h"
#include "tables/constants.h"
#include "tables/rows_social.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/offers/Paying.h"
#include "widgets/people/TitleHeadControl.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <iterator>

using namespace PROTO_TITLE;

namespace {

// The order matters beyond the tabs: OnClickOpCallBack sends one id per kind in this order,
// without naming the kind, so a change here changes the message.
constexpr ETitleType kKinds[] = {eTitleType_Title, eTitleType_HeadPic,   eTitleType_HeadFrame, eTitleType_Backgroud,
                                 eTitleType_Theme, eTitleType_Broadcast, eTitleType_DieEffect};

std::vector<ETitleType> OpenKinds() {
  std::vector<ETitleType> open;
  std::ranges::copy_if(kKinds, std::back_inserter(open), &TitleNameManager::IsOpen);
  return open;
}

// With the look that the player has given it.
std::string NameAndLook(const StdTitle& title) {
  // GetShowTitle gives back the same row if the title has no other look, so comparing addresses is
  // enough to choose between one name and two.
  const StdTitle* look = TitleNameManager::Ins().GetShowTitle(&title);
  return look == &title ? L(title.Titlename) : Format(L("ID_TitleLook"), L(title.Titlename), L(look->Titlename));
}

void AddBonuses(const StdTitle& title, std::vector<TitleBonus>& all) {
  for (const PropShowProperty& one : TitleNameManager::CollectionPropertyOrSkill(title))
    all.push_back({Format(L("ID_NameAndValue"), one.PropName(), one.AttrFormatValueUI()),
                   GamePathHelper::GetBufferIcon(one.Row().AttrIcon)});
}

}  // namespace

void TitleNameUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("TableGrid", mTables);
  need("SelectlWrapEx1", mItems);
  need("ClassifyPropertyGrid", mBonuses);
  mTables.OnNew([this](TitleTableControl& table) { table.OnSelect = {this, &TitleNameUILogic::TableOnClickCallBack}; });
  mItems.OnNew([this](TitleSelectItem& item) { item.OnClickCallBack = {this, &TitleNameUILogic::SelectItemCallBack}; });
  need("OpButton").click(this, &TitleNameUILogic::OnClickOpCallBack);
  need("OverallPreviewBtn").click(this, &TitleNameUILogic::OnClickOverallPreviewCallBack);
  need("CloneButton").click(this, &TitleNameUILogic::OnClickCloneCallBack);
  need("CancleButton").click(this, &TitleNameUILogic::OnCancleClone);
  // Both handlers read the pointers at the time of the click, so these must be set whenever the
  // buttons can be pressed.
  need("RestoreButton").click({*this, [this](const Ref<engine::Node>&) { Ask(*mProto); }});
  need("ReplaceButton").click({*this, [this](const Ref<engine::Node>&) { Ask(*mLook); }});
}

void TitleNameUILogic::ShowUI(const Param& param) {
  TitleNameManager& titles = TitleNameManager::Ins();
  if (!IsCovered()) {  // otherwise the player returns to what they were trying on, for example from the recharge
    // Makes an entry for each kind, also with 0 when nothing is worn, because ToWear uses at(),
    // which throws on a missing key.
    for (const Kind kind : kKinds) mPicks[kind] = titles.Worn(kind);
    mKind = eTitleType_Title;
    mOverall = false;
    mProto = mLook = nullptr;
  }
  const std::uint32_t rank = GlobalDatas::Datas().Militaryrank();  // their head until they choose one
  UpdateTexture("Head", UICommonUtil::MilitaryRankPicture(rank));
  Listen(titles.OnReceiveTitleInfoCallBack, &TitleNameUILogic::ReloadDatas);
  titles.RequestTitle();
  Screen::ShowUI(param);
}

// The choice of a look ends once the title has got another one.
void TitleNameUILogic::ReloadDatas() {
  // mLookBefore was taken when the choice began, so an unrelated refresh leaves the choice open.
  // Outside a choice both pointers are already null, and clearing them changes nothing.
  if (TitleNameManager::Ins().GetShowTitle(mProto) != mLookBefore) mProto = mLook = nullptr;
  mTables.Show(OpenKinds(), &TitleTableControl::ReloadDatas);
  ShowItems(true);
}

// With one that has ended, the server would refuse everything that they put on.
void TitleNameUILogic::EverySecond() {
  if (TitleNameManager::Ins().HasEnded()) TitleNameManager::Ins().RequestTitle();
  mItems.Each([](TitleSelectItem& item, int) { item.ShowTimeLeft(); });
}

const StdTitle* TitleNameUILogic::Picked(Kind kind) const {
  const auto pick = mPicks.find(kind);
  return pick == mPicks.end() ? nullptr : GetMetaData<StdTitle>(pick->second);
}

void TitleNameUILogic::TableOnClickCallBack(Kind kind) {
  mKind = kind;
  mProto = mLook = nullptr;
  ShowItems(false);
}

void TitleNameUILogic::ShowItems(bool keepPlace) {
  const TitleNameManager& titles = TitleNameManager::Ins();
  mTables.Each([this](TitleTableControl& table, int) { table.RefreshBtnState(mKind); });
  // The frame and the list follow the mode: candidate looks for mProto while one is chosen,
  // otherwise the pick and titles of this tab.
  const StdTitle* framed = mProto ? mLook : Picked(mKind);
  auto list = mProto ? titles.TitleGetNeverList(mKind, std::uint32_t(mProto->ID)) : titles.TitleIDList(mKind);
  const auto fill = [framed](TitleSelectItem& item, const StdTitle* title) {
    item.ReloadDatas(title);
    item.RefreshSelectInfo(framed ? std::uint32_t(framed->ID) : 0);
  };
  mItems.Show(std::move(list), fill, keepPlace ? kKeepPlace : WrapReload());
  RefreshBranchPreview();
}

void TitleNameUILogic::SelectItemCallBack(const StdTitle* title) {
  const auto id = std::uint32_t(title->ID);
  // Must come before the tabs are reloaded below, because that is when they ask whether their kind
  // still has something new.
  TitleNameManager::SetSeen(id);
  if (mProto) {
    mLook = title;
  } else {
    std::uint32_t& pick = mPicks[mKind];
    // a second tap takes it off; the hall always has a theme
    const bool again = pick == id && mKind != eTitleType_Theme;
    // With 12 picked, tapping 12 gives 0 and tapping 15 gives 15. For a theme, tapping 12 again
    // leaves 12.
    pick = again ? 0 : id;
  }
  mTables.Each([](TitleTableControl& table, int) { table.ReloadDatas(table.ItemDatas()); });
  ShowItems(true);
}

// ---- preview

void TitleNameUILogic::RefreshBranchPreview() {
  const TitleNameManager& titles = TitleNameManager::Ins();
  const auto look = [&](Kind kind) {
    // The look being tried replaces the saved one just for its own kind; the rest of the head
    // follows the picks.
    return mProto && mLook && kind == mKind ? mLook : titles.GetShowTitle(Picked(kind));
  };
  const TitleHeadControl head(Find<engine::Node>("HeadParent"));
  head.ReloadTitleData(look(eTitleType_Title));
  head.ReloadHeadData(look(eTitleType_HeadPic));
  head.ReloadHeadFrameData(look(eTitleType_HeadFrame));
  head.ReloadHeadBackGroundData(look(eTitleType_Backgroud));
  const StdTitle* theme = mKind == eTitleType_Theme ? Picked(mKind) : nullptr;
  UpdateActive("ThemePicture", theme != nullptr);
  if (theme) UpdateTexture("ThemePicture", TitleHeadControl::PictureOf(*theme));

  const StdTitle* picked = mProto ? mProto : Picked(mKind);
  UpdateLabel("ClassifyItemLabel", picked ? NameAndLook(*picked) : L("ID_Title_unequipped"));
  ShowBonuses();

  const auto id = picked ? std::uint32_t(picked->ID) : 0;
  const bool hasLooks = mKind != eTitleType_Theme && mKind != eTitleType_Broadcast;
  // Besides the kind, this needs a title that the player has without a time limit, and at least
  // one candidate. OnClickCloneCallBack relies on it: it doesn't check the pick for null and may
  // take the front of the candidates.
  UpdateActive("CloneButton", !mProto && picked && hasLooks && titles.IsGet(id) && !titles.IsLimit(id) &&
                                  !titles.TitleGetNeverList(mKind, id).empty());
  UpdateActive("OpButton", !mProto);
  UpdateActive("TitleCloneButtons", mProto != nullptr);
  if (mProto) return RefreshCloneButtons();
  // Compares what would be sent, not the picks. If 12 is worn and the player looks at 30 without
  // having it, ToWear gives 12 and the button stays disabled; taking 12 off gives 0 and enables
  // it.
  const bool changed = std::ranges::any_of(kKinds, [&](Kind kind) { return ToWear(kind) != titles.Worn(kind); });
  UIHelper::SetButtonEnabled(Find<engine::Button>("OpButton"), changed);
}

std::uint32_t TitleNameUILogic::ToWear(Kind kind) const {
  const TitleNameManager& titles = TitleNameManager::Ins();
  const std::uint32_t pick = mPicks.at(kind);
  return !pick || titles.IsGet(pick) ? pick : titles.Worn(kind);
}

void TitleNameUILogic::ShowBonuses() {
  std::vector<TitleBonus> all;
  const StdTitle* shown = mOverall ? nullptr : mProto ? mProto : Picked(mKind);
  UpdateLabel("GetCondition", shown ? L(shown->Describe) : "");
  if (!mOverall) {
    if (shown) AddBonuses(*shown, all);
  } else {
    // The total covers these three kinds and goes by the picks, so it also counts what the player
    // tries on without having it. A row without an icon serves as the heading above the bonuses of
    // its title.
    for (const Kind kind : {eTitleType_Title, eTitleType_HeadPic, eTitleType_HeadFrame})
      if (const StdTitle* picked = Picked(kind)) {
        all.push_back({NameAndLook(*picked), ""});
        AddBonuses(*picked, all);
      }
  }
  mBonuses.Show(std::move(all), [](LooseCell<TitleBonus>& row, const TitleBonus& bonus) {
    row.UpdateLabel("PropertyLabel", bonus.text);
    row.UpdateActive("BuffIcon", !bonus.icon.empty());
    if (!bonus.icon.empty()) row.UpdateTexture("BuffIcon", bonus.icon);
  });
  UpdateLabel("OverallPreviewBtn", L(mOverall ? "ID_TitleBranchButton" : "ID_TitleOverallPreview"));
}

void TitleNameUILogic::OnClickOverallPreviewCallBack() {
  mOverall = !mOverall;
  ShowBonuses();
}

void TitleNameUILogic::OnClickOpCallBack() {
  std::vector<std::uint32_t> worn;
  for (const Kind kind : kKinds) worn.push_back(ToWear(kind));
  TitleNameManager::SendToServerUseTitle(std::move(worn));
}

// ---- changing the look of a title

void TitleNameUILogic::OnClickCloneCallBack() {
  const TitleNameManager& titles = TitleNameManager::Ins();
  mProto = Picked(mKind);
  mLookBefore = titles.GetShowTitle(mProto);
  const auto candidates = titles.TitleGetNeverList(mKind, std::uint32_t(mProto->ID));
  const auto now = std::ranges::find(candidates, mLookBefore);
  mLook = now == candidates.end() ? candidates.front() : *now;
  ShowItems(false);
}

void TitleNameUILogic::OnCancleClone() {
  mProto = mLook = nullptr;
  ShowItems(false);
}

void TitleNameUILogic::RefreshCloneButtons() {
  // Compares with the saved look, so the buttons swap as the player taps through the candidates.
  const bool has = TitleNameManager::Ins().GetShowTitle(mProto) == mLook;
  UpdateActive("RestoreButton", has);
  UpdateActive("ReplaceButton", !has);
}

void TitleNameUILogic::Ask(const StdTitle& look) {
  // Passing the title itself as the look means going back to its own, which has no price. With
  // title 12 and look 30, restoring sends 12 and 12, replacing sends 12 and 30.
  const bool back = &look == mProto;
  const std::string what = Format(L(back ? "ID_PaintUnInstallDialog" : "ID_PaintInstallDialog"), L(mProto->Titlename),
                                  L((back ? *mLookBefore : look).Titlename), Constant(OtherRow::TitleLookPrice));
  const ItemCount price{MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), Constant(OtherRow::TitleLookPrice)};
  // The ids are copied into the send function, because a refresh may clear mProto and mLook while
  // the question is open.
  AskToPay(mRoot, {.question = what,
                   .ok = L(back ? "ID_PaintCancle" : "ID_PaintSure"),
                   .price = back ? Items() : Items{price},
                   .done = Unseen::Done(L("ID_PaintSure")),
                   .send = [title = std::uint32_t(mProto->ID), as = std::uint32_t(look.ID)] {
                     TitleNameManager::SendToServerCloneTitle(title, as);
                   }});
}
