// What a change of version leaves for the entry to do. It is noted in the company's settings before the
// tables change, so that it outlasts a program that ends in between.
#pragma once

enum class DueWork { IndexRebuild, TaxBurdenReload };

void noteAsDue(DueWork work);  // ends the program when it can't be written
void noteAsDone(DueWork work);

// Puts what is due for the company in use into KQUALINDEXARGERAL and KEVENTOcomTROCAdaVERSAO.
void recallDueWork();
