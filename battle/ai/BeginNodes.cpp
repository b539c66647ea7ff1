#include "battle/ai/AIMainNode.h"

void BeginNodes(OpClasses& classes) { classes.Add<AIBegin>(); }
