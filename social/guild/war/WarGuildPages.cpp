/*
 * Adds LegionWarDoorUI to the guild pages as the panel named "WarPart".
 */
#include "social/guild/GuildPages.h"
#include "social/guild/war/LegionWarDoorUI.h"

void WarGuildPages(GuildPages& guild) { guild.Panel<LegionWarDoorUI>("WarPart"); }
