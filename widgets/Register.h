#pragma once

void RegisterUI();  // answers what core/ and net/ ask of the screens
