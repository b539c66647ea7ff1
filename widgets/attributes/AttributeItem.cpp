/*
 * Fills the cells that show an item's attributes and the bonus for a complete set. AttributeList
 * remembers the owner and the attributes it showed last, and gives each cell the old and the new
 * state, from which the cell picks an effect. Init must run before a press can explain anything,
 * because the press callbacks read what it stored. Skill tips for both kinds of cell go through
 * ExplainSkillOf, which also hides them on release.
 */
#include "widgets/attributes/AttributeItem.h"

#include "base/Format.h"
#include "core/setting/FirstLook.h"
#include "resources/looks/Ink.h"
#include "resources/looks/Quality.h"
#include "tables/rows_science.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/Effects.h"
#include "ui/motion/TweenPlayback.h"
#include "widgets/growth/Risen.h"
#include "widgets/skills/SkillUIHelper.h"
#include "widgets/tips/TipData.h"

#include <utility>

// The cell's effect for this change, or null.
static const char* EffectOfChange(const AttributeData& before, const AttributeData& now) {
  // The order of the tests decides: a closed place gets no effect, a newly opened one isn't taken
  // for an exchange, and values are compared only within the same kind. The same kind going from
  // 10 to 12 gives "ValueEffect".
  if (!now.kind) return nullptr;
  if (!before.kind) return "UnlockEffect";
  if (before.kind->number != now.kind->number) return "ExchangeEffect";
  return before.value != now.value || before.colour != now.colour ? "ValueEffect" : nullptr;
}

void AttributeItem::LoadUI() {
  const auto lock = Part<engine::Node>("LockObj");
  if (!lock) return;  // part of a button, which must get the touches
  // The place is read at the click, not captured, so a cell that Init has filled again reports its
  // current place.
  AddWidgetClickCallback(lock, {*this, [this](const Ref<engine::Node>&) { OnLockHandle(mPlace); }});
  ExplainWhileHeld();
}

void AttributeItem::ExplainWhileHeld() {
  AddWidgetPressCallback(RootObj, {*this, [this](const Ref<engine::Node>&, bool held) {
                                     const bool hasRange = bool(Part<engine::Label>("RandomAttributeValue"));
                                     // ExplainSkillOf takes over for a release, a closed place, a
                                     // skill, and a layout that already shows the range. For
                                     // anything but a held skill it hides the tip. What is left is
                                     // a held property whose range has no label of its own.
                                     if (!held || hasRange || !mShown.what || mShown.type == AttributeType::Skill)
                                       return ExplainSkillOf(mShown, RootObj, held);
                                     ShowSkillTip(RootObj, AttributeText::Icon(mShown), AttributeText::Name(mShown),
                                                  mRange);
                                   }});
}

void AttributeItem::Init(const AttributeData& data, int place) {
  mPlace = place;
  const bool open = data.kind.has_value();
  // A closed place resets both fields, or a press would still explain the attribute that the cell
  // showed before.
  mShown = open ? data.kind->Of(data.value) : Attribute();
  mRange = open ? AttributeText::Range(*data.kind) : std::string();
  UpdateActive("AttributeIcon", open);
  UpdateActive("AttributeValue", open);
  UpdateActive("RandomAttributeValue", open);
  UpdateActive("NextAttObj", open && data.next && data.next != data.value);
  // `locked` has three states: without a value the attribute can't be locked and the button is
  // hidden; otherwise the value picks the sprite at the end.
  UpdateActive("LockObj", open && data.locked.has_value());
  UpdateActive("ClosedSprite", !open);
  UpdateActive("Colour", open);
  if (!open) {
    UpdateLabel("RandomAttributeValue", "");
    // A random place takes precedence over one with an opening condition, for the sprite as well
    // as the text. A place with neither is simply closed.
    UpdateSprite("ClosedSprite", data.random ? "main.help" : "item.lock");
    const std::string closed = data.random    ? L("ID_AdPartAttributeRandom")
                               : data.opensAt ? Format(L("ID_AdPartAttributeUnLock"), data.opensAt)
                                              : L("ID_ForgeClosed");
    return UpdateLabel("AttributeName", closed, UICommonUtil::Ink("dim"));
  }
  UpdateColor(Part<engine::Sprite>("Colour"), UICommonUtil::GetColorByInt(data.colour));
  UpdateTexture("AttributeIcon", AttributeText::Icon(mShown));
  UpdateLabel("AttributeName", AttributeText::Name(mShown), UICommonUtil::Ink("text"));
  UpdateLabel("AttributeValue", AttributeText::Value(mShown));
  UpdateLabel("RandomAttributeValue", mRange);
  UpdateLabel("NextAttObj", AttributeText::Value(data.kind->Of(data.next)));
  if (data.locked) UpdateSprite("LockSprite", *data.locked ? "attribute.locked" : "attribute.free");
}

void AttributeItem::PlayChange(const AttributeData& before, const AttributeData& now) {
  const char* const effect = EffectOfChange(before, now);
  if (!effect) return;
  constexpr int kChange = 5;
  UpdateActive("ChangeSprite", true);
  UICommonUtil::PlayTweenByTarget(Part<engine::Node>("ChangeSprite"), kChange);
  // The effect's name is also the name of the cell's part that holds its particles.
  UIHelper::PlayParticleFor(Part<engine::Node>(effect), 1.5);
}

void AttributeList::OnLock(std::function<void(int place)> call) {
  mAttrList.OnNew([call](AttributeItem& cell) { cell.OnLockHandle = {cell, [call](int place) { call(place); }}; });
}

void AttributeList::Show(const std::string& owner, std::vector<AttributeData> all, std::string_view seen) {
  // `exchange` yields the previous owner. For another item the new attributes are compared with
  // themselves, so switching items isn't highlighted as a change.
  auto before = std::exchange(mOwner, owner) == owner ? mShown : all;
  // Places added since the last call get empty data and count as just unlocked; surplus old ones
  // are cut off. This also keeps the index in the cell callback within range.
  before.resize(all.size());
  // Emptying the old state makes a first look play the unlock effect. With `seen` "Roll" and owner
  // "7", the first place asks for "Roll_7_1". Closed places and an empty `seen` never get as far
  // as FirstLook.
  for (std::size_t i = 0; i < all.size(); ++i)
    if (all[i].kind && !seen.empty() && FirstLook(Format("{0}_{1}_{2}", seen, owner, i + 1))) before[i] = {};
  // The copy has to be made before `all` is moved into the list below.
  mShown = all;
  mAttrList.Show(std::move(all), [before](AttributeItem& cell, const AttributeData& data, int place) {
    cell.Init(data, place);
    cell.PlayChange(before[std::size_t(place)], data);
  });
}

void ExplainSkillOf(const Attribute& attribute, const Ref<engine::Node>& owner, bool held) {
  const auto* skill = attribute.type == AttributeType::Skill ? GetMetaData<StdScience>(attribute.what) : nullptr;
  // An attribute that is no skill, or a skill without a row in the table, ends here too, so
  // callers can pass any attribute and both press states.
  if (!held || !skill) return UISubsystem::HideotherTip();
  ShowSkillTip(owner, AttributeText::Icon(attribute), L(skill->name),
               SkillUIHelper::ExplainSkill(skill, int(attribute.value)), int(attribute.value));
}

void ActivationAttributeItem::LoadUI() {
  AddWidgetPressCallback(
      RootObj, {*this, [this](const Ref<engine::Node>&, bool held) { ExplainSkillOf(mBonus, RootObj, held); }});
}

void ActivationAttributeItem::Init(const AttributeSuit& suit, int places, bool active, const std::string& owner) {
  mBonus = suit.bonus;
  const auto light = Part<engine::Node>("RisenLight");
  ShowRisen(light, owner, {active});
  // The key contains the bonus, so another bonus on the same item has its own first look: owner
  // "42" with bonus 7 gives "ActivationAttri_42_7". An inactive bonus doesn't ask for it.
  if (active && !owner.empty() && FirstLook(Format("ActivationAttri_{0}_{1}", owner, suit.bonus.what)))
    UIHelper::PlayParitcle(light, true);
  UpdateLabel("ActivateInfoLabel",
              Format(L(suit.index == 1 ? "ID_AdPartAttributeActive" : "ID_AdPartAttributeActiveAll"), places,
                     UICommonUtil::GetChineseColorByInt(suit.colour)),
              UICommonUtil::Ink(active ? "good" : "dim"));
  const bool skill = suit.bonus.type == AttributeType::Skill;
  const std::string name = AttributeText::Name(suit.bonus), value = AttributeText::Value(suit.bonus);
  const engine::Color ink = UICommonUtil::Ink(active ? "text" : "dim");
  // A skill at level 1 shows its name alone, one at level 3 its name and value. Properties always
  // show both.
  const bool plain = skill && suit.bonus.value <= 1;  // our own skills have no further levels
  UpdateLabel("ActivateArr", plain ? name : name + " " + value, ink);
  UpdateTexture("ActivateIcon", AttributeText::Icon(suit.bonus));  // where there is less room
  // For a skill the value is just its level, which would say little without the name.
  UpdateLabel("ActivateValue", skill ? name : value, ink);
}
