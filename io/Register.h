#pragma once

void RegisterIo();  // answers what core/ asks of videos
