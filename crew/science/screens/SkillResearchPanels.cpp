/*
 * Lets the player hand in notes for experience and spend that on the research of one vehicle type.
 * SKillResearchUILogic shows a SkillResearchItem for each attribute, whose button sends the
 * request for a level. Its store button opens SkillResearchExpUILogic, where each ExpstoreItem
 * holds a picked count and every change sums up the experience anew. Both screens send through an
 * AnswerWait that holds the buttons concerned. Cells need a Show before their row is used, as the
 * row pointer is null until then.
 */
#include "crew/science/screens/SkillResearchPanels.h"

#include "base/Format.h"
#include "net/session/NetSubsystem.h"
#include "resources/looks/Items.h"
#include "resources/looks/Quality.h"
#include "rules/crew/SkillTree.h"
#include "state/crew/science/SkillDatas.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/language/AppendAnd.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "widgets/UIHelper.h"
#include "widgets/skills/SkillUIHelper.h"
#include "widgets/toast/Unseen.h"

#include <algorithm>
#include <utility>

using namespace PROTO_SCIENCE;

// ---- SkillResearchItem: one attribute

void SkillResearchItem::LoadUI() {
  // Looks up mData at the tap and not while loading, because Show can give the cell another row
  // later.
  need("UnlockButton").click({*this, [this](const Ref<engine::Node>&) { OnRaise(*mData); }});
}

void SkillResearchItem::Show(const StdScience* row) {
  // The former row tells a refresh from a reused cell, which decides below whether the bar moves
  // or jumps and whether the effect may play.
  const StdScience* before = std::exchange(mData, row);
  RootObj->name = Format("Research{0}", row->id);
  // Null for an attribute without research data, which then counts as level 0 without experience.
  const TRESEARCH* own = SkillDatas::Ins().GetSkillResearchData(std::uint32_t(row->id));
  const int level = own ? int(own->research_level) : 0;
  const bool highest = level >= row->max_level;
  std::string names, values, gains;  // attributes of one research differ in their values only if their units do
  // Joins values that differ and drops repeated ones: "5%" twice stays "5%", while "5%" and "10"
  // become "5% / 10".
  const auto add = [](std::string& all, const std::string& one) {
    if (all != one) all += all.empty() ? one : " / " + one;
  };
  // At the highest level 0 is passed as the next one, so no level beyond max_level is asked for.
  for (const auto& line : SkillUIHelper::GetSkillProperty(*row, level, highest ? 0 : level + 1)) {
    AppendAnd(names, line.Name);
    add(values, line.Value);
    add(gains, line.gain);
  }
  UpdateLabel("SkillName", names);
  UpdateLabel("PropertyValue", values);
  UpdateLabel("AddValue", gains);
  UpdateSprite("SkillSprite", row->icon);
  UpdateLabel("SkillLevel", Format("{0}/{1}", level, row->max_level));
  // The bar counts in levels, with the experience as a fraction: level 3 with 50 of 200 gives 3.25
  // out of max_level. At the highest level the fraction is left out, so the bar can't pass its
  // end.
  mBar.To(float(level) + (own && !highest ? float(own->cur_exp) / float(ResearchLevelExp()) : 0), int(row->max_level));
  // For another row the bar must not glide over from the place where the former row left it.
  if (before != row) mBar.Jump();
  UpdateFillAmount(Part<engine::Sprite>("SkillProgress"), mBar.Share());
  UpdateLabel("UpLeveExpValue", highest ? "" : Format("{0}/{1}", own ? own->cur_exp : 0, ResearchLevelExp()));
  UpdateActive("UnlockButton", !highest);
  UpdateActive("MaxLvLabel", highest);
  // The cached level belongs to the row shown before, so it is compared just for the same row, and
  // replaced afterwards.
  if (before == row && level > mCacheLevel) UIHelper::PlayParitcle(Part<engine::Node>("RaiseFx"), true);
  mCacheLevel = level;
}

void SkillResearchItem::Update(float seconds) {
  if (mBar.Step(seconds)) UpdateFillAmount(Part<engine::Sprite>("SkillProgress"), mBar.Share());
}

// ---- SKillResearchUILogic: all attributes of a class of vehicles

void SKillResearchUILogic::LoadResource() {
  mSkillResearchUI.OnNew([this](SkillResearchItem& item) {
    item.OnRaise = {this, &SKillResearchUILogic::OnRaise};
    // The buttons of all cells join the same wait, so one pending request covers every row and not
    // just the tapped one.
    mRising.Holds(GetUIGameObject(item.GetItemObj(), "UnlockButton"));
  });
  need("RightSkillGrid", mSkillResearchUI);
  need("ExpstoreButton").click(this, &SKillResearchUILogic::OnClickExpstoreButton);
  ClosesWith("CloseButton", &SKillResearchUILogic::Back);
  mExp = AddSubUI<SkillResearchExpUILogic>("ResearchExpSub");
}

void SKillResearchUILogic::ShowUI(const Param& vehicleType) {
  // A parameter of 0 keeps the type of the last call.
  if (const int type = DataAs<int>(vehicleType)) mVehicleType = type;
  Screen::ShowUI(vehicleType);
}

void SKillResearchUILogic::HideUI() {
  PopAllUI();
  Screen::HideUI();
}

void SKillResearchUILogic::ReloadDatas() {
  mSkillResearchUI.Show(ResearchOf(mVehicleType), &SkillResearchItem::Show, kKeepPlace);
  UpdateActive("ExpstoreButton", SkillDatas::Ins().TakesResearch());  // else the notes would be lost
  UpdateLabel("ExpValue", std::to_string(SkillDatas::Ins().GetSkillExpstore()));
  if (mExp->IsVisible()) mExp->ReloadDatas();
}

void SKillResearchUILogic::OnUpdate(float seconds) {
  mSkillResearchUI.Each([seconds](SkillResearchItem& item, int) { item.Update(seconds); });
}

void SKillResearchUILogic::OnRaise(const StdScience& row) {
  // An empty store sends nothing. Any amount above 0 is enough for a request; how much a level
  // takes isn't decided here.
  if (SkillDatas::Ins().GetSkillExpstore() == 0) return UIHelper::ShowToast({L("ID_Skill_ResearchError")});
  mRising.Send(
      TCM_RESEARCH_LEVELUP{.vehicle_type = std::uint32_t(row.apply_warshiptype), .science_id = std::uint32_t(row.id)});
}

void SKillResearchUILogic::OnClickExpstoreButton() { PushUIBase(mExp, mVehicleType); }

// ---- SkillResearchExpUILogic: turning items into experience

void ExpstoreItem::LoadUI() {
  need("CountControler", mCount, CountPicker::CountChanged{this, &ExpstoreItem::OnChanged});
  need("MaxButton").click(this, &ExpstoreItem::OnMax);
}

void ExpstoreItem::Show(const StdRowUnlock* row) {
  const bool same = std::exchange(mRow, row) == row;
  const auto count = int(ItemManager::GetItemCount(std::uint32_t(row->item_id)));
  UpdateSprite("QualityTop", UICommonUtil::GetShopQuality(int(row->row_number)));
  UpdateTexture("SkillGoodsIcon", UICommonUtil::GetItemIcon(row->item_id));
  UpdateLabel("SkillGoodsName", UICommonUtil::GetItemName(row->item_id));
  UpdateLabel("SkillGoodsNum", Format(L("ID_SKill_ExpOfOne"), count, row->item_exp));
  // With 10 notes and 4 picked, a refresh that still finds 10 leaves the 4 alone. If the player
  // now has 12, or the cell got another row, the picker starts over with the new maximum.
  if (!same || int(mCount.GetItemMaxCount()) != count) mCount.ReloadDatas(count);  // else it stays picked
}

void ExpstoreItem::OnMax() {
  mCount.ReloadDatas(int(mCount.GetItemMaxCount()), int(mCount.GetItemMaxCount()));
  // Sums up directly, without relying on the picker to report a change that the code made.
  OnchangeCallback();
}

TITEM ExpstoreItem::Item() const {
  return {.item_id = std::uint32_t(mRow->item_id), .item_count = mCount.GetItemCount()};
}
// Four picked notes with an item_exp of 50 give 200.
std::int64_t ExpstoreItem::GetExp() const { return mCount.GetItemCount() * mRow->item_exp; }

void SkillResearchExpUILogic::LoadResource() {
  ClosesWith("ExpCloseButton", "Ground");
  mExpstoreItems.OnNew(
      [this](ExpstoreItem& item) { item.OnchangeCallback = {this, &SkillResearchExpUILogic::OnchangeCallback}; });
  need("ExpGrid", mExpstoreItems);
  need("ExpstoreSubButton").click(this, &SkillResearchExpUILogic::OnClickExpButton);
  mHandingIn.Holds(Find<engine::Node>("ExpstoreSubButton"));
}

void SkillResearchExpUILogic::ShowUI(const Param& vehicleType) {
  if (const int type = DataAs<int>(vehicleType)) mVehicleType = type;
  // Comes before the base call, so that the cells start with nothing picked even if the type and
  // the notes are the same as last time.
  mExpstoreItems.Each([](ExpstoreItem& item, int) { item.Forget(); });
  Screen::ShowUI(vehicleType);
  Listen(ScienceEvents::Ins().OnReceiveSkilExpUpdate, &SkillResearchExpUILogic::OnReceiveSkilExpUpdate);
}

void SkillResearchExpUILogic::ReloadDatas() {
  std::vector<const StdRowUnlock*> rows;
  for (const StdRowUnlock& row : GetMetaDataMap<StdRowUnlock>())
    if (row.apply_warshiptype == mVehicleType) rows.push_back(&row);
  mExpstoreItems.Show(std::move(rows), &ExpstoreItem::Show, kKeepPlace);
  // Show may have reset some picked counts, so the sum and the button's state are worked out
  // again.
  OnchangeCallback();
}

void SkillResearchExpUILogic::OnchangeCallback() {
  std::int64_t sum = 0;
  mExpstoreItems.Each([&sum](ExpstoreItem& item, int) { sum += item.GetExp(); });
  UpdateLabel("GetExpValue", std::to_string(sum));
  // With nothing picked the sum is 0 and the button stays disabled.
  UIHelper::SetButtonEnabled(Find<engine::Button>("ExpstoreSubButton"), sum > 0);
}

void SkillResearchExpUILogic::OnClickExpButton() {
  TCM_RESEARCH_EXP request;
  Items notes;
  mExpstoreItems.Each([&](ExpstoreItem& cell, int) {
    const TITEM one = cell.Item();
    // Kinds of which none are picked stay out of the request.
    if (!one.item_count) return;
    request.item_list.push_back(one);
    notes.push_back({one.item_id, one.item_count});
  });
  // The request is moved away here, which is why the notes were collected separately. If Send
  // returns false, no payment is registered for it.
  if (request.item_list.empty() || !mHandingIn.Send(std::move(request))) return;
  Unseen::Pays(mRoot, notes, L("ID_SKill_ExpstoreSuccess"));
}

// Runs on the event that ShowUI listens to and not on the tap, so success isn't announced before
// the event arrives.
void SkillResearchExpUILogic::OnReceiveSkilExpUpdate() { UIHelper::ShowToast({L("ID_SKill_ExpstoreSuccess")}); }
