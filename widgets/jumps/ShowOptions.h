#pragma once

void ShowOptions();  // for fingers, or for keys
