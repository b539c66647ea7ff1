#pragma once

void RegisterUILogic();  // tells UISubsystem of all screens that are written
