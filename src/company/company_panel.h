// Tells the user, before anything goes to an authority, in whose name it will go.
#pragma once

class Panel;

// A group with the company's registrations, from its record, which is open.
void showCompanyIn(Panel place);
