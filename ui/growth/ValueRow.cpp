/*
 * Turns a property change into the texts and inks of one row; Show decides what to write and Write
 * fills the labels.
 */
#include "ui/growth/ValueRow.h"

#include "garage/properties/PropertyChanges.h"
#include "ui/looks/Ink.h"

void ValueRow::Show(const PropertyChange& change) {
  // A change from another source than the vehicle shows its gain as the value and leaves the gain
  // label empty.
  const bool adds = change.from != PropertySource::S_Vehicle;
  const std::string name = NameInList(change);
  if (!change.row) {
    Write(name, {});
  } else {
    const PropShowProperty now = change.Now(), gain = change.Gain();
    Write(name, (adds ? gain.ValueUI() : now.AttrValueUI()) + " " + now.ShowUnit(),
          !adds && gain.PropValue() != 0 ? gain.ValueUI() : std::string(), change.Better());
  }
  Text("PropertyLabel", name, UICommonUtil::Ink(change.row ? "dim" : "accent"));
}

void ValueRow::Write(std::string name, std::string value, std::string gain, bool better) {
  Text("PropertyLabel", std::move(name));
  Text("PropertyValue", std::move(value));
  Text("AddValue", std::move(gain), UICommonUtil::Ink(better ? "good" : "bad"));
}
