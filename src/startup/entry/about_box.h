// Which program this is, and who makes it.
#pragma once

void INI_ABOUT();
