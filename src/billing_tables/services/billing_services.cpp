#include "billing_tables/services/billing_services.h"

#include "billing_tables/job_positions.h"
#include "billing_tables/services/contracted_services.h"
#include "billing_tables/services/descriptions.h"
#include "billing_tables/services/municipal_services.h"
#include "billing_tables/services/service_form.h"
#include "finance/registers/currencies.h"
#include "framework/codes/suite_codes.h"
#include "framework/reports/text_report.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/tables/opening.h"
#include "framework/tables/records.h"
#include "framework/text/conversions.h"

namespace {

Table& services = DMFATURA.TBFATURTSE;

class TmanFATURTSE : public DescribedRecord {
  public:
    TmanFATURTSE() : DescribedRecord(FATURTSE, dscSERVICOdoFATURAMENTO) {}
    QString& CODIGOTSE = text("CODSERCON");
    QString& CODSERTSE = code("CODSERTSE", LIVROSMU, tpinfDEPENDE,
                              {.mandatory = "CÓDIGO DO SERVIÇO NO MUNICÍPIO NÃO FOI INFORMADO."});
    QString& CODMOETSE = code("CODMOETSE", CONTAMOE, tpinfDEPENDE);
    double& CUSUNITSE = number("CUSUNITSE");
    QString& CODCARTSE = code("CODCARTSE", FATURCAR, tpinfDEPENDE);
    bool& ISCODBASIRF = yesNo(flgTSECODBASIRF, {.whenNew = true});
    bool& ISCODBASINS = yesNo(flgTSECODBASINS);
    bool& ISCODBASPCC = yesNo(flgTSECODBASPCC, {.whenNew = true});
    QString& CODBASISS = text(flgTSECODBASISS, {.whenNew = "S"});

    bool MANUT_KMENS(TfmINCALT mode, TmsgOPCAO option) override {
        if (!DescribedRecord::MANUT_KMENS(mode, option)) return false;
        const OpenTables opened(DMCONTAS.TBCONTASER);
        if (!isNew(mode) && (hasChanged(CUSUNITSE) || hasChanged(CODMOETSE)) && opened)
            tellOfBillsBefore([this](const Cursor& service) {
                return service.text("CODSERCON") == CODIGOTSE && service.number("CUSUNICON") == 0;
            });
        return true;
    }

  private:
    bool check(TfmINCALT) override {
        if (TznOBRVCL::ISSTRSPACE(KTBDESCRSER.value(0)))
            return refuse(KTBDESCRSER, "DESCRIÇÃO DO SERVIÇO NÃO FOI INFORMADA.");
        const QString city = DMARQUIVOS.TBEMPREINS.text("CIDADEINS"),
                      state = DMARQUIVOS.TBEMPREINS.text("ESTADOINS");
        if (!CONTAMUN_DBSEEK(city, state, msgSEM_MENSAGEM, tpinfOPCIONAL))
            return refuse(
                CODSERTSE,
                "MUNICÍPIO DA EMPRESA INFORMADO NA \"INSTALAÇÃO DA EMPRESA\", ABA DE \"IDENTIFICAÇÃO\" NÃO FOI LOCALIZADO NA TABELA DE MUNICÍPIOS.\r\nMunicípio inexistente: " +
                    city + "/" + state);
        if (!CODSERTSE.isEmpty() && !LIVROSMU.seek({CODSERTSE}))
            return refuse(CODSERTSE,
                          "CÓDIGO DO SERVIÇO NO MUNICÍPIO INEXISTENTE NA TABELA DE SERVIÇOS MUNICIPAIS.\r\n"
                          "Serviço Pesquisado: " +
                              CODSERTSE);
        return checkField(CODSERTSE) && checkField(CODMOETSE);
    }

    bool writeRelated(TfmINCALT) override { return writeDescription(); }
};

struct TFRMFATURTSEINCALT : ServiceForm {
    TFRMFATURTSEINCALT(TmanFATURTSE& service, TfmINCALT mode) : ServiceForm(service, mode) {
        Panel page = body();
        page.row("Código Serviço no faturamento", field(service.CODIGOTSE, "TXTCODIGOTSE"));
        page.group("Descrição do Serviço").add(description(service.KTBDESCRSER, "GRDDESCRTSE"));
        page.row("Código do Serviço no Município", field(service.CODSERTSE), nameOf(service.CODSERTSE));
        page.row("Moeda", field(service.CODMOETSE), nameOf(service.CODMOETSE));
        page.row("Custo Unitário", field(service.CUSUNITSE));
        page.row("Cargo", field(service.CODCARTSE), nameOf(service.CODCARTSE));
        page.add(field(service.ISCODBASIRF, "Serviço é base para retenção de I.R.R.F. ?", "CHKCODBASIRF"));
        page.add(field(service.ISCODBASINS, "Serviço é base para retenção de INSS ?", "CHKCODBASINS"));
        page.add(
            field(service.ISCODBASPCC, "Serviço é base para retenção de Pis/Cofins/Csll ?", "CHKCODBASPCC"));
        page.add(field(service.CODBASISS, "Serviço é base para retenção de ISS ?", "CHKCODBASISS", "S", "N"));
    }
};

void printService(TznPRINT& print) {
    const auto base = [](TflgFLAGTSE flag) {
        return TRSIMNAO(ABREFLAG(flag), sdaSEM_CODIGO,
                        flag == flgTSECODBASISS ? trsnASSUME_SIM : trsnNAOASSUMENADA);
    };
    const QStringList lines = CONTADSC_LEITEM(dscSERVICOdoFATURAMENTO);
    print.LINHA(1)
        .COLUNA(0, services.text("CODSERCON"), 5)
        .COLUNA(2, lines.first(), 40)
        .COLUNA(1, services.text("CODSERTSE"), 12)
        .COLUNA(1, services.text("CODMOETSE"), 4)
        .COLUNA(1, services.text("CODCARTSE"), 10)
        .COLUNA(1, services.number("CUSUNITSE"), "@E 999,999.999999")
        .COLUNA(2, base(flgTSECODBASIRF))
        .COLUNA(1, base(flgTSECODBASINS))
        .COLUNA(1, base(flgTSECODBASPCC))
        .COLUNA(1, base(flgTSECODBASISS))
        .COLUNA(2, services.date("DATAINC"))
        .COLUNA(1, services.text("QUEMINC"));
    for (const QString& line : lines.mid(1)) print.LINHA(1).COLUNA(7, line);
}

}  // namespace

const Register FATURTSE{
    .table = services,
    .nameColumn = "DESCRTSE",
    .notInformed = "CÓDIGO DO SERVIÇO PARA FATURAMENTO NÃO FOI INFORMADO.",
    .notFound = "CÓDIGO DO SERVIÇO INFORMADO INEXISTENTE NA TABELA DE SERVIÇOS PARA FATURAMENTO: %1",
    .alreadyExists = "INCLUSÃO DE SERVIÇO JÁ EXISTENTE NA TABELA DE SERVIÇOS PARA FATURAMENTO.",
    .right = 21,
    .form = openRegisterForm<TmanFATURTSE, TFRMFATURTSEINCALT>,
    .columns = {{"Fatura", "CODSERCON", 85},
                {"Serviço", "CODSERTSE", 100},
                {"Moeda", "CODMOETSE", 55},
                {"Descrição do serviço", "DESCRTSE", 350}},
    .criteria = {{"Código do Serviço no Faturamento", "CODSERCON"},
                 {"Código do Cargo", "CODCARTSE"},
                 {"Custo unitário", "CUSUNITSE"},
                 {"Descrição do Serviço", "DESCRTSE"},
                 {"Moeda do Serviço", "CODMOETSE"},
                 {"Município", "CODSERTSE"}},
    .relatedTables = {&DMARQUIVOS.TBEMPREINS, &DMCONTAS.TBCONTADSC, &DMCONTAS.TBCONTAMUN},
    .usedBy =
        {{DMCONTAS.TBCONTASER,
          {"CODSERCON"},
          "CÓDIGO AINDA INFORMADO NO ARQUIVO DE SERVIÇOS POR CLIENTE.\r\nNÃO PODE SER EXCLUÍDO.\r\nCliente: {CODCLICON}"},
         {DMLIVROS.TBLIVROsmu,
          {"CODFATSMU"},
          "CÓDIGO AINDA INFORMADO NA TABELA DE SERVIÇOS MUNICIPAIS.\r\nNÃO PODE SER EXCLUÍDO.\r\n"
          "Serviço no município: {CODSERSMU}\r\nCódigo Município da Zuno: {CODMUNSMU}"}},
    .showsFirstUseOnly = true,
    .deletionQuestion = "Confirma EXCLUSÃO do Serviço para Faturamento ? ",
    .deletionLog = "Serviço: {CODSERCON}",
    .deleteRelated = [] { return CONTADSC_EXCLUSAO(dscSERVICOdoFATURAMENTO); },
    .listing =
        {.title = "TABELA DE SERVIÇOS PARA FATURAMENTO",
         .width = 131,
         .explanation = {"   Esta função irá emitir uma listagem contendo todos os Serviços que",
                         "já foram informados até o momento ao sistema, contendo informações",
                         "como Código, Descrição, moeda, custo unitário, data do cadastramento,", "etc..."},
         .headings =
             {"Código                                          Código no                           Custo    ----- Base ----",
              "Fatura Descrição do Serviço                     Município    Moeda  Cargo          unitário  IRF INS 135 ISS  Incluído em - Por",
              "------ --------------------                     ---------    -----  -----          --------  --- --- --- ---  -----------------"},
         .record = printService,
         .totalColumn = 29,
         .total = "Total de Serviços listados: "},
};
