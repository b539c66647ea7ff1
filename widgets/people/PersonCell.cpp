/*
 * Draws one player from the data in OtherRoles and redraws when a change is reported there.
 * ReloadDatas stores the role and fetches its data through Follow; later OnChanged compares a
 * reported role with the stored one, and both end in ShowPerson, which heirs can override.
 * Handlers bound by Does read the stored role at the click, so a reused row acts for the player
 * whom it shows now.
 */
#include "widgets/people/PersonCell.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Players.h"
#include "state/social/people/PersonName.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/people/TitleHeadControl.h"

namespace {

// Offline players get a text made from their logout time, or an empty one if that is 0.
std::string TextOf(const OtherRoleInfo& who) {
  switch (who.State()) {
    case PersonState::Here: return L("ID_OnLine");
    case PersonState::Waits: return L("ID_BattleWait");
    case PersonState::Fights: return L("ID_InBattle");
    default: return who.about.logouttime ? GlobalDatas::GetOffTime(who.about.logouttime) : "";
  }
}

const char* InkOf(PersonState state) {
  return state == PersonState::Offline ? "dim" : state == PersonState::Fights ? "accent" : "good";
}

}  // namespace

void PersonCell::LoadUI() {
  OtherRoles::Ins().changed += {this, &PersonCell::OnChanged};
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) { OnTap(*this); }});
}

void PersonCell::Does(const char* button, const Action& action) {
  AddWidgetClickCallback(Part<engine::Node>(button),
                         {*this, [this, action](const Ref<engine::Node>&) { action(mTData); }});
}

void PersonCell::ShowButton(const char* button, const char* text, bool enabled) {
  const auto shown = Part<engine::Button>(button);
  UpdateLabel(shown, L(text));
  UIHelper::SetButtonEnabled(shown, enabled);
}

void PersonCell::ReloadDatas(std::string role) {
  mTData = std::move(role);
  ShowPerson(*OtherRoles::Ins().Follow(mTData));
}
void PersonCell::OnChanged(const std::string& role) {
  // The empty role is refused as well, because a cell that shows nobody would match it.
  if (role != mTData || role.empty()) return;
  if (const auto who = OtherRoles::Ins().GetOtherRoleInfo(role)) ShowPerson(*who);
}

// Sets hidden widgets and empty texts too, since a reused row would otherwise keep those of the
// previous player. Until IsGetRoleInfo is true, state, level, portrait, flag and ladder sign stay
// blank or hidden.
void PersonCell::ShowPerson(const OtherRoleInfo& who) {
  const auto& about = who.about;
  const bool offline = who.State() == PersonState::Offline, known = who.IsGetRoleInfo;
  const std::string name = PersonName(who);
  UpdateLabel("Name", name.empty() && !who.roleId.empty() ? "…" : name);  // their data is on its way
  UpdateLabel("State", known ? TextOf(who) : "", UICommonUtil::Ink(InkOf(who.State())));
  UpdateLabel("LegionName", about.army_name);
  UpdateActive("LegionName", !about.army_name.empty());  // else the signs beside it get its room
  UpdateLabel("MilitaryRank", known ? Format(L("ID_Lv"), about.Level) : "");
  UpdateActive("HeadParent", known);
  UpdateTexture("Head", UICommonUtil::MilitaryRankPicture(about.Level));
  for (const char* face : {"Head", "HeadInfo"}) UpdateAlpha(Part<engine::Widget>(face), offline ? 0.4f : 1);
  TitleHeadControl(RootObj).ReloadTitleHeadData(about);
  UpdateTexture("Flag", UICommonUtil::CountryFlagPicture(int(about.country)));
  UpdateActive("Flag", known);
  UpdateActive("Vip", about.vip_level > 0);
  UpdateSprite("Vip", UICommonUtil::GetVipSprite(about.vip_level));
  UpdateTexture("Ladder", GamePathHelper::GetIconPath(who.rank_NewSportIcon()));
  mSets.Show(Part<engine::Node>("SetSigns"), about.colloctions);
  // The higher of the two ladder values decides: a score of 0 with a rank_team of 3 still shows
  // the sign, provided that the data is known and HasLadder agrees.
  UpdateActive("Ladder", known && std::max<std::uint32_t>(who.LadderScore(), about.rank_team) > 0 && who.HasLadder());
}
