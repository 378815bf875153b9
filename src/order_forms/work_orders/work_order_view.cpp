#include "framework/codes/suite_codes.h"
#include "framework/ui/record_view.h"
#include "order_forms/work_orders/work_order_windows.h"
#include "orders/work_orders/work_order.h"
#include "parties/customers.h"

namespace {

const Table& orders = DMFATURA.TBFATURors;

struct TFRMFATURORSCSBAIXA : RecordView {
    explicit TFRMFATURORSCSBAIXA(const TmanFATURORS& order) : RecordView(orders) {
        setWindowTitle("Dados da Baixa da Ordem de Serviço");
        Panel confirmation = body().group("Dados da Confirmação");
        confirmation.row("Técnico", value("CODTECSER"), "Hora", value("HORACONF"), "Ocorrência",
                         value("CODOCOVIS"));
        confirmation.row("Confirmado em  - Por :", stamp("DATACONF", "QUEMCONF"));
        Panel visit = body().group("Dados da visita");
        visit.row("Data", value("DATAVIS"), "Início", value("HORAINIC"), "Término", value("HORATERM"),
                  "Valor (R$)", amount("VALOROS"));
        visit.row("Baixado em - por :", stamp("DATABAIV", "QUEMBAIV"));
        body().group("Defeito Constatado").add(lines("MEMHISDEFCONS", {order.TBHISDEFCONS}));
        body().group("Serviço Efetuado").add(lines("MEMHISSEREFET", {order.TBHISSEREFET}));
    }
};

struct TFRMFATURORSMOSTRA : RecordView {
    TFRMFATURORSMOSTRA() : RecordView(orders) {
        setWindowTitle("Consulta Ordens de Serviços");
        addCall(body());
        auto [left, right] = body().columns<2>();
        Panel requester = left.group("Solicitante"), place = right.group("Local de Atendimento");
        requester.row("Nome", value("NOMESOL"));
        requester.row("Telefone", value("TELESOL"));
        requester.row("Departamento", value("DEPSOLSER"));
        requester.row("Email", value("EMAILSER"));
        place.row("Cep", value("CEPSER"));
        place.row("Endereço", value("ENDERESER"));
        place.row("Município", value("CIDADESER"), "Estado", value("ESTADOSER"));
        body().group("Defeito Informado").add(lines("MEMHISDEFINFO", {order.TBHISDEFINFO}));
        body().row("Incluído em - Por", stamp("DATAINC", "QUEMINC"), "Alterado em - Por",
                   stamp("DATAALT", "QUEMALT"), "Registro", recordPlace());
        actions(BTNBAIXA);
        connect(&BTNBAIXA, &QPushButton::clicked, this, [this] { TFRMFATURORSCSBAIXA(order).exec(); });
    }

    void addCall(Panel page) {
        const QString customer =
            CONTACLI.seek({order.CODCLIORS}) ? IDENTIFICA_NOMEdeFANTASIAdoCLIENTE() : QString();
        page.row("No. Ordem", value("NUMORDSER"), "Data solicitação", value("DATASOL"), "Hora",
                 value("HORASOL"), "No. do Chamado do Cliente", value("CHACLISER"));
        page.row("Equipamento", value("NUMSERSER"), label("LBLNOMEMAT", productOfEquipment(order.NUMSERSER)));
        page.row("Cliente", value("CODCLI"), label("LBLNOMEFANCLI", customer));
        page.row("Contrato", value("CODCONSER"), "Garantia até", value("GARATESER"), "Valor da OS (R$)",
                 amount("VALOROS"));
        page.row("Tipo de Ordem", decoded("TIPORDSER", ORS_TRTIPORDSER, trgerCODIGOtoTEXTO), "Situação",
                 decoded("SITORDSER", ORS_TRSITORDSER, trgerCODIGOtoTEXTO), "Já emitida",
                 shown("JAEMITSER", TRSIMNAO(orders.text("JAEMITSER"), sdaCOM_CODIGO, trsnASSUME_NAO)), "em",
                 value("DATAEMIOS"));
    }

    const TmanFATURORS order = FATURORS_PREPVAR(fmSEMALTERACAO);
    CONTROL(Button, BTNBAIXA, "&Baixa/Confirmação");
};

}  // namespace

void FATURORS_MOSTRA() {
    TFRMFATURORSMOSTRA().exec();
}
