/*
 * Fills three panels of the crew's screen: the crew of one class of vehicles with its two
 * commander slots, one member in detail, and the candidates to replace a member. Each keeps what
 * it was opened with and asks the managers again in ReloadDatas, because a list that came later
 * holds other objects for the same people. Taps on a card or on the replace button leave through
 * OnSelect and OnReplace, so the owner decides which panel comes next. The two growth panels lie
 * on the detail panel's own stack and are handed its current member.
 */
#include "crew/members/screens/MemberPanels.h"

#include "base/Enum.h"
#include "base/Format.h"
#include "crew/members/screens/MemberGrowthPanels.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Quality.h"
#include "state/crew/commanders/CommanderDataManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "state/lobby/unlock/Refusals.h"
#include "tables/rows_commander.h"
#include "tables/rows_crew.h"
#include "tables/rows_guide.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/Risen.h"

#include <algorithm>

class CommanderMainUILogic;

namespace {

// The member who now holds the post that `member` has or had.
MemberDataManager::Member HolderOfPost(const MemberDataManager::Member& member) {
  // The post is compared and not the MemberID, so after a replacement this finds the newcomer. If
  // nobody in the list has the same place, the argument comes back, so a caller with a member
  // never ends up with null. The argument itself must not be null.
  for (const auto& one : MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(member->MVehicleType()))
    if (one->SamePlace(*member)) return one;
  return member;
}

// Somebody of the reserve, as the server's latest list has them: a reconnection brings a new one.
MemberDataManager::Member InReserve(const MemberDataManager::Member& member) {
  // Here the MemberID decides, since people of the reserve have no post to compare. Somebody who
  // is no longer in the list is returned as they were last known.
  for (const auto& one : MemberDataManager::Ins().GetLeaveMemberList(member->MVehicleType()))
    if (one->serverMember.MemberID == member->serverMember.MemberID) return one;
  return member;
}

}  // namespace

// ---- MemberCurSelectSubUILogic: the crew of one class of vehicles

void MemberCurSelectSubUILogic::LoadResource() {
  need("MLGrid", memberItemList_);
  // A card takes OnSelect as it stands when the card is made, so the owner has to set it before
  // the list is first filled.
  memberItemList_.OnNew([this](MemberBigCard& card) { card.OnSelect = OnSelect; });
  for (const char* place : {"MemberItem1", "MemberItem2"})
    need(place).click(this, &MemberCurSelectSubUILogic::OnCommanders);
  need("NoCommanderPanel").click({*this, [](const Ref<engine::Node>&) {
                                    UICommon::FunctionUnlockPrompt(Num(FunctionType::Commander));
                                  }});
}

void MemberCurSelectSubUILogic::ShowUI(const Param& type) {
  // Without a number in the parameter the panel keeps its last type. The type is stored before
  // Screen::ShowUI, so that a refill from there on already uses it.
  if (type.Int()) memberVeType_ = DataAs<MemberVehicleTypeEnum>(type);
  Screen::ShowUI(type);
}

void MemberCurSelectSubUILogic::ReloadDatas() {
  const auto crew = MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(memberVeType_);
  memberItemList_.Show(crew, &MemberBigCard::ReloadDatas);
  UpdateActive("Nobody", crew.empty());
  const bool commanders = FunctionUnlockManager::QueryFunctionUnlockState(Num(FunctionType::Commander));
  // Exactly one of the two is visible: the commanders' slots, or the panel that names the level
  // from which they are open.
  UpdateActive("Commanders", commanders);
  UpdateActive("NoCommanderPanel", !commanders);
  if (const auto* row = GetMetaData<StdFunctionOpen>(Num(FunctionType::Commander)))
    UpdateLabel("NC_Label_2", Format(L("ID_FromRank"), row->level));
  ShowCommander("MemberItem1", CommanderDataManager::Ins().Chief());
  ShowCommander("MemberItem2", CommanderDataManager::Ins().Second());
  // This has to follow both ShowCommander calls, because they switch the dot of their slot off.
  // Only the first slot can show that commanders are waiting.
  UpdateActive(GetUIGameObject(Find<engine::Node>("MemberItem1"), "RedPoint"),
               CommanderDataManager::Ins().CountWaiting() > 0);
}

void MemberCurSelectSubUILogic::ShowCommander(const char* place, const std::optional<CommanderData>& commander) {
  const auto slot = Find<engine::Node>(place);
  UpdateActive(GetUIGameObject(slot, "RedPoint"), false);
  UpdateActive(GetUIGameObject(slot, "Sign"), !commander);
  UpdateActive(GetUIGameObject(slot, "Texture"), commander.has_value());
  UpdateLabel(slot, "TexturenullLabel", commander ? commander->CommanderName() : L("ID_Commander_Vacant"));
  const auto rank = GetUIComponet<engine::Label>(slot, "CommanderRank");
  UpdateActive(rank, commander.has_value());
  UpdateActive(GetUIGameObject(slot, "QuatilySprite"), commander.has_value());
  // A vacant slot is done here: its picture, rank and quality sprite are hidden above, and the
  // lines below need a commander.
  if (!commander) return;
  UISetters::UpdateSprite(GetUIComponet<engine::Sprite>(slot, "QuatilySprite"),
                          UICommonUtil::GetCommanderQuitilyBigByRank(commander->CurRank(), 1));
  UIHelper::UpdateTexture(GetUIComponet<engine::Picture>(slot, "Texture"),
                          GamePathHelper::GetMemberPath(commander->protoCommander->commander_icon_big));
  UISetters::UpdateLabel(rank,
                         Format("{0} · {1}", Format(L("ID_Lv"), commander->CurLevel()), commander->MilitaryRankName()));
}

void MemberCurSelectSubUILogic::OnCommanders() { UISubsystem::PushUIPlugin<CommanderMainUILogic>(); }

// ---- MemberHandleSubUILogic: one member

void MemberHandleSubUILogic::LoadResource() {
  need("MemberCard", handleCard_, false);
  need("MemberProperties", properties_);
  need("BufferList", buffers_);
  need("LeftSprite").click(this, &MemberHandleSubUILogic::onLeftClick);
  need("RightSprite").click(this, &MemberHandleSubUILogic::onRightClick);
  need("ReplaceButton").click(this, &MemberHandleSubUILogic::OnClickReplace);
  need("LevlupButton").click(this, &MemberHandleSubUILogic::OnClickLevelUp);
  need("RankupButton").click(this, &MemberHandleSubUILogic::OnClickStageUp);
  memberLevelExplend_ = AddSubUI<MemberLevelUpExpend>("MemberLevelUpExpend");
  memberStageExplend_ = AddSubUI<MemberStageUpExpend>("MemberStageUpExpend");
  // ShowGrowth pushes these panels on this panel's stack, so it is this panel that must pop them
  // when they want to close.
  for (const Ref<UIBase>& panel : {Ref<UIBase>(memberLevelExplend_), Ref<UIBase>(memberStageExplend_)})
    panel->OnCloseUI = {*this, [this](const Ref<engine::Node>&) { PopUIBase(); }};
}

void MemberHandleSubUILogic::ShowUI(const Param& member) {
  if (auto shown = member.As<MemberData>()) {
    memberdata_ = std::move(shown);
    // Settled once, when a member is handed over, and not at each refill. If the member is
    // replaced meanwhile, the panel therefore goes on following the post and shows the successor,
    // instead of following the person into the reserve.
    serves_ = memberdata_->serverMember.Select;
  }
  Screen::ShowUI(member);
}

void MemberHandleSubUILogic::HideUI() {
  // Otherwise a growth panel could still be on the stack when the next member is opened.
  PopAllUI();
  Screen::HideUI();
}

void MemberHandleSubUILogic::ShowGrowth(const Ref<MemberGrowthPanel>& panel) {
  // At most one growth panel is open at a time. The new one gets its member before it is pushed,
  // so it has something to show from the start.
  PopAllUI();
  panel->ShowMember(memberdata_);
  PushUIBase(panel);
}
void MemberHandleSubUILogic::OnClickLevelUp() { ShowGrowth(memberLevelExplend_); }
void MemberHandleSubUILogic::OnClickStageUp() {
  SoundReplace::PlayUISound("切换到升阶界面");
  ShowGrowth(memberStageExplend_);
}

void MemberHandleSubUILogic::ReloadDatas() {
  if (!memberdata_) return;
  // For somebody of the reserve the list stays empty, which hides both arrows and makes Step do
  // nothing.
  membersOfType_.clear();
  if (serves_) {
    // The member is exchanged for the object in the current list. The arrows below and the search
    // in Step compare pointers, so an object from an older list would not be recognised.
    memberdata_ = HolderOfPost(memberdata_);
    membersOfType_ = MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(memberdata_->MVehicleType());
  } else {
    memberdata_ = InReserve(memberdata_);
  }
  // An arrow is hidden at its end of the list. Of three members the first has only the right
  // arrow, the second both and the third only the left; a single member has none.
  UpdateActive("LeftSprite", !membersOfType_.empty() && membersOfType_.front() != memberdata_);
  UpdateActive("RightSprite", !membersOfType_.empty() && membersOfType_.back() != memberdata_);
  handleCard_->ReloadDatas(memberdata_);

  const int stage = int(memberdata_->serverMember.Stage);
  // The nodes used are StageUp2 to StageUp6: stages 0 and 1 take StageUp2, and a stage 7 would
  // take StageUp6. The value passed on is the stage itself, not the limited one.
  ShowRisen(Find<engine::Node>(Format("StageUp{0}", std::clamp(stage, 2, 6))), memberdata_->serverMember.MemberID,
            {stage});  // in the colour of the stage
  UpdateLabel("MemberDesLabel", L(memberdata_->protoMember->describe));
  UpdateLabel("CurLevel", Format("{0}/{1}", memberdata_->serverMember.Level, memberdata_->protoMember->max_level));
  UpdateFillAmount(Find<engine::Sprite>("ExpLine"), memberdata_->LevelShare());
  UpdateSprite("StageSprite", UICommonUtil::RankSign(stage));
  UpdateLabel("militaryRank", memberdata_->RankName());
  properties_.Show(memberdata_->GetMemberPropertyList(),
                   [](ValueRow& cell, const PropShowProperty& one) { cell.Show(one); });
  buffers_.Show(memberdata_->GetMemberUnlockPropertyList(),
                [stage](MemberBuffer& cell, const UnLockMemberBufferStruct& bonus) { cell.Show(bonus, stage); });
  UpdateActive("RankRedSprite", memberdata_->bMemberISStageup());
  // Only a member with a post can be replaced, and only if there is at least one candidate.
  UpdateActive("ReplaceButton", serves_ && !MemberDataManager::Ins().GetSampleMemberTypeList(*memberdata_).empty());
  UpdateActive("BtnRedSprite", memberdata_->bCanReplaceMember());
  // A growth panel that is open on top gets the new object as well, or it would go on showing the
  // old values. With another panel or none on top the cast gives null.
  if (const auto growth = RefCast<MemberGrowthPanel>(GetSubTopUI())) growth->ShowMember(memberdata_);
}

void MemberHandleSubUILogic::Step(int way) {
  const auto shown = std::ranges::find(membersOfType_, memberdata_);
  // The index is signed, so a step to the left of the first member gives -1 and is refused. Of
  // four members, a step of 1 from index 2 leads to 3; the next would give 4, which equals the
  // size, and nothing happens. There is no way round from the last to the first.
  const auto next = (shown - membersOfType_.begin()) + way;
  if (next < 0 || next >= std::ssize(membersOfType_)) return;
  memberdata_ = membersOfType_[std::size_t(next)];
  ReloadDatas();
}

// ---- MemberReplaceSubUILogic: replacing a member

void MemberReplaceSubUILogic::LoadResource() {
  need("MemberCard", curMember_);
  curMember_->OnSelect = {this, &MemberReplaceSubUILogic::OnClickCurrent};
  need("MGrid", replaceMembers_);
}

void MemberReplaceSubUILogic::ShowUI(const Param& member) {
  if (auto shown = member.As<MemberData>()) curMemberData_ = std::move(shown);
  Screen::ShowUI(member);
}

void MemberReplaceSubUILogic::ReloadDatas() {
  if (!curMemberData_) return;
  // Once a replacement has taken place, the post belongs to the newcomer. Looking them up first
  // makes both the card and the list of candidates start from them.
  curMemberData_ = HolderOfPost(curMemberData_);
  curMember_->ReloadDatas(curMemberData_);
  replaceMembers_.Show(MemberDataManager::Ins().GetSampleMemberTypeList(*curMemberData_),
                       &MemberCandidate::ReloadDatas);
}
