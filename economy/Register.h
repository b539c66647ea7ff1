#pragma once

void RegisterEconomy();  // what lower folders ask of the shops
