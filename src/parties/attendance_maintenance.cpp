// The copy of the classes that stands here, and the tables on the web that are made anew.
#include "company/password_prompt.h"
#include "framework/reports/text_report.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/files.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "parties/areas.h"
#include "parties/attendance.h"
#include "parties/customers.h"
#include "platform/tables/change_group.h"

namespace {

Table& classes = DMORCAM.TBORCAMAPO;
const QString KCONTADOR = "@T 9999,999";
const QString KCLIENTES = "T05CADASTROdeCLIENTES - Cadastro de Clientes";

void say(TznPRINT& print, const QString& line) {
    print.LINHA(1).COLUNA(0, line);
}

// The previous copy stays under the name of the day.
void keepFormerCopy(TznPRINT& print) {
    const QString file = classes.path(), name = file.chopped(4);
    const QString kept = name + TznOBRVCL::DTOS(znGERAL.DATADIA);
    if (!OBR_COPIAARQ(file, kept + ".ADT", msgCOM_MENSAGEM)) return;
    say(print, "BackUp Anterior renomeado para: " + kept.section('\\', -1) + ".ADT");
    OBR_COPIAARQ(name + ".ADI", kept + ".ADI", msgCOM_MENSAGEM);
}

void appendClass(const QVariantMap& row) {
    classes.append();
    for (const char* column :
         {"CODCLIAPO", "HORARIOAPO", "OBSFREAPO", "SITUAAPO", "HORREPOAPO", "QUEMINC", "QUEMALT"})
        classes.set(column, row[QString("T04") + column].toString());
    for (const char* column : {"DATADIAAPO", "DATAINC", "DATAALT"})
        classes.set(column, row[QString("T04") + column].toDate());
    const QString teacher = row["T04CODPROFAPO"].toString();
    classes.set("CODPROFAPO", teacher.isEmpty() ? row["T04QUEMINC"].toString() : teacher);
    classes.set("CODUNIDAPO", CODIGOdeAREAemTRATAMENTO(row["T04CODUNIDAPO"].toString()));
    classes.set("DATREPOAPO", TznOBRVCL::DtoBRANCO(row["T04DATREPOAPO"].toDate()));
    classes.post();
}

// All or nothing: a copy that fails leaves the former one.
bool copyClasses(TznPRINT& print) {
    REGISTRA("INT_EFETUAoPROCEDIMENTOdoBAKCUP");
    if (!ABRE_COM_INDICE(classes, OpenMode::Exclusive)) return false;
    TMySqlCONEXAO web;
    const bool isRead = web.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA) &&
                        web.MYSQL_ACTIVE("SELECT * FROM T04APONTAMENTOSdeFREQUENCIA");
    if (isRead) {
        TznBARRA bar;
        bar.INICIALIZA(int(web.MYSQLQUERY.size()),
                       "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(classes) + "...");
        ChangeGroup changes;
        while (classes.first() && classes.remove()) {
        }
        for (const QVariantMap& row : web.MYSQLQUERY) {
            appendClass(row);
            bar.SO_CONTA();
        }
        changes.commit();
        say(print,
            "Total de registros criados no BackUp: " + TRANSF(double(web.MYSQLQUERY.size()), KCONTADOR));
    }
    classes.close();
    return isRead;
}

// False when a step failed: the table on the web is not whole then.
bool createCustomers(TMySqlCONEXAO& web, TznPRINT& print) {
    REGISTRA("CRIACAOdoT05CADASTROdeCLIENTES");
    if (!web.MYSQL_EXECSQL("DROP TABLE IF EXISTS T05CADASTROdeCLIENTES") ||
        !web.MYSQL_EXECSQL(
            "CREATE TABLE T05CADASTROdeCLIENTES( T05CODIGOCLI CHAR(10), T05RAZSOCCLI CHAR(60), T05NOMEFANCLI "
            "CHAR(40), T05SITUATICLI CHAR(1), T05PREFIXOCLI CHAR(2), T05CELULARCLI CHAR(9), "
            "T05INICIOultimoCONTRATO DATE, T05VECTOultimoCONTRATO DATE, PRIMARY KEY (T05CODIGOCLI) )"))
        return false;
    say(print, KCLIENTES + " - Criado com sucesso.");
    Table& customers = CONTACLI.table;
    const Position position(customers);
    TznBARRA bar;
    bar.INICIALIZA(int(customers.recordCount()),
                   "Aguarde. Pesquisando o " + OBTENCAOdoNOMEdoARQUIVO(customers) + "...");
    int count = 0;
    for (bool found = customers.first(); found; found = customers.next(), ++count) {
        if (!ORCAMAPO_sqlATUALIZACAOdeCLIENTE(web)) return false;
        bar.SO_CONTA();
    }
    say(print, KCLIENTES + " - Total de registros criados: " + TRANSF(count, KCONTADOR));
    return true;
}

const Printout backup{.title = "BACKUP DO CADASTRO DE APONTAMENTOS DE FREQUÊNCIA",
                      .explanation = {"   Esta função irá efetuar um Backup do Cadastro de Apontamentos de",
                                      "frequência existente no provedor do SQL com uma cópia completa dentro",
                                      "do ambiente do Servidor da Zuno Software."}};
const Printout creationOfCustomers{
    .title = "CRIAÇÃO DO CADASTRO DE CLIENTES",
    .width = 100,
    .explanation = {"   Esta função irá efetuar a criação do Cadastro de Clientes na Web",
                    "utilizado para o tratamento e o gerenciamento das atividades do",
                    "estúdio que controla a frequência de seus clientes.",
                    "O banco de dados já deverá ter sido criado no respectivo provedor."}};
const Printout creationOfClasses{
    .title = "CRIAÇÃO DO CADASTRO DE APONTAMENTOS",
    .width = 100,
    .explanation = {"   Esta função irá efetuar a criação do Cadastro de Apontamentos",
                    "utilizado para o tratamento e o gerenciamento das atividades do",
                    "estúdio que controla a frequência de seus clientes.",
                    "   O banco de dados já deverá ter sido criado no respectivo provedor.",
                    "   ATENÇÃO. Essa criação será executada a partir do último Back-Up",
                    "do Cadastro de Apontamentos efetuado. Portanto certifique-se que",
                    "tenha esse Bach-Up disponível e atualizado."}};

}  // namespace

void BACKUP_CADASTROdeAPONTAMENTOS() {
    REGISTRA("=1=>BACKUP_CADASTROdeAPONTAMENTOS");
    TznPRINT print;
    print.run(backup, [&] {
        print.TITESQ_HORA();
        keepFormerCopy(print);
        say(print, copyClasses(print) ? "BackUp concluído com sucesso."
                                      : "BackUp NÃO foi efetuado. O anterior foi mantido.");
        return true;
    });
}

void CRIACAO_sqlCADASTROdeCLIENTES() {
    REGISTRA("=1=>CRIACAO_sqlCADASTROdeCLIENTES");
    const OpenTables tables(CONTACLI.table, {&DMCONTAS.TBCONTACON});
    if (!tables) return;
    TznPRINT print;
    print.run(creationOfCustomers, [&] {
        TMySqlCONEXAO web;
        if (!web.MYSQL_INICIALIZA_CONEXAO(KTAGdaFREQUENCIA)) return false;
        print.TITESQ_HORA();
        if (!SIM_NAO("Confirma a Criação do Cadastro de Clientes ? ", "N_Cadastro de Clientes"))
            say(print, KCLIENTES + ": Não foi Recriado.");
        else if (createCustomers(web, print))
            say(print, "Criação do Cadastro de Clientes concluída com sucesso.");
        else
            say(print, KCLIENTES + " - NÃO foi criado por completo: " + KMENS_GERAL);
        return true;
    });
}

void CRIACAO_sqlCADASTROdeAPONTAMENTOS() {
    REGISTRA("=1=>CRIACAO_sqlCADASTROdeAPONTAMENTOS");
    const OpenTables opened(classes);
    if (!opened) return;
    TznPRINT print;
    print.run(creationOfClasses, [&] {
        print.TITESQ_HORA();
        // The classes on the web are never made anew: whoever asks for it is told so.
        if (SIM_NAO("Confirma a Criação do Cadastro de Apontamentos ? ",
                    "N_Cadastro de Apontamentos de frequencia"))
            SOLICITAaSENHAdoUSUARIO("LIMPEZA", "LIMPEZA - Criação do Cadastro de Apontamentos");
        say(print, "T04APONTAMENTOSdeFREQUENCIA - Cadastro de Apontamentos: Não foi Recriado.");
        return true;
    });
}
