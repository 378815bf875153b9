// The sounds that go with messages.
#pragma once

#include <QString>

enum class Sound { Error, Success, Finish, Hint, Question };

inline bool areSoundsWanted = true;

// Starts the sound and returns at once. Silent where there is no sound device, and while tests run.
void playSound(Sound sound);
