/*
 * Lets the player pick a source weapon and hands its forged attributes over to the target. ShowUI
 * stores the target, the picker returns the source through SelectEquip, and ReloadDatas draws both
 * sides and the price. Paying leads through the questions to the request, and the success event
 * closes the screen. Both weapons are kept as ids and looked up again at each use, since the list
 * they live in can change.
 */
#include "garage/equipment/forge/EquipForgeInheritUILogic.h"

#include "base/Format.h"
#include "garage/equipment/EquipCard.h"
#include "garage/equipment/screens/EquipSelectListUILogic.h"
#include "ui/UISubsystem.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/attributes/ColourGuard.h"

#include <algorithm>

using namespace PROTO_EQUIP_FORGE;
using PROTO_VEHICLE::stEquip;

void EquipForgeInheritUILogic::Side::Show(const EquipForging::Equip& equip, int places) {
  card->ShowEquip(equip);
  std::vector<std::uint32_t> numbers = ForgePlaces(equip);
  // Cuts the list to the target's places: a source with four slots shows three if the target has
  // three. The minimum matters, as a larger size would append slots with number 0.
  numbers.resize(std::min(numbers.size(), std::size_t(places)));
  slots.Show(std::move(numbers),
             [equip](ForgeAttributeItem& cell, std::uint32_t number) { cell.Show(equip, number, false); });
}

void EquipForgeInheritUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("LEquipBaseItem", left_.card);
  need("LSlotGrid", left_.slots);
  need("REquipBaseItem", right_.card);
  need("RSlotGrid", right_.slots);
  need("InheritCost", cost_);
  cost_->OnPay = {this, &EquipForgeInheritUILogic::OnclickInheritBtn};
  for (const char* choice : {"AddEquip", "LEquipBaseItem"})
    need(choice).click(this, &EquipForgeInheritUILogic::OnClickAddEquip);
}

void EquipForgeInheritUILogic::ShowUI(const Param& param) {
  // Only a new parameter resets the source; without one, the earlier choice of both weapons stays.
  if (const auto shown = param.As<EquipPlaceParam>()) {
    equip_ = *shown;
    selectEquipData_ = {};
  }
  Screen::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveForgeInheritSuccess, &EquipForgeInheritUILogic::ForgeInheritSuccess);
}

void EquipForgeInheritUILogic::ReloadDatas() {
  const stEquip *target = equip_.Equip(), *source = selectEquipData_.Equip();
  if (!target) return;
  const int places = EquipForging::Places(*target);  // the source keeps what it has in further ones
  right_.Show(*target, places);
  UpdateActive("LEquipBaseItem", source != nullptr);
  UpdateActive("LSlotGrid", source != nullptr);
  // The source is null both before a choice and when the chosen weapon no longer exists. The left
  // side is hidden then, and the cost view gets a hint as its last argument.
  if (source) left_.Show(*source, places);
  cost_->Show(EquipForging::PriceOfWork(*target, EquipForging::Work::TakeOver).value_or(Items()), L("ID_Inherit"),
              source ? "" : L("ID_InheritInfoTips"));
}

void EquipForgeInheritUILogic::OnClickAddEquip() {
  const stEquip* target = equip_.Equip();
  if (!target) return;
  EquipChoices choices{.OnChoose = {this, &EquipForgeInheritUILogic::SelectEquip}};
  // A place counts if the target has one with the same number. With three places on the target, an
  // attribute in place 4 of the source is left out of the text.
  const auto fits = [places = EquipForging::Places(*target)](const EquipForging::Place& one) {
    return int(one.SlotIndex) <= places;
  };
  for (const stEquip& source : EquipManager::Ins().SourcesFor(*target)) {
    // Also skips sources with nothing forged at all, because none_of is true for an empty list.
    if (std::ranges::none_of(source.EquipForge, fits)) continue;
    std::string what;
    for (const EquipForging::Place& place : source.EquipForge)
      if (const auto kind = EquipForging::KindOf(*place.Prop); kind && fits(place)) {
        const Attribute attribute = kind->Of(place.Prop->Value);
        AppendAnd(what, AttributeText::Name(attribute) + " " + AttributeText::Value(attribute));
      }
    choices.all.push_back({.equip = source, .what = what});
  }
  UISubsystem::PushUIPlugin<EquipSelectListUILogic>(nullptr, choices);
}

void EquipForgeInheritUILogic::SelectEquip(const EquipChoice& choice) {
  selectEquipData_ = {.equip = choice.equip.EquipID};
  ReloadDatas();
}

void EquipForgeInheritUILogic::OnclickInheritBtn() {
  const std::string& forged = EquipManager::Ins().mForged.equip_id;
  // The rolled results belong to a single weapon, and the transfer concerns them if that is either
  // the source or the target.
  const bool losesResults = forged == equip_.equip || forged == selectEquipData_.equip;
  // Two questions in a row: first about unkept results, then about the transfer itself. The
  // request is only built when the second one is confirmed, from the ids stored at that moment.
  AskAboutResults(
      losesResults ? EquipManager::Ins().Forged() : "",
      {*this, [this] {
         UIHelper::PushDialog({.Desc = L("ID_ForgeInheritDialog"),
                               .OKStr = L("ID_OK"),
                               .OKCallback = {*this,
                                              [this] {
                                                cost_->Send(TCM_FORGE_INHERIT{.source_equip_id = selectEquipData_.equip,
                                                                              .target_equip_id = equip_.equip});
                                              }},
                               .CancelStr = L("ID_Cancel")});
       }});
}

void EquipForgeInheritUILogic::ForgeInheritSuccess() { UISubsystem::CloseUI(this); }
