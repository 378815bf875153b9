#include "einvoice/certificates/certificate_form.h"

#include "einvoice/certificates/company_certificate.h"
#include "framework/ui/messages.h"
#include "platform/ui/form.h"

class TFRMSELECIONACERTIFICADO : public Form {
  public:
    explicit TFRMSELECIONACERTIFICADO(const QString& proposed) {
        setWindowTitle("Selecione o certificado");
        BTNOK.setObjectName("BTNSELECIONA");
        BTNOK.setText("&Seleciona");
        setEnterButton(BTNOK);
        body().add(LBXCERTIFICADOS);
        body().add(MEMNOMECERTIFICADO);
        MEMNOMECERTIFICADO.setReadOnly(true);
        actions(BTNINSTALA);

        connect(&LBXCERTIFICADOS, &QListWidget::currentRowChanged, this, [this] { showDetails(); });
        connect(&LBXCERTIFICADOS, &QListWidget::itemDoubleClicked, &BTNOK, &QPushButton::click);
        connect(&BTNINSTALA, &QPushButton::clicked, this, [this] {
            if (const QString installed = INSTALACAOdeCERTIFICADO(); !installed.isEmpty())
                showCertificates(installed);
        });
        showCertificates(proposed);
    }

    QString KNOMEdoCERTIFICADO_SELECIONADO() const {
        const QListWidgetItem* const line = LBXCERTIFICADOS.currentItem();
        return line ? line->text() : QString();
    }

  protected:
    bool confirm() override {
        return APRESENTA_KMENS(KNOMEdoCERTIFICADO_SELECIONADO().isEmpty() ? noCertificate : QString());
    }

  private:
    void showCertificates(const QString& selected) {
        QStringList names;
        for (const StoredCertificate& certificate : certificateStore::all()) names += certificate.subject;
        names.removeDuplicates();
        names.sort();
        LBXCERTIFICADOS.setLines(names);
        LBXCERTIFICADOS.setCurrentRow(std::max(int(names.indexOf(selected)), 0));
        showDetails();
    }

    void showDetails() {
        TznCERTIFICADO certificate;
        certificate.vtNOMEdoCERTIFICADO = KNOMEdoCERTIFICADO_SELECIONADO();
        MEMNOMECERTIFICADO.setText(certificate.PESQUISA_CERTIFICADOSdaEMPRESA(msgSEM_MENSAGEM)
                                       ? certificate.vtNOMEdoCERTIFICADO + '\n' +
                                             certificate.vtVALIDADEdoCERTIFICADOemTEXTO
                                       : noCertificate);
    }

    const QString noCertificate =
        "NÃO EXISTE NENHUM CERTIFICADO DISPONÍVEL NESTE EQUIPAMENTO.\r\n"
        "PRECISA SER INSTALADO UM CERTIFICADO MODELO A1 (arquivo .PFX ou .P12), NO BOTÃO \"Instala\".";

    CONTROL(ListBox, LBXCERTIFICADOS, 74, 8);
    CONTROL(MemoEdit, MEMNOMECERTIFICADO, 4);
    CONTROL(Button, BTNINSTALA, "&Instala...", "document-import");
};

QString SELECIONA_NOMEdoCERTIFICADO(const QString& proposed) {
    TFRMSELECIONACERTIFICADO form(proposed);
    return form.exec() ? form.KNOMEdoCERTIFICADO_SELECIONADO() : QString();
}
