/*
 * Registers AIBegin, so that graphs can contain their starting node.
 */
#include "battle/vehicle/AIMainNode.h"

void BeginNodes(OpClasses& classes) { classes.Add<AIBegin>(); }
