/*
 * Runs the lifetime card screens on top of CardScreen: one shows a vehicle that can be tried out,
 * the other lists sets of weapons and opens a preview in which the owner chooses one. CardScreen
 * listens to the card and charge signals, and ReloadDatas draws from CardDatas each time. A choice
 * sent from the preview therefore appears here once the card data report their change.
 */
#include "economy/giftbags/LifeCardLogic.h"

#include "core/Services.h"
#include "economy/giftbags/ChargeEquipPreViewLogic.h"
#include "economy/giftbags/Welfare.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Vehicles.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

// ---- LifeCardLogic: the card with a vehicle

void LifeCardLogic::LoadResource() {
  CardScreen::LoadResource();
  need("Card", mCard);
  need("Vehicle", mVehicle);
  need("TryOutBtn").click(this, &LifeCardLogic::OnClickTryOut);
  mTrying.Holds(Find<engine::Node>("TryOutBtn"));
}

void LifeCardLogic::ShowUI(const Param& param) {
  // Added to the signals of CardScreen, so that the try-out button is also checked again when the
  // timed bags change.
  Listen(TimedBagDatas::Ins().changed, &LifeCardLogic::ReloadDatas);
  CardScreen::ShowUI(param);
}

void LifeCardLogic::ReloadDatas() {
  mCard->ShowCard(Cards::kVehicle);
  const auto* card = CardDatas::Ins().GetCardByName(Cards::kVehicle);
  // Items in had take precedence over those that the card brings at once. Without a card the list
  // is empty, and the item below becomes 0.
  const auto brings = !card ? std::vector<PROTO_CARD::TItem>() : card->had.empty() ? card->itemimmediately : card->had;
  const std::uint32_t item = brings.empty() ? 0 : brings[0].ItemID;
  mVehicle->Show(item);
  // An item without a row leaves the previous picture in place.
  if (const auto* row = GetMetaData<StdItem>(item))
    UpdateTexture("Picture", GamePathHelper::GetIconPath(row->item_icon));
  UpdateActive("TryOutBtn", Welfare::LendsVehicle());
}

void LifeCardLogic::OnClickTryOut() {
  using namespace PROTO_FLASHSALEGIFT;
  mTrying.Send(TCM_TASK_REWARD{.ID = Cards::kVehicle, .reward_type = emTaskRewardType_Gift2});
}

// ---- EquipLifeCardUILogic: the cards with weapons

// One set of weapons, and the type of vehicle that it is for.
class EquipLifeCardUILogic::EquipChoiceItem : public Cell<const Stdmultiselect*> {
public:
  using Cell<const Stdmultiselect*>::Cell;
  TFunctionCallback<std::uint32_t> onClickLook;

  void LoadUI() override {
    need("Weapons", mWeapons);
    // The set is read at the time of the click, so the handler needs no renewal when Show puts
    // another set into the cell.
    need("LookButton").click({*this, [this](const Ref<engine::Node>&) { onClickLook(std::uint32_t(mTData->id)); }});
  }
  void Show(const Stdmultiselect* set, const CardDatas::Card& card) {
    mTData = set;
    UpdateSprite("TypeIcon", UICommonUtil::GetVehicleType(set->Carriertype));
    UpdateLabel("ItemName", L(set->name));
    mWeapons.Show(ReadPairs(*set, "item{}", "number{}", PairRule::StopAtEmptyId), &PublicItemUI::ShowReward);
    // If set 7 is chosen, its button says received and the others offer a look only. While an
    // owned card has 0 here, each set offers the choice; before the purchase each can just be
    // looked at.
    const bool chosen = std::cmp_equal(card.choosedboxid, set->id);
    UpdateActive("Light", chosen);
    UpdateLabel("LookButton", L(chosen                             ? "ID_OP_Received"
                                : card.isbuy && !card.choosedboxid ? "ID_CardChoose"
                                                                   : "ID_CardLook"));
  }

private:
  CellList<PublicItemUI> mWeapons;
};

void EquipLifeCardUILogic::LoadResource() {
  CardScreen::LoadResource();
  need("Card", mCard);
  mChoices.OnNew([this](EquipChoiceItem& cell) { cell.onClickLook = {this, &EquipLifeCardUILogic::OnClickLookEquip}; });
  need("Select", mChoices);
  mPreview = AddSubUI<ChargeEquipPreViewLogic>("SelectPanel");
}

void EquipLifeCardUILogic::ReloadDatas() {
  mCard->ShowCard(mName);
  const auto* card = CardDatas::Ins().GetCardByName(mName);
  // The panel is already updated at this point; without card data the list of sets stays as it
  // was.
  if (!card) return;
  std::vector<const Stdmultiselect*> sets;
  // IDs without a table row are left out, so there can be fewer cells than IDs.
  for (const std::uint32_t id : card->choosebox)
    if (const auto* set = GetMetaData<Stdmultiselect>(id)) sets.push_back(set);
  // The lambda holds its own copy of the card and so doesn't depend on the pointer into CardDatas.
  mChoices.Show(sets, [card = *card](EquipChoiceItem& cell, const Stdmultiselect* set) { cell.Show(set, card); });
}

void EquipLifeCardUILogic::OnClickLookEquip(std::uint32_t set) {
  Services::Ins().PointEvent("预览98永久卡", "");
  // The preview opens whatever the button says, and decides by itself whether a choice is
  // possible. The name is copied into a string, which the parameter then owns.
  PushUIBase(mPreview, CardChoiceParam{std::string(mName), set});
}
