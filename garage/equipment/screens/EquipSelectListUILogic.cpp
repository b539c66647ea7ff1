/*
 * Lets the player pick one weapon from a list supplied by the caller. A click goes from the cell
 * through OnSelect to OnSelectEquip, which closes the list and hands the choice to the caller's
 * OnChoose.
 */
#include "garage/equipment/screens/EquipSelectListUILogic.h"

#include "ui/UISubsystem.h"

void SelectEquipItem::LoadUI() {
  need("ChangeButton").click({*this, [this](const Ref<engine::Node>&) { OnSelect(mChoice); }});
}

void SelectEquipItem::Init(const EquipChoice& choice) {
  // The whole choice is kept, so the click can report the slot along with the weapon.
  mChoice = choice;
  ShowEquip(choice.equip);
  UpdateLabel("WhatLabel", choice.what);
}

void EquipSelectListUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("EquipReGrid", mReplaceEquipItemList);
  mReplaceEquipItemList.OnNew(
      [this](SelectEquipItem& cell) { cell.OnSelect = {this, &EquipSelectListUILogic::OnSelectEquip}; });
}

void EquipSelectListUILogic::ShowUI(const Param& param) {
  // Without a parameter, the previous choices and their callback stay in use.
  if (const auto choices = param.As<EquipChoices>()) mChoices = *choices;
  Screen::ShowUI(param);
}

void EquipSelectListUILogic::ReloadDatas() {
  UpdateActive("NoEquipLabel", mChoices.all.empty());
  mReplaceEquipItemList.Show(mChoices.all, &SelectEquipItem::Init);
}

void EquipSelectListUILogic::OnSelectEquip(const EquipChoice& choice) {
  const EquipChoice chosen = choice;  // a copy, since the cell is destroyed with the list
  UISubsystem::CloseUI(this);
  mChoices.OnChoose(chosen);
}
