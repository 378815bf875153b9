#include "fiscal_books/books/month_book.h"

#include "framework/codes/dates.h"
#include "framework/state/hooks.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/file_names.h"
#include "framework/tables/module_periods.h"
#include "framework/text/conversions.h"
#include "platform/files/file_operations.h"

using namespace TznOBRVCL;

static Table& documents = DMLIVROS.TBLIVRODOC;

// A file that is missing is a month that is not available, not a damaged installation.
static bool openQuietly(Table& table, OpenMode mode, TmsgOPCAO = msgSEM_MENSAGEM) {
    return files::fileExists(table.path()) && ABRE_COM_INDICE(table, mode, msgSEM_MENSAGEM);
}

static QString objectionToContents(int month) {
    const auto first = documents.newCursor();
    if (!first->first() || first->date("DATCONTDOC").month() == month) return {};
    return "MÊS SOLICITADO NÃO DISPONÍVEL PARA A LEITURA: " + INTtoSTR_ZEROS(month, 2) +
           "\r\nMÊS encontrado no documento: " + DTOC(first->date("DATCONTDOC"));
}

// It delegates, so that the destructor puts the table back when a damaged file throws.
TabrfecLIVRODOC::TabrfecLIVRODOC(int month, TmsgOPCAO option, OpenMode mode) : TabrfecLIVRODOC() {
    if (month == 0) month = prLIV_MESemLANCAMENTO().left(2).toInt();
    QString objection;
    if (!LIVRODOC_ABRE_ARQUIVOS(month, mode))
        objection =
            "CADASTRO DE DOCUMENTOS DO MÊS " + INTtoSTR_ZEROS(month, 2) + " NÃO DISPONÍVEL PARA A LEITURA.";
    else if (option == msgCOM_MENSAGEM)
        objection = objectionToContents(month);
    m_isOpen = objection.isEmpty() || MENS_DBSEEK(objection, option);
}

bool TabrfecLIVRODOC::LIVRODOC_ABRE_ARQUIVOS(int month, OpenMode mode) {
    const QString path = ARQUIVO_TRATAMENTOdoNOME(documents.path(), dirINCLUE_MES, month);
    if (!documents.isOpen() || documents.path() != path) {
        REGISTRA(QString("LIVRODOC_ABRE_ARQUIVOS: %1").arg(month));
        if (documents.isOpen()) m_position.emplace(documents);
        m_former = {documents.path(), documents.isOpen()};
        PREPENDENTRADA(documents, path);
        if (!openQuietly(documents, mode)) return false;
    }
    for (Table* table : Tables{&DMCONTAS.TBCONTAAFI, &DMLIVROS.TBLIVROMER, &DMLIVROS.TBLIVROOBS})
        if (!m_companions.emplace_back(*table, openQuietly)) return false;
    return true;
}

TabrfecLIVRODOC::~TabrfecLIVRODOC() {
    if (!m_former) return;
    notingErrors("LIVRODOC_FECHA_ARQUIVOS", [this] {
        PREPENDENTRADA(documents, m_former->path);
        if (m_former->wasOpen) openQuietly(documents, OpenMode::Shared);
    });
}

bool DocumentsOfCompany::has(const Cursor& document) {
    const QString code = document.text("CODEMPDOC");
    if (code.isEmpty() || code == znGERAL.KCODIGOdaEMPRESAemPROCESSAMENTO) return true;
    const auto known = m_isOwnCode.constFind(code);
    return known != m_isOwnCode.cend()
               ? *known
               : *m_isOwnCode.insert(code, !hooks.isCodeOfAnotherCompany(documents, code));
}

TarqLIVRODOCSKIP::TarqLIVRODOCSKIP(const QString& firstMonth, const QString& lastMonth) {
    const QDate last = firstDayOf(lastMonth);
    // There are only twelve files: a longer range would give their documents twice.
    for (QDate day = firstDayOf(firstMonth); day.isValid() && day <= last && m_months.size() < 12;
         day = day.addMonths(1))
        m_months << day.month();
    oARQparaSKIPGERAL = &documents;
}

bool TarqLIVRODOCSKIP::ARQNEXT() {
    while (m_book && documents.next()) {
        oznBARRA.SO_CONTA();
        if (m_own.has(documents)) return true;
    }
    if (m_book) oznBARRA.ENCERRA();
    while (!m_months.isEmpty()) {
        if (!m_book.emplace(m_months.takeFirst()) || !SKPGERAL_INICIA_LEITURAdoARQUIVO()) continue;
        oznBARRA.INICIALIZA(int(documents.recordCount()),
                            "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(documents) + "...");
        return m_own.has(documents) || ARQNEXT();
    }
    m_book.reset();
    return false;
}
