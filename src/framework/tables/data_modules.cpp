#include "framework/tables/data_modules.h"

#include "framework/tables/catalogue.h"

TDMARQUIVOS DMARQUIVOS;
TDMGERAL DMGERAL;
TDMCONTAS DMCONTAS;
TDMLIVROS DMLIVROS;
TDMCTGERAL DMCTGERAL;
TDMESTOQUE DMESTOQUE;
TDMORCAM DMORCAM;
TDMMALA DMMALA;
TDMFATURA DMFATURA;

const QList<DataModule*>& DataModule::all() {
    static const QList<DataModule*> modules = {&DMARQUIVOS, &DMCTGERAL, &DMCONTAS, &DMESTOQUE,
                                               &DMFATURA,   &DMLIVROS,  &DMMALA,   &DMORCAM};
    return modules;
}

ModuleTable::ModuleTable(DataModule* owner, const char* fileName, int number) : Table(QString(fileName)) {
    setNumber(number ? number : ARQUIVO_IDENTIFICAseuNUMEROdeTAG(fileName));
    owner->m_tables.append(this);
}
