#pragma once

// Lets core and layout files find texts, and labels adapt to the language.
void RegisterTexts();
