#include "rules/garage/AdvanceParts.h"
#include "tables/rows_equip.h"

// Adds the attributes of the mounted advance parts, and the bonuses for attributes of the same colour.
void AdvancePartGrowth(const VehicleSetup& setup, FightShares& shares) {
  for (const AdvanceParts::Part& part : setup.All<AdvanceParts::Part>()) {
    const auto* row = GetMetaData<StdEquip>(part.AdvencePartStdID);
    if (!row) continue;
    for (const AdvanceParts::PartAttribute& attribute : part.BaseAttribute)
      if (const auto kind = AdvanceParts::KindAt(part, int(attribute.AttributeNum)))
        AddAttribute(shares, PropertySource::S_AdPart, kind->Of(attribute.AttributeValue));
    for (const AttributeSuit& suit : AdvanceParts::Suits(*row))
      if (AdvanceParts::IsActive(suit, part)) AddAttribute(shares, PropertySource::S_AdPart, suit.bonus);
  }
}
