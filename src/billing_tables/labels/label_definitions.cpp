#include "billing_tables/labels/label_definitions.h"

#include "framework/registers/register_form.h"

namespace {

class TmanMALAETI : public RegisterRecord {
  public:
    TmanMALAETI() : RegisterRecord(MALAETI) {}
    QString& NOMEETI = text("NOMEETI");
    QString& PRIME = text("PRIME", {.whenNew = "E"});      // what the first line shows
    QString& FILEIRA = text("FILEIRA", {.whenNew = "1"});  // labels side by side; "E": an envelope
    int& LINHA = integer("LINHA");                         // gaps between labels
    int& COLUNA = integer("COLUNA");
    bool& ISOPCAOIMP = yesNo("OPCAOIMP");
    int& TAMLINETI = integer(flg01a02TAMLINETI);
    int& PULAINIETI = integer(flg03a04PULAINIETI);
    QString& MODOIMPETI = text(flg05MODOIMPETI, {.whenNew = "0"});
    int& NUMLINETI = integer(flg06a07NUMLINETI);
    int& COLINIETI = integer(flg08a09COLINIETI);

    void PREPVAR(TfmINCALT mode) override {
        RegisterRecord::PREPVAR(mode);
        if (TAMLINETI <= 0) TAMLINETI = kUsualLabelWidth;
        NUMLINETI = qMax(NUMLINETI, 1);
        COLINIETI = qMax(COLINIETI, 1);
    }

  private:
    bool check(TfmINCALT) override {
        if (COLUNA == 0 && FILEIRA == "E")
            return refuse(COLUNA, "NÃO FOI INFORMADO A COLUNA DE EMISSÃO DO ENVELOPE.");
        if (COLUNA == 0 && FILEIRA != "1")
            return refuse(COLUNA, "NÃO FOI INFORMADO No. DE COLUNAS ENTRE UMA ETIQUETA E OUTRA.");
        if (COLUNA != 0 && FILEIRA == "1")
            return refuse(COLUNA, "No. DE COLUNAS INFORMADO PARA ETIQUETA DE 1 COLUNA.");
        if (COLINIETI <= 0) return refuse(COLINIETI, "COLUNA INICIAL DA ETIQUETA NÃO PODE SER < QUE 1.");
        if (TAMLINETI <= 0) return refuse(TAMLINETI, "TAMANHO DA LINHA NÃO PODE SER < QUE 1.");
        if (MODOIMPETI == "1")
            return NUMLINETI > 0 ||
                   refuse(
                       NUMLINETI,
                       "NÚMERO DE LINHAS DE ETIQUETAS NÃO FOI INFORMADO. OBRIGATÓRIO PARA MODO DE IMPRESSÃO GRÁFICO.");
        return NUMLINETI == 1 ||
               refuse(
                   NUMLINETI,
                   "NÚMERO DE LINHAS DE ETIQUETAS PARA EMISSÃO EM MODO TEXTO (MATRICIAL) DEVERÁ SER SEMPRE IGUAL A 1 (UM).");
    }
};

struct TFRMMALAETIINCALT : RegisterForm {
    TFRMMALAETIINCALT(TmanMALAETI& label, TfmINCALT mode) : RegisterForm(label, mode) {
        Panel page = body();
        page.row("Nome da Etiqueta", field(label.NOMEETI));
        page.add(choice(label.FILEIRA, "Fileiras de Etiquetas",
                        {{"1", "1 Coluna"}, {"2", "2 Colunas"}, {"3", "3 Colunas"}, {"E", "Envelope"}},
                        "RADNUMCOLETI"));
        page.group("Separação entre as etiquetas")
            .row("Linhas", field(label.LINHA, "TXTLINENTRETI"), "Colunas",
                 field(label.COLUNA, "TXTCOLENTRETI"));
        page.row("Linhas até a 1a. linha emitida", field(label.PULAINIETI, "TXTPULAINIETI"));
        page.row("Coluna inicial etiqueta", field(label.COLINIETI, "TXTCOLINIETI"));
        page.row("Tamanho máximo da Linha", field(label.TAMLINETI, "TXTTAMLINETI"));
        page.add(choice(label.PRIME, "1a. Linha da Etiqueta",
                        {{"T", "Tratamento"}, {"E", "Empresa"}, {"C", "Cargo"}}, "RADPRILINETI"));
        page.add(choice(label.MODOIMPETI, "Modo de impressão utilizado",
                        {{"0", "Texto (matricial - Formulário contínuo)"}, {"1", "Gráfico (Folha avulsa)"}},
                        "RADMODOIMPETI"));
        page.row("Linhas de etiquetas", field(label.NUMLINETI, "TXTNUMLINETI"),
                 "[ somente para impressão gráfica]");
        page.add(field(label.ISOPCAOIMP, "Imprimirá Comprimido ? [somente para impressora matricial]"));
    }
};

}  // namespace

const Register MALAETI{
    .table = DMMALA.TBMALAETI,
    .nameColumn = "NOMEETI",
    .notInformed = "NOME DA ETIQUETA NÃO FOI INFORMADO.",
    .alreadyExists = "INCLUSÃO DE NOME DA ETIQUETA JÁ EXISTENTE NA TABELA DE ETIQUETAS.",
    .right = 65,
    .form = openRegisterForm<TmanMALAETI, TFRMMALAETIINCALT>,
    .columns = {{"Nome da Etiqueta", "NOMEETI", 180}},
    .deletionLog = "Etiqueta: {NOMEETI}",
};
