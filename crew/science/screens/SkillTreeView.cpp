/*
 * Draws a skill tree as nested lists: the view fills a list of tiers, and a tier fills a list of
 * skills. `Take` hangs callbacks on the new cells, so a tap or hold deep in the lists comes out of
 * the view's own `OnPick` and `OnHold`. `Show` first works out the state of the tiers from the
 * levels, then the tier layer decides what its skills may do. Cells keep the level, count and
 * openness they showed last; a lively redraw compares with these to choose effects.
 */
#include "crew/science/screens/SkillTreeView.h"

#include "base/Format.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Items.h"
#include "resources/looks/Quality.h"
#include "resources/looks/Vehicles.h"
#include "rules/growth/ScienceValues.h"
#include "state/garage/items/ItemManager.h"
#include "tables/rows_science.h"
#include "ui/controls/UIEventListener.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/currency/TrailingUILogic.h"

namespace {

// The shape of a skill's frame: 1 (square) for attributes, 2 (hexagon) for skills that work by themselves, 3 (circle)
// for those that the player activates.
int ShapeOf(const StdScience& skill) {
  using enum ScienceValues::SkillType;
  // Types other than these two fall to the square.
  const auto type = ScienceValues::SkillType(skill.skill_type);
  return type == PassiveTrigger ? 2 : type == Initiative ? 3 : 1;
}

}  // namespace

// ---- SkillItem: one skill

void SkillItem::LoadUI() {
  if (const auto listener = UIEventListener::Get(RootObj)) listener->onPress += {this, &SkillItem::OnPress};
}

// A negative level is locked, 0 is unlocked without points. Brightness for example: 0.4 if `may`
// is false, whatever the level; otherwise 0.6 at level 0 and 1 from level 1.
void SkillItem::Show(const StdScience& skill, int tier, int level, bool may, bool full, bool lively) {
  constexpr float kClosed = 0.4f, kOpen = 0.6f;
  // The old level is kept for the effects at the end. A step from -1 to 0 counts as a rise too.
  const int before = std::exchange(mLevel, level);
  mSkill = &skill;
  RootObj->name = Format("Skill{0}", skill.id);  // scripts and the guide look it up by this name
  const float light = !may ? kClosed : level <= 0 ? kOpen : 1;
  const engine::Color tint{light, light, light, 1};
  const int shape = ShapeOf(skill);
  UpdateSprite("BGSprite", Format("tp_kj_jinengkuang{0}_{1}", shape, may && level >= 0 ? 1 : 2));
  UpdateColor(Part<engine::Picture>("Icon"), tint);
  UpdateTexture("Icon", UICommonUtil::GetScienceIcon(skill.apply_warshiptype, skill.icon));
  UpdateActive("BGBorder", may && level < 1 && !full);
  UpdateSprite("BGBorder", Format("tp_kj_jinengkuang{0}_3", shape));
  UpdateActive("Lock", level < 0);
  const bool highest = level >= skill.max_level;
  // A locked skill with five levels reads "0/5", not "-1/5".
  UpdateLabel("UpLabel", highest ? L("ID_LegionSkillMax") : Format("{0}/{1}", std::max(level, 0), skill.max_level),
              UICommonUtil::Ink(highest     ? "accent"
                                : level > 0 ? "text"
                                            : "dim"));
  constexpr int kWorkByThemselves = 3, kAfterHits = 5;  // tiers with the strongest skills
  UIHelper::PlayParticles(Part<engine::Node>("StrongFx"),
                          level > 0 && (tier == kWorkByThemselves || tier == kAfterHits));
  if (lively && level > before) UIHelper::PlayParitcle(Part<engine::Node>("RaiseFx"), true);
  if (lively && level < before) UIHelper::PlayParitcle(Part<engine::Node>("ResetFx"), true);
}

// The tier calls this on each refresh with either answer, so a lock that no longer invites is
// reset rather than left swaying.
void SkillItem::Invite(bool invites) {
  constexpr int kSways = 1;  // tween group
  if (invites)
    UICommonUtil::PlayTweenByTarget(Part<engine::Node>("Lock"), kSways, {.isReset = false, .includeInactive = true});
  else
    UICommonUtil::ResetTweenByTarget(Part<engine::Node>("Lock"), kSways, true);
}

// ---- SkillItemLayer: one tier

void SkillItemLayer::LoadUI() { need("SkilleGrid", mSkillItems); }

void SkillItemLayer::Show(const Data& data, const LevelOf& levels) {
  const SkillTier& tier = data.tier;
  const bool full = data.state.points >= tier.cap;
  RootObj->name = Format("Tier{0}", tier.number);
  UpdateSprite("RankSpripte", UICommonUtil::RankSign(tier.number));
  for (const char* part : {"Goods", "SkillGoodsNum"}) UpdateActive(part, tier.item != 0);
  if (tier.item) {
    const bool free = data.free > 0;  // free points are spent first
    // One number serves both: with 3 free points and 10 items it shows 3, and 10 once the free
    // ones are gone.
    const int count = free ? data.free : int(ItemManager::GetItemCount(tier.item));
    UpdateActive("SkillPointIcon", free);
    UpdateSprite("SkillPointIcon", Format("tp_kejidian{0}", tier.number));
    UpdateTexture("SkillGoodsIcon", UICommonUtil::GetItemIcon(tier.item), !free);
    UpdateLabel("SkillGoodsNum", std::to_string(count));
    constexpr int kCounts = 1;  // tween group
    // The exchange stands first so that the count is also stored when nothing is lively; otherwise
    // a later redraw would compare with a stale one.
    if (std::exchange(mCount, count) != count && data.lively)
      UICommonUtil::PlayTweenByTarget(Part<engine::Node>("Goods"), kCounts);
  }
  UpdateLabel("MaxPointCount", Format("{0}/{1}", data.state.points, tier.cap),
              UICommonUtil::Ink(full ? "accent" : "dim"));
  UpdateActive("TipLabel", data.state.open && tier.most > 0);
  UpdateLabel("TipLabel", Format(L("ID_Skill_LimitCount"), tier.most - data.state.raised));
  UpdateActive("SkillLimit", !data.state.open);
  // With `opensAt` 10 and 7 points above, the hint names the missing 3.
  UpdateLabel("SkillLimitLabel", data.hint ? Format(L(data.hint), tier.opensAt - data.state.above) : std::string());
  // `mWasOpen` starts as true, so a tier's first Show plays no opening effect.
  if (data.lively && data.state.open && !mWasOpen) UIHelper::PlayParitcle(Part<engine::Node>("OpenFx"), true);
  mWasOpen = data.state.open;
  // Data and levels are captured as copies, so the lambda doesn't need the arguments to outlive
  // this call.
  mSkillItems.Show(tier.skills, [this, data, levels, full, number = tier.number](SkillItem& cell,
                                                                                 const StdScience* skill, int index) {
    const int level = levels(*skill);
    // Must come before `cell.Show`, which overwrites the level that `Level()` returns.
    if (data.lively && cell.Level() > 0 && level == 0)  // after a reset its points fly back
      TrailingUILogic::PlayTrailingSpecialAnimation(cell.GetItemObj(), Part<engine::Node>("SkillPointIcon"), index);
    const bool may = data.state.Allows(data.tier, level);
    cell.Show(*skill, number, level, may, full, data.lively);
    cell.Invite(may && !full && data.state.points < data.tier.cheap);
  });
}

// ---- SkillTreeView: the tree

void SkillTreeView::Take(Ref<engine::Node> column) {
  // Hooked up before the column is taken. Cells report to `Pick` and `Hold`, which read the view's
  // callbacks at the time of the tap, so the owner may set these after `Take`.
  mSkillItemLayers.OnNew([this](SkillItemLayer& tier) {
    tier.mSkillItems.OnNew([this](SkillItem& cell) {
      cell.OnPick = {this, &SkillTreeView::Pick};
      cell.OnHold = {this, &SkillTreeView::Hold};
    });
  });
  mSkillItemLayers.Take(std::move(column));
}

void SkillTreeView::Show(std::vector<SkillTier> tiers, const LevelOf& levels, bool same) {
  // Must run before the loop, which moves the tiers away.
  const auto states = StatesOf(tiers, levels);
  std::vector<SkillItemLayer::Data> all;
  bool closed = false;
  for (std::size_t i = 0; i < tiers.size(); ++i) {
    const int free = FreePoints ? FreePoints(tiers[i]) : 0;
    // Just the first closed tier gets the hint: of open, closed, closed it is the second.
    const char* hint = !closed && !states[i].open ? Hint : nullptr;
    all.push_back({.tier = std::move(tiers[i]), .state = states[i], .free = free, .hint = hint, .lively = same});
    closed = closed || !states[i].open;
  }
  const auto fill = [levels](SkillItemLayer& cell, const SkillItemLayer::Data& data) { cell.Show(data, levels); };
  mSkillItemLayers.Show(std::move(all), fill, same ? kKeepPlace : WrapReload());
}

// Cells compare addresses, so pass the table row itself, not a copy. `Show` leaves the mark alone;
// set it again once cells hold other skills.
void SkillTreeView::SetPicked(const StdScience* skill) {
  mSkillItemLayers.Each([skill](SkillItemLayer& tier, int) {
    tier.mSkillItems.Each([skill](SkillItem& cell, int) { cell.SetPicked(skill); });
  });
}
