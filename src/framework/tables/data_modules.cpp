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

Table* DataModule::find(const QString& fileName) {
    const int number = ARQUIVO_IDENTIFICAseuNUMEROdeTAG(fileName);
    const QString name = fileName.section('.', 0, 0);
    for (const DataModule* module : all()) {
        for (Table* table : module->tables()) {
            const bool isIt =
                number ? table->number() == number
                       : table->fileName().section('.', 0, 0).compare(name, Qt::CaseInsensitive) == 0;
            if (isIt) return table;
        }
    }
    return nullptr;
}

ModuleTable::ModuleTable(DataModule* owner, const char* fileName, int number) : Table(QString(fileName)) {
    setNumber(number ? number : ARQUIVO_IDENTIFICAseuNUMEROdeTAG(fileName));
    owner->m_tables.append(this);
}
