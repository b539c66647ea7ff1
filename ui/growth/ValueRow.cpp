#include "ui/growth/ValueRow.h"

#include "ui/looks/Ink.h"

void ValueRow::Write(std::string name, std::string value, std::string gain, bool better) {
  Text("PropertyLabel", std::move(name));
  Text("PropertyValue", std::move(value));
  Text("AddValue", std::move(gain), UICommonUtil::Ink(better ? "good" : "bad"));
}
