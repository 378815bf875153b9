// Stations that are left open over the night, or whose clock was wrong at the login.
#pragma once

// Before an order is made, a document sent, or goods moved. Who took the computer's day at the login is
// asked, once, whether he goes on in the new one. Who chose another day stays in it.
void offerNewDay();
