/*
 * Gathers the paints, commanders and crew of one vehicle and shows them in three lists. LoadUI
 * binds the lists to their grids, and Init relies on that. Init first collects the entries, then
 * switches the three sections on or off, and last hands the entries to the lists. Paints and
 * commanders without a table row are dropped while collecting, so a section in which nothing is
 * left is hidden like an empty one. Crew members use the small cell defined here, which shows a
 * tip while it is held.
 */
#include "garage/vehicles/screens/ViewAllPCMUILogic.h"

#include "protocol/PROTO_COMMANDER.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "state/crew/members/MemberDataManager.h"
#include "state/garage/paint/PaintUIHelper.h"
#include "tables/rows_commander.h"
#include "tables/rows_crew.h"
#include "tables/rows_item.h"
#include "tables/rows_paint.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "widgets/crew/MemberBigCard.h"
#include "widgets/items/StarManager.h"
#include "widgets/tips/TipData.h"

class SimpleMemberItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void LoadUI() override {
    mStars = StarManager(Part<engine::Node>("StartGrid"));
    AddWidgetPressCallback(RootObj, {this, &SimpleMemberItem::OnHold});
  }
  void Init(const std::shared_ptr<MemberData>& member) {
    const StdMember& row = *member->protoMember;
    UpdateTexture("MemberTexture", SmallFaceOf(row));
    UpdateSprite("QualitySprite", UICommonUtil::GetMemberQuitilyBigByRank(int(member->serverMember.Stage), 1));
    UpdateSprite("MemberType", UICommonUtil::GetMemberType(row.ship_type, row.membertype));
    UpdateLabel("MebmerName", member->MemberName());
    UpdateLabel("MemberLev", std::to_string(member->serverMember.Level));
    mStars.UpdateStartCount(int(row.memberstar));
    // Null when the item table has no row for this member; OnHold then shows no tip.
    mCard = GetMetaData<StdItem>(row.itemid);
  }

private:
  // The release is handled before mCard is checked, so it hides the tip whether or not this cell
  // has an item row.
  void OnHold(Ref<engine::Node>, bool held) {
    if (!held) return UISubsystem::HideTip();
    if (!mCard) return;
    // The tip reuses the face that Init has put on the cell, or gets no texture if the cell has no
    // such picture.
    const auto face = Part<engine::Picture>("MemberTexture");
    TipData tip(face ? face->texture : nullptr, *mCard);
    tip.Owner = RootObj;
    UISubsystem::ShowTip(std::move(tip));
  }

  StarManager mStars;
  const StdItem* mCard = nullptr;
};

void ViewAllPCMUILogic::LoadUI() {
  need("PaintSuitListGrid", mItems);
  need("CommanderGrid", mCommanderItemList);
  need("MemberGrid", mMemberItemList);
}

void ViewAllPCMUILogic::Init(const AVehicle& vehicle) {
  std::vector<const StdPaint*> paints;
  for (const std::uint32_t id : vehicle.PaintIds)
    if (const auto* row = GetMetaData<StdPaint>(id)) paints.push_back(row);

  const VehicleSetup setup = vehicle.Setup();
  std::vector<CommanderData> commanders;
  for (const PROTO_COMMANDER::TCommander& one : setup.All<PROTO_COMMANDER::TCommander>())
    if (const auto* row = GetMetaData<StdCommander>(one.stdID)) {
      // The reference is valid only until the next emplace_back, so the entry is completed within
      // this pass of the loop.
      CommanderData& commander = commanders.emplace_back(*row);
      commander.ServerCommander = one;
      commander.isHave = true;
      // Exactly one of the two flags is set: status kChief gives useFlag, and every other status
      // makes the commander an aide.
      commander.useFlag = one.status == CommanderRules::kChief;
      commander.IsAideFlag = !commander.useFlag;
    }
  std::vector<std::shared_ptr<MemberData>> members;
  for (const PROTO_MEMBER::TMember& one : setup.All<PROTO_MEMBER::TMember>())
    if (auto member = MemberData::CreateMemberData(one)) members.push_back(std::move(member));

  // The sections must be switched before the lists are filled: the vectors are moved away below,
  // and empty() would then no longer tell what was collected.
  UpdateActive("Paints", !paints.empty());
  UpdateActive("Commanders", !commanders.empty());
  UpdateActive("Crew", !members.empty());
  mItems.Show(std::move(paints), [](PaintItemUI& cell, const StdPaint* paint) {
    cell.ShowLook(*paint, false);
    const std::string onlyFor = PaintUIHelper::GetShortExtraName(*paint);  // vehicles, or their class
    UpdateActive(GetUIGameObject(cell.GetItemObj(), "Used"), !onlyFor.empty());
    UpdateLabel(GetUIComponet<engine::Label>(cell.GetItemObj(), "UsedLabel"), onlyFor);
  });
  mCommanderItemList.Show(std::move(commanders), [](CommanderCard& cell, const CommanderData& commander) {
    // RedPoint is switched off after Show, so that this has the last word on it.
    cell.Show(commander);
    // players can't promote the commanders of others
    UpdateActive(GetUIGameObject(cell.GetItemObj(), "RedPoint"), false);
  });
  mMemberItemList.Show(std::move(members), &SimpleMemberItem::Init);
}
