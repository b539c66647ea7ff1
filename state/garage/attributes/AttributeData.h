#pragma once

#include "rules/growth/RolledAttributes.h"
#include "state/garage/properties/PropShowProperty.h"

#include <optional>
#include <string>

// One item with random attributes, as screens show it. Advance parts create theirs in garage/advance/; other items with
// such attributes can do the same, and use all cells and screens of this folder.
struct AttributeData {
  std::optional<AttributeKind> kind{};  // nullopt: the attribute's slot is locked
  int opensAt = 0;                      // the rank that unlocks the slot; 0: the player unlocks it
  bool random = false;                  // instead: it will be rolled when the player gets the item
  int value = 0, colour = 0;
  int next = 0;                  // value after the next rank; 0: unchanged
  std::optional<bool> locked{};  // nullopt: attributes can't be locked here
};

namespace AttributeText {

std::string Name(const Attribute& attribute);
std::string Icon(const Attribute& attribute);    // the icon's path
std::string Value(const Attribute& attribute);   // "+0.45%", "Level 2"
std::string Range(const AttributeKind& kind);    // "0.05–0.5%", "Level 1–5"
std::string Levels(const AttributeKind& skill);  // "Level 1–5", whatever the skill does
// What a skill adds that only improves a property. Its value is shown instead of its level.
std::optional<PropShowProperty> Improvement(const Attribute& skill);

}  // namespace AttributeText
