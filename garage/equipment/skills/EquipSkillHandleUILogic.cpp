/*
 * Runs the work on one skill slot of a weapon. The selected tab sets mCurEstate, and ReloadDatas
 * derives the texts, the visible controls and the price from it and from the weapon, which is
 * looked up anew each time. Paying leads through OnPaid, which may ask first, to Send, which picks
 * the request. The server's answer arrives as an update event, and OnUpdated compares the slot's
 * skill with the one remembered in mSkillNow.
 */
#include "garage/equipment/skills/EquipSkillHandleUILogic.h"

#include "base/Format.h"
#include "garage/equipment/EquipCard.h"
#include "garage/equipment/screens/EquipSelectListUILogic.h"
#include "garage/equipment/skills/EquipSkillItem.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "rules/growth/VehicleSlots.h"
#include "tables/enums.h"
#include "tables/rows_equip.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/tabs/TabNote.h"
#include "widgets/UIHelper.h"
#include "widgets/growth/Risen.h"

#include <algorithm>
#include <utility>

class EquipSkillViewUILogic;

using namespace PROTO_VEHICLE;

namespace {

struct Tab {
  EquipSkills::Work work;
  const char *button, *text;
};
constexpr Tab kTabs[] = {{EquipSkills::Work::Raise, "LevBtn", "ID_Levelup"},
                         {EquipSkills::Work::Change, "RefreshBtn", "ID_EquipSkillRemould"},
                         {EquipSkills::Work::TakeOver, "InheritBtn", "ID_Inherit"}};
// Takes only the three kinds of work in kTabs. Open and ProtectedChange have no tab, and looking
// them up would dereference the end of the array.
const Tab& TabOf(EquipSkills::Work work) { return *std::ranges::find(kTabs, work, &Tab::work); }

// Whether another weapon on the same vehicle has this skill.
bool IsTwice(const stEquip& equip, std::uint32_t skill) {
  // Dividing drops the last two digits of the slot's ID: 1203 gives 12, whose slots are then
  // searched.
  return std::ranges::any_of(SlotsOf(equip.EquipSlotStdID / 100), [&](const StdEquipSlot* slot) {
    const stEquip* other = EquipManager::Ins().GetEquipDataByEquipSlotId(std::uint32_t(slot->id));
    return other && other->EquipID != equip.EquipID && EquipSkills::Has(*other, skill);
  });
}

}  // namespace

void EquipSkillHandleUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("Skill", mSkill);
  mSkill->valueInk = UICommonUtil::Ink("good");
  need("SkillCost", mCost);
  mCost->OnPay = {this, &EquipSkillHandleUILogic::OnPaid};
  for (const auto& tab : kTabs)
    need(tab.button).click({*this, [this, work = tab.work](const Ref<engine::Node>&) { Select(work); }});
  need("AddEquip").click(this, &EquipSkillHandleUILogic::OnClickAddEquip);
  need("SourceEquip", mSourceCard);
  need("ProtectButton").click(this, &EquipSkillHandleUILogic::OnProtect);
  need("HelpBtn").click(this, &EquipSkillHandleUILogic::OnClickHelp);
  need("ViewSprite").click({*this, [this](const Ref<engine::Node>&) {
                              if (const auto* equip = mStEss.Equip())
                                UISubsystem::PushUIPlugin<EquipSkillViewUILogic>(nullptr, *equip);
                            }});
}

void EquipSkillHandleUILogic::ShowUI(const Param& param) {
  // Only a new parameter resets the tab and the choices, so that a source picked for an earlier
  // weapon isn't carried over to this one.
  if (const auto shown = param.As<EquipPlaceParam>()) {
    mStEss = *shown;
    mCurEstate = Work::Raise;
    mKeepsLevel = false;
    mSource.clear();
  }
  Screen::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &EquipSkillHandleUILogic::OnUpdated);
}

// Celebrates another skill. SkillText does so when the same skill rises.
void EquipSkillHandleUILogic::OnUpdated() {
  // Must be a copy taken first, as ReloadDatas overwrites mSkillNow.
  const EquipSkills::Skill before = mSkillNow;
  ReloadDatas();
  // Also true for the first skill drawn into an empty slot, as the ID changes from 0.
  const bool another = before.EquipSkillStdID != mSkillNow.EquipSkillStdID;
  // A transfer can bring the same skill at a higher level, so the level is compared too. Going
  // back to the Raise tab also clears the used source.
  if (mCurEstate == Work::TakeOver && (another || before.EquipSkillLevel != mSkillNow.EquipSkillLevel))
    Select(Work::Raise);  // it has been transferred
  if (another) UIHelper::PlayParitcle(GetUIGameObject(Find<engine::Node>("Skill"), "RisenLight"), true);
}

void EquipSkillHandleUILogic::ReloadDatas() {
  const auto* equip = mStEss.Equip();
  const auto* row = equip ? GetMetaData<StdEquip>(equip->EquipStdID) : nullptr;
  if (!row) return;
  const auto places = EquipSkills::PlacesOf(*equip);
  const auto place = std::ranges::find(places, mStEss.place, &EquipSkills::Place::number);
  if (place == places.end()) return;
  const EquipSkills::Skill* skill = EquipSkills::SkillIn(*equip, mStEss.place);
  const auto* science = skill ? GetMetaData<StdScience>(skill->EquipSkillStdID) : nullptr;
  mSkillNow = skill ? *skill : EquipSkills::Skill();
  UpdateLabel("TitleLabel", LParsed(row->name));
  UpdateActive("Skill", science != nullptr);
  if (science) {
    mSkill->Show(*science, int(skill->EquipSkillLevel), mCurEstate == Work::Raise);
    // Instead of "(Passive)", as all skills of weapons are.
    UpdateLabel("SkillStage", Format(L("ID_LvOf"), skill->EquipSkillLevel, EquipSkills::HighestLevel(*skill)));
  }
  // Has to run before the warning about a repeated skill, because it writes the tab's usual note
  // into the same label.
  ShowWays(science != nullptr);
  if (science && mCurEstate == Work::Raise && IsTwice(*equip, skill->EquipSkillStdID)) {
    UpdateActive("TabNote", true);
    UpdateLabel("TabNote", L("ID_EquipSkillTwice"));
  }
  // Only raising ends at the highest level. At level 5 of 5 the cost is hidden on the Raise tab,
  // but the other tabs still show theirs.
  const bool full =
      science && mCurEstate == Work::Raise && int(skill->EquipSkillLevel) >= EquipSkills::HighestLevel(*skill);
  ShowFinished(Find<engine::Node>("FullLevel"), full);
  UpdateActive("SkillCost", !full);
  if (full) return;
  // An empty slot is priced as a draw, whatever the tab. mKeepsLevel stays set when the tab
  // changes, but affects the price only on the Change tab: with Raise selected, the work is still
  // Raise.
  const Work work = !science                                    ? Work::Open
                    : mCurEstate == Work::Change && mKeepsLevel ? Work::ProtectedChange
                                                                : mCurEstate;
  // Blocked is asked only for a learnt skill, so a missing source can't hold up a first draw.
  mCost->Show(EquipSkills::PriceOfWork(*equip, *place, work).value_or(Items()),  // none: it is free
              L(science ? TabOf(mCurEstate).text : "ID_EquipSkillDraw"), science ? Blocked() : "");
}

void EquipSkillHandleUILogic::ShowWays(bool learnt) {
  UpdateActive("EmptyPlace", !learnt);
  UpdateActive("Tabs", learnt);
  UpdateActive("InheritBtn", UICommonUtil::GetFuntionOpenData(int(FunctionType::SkillInherit)));
  // The button of the current tab is the disabled one.
  for (const auto& tab : kTabs) UpdateEnabled(Find<engine::Button>(tab.button), tab.work != mCurEstate);
  const bool keeps = mCurEstate == Work::Change && mKeepsLevel;
  UIHelper::ShowTabNote(Find<engine::Label>("TabNote"), !learnt ? ""
                                                        : keeps ? "ID_EquipSkillKeepLevel"
                                                                : TabOf(mCurEstate).text);
  UpdateActive("ProtectButton", learnt && mCurEstate == Work::Change);
  UpdateActive("ProtectOn", mKeepsLevel);
  UpdateActive("AddEquip", learnt && mCurEstate == Work::TakeOver);
  UpdateLabel("AddEquip", mSource.empty() ? L("ID_EquipSelectTitle") : EquipSkillText::Name(mSourceSkill));
  // The source is looked up by ID on each reload, so its card disappears once the weapon no longer
  // exists. The skill's text comes from the copy in mSourceSkill.
  const auto* source = learnt && mCurEstate == Work::TakeOver ? EquipManager::Ins().GetEquip(mSource) : nullptr;
  UpdateActive("Source", source != nullptr);
  if (!source) return;
  mSourceCard->ShowEquip(*source);
  UpdateLabel("SourceDes", SkillUIHelper::ExplainSkill(GetMetaData<StdScience>(mSourceSkill.EquipSkillStdID),
                                                       int(mSourceSkill.EquipSkillLevel), mSkill->valueInk));
}

std::string EquipSkillHandleUILogic::Blocked() const {
  return mCurEstate == Work::TakeOver && mSource.empty() ? L("ID_InheritInfoTips") : std::string();
}

void EquipSkillHandleUILogic::Select(Work work) {
  mCurEstate = work;
  // A source belongs to one visit to the transfer tab, so each change of tab drops it. The reload
  // must follow, since it shows both values.
  mSource.clear();
  ReloadDatas();
}

void EquipSkillHandleUILogic::OnProtect() {
  mKeepsLevel = !mKeepsLevel;
  ReloadDatas();
}

// Asks before a raised skill is lost.
void EquipSkillHandleUILogic::OnPaid() {
  const auto* equip = mStEss.Equip();
  const EquipSkills::Skill* skill = equip ? EquipSkills::SkillIn(*equip, mStEss.place) : nullptr;
  // A skill at level 1 has no levels to lose and is changed without a question. At level 3 the
  // player is asked, unless the level is kept.
  const bool losesLevels = skill && mCurEstate == Work::Change && !mKeepsLevel && skill->EquipSkillLevel > 1;
  // A transfer overwrites the whole skill, so it asks even at level 1.
  const bool replaces = skill && mCurEstate == Work::TakeOver;
  // Drawing into an empty slot and raising a skill go straight to Send.
  if (!losesLevels && !replaces) return Send();
  UIHelper::PushDialog({.Desc = L(replaces ? "ID_InheritTips" : "ID_EquipSKillRebulidAskSure"),
                        .OKStr = L("ID_OK"),
                        .OKCallback = {this, &EquipSkillHandleUILogic::Send},
                        .CancelStr = L("ID_Cancel")});
}

void EquipSkillHandleUILogic::Send() {
  // Looked up again, because Send may run from the dialog's callback, when the weapon could be
  // gone.
  const auto* equip = mStEss.Equip();
  if (!equip) return;
  const std::string& id = mStEss.equip;
  const std::uint32_t place = mStEss.place;
  const auto send = [this](auto request) { mCost->Send(std::move(request)); };
  // An empty slot is checked before the tab, as it can only be opened. This matches the Open price
  // shown by ReloadDatas.
  if (!EquipSkills::SkillIn(*equip, place))
    return send(TCM_EQUIP_SKILL_SLOT_UNLOCK{.EquipID = id, .EquipSkillSlot = place});
  if (mCurEstate == Work::Raise) send(TCM_EQUIP_SKILL_LEVELUP{.EquipID = id, .EquipSkillSlot = place});
  // The flag goes along with the request, so it must agree with the ProtectedChange price that the
  // player saw.
  if (mCurEstate == Work::Change)
    send(TCM_EQUIP_SKILL_CHANGE{.EquipID = id, .EquipSkillSlot = place, .IsReservedValue = mKeepsLevel});
  if (mCurEstate == Work::TakeOver)
    send(TCM_EQUIP_SKILL_INHERIT{
        .SourceID = mSource, .SourcekillSlot = mSourceSkill.EquipSkillSlot, .DestID = id, .DestSkillSlot = place});
}

// Offers all skills of suitable weapons, except those that this weapon already has: in another slot, or in this one at
// the same level or a higher one.
void EquipSkillHandleUILogic::OnClickAddEquip() {
  const auto* equip = mStEss.Equip();
  if (!equip) return;
  auto others = *equip;
  // Taken out of a copy, so that the search below finds only skills in the other slots. Say this
  // slot holds skill 7 at level 2 and another holds skill 8. A source with skill 7 at level 3 is
  // offered, but not one at level 2, and skill 8 is not offered at any level.
  std::erase_if(others.Equipskill, [this](const stEquipSkill& skill) { return skill.EquipSkillSlot == mStEss.place; });
  EquipChoices choices{.OnChoose = {this, &EquipSkillHandleUILogic::SelectEquip}};
  for (const stEquip& source : EquipManager::Ins().SourcesFor(*equip))
    for (const stEquipSkill& skill : source.Equipskill)
      if (!EquipSkills::Has(others, skill.EquipSkillStdID) &&
          (skill.EquipSkillStdID != mSkillNow.EquipSkillStdID || skill.EquipSkillLevel > mSkillNow.EquipSkillLevel))
        choices.all.push_back({source, skill.EquipSkillSlot, EquipSkillText::Name(skill)});
  UISubsystem::PushUIPlugin<EquipSelectListUILogic>(nullptr, choices);
}

void EquipSkillHandleUILogic::SelectEquip(const EquipChoice& choice) {
  const EquipSkills::Skill* skill = EquipSkills::SkillIn(choice.equip, choice.place);
  // If the chosen slot has no skill, the earlier source stays.
  if (!skill) return;
  mSource = choice.equip.EquipID;
  // Weapon and skill are set together, because Send takes the source's ID from one and its slot
  // from the other.
  mSourceSkill = *skill;
  ReloadDatas();
}

void EquipSkillHandleUILogic::OnClickHelp() { EquipSkillText::ShowHelp(); }
