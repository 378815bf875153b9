// Where tests find their files and leave what they produce.
#pragma once

#include <QString>

// tests/ of the checkout; data files stand beside the tests that read them.
QString testDataFolder();

// A folder below the build folder for pictures and documents that a person may look at; it exists.
QString testOutputFolder();
