#include "widgets/growth/ValueRow.h"

#include "garage/properties/PropertyChanges.h"
#include "widgets/looks/Ink.h"

void ValueRow::Show(const PropertyChange& change) {
  if (!change.row) return Head(NameInList(change));
  const bool adds = change.from != PropertySource::S_Vehicle;
  const PropShowProperty now = change.Now(), gain = change.Gain();
  Write(NameInList(change), (adds ? gain.ValueUI() : now.AttrValueUI()) + " " + now.ShowUnit(),
        !adds && gain.PropValue() != 0 ? gain.ValueUI() : std::string(), change.Better());
}

void ValueRow::Write(std::string name, std::string value, std::string gain, bool better) {
  Text("PropertyLabel", std::move(name), UICommonUtil::Ink("dim"));
  Text("PropertyValue", std::move(value));
  Text("AddValue", std::move(gain), UICommonUtil::Ink(better ? "good" : "bad"));
}

void ValueRow::Head(std::string name) {
  Write({}, {});
  Text("PropertyLabel", std::move(name), UICommonUtil::Ink("accent"));
}
