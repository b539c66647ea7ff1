/*
 * Builds the parts that the guild's screens share: feature buttons, the level display and the
 * windows laid over a screen. MakeButtons runs once per layout and fills mButtons, which
 * ShowButtons then goes through on each reload to set visibility and red marks. ShowLevel reads
 * guild.Info without a check, so callers must make sure that it has arrived. Bring creates a
 * window's layout and binds it to the window.
 */
#include "social/guild/screens/GuildScreen.h"

#include "base/Format.h"
#include "core/util/TimeText.h"
#include "engine/ui/arrange.h"
#include "engine/ui/controls/slider.h"
#include "engine/ui/layout.h"
#include "resources/looks/Players.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/people/OtherRoles.h"
#include "state/social/people/PersonName.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

void GuildScreen::MakeButtons() {
  for (const GuildButton& button : GuildButtons()) {
    const Ref<engine::Node> place = GetUIGameObject(mRoot, button.place);
    const Ref<engine::Node> object = place ? engine::Module<engine::Layouts>().Make("GuildButton", place) : nullptr;
    // A layout without this button's place simply goes without the button.
    if (!object) continue;
    object->name = button.name;
    UIBase::UpdateLabel(object->Get<engine::Button>(), L(button.text));
    // The handler and mButtons both keep the row's address, so the rows of GuildButtons() must
    // outlive the screen.
    AddWidgetClickCallback(object, {*this, [this, &button](const Ref<engine::Node>&) { button.open(*this); }});
    mButtons.emplace_back(object, &button);
  }
}

void GuildScreen::ShowButtons() {
  for (const auto& [object, button] : mButtons) {
    // A row without a `shown` test is visible at all times, and one without a `red` test is never
    // marked.
    UIBase::UpdateActive(object, !button->shown || button->shown());
    UIBase::UpdateActive(GetUIGameObject(object, "Red"), button->red && button->red());
  }
}

void GuildScreen::ShowLevel() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  const std::uint32_t exp = guild.Info->Exp, next = guild.UpLevelNeedExp();
  const bool officer = guild.Info->Job > PROTO_ARMY_FRAME::eArmyJob_Normal;
  UpdateSprite(Find<engine::Sprite>("LegionIcon"), officer ? "guild.officer" : "guild.member");
  UpdateLabel("LegionName", guild.Info->Name);
  UpdateLabel("CreateTimeLabel",
              Format(L("ID_Legion_Create_Time_Title"), GameUtil::DateText(std::int64_t(guild.Info->CreateTime))));
  UpdateLabel("LevelLabel", std::to_string(guild.Level()));
  UpdateLabel("ExpLabel", next ? Format("{0}/{1}", exp, next) : std::to_string(exp));
  const std::string look = UICommonUtil::GetGuildExpBar(guild.Level());
  UISetters::UpdateSprite(Find<engine::Slider>("ExpBar2"), look, engine::Color());  // instead of the usual gold
  UpdateSprite(Find<engine::Sprite>("Level"), look + ".frame");
  // With 300 of 1200 points the bar is at 0.25. When no further level needs experience, next is 0:
  // the bar is full and nothing is divided by zero.
  UpdateValue(Find<engine::Slider>("ExpBar2"), next ? std::min(1.f, float(exp) / float(next)) : 1);
}

std::string GuildScreen::NameOf(const std::string& role) {
  return role.empty() ? "" : PersonName(*OtherRoles::Ins().Follow(role));
}

Ref<engine::Node> GuildScreen::MakeOver(std::string_view layout) {
  return engine::Module<engine::Layouts>().Make(layout, GetRootOwner()->GetGameObject());
}

void GuildScreen::Bring(const Ref<UIBase>& window, std::string_view layout) {
  NamedUI::BindPanel(this, *window, MakeOver(layout));
}
