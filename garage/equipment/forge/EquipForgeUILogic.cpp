/*
 * Shows a weapon's slots and lets the player open, forge or change the selected one. Selecting a
 * slot or tab and switching the protection only alter shown_, forgeState_ or remouldSelect_ and
 * then call ReloadDatas, which redraws everything from them. WorkNow derives the actual work from
 * the same three, so that the price, the odds table and the request agree. Paying runs from OnPaid
 * through two questions to Send, and the update event then brings the new state back into
 * ReloadDatas.
 */
#include "garage/equipment/forge/EquipForgeUILogic.h"

#include "base/Format.h"
#include "core/util/Text.h"
#include "garage/equipment/EquipCard.h"
#include "garage/equipment/forge/EquipForgeSelectUILogic.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "tables/rows_equip.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/tabs/TabNote.h"
#include "widgets/UIHelper.h"
#include "widgets/attributes/ColourGuard.h"

#include <numeric>
#include <utility>

// The names are enough for these two, as they only serve as template arguments when their screens
// are pushed.
class EquipForgeAttributeViewUILogic;
class EquipForgeInheritUILogic;

using namespace PROTO_EQUIP_FORGE;

void ForgeOddsLine::Show(const EquipForging::OddsLine& line, int times) {
  const bool current = line.Holds(times);
  UpdateActive("CurSprite", current);
  // An upper end of 0 means that the line is open-ended, so it never fades. A line from 11 to 20
  // fades once the slot was forged 21 times.
  UpdateAlpha(Part<engine::Widget>("Line"), line.to && times > line.to ? 0.45f : 1);  // passed
  UpdateLabel("RangeLabel",
              line.to ? Format("{0}–{1}", line.from, line.to) : Format(L("ID_ForgeProbability"), line.from),
              UICommonUtil::Ink(current ? "text" : "dim"));
  // The odds are weights and needn't add up to 100. At least 1 is used as the sum, so a line of
  // zeros doesn't divide by zero.
  const int all = std::max(std::accumulate(line.odds.begin(), line.odds.end(), 0), 1);
  for (int colour = 0; colour < kAttributeColours; ++colour) {
    const float share = float(line.odds[std::size_t(colour)]) * 100 / float(all);
    // Shares below 1% get two decimals, others one. A weight of 4 in 10000 is 0.04%, which one
    // decimal would round to 0; 12.34% becomes 12.3%.
    const float parts = share < 1 ? 100 : 10;  // rare colours are never at 0%
    UpdateLabel(Format("Odds{0}", colour + 1).c_str(), GameUtil::Localized(std::round(share * parts) / parts) + "%");
  }
}

void EquipForgeUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ForgedWeapon", weapon_);
  need("SlotGrid", slots_);
  need("ActivationGrid", activations_);
  need("OddsGrid", odds_);
  // The nodes are numbered from 1, the colours from 0: Column1 shows colour 0.
  for (int colour = 0; colour < kAttributeColours; ++colour)
    UpdateColor(GetUIComponet<engine::Sprite>(Find<engine::Node>(Format("Column{0}", colour + 1)), "Colour"),
                UICommonUtil::GetColorByInt(colour));
  need("ForgeCost", cost_);
  ten_ = AddSubUI<EquipForgeSelectUILogic>("EquipForgeSelectUILogic");
  slots_.OnNew([this](ForgeAttributeItem& cell) { cell.OnSelect = {this, &EquipForgeUILogic::SelectSlot}; });
  cost_->OnPay = {this, &EquipForgeUILogic::OnPaid};
  // Needs both the sub UI and the cost view, so it has to follow the lines that fill them.
  ten_->Holds(cost_->PayButton());
  need("ADPartRankUpBtn").click({*this, [this](const Ref<engine::Node>&) { SelectTab(Work::Change); }});
  need("ADPartRemouldBtn").click({*this, [this](const Ref<engine::Node>&) { SelectTab(Work::Forge); }});
  need("ProtectButton").click(this, &EquipForgeUILogic::OnProtect);
  need("QualitySeting").click(this, &EquipForgeUILogic::OnGuard);
  need("ChangeCountButton").click(this, &EquipForgeUILogic::OnForgeTen);
  need("ADPartChangeButton").click(this, &EquipForgeUILogic::OnInherit);
  need("ViewBtnSprite").click(this, &EquipForgeUILogic::OnViewAttribute);
  need("AdPartHelpBtn").click({*this, [](const Ref<engine::Node>&) {
                                 UIHelper::ShowRuleDes({.Title = L("ID_EquipForge"), .Rule = L("ID_ForgeHelp")});
                               }});
}

void EquipForgeUILogic::ShowUI(const Param& param) {
  if (const auto shown = param.As<EquipPlaceParam>()) {
    // Place 0 keeps the slot that was selected before. The protection is switched off for each new
    // parameter, while the tab stays as the player left it.
    shown_ = {.equip = shown->equip, .place = shown->place ? shown->place : shown_.place};
    remouldSelect_ = false;
  }
  Screen::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &EquipForgeUILogic::ReloadDatas);
}

// A slot without a place entry isn't open yet, and that outranks the tab. The protection counts
// only on the change tab: if it is still on while the forge tab is selected, the work is plain
// forging.
EquipForging::Work EquipForgeUILogic::WorkNow() const {
  const auto* equip = shown_.Equip();
  if (!equip || !EquipForging::PlaceOf(*equip, shown_.place)) return Work::Open;
  return forgeState_ == Work::Change && remouldSelect_ ? Work::ProtectedChange : forgeState_;
}

void EquipForgeUILogic::ReloadDatas() {
  const auto* equip = shown_.Equip();
  const auto* row = equip ? GetMetaData<StdEquip>(equip->EquipStdID) : nullptr;
  const auto numbers = equip ? ForgePlaces(*equip) : std::vector<std::uint32_t>();
  if (!row || numbers.empty()) return;
  // The remembered slot may not exist on this weapon: place 4 from a weapon with four slots falls
  // back to 1 on one with three. This also catches place 0, and must come before the cells compare
  // their numbers with it.
  if (!std::ranges::count(numbers, shown_.place)) shown_.place = 1;
  UpdateLabel("TitleLabel", Format(L("ID_ForgeTitle"), LParsed(row->name)));
  weapon_->ShowEquip(*equip);
  // The cells get their own copy of the weapon, as the pointer refers into EquipManager's list and
  // wouldn't outlast a change there.
  slots_.Show(numbers, [this, equip = *equip](ForgeAttributeItem& cell, std::uint32_t number) {
    cell.Show(equip, number, number == shown_.place);
  });
  activations_.Show(EquipForging::Suits(*equip),
                    [equip = *equip](ActivationAttributeItem& cell, const AttributeSuit& suit) {
                      cell.Init(suit, EquipForging::Places(equip), EquipForging::IsActive(suit, equip), equip.EquipID);
                    });
  const auto* place = EquipForging::PlaceOf(*equip, shown_.place);
  ShowWays(place != nullptr);
  odds_.Show(EquipForging::OddsLines(*equip),
             [times = place ? int(place->ForgeCount) : 1](ForgeOddsLine& cell, const EquipForging::OddsLine& line) {
               cell.Show(line, times);
             });
  const char* const text = !place                        ? "ID_EquipSkillUnlock"
                           : forgeState_ == Work::Change ? "ID_ChangeSlot"
                                                         : "ID_ForgeSlot";
  cost_->Show(EquipForging::PriceOfWork(*equip, WorkNow()).value_or(Items()), L(text));  // none: it is free
}

// The parameter tells whether the selected slot is open. Tabs and ways are hidden for a closed
// one, and a label takes their place.
void EquipForgeUILogic::ShowWays(bool open) {
  const bool changes = forgeState_ == Work::Change;
  UpdateActive("Tabs", open);
  UpdateActive("ClosedLabel", !open);
  UpdateActive("Ways", open);
  // The button of the current tab is disabled, so only the other one can be pressed.
  UpdateEnabled(Find<engine::Button>("ADPartRankUpBtn"), !changes);
  UpdateEnabled(Find<engine::Button>("ADPartRemouldBtn"), changes);
  UIHelper::ShowTabNote(Find<engine::Label>("TabNote"), !open            ? ""
                                                        : !changes       ? "ID_ForgeSlot"
                                                        : remouldSelect_ ? "ID_ForgeKeepColour"
                                                                         : "ID_ChangeSlot");
  UpdateActive("OddsTable", !open || WorkNow() != Work::ProtectedChange);  // the colour stays: there are no odds
  UpdateActive("ProtectButton", changes);
  UpdateActive("ProtectOn", remouldSelect_);
  UpdateActive("ChangeCountButton", !changes);
  UpdateLabel("QualitySeting", ColourGuard::Caption());
}

// ---- options

void EquipForgeUILogic::SelectSlot(std::uint32_t number) {
  shown_.place = number;
  ReloadDatas();
}
void EquipForgeUILogic::SelectTab(Work work) {
  forgeState_ = work;
  ReloadDatas();
}
void EquipForgeUILogic::OnProtect() {
  remouldSelect_ = !remouldSelect_;
  ReloadDatas();
}
// Only the caption is redrawn: the guard is otherwise read when the player pays, so no other part
// of the screen depends on it.
void EquipForgeUILogic::OnGuard() {
  ColourGuard::Next();
  UpdateLabel("QualitySeting", ColourGuard::Caption());
}

// Asks up to two things before anything is sent: first about unkept results of this very slot,
// then about a colour that the guard protects. Results that belong to another slot of the same
// weapon don't raise the first question.
void EquipForgeUILogic::OnPaid() {
  const auto* equip = shown_.Equip();
  const auto* place = equip ? EquipForging::PlaceOf(*equip, shown_.place) : nullptr;
  // A protected change keeps the colour, and a closed slot has none to lose, so neither is in
  // danger.
  const bool inDanger = place && WorkNow() != Work::ProtectedChange && ColourGuard::Guards(int(place->Prop->Color));
  const EquipManager& equips = EquipManager::Ins();
  const bool losesResults = equips.mForged.equip_id == shown_.equip && equips.mForged.slot_index == shown_.place;
  AskAboutResults(losesResults ? equips.Forged() : "",
                  {*this, [this, inDanger] {
                     ColourGuard::Ask(inDanger, forgeState_ == Work::Change ? "ID_AdPart_Tips3" : "ID_AdPart_Tips2",
                                      {this, &EquipForgeUILogic::Send});
                   }});
}

// Works out the work anew instead of taking it from OnPaid, so the request follows the state at
// the time of the answer. Plain and protected changes share one request and differ only in its
// flag.
void EquipForgeUILogic::Send() {
  const Work work = WorkNow();
  // Generic, because each kind of work has a request type of its own.
  const auto send = [this](auto request) { cost_->Send(std::move(request)); };
  if (work == Work::Open) return send(TCM_UNLOCK_SLOT{.equip_id = shown_.equip, .slot_index = shown_.place});
  if (work == Work::Forge) return send(TCM_FORGE_LEVEL{.equip_id = shown_.equip, .slot_index = shown_.place});
  send(TCM_CHANGE_PROP{
      .equip_id = shown_.equip, .slot_index = shown_.place, .is_protected = work == Work::ProtectedChange});
}

// ---- navigation

void EquipForgeUILogic::OnForgeTen() { PushUIBase(ten_, shown_); }
// The weapon shown here becomes the target; the other screen makes no use of the place.
void EquipForgeUILogic::OnInherit() { UISubsystem::PushUIPlugin<EquipForgeInheritUILogic>(nullptr, shown_); }
void EquipForgeUILogic::OnViewAttribute() {
  // That screen expects the weapon itself and not an EquipPlaceParam, hence the lookup; if the
  // weapon is gone, nothing opens.
  if (const auto* equip = shown_.Equip()) UISubsystem::PushUIPlugin<EquipForgeAttributeViewUILogic>(nullptr, *equip);
}
