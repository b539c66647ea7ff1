/*
 * Gives the rest of the program its table of parts.
 */
#pragma once

#include "core/app/AppTable.h"

const AppTable& GameTable();
