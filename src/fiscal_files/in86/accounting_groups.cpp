// The groups of the accounting module: entries, balances, accounts and cost centres.
#include <QScopeGuard>

#include "fiscal_books/accounting/chart/chart.h"
#include "fiscal_books/accounting/chart/period_values.h"
#include "fiscal_books/accounting/entries/history_store.h"
#include "fiscal_books/accounting/entries/month_files.h"
#include "fiscal_files/in86/groups.h"
#include "framework/codes/dates.h"
#include "framework/tables/module_periods.h"
#include "framework/text/conversions.h"
#include "framework/text/text_lists.h"

using namespace fixed;
using namespace TznOBRVCL;

namespace {

struct EntrySide {
    const char *mark, *account, *costCentre, *counterpart;
    double total = 0;
};

QDate dayOf(const Table& entry) {
    return TznDATAS::STRING_TO_DATA(dtANOeMESeDIAtoDATA, entry.text("DATALAN"));
}

Record entryRecord(const Table& entry, const EntrySide& side) {
    const QString key = entry.rawText("CHAVELAN");
    return {date("Data do Lançamento", dayOf(entry)),
            text("Conta", 28, CONTA_GRAVADA(entry.text(side.account))),
            text("Centro de Custo", 28, entry.text(side.costCentre)),
            text("Contrapartida", 28, CONTA_GRAVADA(entry.text(side.counterpart))),
            amount("Valor", 17, 2, entry.number("VALORLAN")),
            text("Débito ou Crédito", 1, side.mark),
            blanks(12),
            text("Número do Lançamento", 12, key.left(4) + "-" + key.right(3)),
            text("Histórico", 150, ARRAYtoSTRING(CONTBH00_LEITEM(cadCONTBLXX, entry), ""))};
}

// Each month's file is used again year after year. False: it has no entries of this one.
bool openEntriesOf(const QDate& month) {
    const QString name = month.toString("MM/yyyy");
    if (!CONTBLXX_ABRE_ARQUIVO(month.month(), OpenMode::Exclusive)) {
        MENSAGEM("CADASTRO DE LANÇAMENTOS CONTÁBEIS DO MÊS " + name + " NÃO DISPONÍVEL PARA A LEITURA.",
                 somERRO);
        return false;
    }
    if (!DMCTGERAL.TBCONTBLXX.first()) return false;
    const QDate found = dayOf(DMCTGERAL.TBCONTBLXX);
    if (found.toString("MM/yyyy") == name) return true;
    MENSAGEM("MÊS SOLICITADO (" + name +
                 ") NÃO DISPONÍVEL PARA A LEITURA.\r\nDATA ENCONTRADA NO ARQUIVO: " + DTOC(found),
             somERRO);
    return false;
}

}  // namespace

void GRAVA_411_LACTOSCONTABEIS(In86Run& run, In86File& file) {
    const auto closing = qScopeGuard([] { DMCTGERAL.TBCONTBLXX.close(); });
    EntrySide debit{"D", "CONTAD", "CODCENDEB", "CONTAC"}, credit{"C", "CONTAC", "CODCENCRE", "CONTAD"};
    int read = 0;
    const auto write = [&](const Table& entry) {
        ++read;
        for (EntrySide* side : {&debit, &credit}) {
            if (ISSTREMPTY(entry.text(side->account))) continue;
            file.INCLUI_REG(entryRecord(entry, *side));
            side->total += entry.number("VALORLAN");
        }
    };
    for (const QDate& month : run.period.months())
        if (openEntriesOf(month))
            forEachRecord(DMCTGERAL.TBCONTBLXX,
                          "Aguarde. Gravando o arquivo referente ao mês " + month.toString("MM/yyyy") + "...",
                          write);
    file.reportCount("Total de Lançamentos Lidos...: ", read);
    file.reportWritten("Total de Lançamentos Gravados: ");
    file.totals << "";
    file.reportAmount("Total de Débito..............: ", debit.total);
    file.reportAmount("Total de Crédito.............: ", credit.total);
}

void GRAVA_412_SALDOSMENSAIS(In86Run& run, In86File& file) {
    int read = 0;
    forEachRecord(
        DMCTGERAL.TBCONTBPLA, "Aguarde. Gravando Arquivo de Saldos Mensais", [&](const Table& account) {
            ++read;
            if (account.text("TIPOPLA") == "S") return;
            for (const QDate& day : run.period.months()) {
                const QString month = day.toString("MM/yyyy");
                TctbCALCMES values;
                if (!values.APURACAOdosVALORESdoPERIODO(prCTB_PRIMEIROmesATUALIZADO(), month, month))
                    continue;
                file.INCLUI_REG({date("Data do Saldo Inicial", day),
                                 text("Conta", 28, account.text("CODIGOPLA")),
                                 amount("Saldo Inicial", 17, 2, values.vtplaSALANTRED),
                                 text("Débito ou Crédito", 1, values.vtplaINDSALANT),
                                 amount("Total de Débitos", 17, 2, values.vtplaDEBMES),
                                 amount("Total de Créditos", 17, 2, values.vtplaCREMES),
                                 amount("Saldo Final", 17, 2, values.vtplaSALATURED),
                                 text("Débito ou Crédito", 1, values.vtplaINDSALATU)});
            }
        });
    file.reportCount("Total de Contas contábeis Pesquisadas: ", read);
    file.reportWritten("Total de Saldos Gravados.............: ");
}

void GRAVA_492_PLANOCONTAS(In86Run& run, In86File& file) {
    forEachRecord(
        DMCTGERAL.TBCONTBPLA, "Aguarde. Gravando o Cadastro do Plano de Contas...",
        [&](const Table& account) {
            file.INCLUI_REG(
                {date("Data de Atualização", run.period.first), text("Conta", 28, account.text("CODIGOPLA")),
                 text("Tipo de Conta", 1, account.text("TIPOPLA")),
                 text("Conta Totalizadora", 28, IDENTIFICA_CONTAdeGRAU_ANTERIOR(account.text("CODIGOPLA"))),
                 text("Descrição", 45, account.text("NOMEPLA"))});
        });
    file.reportWritten("Total de Contas Contábeis Pesquisadas: ");
    file.reportWritten("Total de Contas Gravadas.............: ");
}

void GRAVA_493_CENTROCUSTO(In86Run& run, In86File& file) {
    forEachRecord(DMCTGERAL.TBCONTBCEN, "Aguarde. Gravando a Tabela de Centro de Custo...",
                  [&](const Table& centre) {
                      file.INCLUI_REG({date("Data de Atualização", run.period.first),
                                       text("Centro de Custo", 28, centre.text("CODCEN")),
                                       text("Descrição", 45, centre.text("NOMECEN"))});
                  });
    file.reportWritten("Total de Centros de custos Lidos...: ");
    file.reportWritten("Total de Centros de custos Gravados: ");
}
