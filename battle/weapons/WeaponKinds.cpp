#include "battle/weapons/WeaponKinds.h"

WeaponKinds::WeaponKinds() {
  for (WeaponKindRows* rows : AllWeapons()) rows(*this);
}
