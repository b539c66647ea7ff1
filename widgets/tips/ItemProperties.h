#pragma once

#include <string>

struct StdEquip;
struct StdItem;

// What an item does for a vehicle once it is used, as text mark-up: equipment at its highest level, paints, members of
// the crew and titles. Empty for all others.
std::string DescribeProperties(const StdItem& item);

std::string OnlyFor(const StdEquip& equip);  // "Only for Warden", or for a class; empty when all vehicles may carry it
