#include "utilities/cleanup/code_change_forms.h"

#include "company/company_record.h"
#include "framework/state/rights.h"
#include "framework/tables/municipality_lookup.h"
#include "framework/tables/records.h"
#include "framework/ui/dialogs/manual.h"
#include "parties/customers.h"
#include "parties/places/municipalities.h"
#include "platform/ui/form.h"
#include "products/catalogue/products.h"
#include "utilities/cleanup/code_change.h"
#include "utilities/exclusive_table.h"
#include "utilities/users_kept_out.h"

namespace {

using Pair = TznALTERACODIGO::Pair;

bool has(const Table& table, const QString& code) {
    return cursorByKey(table)->seek(code);
}

class CodeChangeForm : public Form {
  public:
    void reject() override {
        if (oznALTERACODIGO.SAIDAdaALTERACAO_CODIGO()) return done(Rejected);
        showField(TXTCODIGOATUAL);
    }

  protected:
    struct Texts {
        QString caption, group, button;
        QString current = "Código Atual", wanted = "Novo Código", count = "Códigos à alterar: ";
    };
    CodeChangeForm(TznALTERACODIGO& change, Table& main, int length, const Texts& texts)
        : Form(Close), oznALTERACODIGO(change), m_main(main), m_countText(texts.count) {
        setWindowTitle(texts.caption);
        BTNCANCELA.setText("&Saída");
        BTNINFORMACODIGO.setText(texts.button);
        m_entry = body().group(texts.group);
        for (LineEdit* field : {&TXTCODIGOATUAL, &TXTCODIGONOVO}) {
            field->setLength(length);
            lookUp(*field, [this, field] { choose(*field); });
        }
        m_entry.row(texts.current, TXTCODIGOATUAL);
        m_entry.row(texts.wanted, TXTCODIGONOVO);
        whenPressed(BTNINFORMACODIGO, [this] { NOVO_CODIGO_MANUT_KMENS(); });
        whenPressed(BTNLIMPEZA, [this] {
            if (oznALTERACODIGO.CONFIRMA_LIMPEZAdeCODIGOS()) showPairs();
        });
        whenPressed(BTNATUALIZA, [this] { run(); });
    }

    // After the fields of the derived form.
    void addList(bool withHelp) {
        m_entry.row("", BTNINFORMACODIGO);
        Panel list = body().group("Alterações cadastradas");
        list.add(LBXALTERACOES);
        list.add(LBLQTDEALT);
        list.add(CHKFAZESTIMATIVA);
        CHKFAZESTIMATIVA.setChecked(true);
        actions(BTNATUALIZA, BTNLIMPEZA);
        if (withHelp) {
            CONTROL(Button, BTNAJUDA, " &Ajuda", "help-contents");
            BTNAJUDA.setToolTip(" Detalhes sobre a alteração de códigos em série ");
            whenPressed(BTNAJUDA, [] { OBR_ABRHLPWIN(helpMANUALdoSISTEMA); });
            actions(BTNAJUDA);
        }
        setEnterButton(BTNINFORMACODIGO);
        leadThroughFields();
        showPairs();
    }

    // New codes get capitals, as those of new records do.
    void takeCodesOf(const Register& codes) {
        codes.acceptSmallLetters(TXTCODIGOATUAL);
        codes.takeNewCode(TXTCODIGONOVO);
        // The one that it has may get them too, and is no other one then.
        connect(&TXTCODIGONOVO, &QLineEdit::editingFinished, this, [this] {
            const QString capitals = TXTCODIGONOVO.text().toUpper();
            if (capitals.trimmed() == TXTCODIGOATUAL.text().trimmed().toUpper())
                TXTCODIGONOVO.setText(capitals);
        });
    }

    // Older codes may have blanks in front.
    Pair typed() const {
        const QString current = withoutTrailingBlanks(TXTCODIGOATUAL.text());
        return {has(m_main, current) ? current : current.trimmed(), TXTCODIGONOVO.text().trimmed()};
    }

    // Takes the pair unless there is an objection.
    void store(const Pair& pair, const QString& objection = {}) {
        if (!APRESENTA_KMENS(objection)) return;
        oznALTERACODIGO.ATUALIZA_MATRIZdeCODIGOS(pair);
        showPairs();
    }

    void showPairs() {
        QStringList lines;
        for (const Pair& pair : oznALTERACODIGO.pairs()) {
            lines << pair.ALT_CODIGOATUAL + "  -->  " + pair.ALT_CODIGONOVO +
                         (pair.state.isEmpty() ? "" : " - " + pair.state);
        }
        LBXALTERACOES.setLines(lines);
        LBLQTDEALT.setText(m_countText + QString::number(lines.size()));
        for (QLineEdit* field : findChildren<QLineEdit*>()) field->clear();
    }

    virtual void choose(QLineEdit& field) = 0;
    virtual void NOVO_CODIGO_MANUT_KMENS() = 0;

    TznALTERACODIGO& oznALTERACODIGO;
    Panel m_entry;
    CONTROL(LineEdit, TXTCODIGOATUAL);
    CONTROL(LineEdit, TXTCODIGONOVO);

  private:
    // Only from the last field Enter presses the button.
    void leadThroughFields() {
        const QList<QLineEdit*> fields = findChildren<QLineEdit*>();
        for (qsizetype i = 1; i < fields.size(); ++i)
            for (const int enter : {Qt::Key_Return, Qt::Key_Enter})
                onKey(*fields[i - 1], enter, [this, next = fields[i]] { showField(*next); });
    }

    void whenPressed(Button& button, const std::function<void()>& work) {
        connect(&button, &QPushButton::clicked, this, [this, work] {
            work();
            showField(TXTCODIGOATUAL);
        });
    }

    void run() {
        if (!oznALTERACODIGO.ATUALIZA_CODIGOS_INFORMADOS(CHKFAZESTIMATIVA.isChecked())) return;
        showPairs();
        if (!m_main.isOpen() && !ABRE_COM_INDICE(m_main, OpenMode::Shared)) done(Rejected);
    }

    Table& m_main;
    const QString m_countText;
    CONTROL(Button, BTNINFORMACODIGO, "", "list-add");
    CONTROL(ListBox, LBXALTERACOES, 62, 8);
    CONTROL(QLabel, LBLQTDEALT);
    CONTROL(QCheckBox, CHKFAZESTIMATIVA, "Faz somente uma estimativa, sem alterar ?");
    CONTROL(Button, BTNATUALIZA, "At&ualiza alterações cadastradas");
    CONTROL(Button, BTNLIMPEZA, "&Inicializa alterações cadastradas");
};

class TFRMCONTACLIALTERACODIGO : public CodeChangeForm {
  public:
    explicit TFRMCONTACLIALTERACODIGO(TznALTERACODIGO& change)
        : CodeChangeForm(change, DMCONTAS.TBCONTACLI, 10,
                         {"Alteração de Código do Cliente", "Informe os Clientes com mudança de código",
                          "&Informa código do cliente"}) {
        takeCodesOf(CONTACLI);
        addList(true);
    }

  private:
    void choose(QLineEdit& field) override { CONTACLI.MANUT(&field); }

    void NOVO_CODIGO_MANUT_KMENS() override {
        const OpenTables suppliers(DMCONTAS.TBCONTAFOR);
        if (!suppliers) return;
        const Pair pair = typed();
        if (pair.ALT_CODIGOATUAL == "SERIE" && pair.ALT_CODIGONOVO == "SERIE") return takeGroups();
        store(pair, objectionTo(pair));
    }

    // Customers and suppliers keep their addresses in one table, by the code alone.
    QString objectionTo(const Pair& pair) const {
        const QString &current = pair.ALT_CODIGOATUAL, &wanted = pair.ALT_CODIGONOVO;
        const Table &customers = DMCONTAS.TBCONTACLI, &suppliers = DMCONTAS.TBCONTAFOR;
        if (const QString clash = oznALTERACODIGO.CONSISTE_CODIGOS_INFORMADOS(pair); !clash.isEmpty())
            return clash;
        if (!has(customers, current))
            return "CÓDIGO DO CLIENTE ATUAL INEXISTENTE NO CADASTRO DE CLIENTES: " + current;
        if (has(customers, wanted)) return "NOVO CÓDIGO JÁ EXISTENTE NO CADASTRO DE CLIENTES: " + wanted;
        if (has(suppliers, current)) {
            return "CÓDIGO DO CLIENTE ATUAL EXISTE TAMBEM NO CADASTRO DE FORNECEDORES. NÃO SERÁ POSSÍVEL SUA ALTERAÇÃO." +
                   current;
        }
        return has(suppliers, wanted) ? "NOVO CÓDIGO JÁ EXISTENTE NO CADASTRO DE FORNECEDORES: " + wanted
                                      : QString();
    }

    void takeGroups() {
        if (!SIM_NAO(
                "Está sendo solicitado para substituir o Código do cliente atual pela informação existe no campo \"Grupo do Cliente\". Essa operação, se confirmada não poderá ser revertida de forma automática. Somente através da recuperação de um BackUp.\r\nPortanto se existe a possibilidade dessa reversão ser necessária, deverá antes de sua execução ser tirado um BackUp atualizado.",
                "N_Confirma a substituição do Código do Cliente ?"))
            return;
        TznALTERACODIGO::Series series;
        TznBARRA bar;
        const auto customer = cursorByKey(DMCONTAS.TBCONTACLI);
        bar.INICIALIZA(int(customer->recordCount()), "Aguarde. Pesquisando os Grupos dos clientes...");
        for (bool found = customer->first(); found; found = customer->next()) {
            bar.SO_CONTA();
            takeGroup({customer->text("CODIGOCLI"), customer->text("GRUPOCLI")}, series);
        }
        bar.ENCERRA();
        oznALTERACODIGO.takeSeries(series);
        showPairs();
    }

    void takeGroup(const Pair& pair, TznALTERACODIGO::Series& series) {
        ++series.read;
        if (pair.ALT_CODIGOATUAL == pair.ALT_CODIGONOVO) {
            ++series.KTOTCLIENTESsemALTERACAO;
        } else if (pair.ALT_CODIGONOVO.isEmpty()) {
            ++series.KTOTCLIENTESsemGRUPO;
            series.faults << "CLIENTE SEM GRUPO INFORMADO: " + pair.ALT_CODIGOATUAL;
        } else if (const QString objection = objectionTo(pair); !objection.isEmpty()) {
            ++series.KTOTDUPLICIDADEdeCODIGOS;
            series.faults << objection;
        } else {
            oznALTERACODIGO.ATUALIZA_MATRIZdeCODIGOS(pair);
        }
    }
};

class TFRMESTOQMATALTERACODIGO : public CodeChangeForm {
  public:
    explicit TFRMESTOQMATALTERACODIGO(TznALTERACODIGO& change)
        : CodeChangeForm(change, DMESTOQUE.TBESTOQmat, 14,
                         {"Alteração de Código de Produto", "Informe os Produtos com mudança de código",
                          "&Informa código de produto"}) {
        takeCodesOf(ESTOQMAT);
        m_entry.row("Nome do Produto", LBLNOMEMAT);
        connect(&TXTCODIGOATUAL, &QLineEdit::textChanged, &LBLNOMEMAT, &QLabel::clear);
        whenLeft(TXTCODIGOATUAL, [this] {
            const QString code = typed().ALT_CODIGOATUAL;
            const bool isKnown = !code.isEmpty() && ESTOQMAT.DBSEEK(code);
            LBLNOMEMAT.setText(isKnown ? ESTOQMAT.table.text("NOMEMAT") : QString());
        });
        addList(true);
    }

  private:
    void choose(QLineEdit& field) override { ESTOQMAT_MANUT(&field); }

    void NOVO_CODIGO_MANUT_KMENS() override {
        const Pair pair = typed();
        QString objection = oznALTERACODIGO.CONSISTE_CODIGOS_INFORMADOS(pair);
        if (objection.isEmpty() && !has(ESTOQMAT.table, pair.ALT_CODIGOATUAL))
            objection = "CÓDIGO ATUAL INEXISTENTE NO CADASTRO DE PRODUTOS: " + pair.ALT_CODIGOATUAL;
        if (objection.isEmpty() && has(ESTOQMAT.table, pair.ALT_CODIGONOVO))
            objection = "NOVO CÓDIGO JÁ EXISTENTE NO CADASTRO DE PRODUTOS: " + pair.ALT_CODIGONOVO;
        store(pair, objection);
    }

    CONTROL(QLabel, LBLNOMEMAT);
};

class TFRMCONTAMUNALTERACODIGO : public CodeChangeForm {
  public:
    explicit TFRMCONTAMUNALTERACODIGO(TznALTERACODIGO& change)
        : CodeChangeForm(change, DMCONTAS.TBCONTAMUN, 25,
                         {"Alteração de nome do Município", "Informe os Municípios com mudança de código",
                          "&Informa nome do Município", "Nome atual", "Novo Nome", "Nomes à alterar: "}) {
        m_entry.row("Estado do Município a ser alterado:", TXTESTADOMUN);
        addList(false);
    }

  private:
    void choose(QLineEdit& field) override { CONTAMUN.MANUT(&field); }

    void NOVO_CODIGO_MANUT_KMENS() override {
        Pair pair = typed();
        pair.state = TXTESTADOMUN.text().trimmed().toUpper();
        if (!APRESENTA_KMENS(oznALTERACODIGO.CONSISTE_CODIGOS_INFORMADOS(pair))) return;
        if (pair.state.isEmpty()) return store(pair, "ESTADO DO MUNICÍPIO A SER ALTERADO NAO FOI INFORMADO.");
        if (!CONTAMUN_DBSEEK(pair.ALT_CODIGOATUAL, pair.state, msgCOM_MENSAGEM, tpinfOBRIGATORIO)) return;
        const Table& municipality = CONTAMUN.table;
        const QString withholding = municipality.text("RETISSMUN");
        pair.ownCode = municipality.text("CODZUNOMUN");
        pair.ALT_TRANSFERENCIAdeCODIGO =
            CONTAMUN_DBSEEK(pair.ALT_CODIGONOVO, pair.state, msgSEM_MENSAGEM, tpinfOBRIGATORIO);
        if (pair.ALT_TRANSFERENCIAdeCODIGO) pair.newOwnCode = municipality.text("CODZUNOMUN");
        const bool withholdsOtherwise = (municipality.text("RETISSMUN") == "S") != (withholding == "S");
        if (!pair.ALT_TRANSFERENCIAdeCODIGO ||
            SIM_NAO(
                "Novo Nome já existente na Tabela de Municípios.\r\n"
                "Confirma a transferência do Nome atual para o Novo Nome ?" +
                    QString(withholdsOtherwise
                                ? "\r\nSó um deles tem retenção do ISS: confira depois o cadastro do novo."
                                : ""),
                "Confirme"))
            store(pair);
    }

    CONTROL(LineEdit, TXTESTADOMUN, 2);
};

// Whether the form was shown.
template <class ChangeForm>
bool changeCodes(const CodeUses& uses) {
    constexpr int right = 160;
    if (!USUACESSO(right)) return false;
    const ExclusiveTable main(*DataModule::find(uses.mainTable));
    if (!main) return false;
    const UsersKeptOut others(opcCOM_CONFIRMACAO);
    TznALTERACODIGO change(uses);
    bool isShown = false;
    if (others)
        change.ALTERACAOdeCODIGOemSERIE_INICIO([&] {
            isShown = true;
            ChangeForm(change).exec();
        });
    return isShown;
}

}  // namespace

void CONTACLI_ALTERACODIGO() {
    REGISTRA("=1=>CONTACLI_ALTERACODIGO");
    changeCodes<TFRMCONTACLIALTERACODIGO>(customerCodeUses());
}

void ESTOQMAT_ALTERACODIGO() {
    REGISTRA("=1=>ESTOQMAT_ALTERACODIGO");
    changeCodes<TFRMESTOQMATALTERACODIGO>(productCodeUses());
}

void CONTAMUN_ALTERACODIGO() {
    REGISTRA("=1=>CONTAMUN_ALTERACODIGO");
    if (!changeCodes<TFRMCONTAMUNALTERACODIGO>(municipalityNameUses())) return;
    // The company itself may now be in another one.
    if (const OpenTables company(DMARQUIVOS.TBEMPREINS); company) PREPARA_VARIAVEIS_PUBLICASdaEMPRESA();
}
