#pragma once

struct StdItem;

// For which class of vehicles an item is: the class of the vehicle that it turns into, or of those that its weapon or
// member of the crew serves in (EVehicleType). 0: for all, or for none.
int VehicleClassOf(const StdItem& item);
int WeaponKindOf(const StdItem& item);  // that it turns into (EVehicleEquipmentType); 0: none
