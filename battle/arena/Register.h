#pragma once

void RegisterVehicles();  // their classes, and the components that their models use
