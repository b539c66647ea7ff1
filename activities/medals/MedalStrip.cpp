/*
 * Fills the icons and counts of a strip from an array of medals. Element 0 belongs to ItemIcon1
 * and ItemCount1; a null strip is skipped.
 */
#include "activities/medals/MedalStrip.h"

#include "base/Format.h"
#include "resources/looks/Items.h"

void ShowMedals(const Ref<engine::Node>& strip, const MedalExchangeDataManager::Medals& medals) {
  for (std::uint32_t i = 0; strip && i < medals.size(); ++i) {
    UISetters::UpdateSprite(strip, Format("ItemIcon{0}", i + 1), UICommonUtil::MedalIcon(int(kFirstMedal + i)));
    UISetters::UpdateLabel(strip, Format("ItemCount{0}", i + 1), std::to_string(medals[i]));
  }
}
