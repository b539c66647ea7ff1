/*
 * Previews and sends the breaking down of many pieces of equipment at once. The picked pieces and
 * the callback come in through ShowUI, and ResetDecomposeItem adds up their returns for the
 * selected plan. Confirming the dialog runs Send, which splits the pieces into requests, closes
 * the screen and tells the opener, without waiting for the server.
 */
#include "garage/equipment/storage/EquipBatchDecomposeUILogic.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "rules/economy/ItemSums.h"
#include "state/garage/items/ItemData.h"
#include "tables/rows_equip.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/Valuables.h"

#include <algorithm>

void EquipBatchDecomposeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("EquipView", equipList_);
  need("DecomposeGrid", equipDecomposeItemList_);
  need("DecomposeButton").click(this, &EquipBatchDecomposeUILogic::OnClickDecompose);
  need("StuffButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(1); }});
  need("PartButton").click({*this, [this](const Ref<engine::Node>&) { ResetDecomposeItem(2); }});
}

void EquipBatchDecomposeUILogic::ShowUI(const Param& param) {
  if (const auto picked = param.As<EquipBreakParam>()) {
    equipDataList_ = *picked;
    // Each new selection starts with materials. Showing the screen again without a parameter keeps
    // the plan.
    selectType_ = 1;
  }
  Screen::ShowUI(param);
}

void EquipBatchDecomposeUILogic::ReloadDatas() {
  UpdateLabel("CountLabel", Format(L("ID_Tip_Value"), L("ID_AlreadyChosen"), equipDataList_.picked.size()));
  equipList_.Show(equipDataList_.picked, &EquipItem::Init);
  ResetDecomposeItem(selectType_);
}

void EquipBatchDecomposeUILogic::ResetDecomposeItem(int plan) {
  selectType_ = plan;
  UpdateEnabled(Find<engine::Button>("StuffButton"), plan != 1);
  UpdateEnabled(Find<engine::Button>("PartButton"), plan != 2);
  Items returns;
  // Summed anew for each plan, from an empty total, so switching back and forth doesn't add up.
  for (const StoredEquip& equip : equipDataList_.picked) AddTo(returns, equip.Returns(plan));
  equipDecomposeItemList_.Show(returns, &PublicItemUI::ShowReward);
}

static std::string ValuableEquip(const std::vector<StoredEquip>& picked) {
  using Weapon = PROTO_VEHICLE::stEquip;
  // The kinds that the confirmation warns about: three stars or more, rank 2 or higher, skills,
  // and forging. One piece may match several.
  static constexpr std::pair<const char*, bool (*)(const StoredEquip&)> kKinds[] = {
      {"ID_BreakStars", [](const StoredEquip& one) { return one.Row().equip_star > 2; }},
      {"ID_BreakRanks", [](const StoredEquip& one) { return one.Rank() > 1; }},
      {"ID_BreakSkills",
       [](const StoredEquip& one) {
         // Null when the record holds something other than a weapon, which therefore has no skills
         // to lose.
         const auto* weapon = std::get_if<Weapon>(&one.record);
         return weapon && !weapon->Equipskill.empty();
       }},
      {"ID_BreakForged", [](const StoredEquip& one) {
         const auto* weapon = std::get_if<Weapon>(&one.record);
         return weapon && !weapon->EquipForge.empty();
       }}};
  return Valuables(picked, kKinds);
}

void EquipBatchDecomposeUILogic::OnClickDecompose() {
  const std::string valuables = ValuableEquip(equipDataList_.picked);
  UIHelper::PushDialog(
      {.Desc = valuables.empty() ? L("ID_BatchDecomposeTips") : Format(L("ID_BatchDecomposeStarTips"), valuables),
       .OKStr = L("ID_OK"),
       .OKCallback = {this, &EquipBatchDecomposeUILogic::Send},
       .CancelStr = L("ID_Cancel")});
}

void EquipBatchDecomposeUILogic::Send() {
  constexpr std::size_t kAtOnce = 500;  // the server's limit for one request
  PROTO_VEHICLE::TCM_EQUIP_BATCH_BREAK request{.Select = std::uint32_t(selectType_)};
  for (const StoredEquip& equip : equipDataList_.picked) {
    request.EquipID.push_back(equip.Id());
    // Sends when the request is full or the last piece is in. 1200 pieces go out as 500, 500 and
    // 200, and 1000 as two requests with no empty third. The addresses are compared, so `equip`
    // must stay a reference into the vector.
    if (request.EquipID.size() < kAtOnce && &equip != &equipDataList_.picked.back()) continue;
    NetSubsystem::Send(request);
    // Only the IDs are cleared; the plan stays for the next request.
    request.EquipID.clear();
  }
  UISubsystem::CloseUI(this);
  equipDataList_.OnBroken();
}
