/*
 * Lists the attributes an item can get, with the range at its highest rank and, if given, at its
 * current one. ShowKinds pairs the two lists by attribute and passes each pair to a cell, along
 * with the colour that a derived screen may supply.
 */
#include "widgets/attributes/AttributeView.h"

#include "resources/looks/Quality.h"
#include "tables/rows_science.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/skills/SkillUIHelper.h"

class AttributeView::AttributeViewProfile : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  void Show(const AttributeKind& kind, const AttributeKind* now, bool grows, std::optional<int> colour) {
    // Icon and name are taken from the attribute at its highest value.
    const Attribute best = kind.Of(kind.highest);
    UpdateTexture("AttributeIcon", AttributeText::Icon(best));
    UpdateLabel("AttributeName", AttributeText::Name(best));
    UpdateActive("CurRangeLabel", grows);
    // What a skill does at these levels is in its description.
    const auto range = kind.type == AttributeType::Skill ? &AttributeText::Levels : &AttributeText::Range;
    // A null `now` means that the attribute isn't available at the current rank yet, unlike a
    // missing list, which hides the label altogether.
    UpdateLabel("CurRangeLabel", now ? range(*now) : L("ID_None"));
    UpdateLabel("MaxRangeLabel", range(kind));
    UpdateActive("Colour", colour.has_value());
    UpdateColor(Part<engine::Sprite>("Colour"), UICommonUtil::GetColorByInt(colour.value_or(0)));
    const auto* skill = kind.type == AttributeType::Skill ? GetMetaData<StdScience>(kind.what) : nullptr;
    UpdateActive("SkilldesLabel", skill != nullptr);
    if (skill) UpdateLabel("SkilldesLabel", SkillUIHelper::GetSkillDes(skill, kind.lowest, kind.highest));
  }
};

void AttributeView::ShowKinds(const std::vector<AttributeKind>& highest, const std::vector<AttributeKind>& now) {
  UpdateActive("CurRangeTitle", !now.empty());
  mActAttrlist.Show(highest, [this, now](AttributeViewProfile& cell, const AttributeKind& kind) {
    // The pointer passed on leads into the callback's own copy of `now`. It is good for this call,
    // so the cell mustn't keep it.
    const auto same = std::ranges::find(now, kind.what, &AttributeKind::what);
    cell.Show(kind, same == now.end() ? nullptr : &*same, !now.empty(), ColourOf(kind));
  });
}
