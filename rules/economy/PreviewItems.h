#pragma once

#include <vector>

struct StdPreviewItem;

// The items of one group of a preview (StdPreviewItem::previewID), in display order.
std::vector<const StdPreviewItem*> PreviewItems(int group);
