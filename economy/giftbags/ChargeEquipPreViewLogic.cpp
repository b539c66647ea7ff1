/*
 * Shows the items of one card set and, while the card is bought and has no set yet, lets its owner
 * settle on this one. ShowUI takes the card's name and the set's ID from the parameter, and
 * ReloadDatas fills the grid from the set's row and words the button. The button then either
 * closes the screen or asks for confirmation before it sends the choice. Label and click both ask
 * CanChoose, so they follow the card's current state.
 */
#include "economy/giftbags/ChargeEquipPreViewLogic.h"

#include "base/Format.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "rules/garage/EquipRules.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "tables/rows_equip.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/attributes/EquipEffects.h"
#include "widgets/growth/ValueRow.h"
#include "widgets/items/PublicItemUI.h"

// One item: a weapon with its values and effects, or any other item with its name only.
class ChargeEquipPreViewLogic::ChargeEquipShowItem : public Cell<ItemCount> {
public:
  using Cell<ItemCount>::Cell;
  void LoadUI() override {
    need("ChoiceItem", mItem);
    need("Buffs", mEffects);
    need("Propertys", mValues);
  }
  void ReloadDatas(ItemCount one) override {
    const auto* item = GetMetaData<StdItem>(one.id);
    mItem->ShowReward(one);
    UpdateLabel("ItemName", item ? LParsed(item->item_name) : "");
    // An ID without a row counts as no weapon. The values are then replaced by an empty list, so
    // that a cell filled again keeps none from an earlier weapon.
    const bool weapon = item && item->item_to_param1 == PROTO_ITEMPACK::ItemType_Equip;
    UpdateActive("Buffs", weapon);
    if (!weapon) return mValues.Show({});
    const PROTO_VEHICLE::stEquip equip = EquipIn(*item);
    mEffects->Show(equip, EquipEffects::Which::OfItsKind);
    mValues.Show(VehicleEquipParam::OfSpare(equip).Changes(equip, equip));
  }

private:
  std::shared_ptr<PublicItemUI> mItem;
  std::shared_ptr<EquipEffects> mEffects;
  ValueList mValues;
};

void ChargeEquipPreViewLogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Grid", mItems);
  need("ChoiceButton").click(this, &ChargeEquipPreViewLogic::OnClickChoiceButton);
  mChoosing.Holds(Find<engine::Node>("ChoiceButton"));
}

void ChargeEquipPreViewLogic::ShowUI(const Param& param) {
  // A parameter of another type leaves the previous card and set in place.
  if (const auto shown = param.As<CardChoiceParam>()) mShown = *shown;
  Listen(CardDatas::Ins().changed, &ChargeEquipPreViewLogic::ReloadDatas);
  Screen::ShowUI(param);
}

// A choosedboxid of 0 means that no set is chosen yet: a bought card with 0 can choose, one with 7
// can't. An unknown card can't either.
bool ChargeEquipPreViewLogic::CanChoose() const {
  const auto* card = CardDatas::Ins().GetCardByName(mShown.card);
  return card && card->isbuy && !card->choosedboxid;
}

void ChargeEquipPreViewLogic::ReloadDatas() {
  const auto* set = GetMetaData<Stdmultiselect>(mShown.set);
  if (!set) return;
  UpdateLabel("PreTitle", Format(L("ID_ChagreEquipPrew"), L(set->name)));
  // The columns are read up to the first empty ID, so a gap in the row ends the set there.
  mItems.Show(ReadPairs(*set, "item{}", "number{}", PairRule::StopAtEmptyId), &ChargeEquipShowItem::ReloadDatas);
  UpdateLabel("ChoiceButton", L(CanChoose() ? "ID_Confirmation_of_choice" : "ID_OK"));
}

void ChargeEquipPreViewLogic::OnClickChoiceButton() {
  if (!CanChoose()) return OnCloseUI({});
  // The request leaves only from the OK callback; a cancelled dialog sends nothing, and the set
  // can still be chosen later.
  UIHelper::PushDialog({.Desc = L("ID_CardChooseOnce"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {*this,
                                       [this] {
                                         using namespace PROTO_CARD;
                                         mChoosing.Send(
                                             TCM_GET_CHOOSE_REWARD{.cardname = mShown.card, .rewardid = mShown.set});
                                       }},
                        .CancelStr = L("ID_Cancel")});
}
