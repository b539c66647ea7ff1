#pragma once

#include <string>

struct StdItem;

// The path of an item's picture. Paints and people have no icon, but a picture of themselves, which stands elsewhere.
std::string PictureOfItem(const StdItem& item);
// That of a gift bag, by the name that its row has; empty: nobody has drawn it.
std::string PictureOfBag(const std::string& name);
