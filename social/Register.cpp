/*
 * Registers the component WarCampDepotUI with the engine.
 */
#include "social/Register.h"

#include "engine/component.h"
#include "social/guild/campwar/WarCampDepotUI.h"

void RegisterSocial() { engine::RegisterComponent<WarCampDepotUI>(); }
