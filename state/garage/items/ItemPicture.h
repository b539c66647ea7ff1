#pragma once

#include <string>

struct StdItem;

// The path of an item's picture. Paints and people have no icon, but a picture of themselves, which stands elsewhere.
std::string PictureOfItem(const StdItem& item);
