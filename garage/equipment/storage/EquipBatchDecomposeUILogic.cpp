#include "garage/equipment/storage/EquipBatchDecomposeUILogic.h"

#include "base/Format.h"
#include "garage/items/ItemData.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/ItemSums.h"
#include "tables/rows_equip.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

void EquipBatchDecomposeUILogic::LoadResource() {
  ClosesWith("CloseButton", "Mask");
  need("EquipView", mEquipList);
  need("DecomposeGrid", mEquipDecomposeItemList);
  need("DecomposeButton").click(this, &EquipBatchDecomposeUILogic::OnClickDecompose);
  need("StuffButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(1); }});
  need("PartButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(2); }});
}

void EquipBatchDecomposeUILogic::ShowUI(const Param& param) {
  if (const auto picked = param.As<EquipBreakParam>()) {
    mEquipDataList = *picked;
    SelectType = 1;
  }
  Screen::ShowUI(param);
}

void EquipBatchDecomposeUILogic::ReloadDatas() {
  UpdateLabel("CountLabel", Format("{0}: {1}", L("ID_AlreadyChosen"), mEquipDataList.picked.size()));
  mEquipList.Show(mEquipDataList.picked, &EquipItem::Init);
  ResetDecomposeItem(SelectType);
}

void EquipBatchDecomposeUILogic::ResetDecomposeItem(int plan) {
  SelectType = plan;
  UpdateEnabled(Find<engine::Button>("StuffButton"), plan != 1);
  UpdateEnabled(Find<engine::Button>("PartButton"), plan != 2);
  Items returns;
  for (const StoredEquip& equip : mEquipDataList.picked) AddTo(returns, equip.Returns(plan));
  mEquipDecomposeItemList.Show(returns, [](PublicItemUI& cell, const ItemCount& one) {
    cell.Init(ItemData::CreatItemData(std::uint32_t(one.id), std::uint32_t(one.count)));
  });
}

void EquipBatchDecomposeUILogic::OnClickDecompose() {
  const bool good =
      std::ranges::any_of(mEquipDataList.picked, [](const StoredEquip& equip) { return equip.Row().equip_star > 2; });
  UIHelper::PushDialog({.Desc = L(good ? "ID_BatchDecomposeStarTips" : "ID_BatchDecomposeTips"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {this, &EquipBatchDecomposeUILogic::Send},
                        .CancelStr = L("ID_Cancel")});
}

void EquipBatchDecomposeUILogic::Send() {
  PROTO_VEHICLE::TCM_EQUIP_BATCH_BREAK wish{.Select = std::uint32_t(SelectType)};
  for (const StoredEquip& equip : mEquipDataList.picked) wish.EquipID.push_back(equip.Id());
  NetSubsystem::Send(wish);
  UISubsystem::CloseUI(this);
  mEquipDataList.OnBroken();
}
