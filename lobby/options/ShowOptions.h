#pragma once

void ShowOptions();  // of this edition: a window, and keys to drive with
