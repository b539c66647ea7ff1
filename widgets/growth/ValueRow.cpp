/*
 * Turns a property change or a bonus into the texts of one row: caption, value, gain and icon.
 * Both Show methods end in Write, which sets the three labels together, so a cell used again keeps
 * no text of its last row. ValueList puts headings between the changes with WithHeadings; a change
 * without a row is such a heading and goes to Head.
 */
#include "widgets/growth/ValueRow.h"

#include "resources/GamePathHelper.h"
#include "resources/looks/Ink.h"
#include "state/garage/properties/PropertyChanges.h"
#include "ui/motion/RollingText.h"

void ValueRow::Show(const PropertyChange& change) {
  if (!change.row) return Head(NameInList(change));
  // What another source adds is itself the value, so the row shows the gain there and leaves the
  // gain label empty. For the vehicle's own values it shows the new total, with the gain beside it
  // unless that is 0.
  const bool adds = change.from != PropertySource::S_Vehicle;
  const PropShowProperty now = change.Now(), gain = change.Gain();
  const std::string value = adds ? gain.ValueUI() : now.AttrValueUI();
  const std::string unit = (now.ShowUnit() == "%" ? "" : " ") + now.ShowUnit();  // "2.8%", "45 m"
  const bool grows = !adds && gain.PropValue() != 0;
  Write(NameInList(change), ShellsInList(change.shells) + value + unit,
        grows ? gain.ValueUI() + (unit == "%" ? unit : "") : std::string(), change.Better());
  ShowIcon(*change.row);
}

void ValueRow::Show(const PropShowProperty& bonus) {
  Write(bonus.PropName(), bonus.AttrFormatValueUI());
  ShowIcon(bonus.Row());
}

void ValueRow::ShowIcon(const StdPropShow& row) {
  UpdateTexture("PropertyIcon", GamePathHelper::GetBufferIcon(row.AttrIcon));
}

void ValueList::Show(std::vector<PropertyChange> values, const WrapReload& options) {
  CellList::Show(
      WithHeadings(std::move(values)), [](ValueRow& cell, const PropertyChange& one) { cell.Show(one); }, options);
}

void ValueRow::Write(std::string name, std::string value, std::string gain, bool better) {
  const auto caption = Part<engine::Label>("PropertyLabel"), shown = Part<engine::Label>("PropertyValue");
  // Must be read before the caption is overwritten below. A row that goes from 40 to 45 under the
  // same name rolls; under another name the number is set at once, since the two values have
  // nothing in common.
  const bool same = caption && !name.empty() && caption->Text() == name;  // then its value counts to the new one
  UpdateLabel(caption, std::move(name), UICommonUtil::Ink("dim"));
  (same ? RollingText::Roll : RollingText::Show)(shown, std::move(value));
  UpdateLabel("AddValue", std::move(gain), UICommonUtil::Ink(better ? "good" : "bad"));
}

void ValueRow::Head(std::string name) {
  // Clears the value and gain that the cell may still show from an earlier row.
  Write({}, {});
  UpdateActive("PropertyIcon", false);
  UpdateLabel("PropertyLabel", std::move(name), UICommonUtil::Ink("accent"));
}
