#pragma once

void RegisterUILogic();  // registers all screens with UISubsystem
