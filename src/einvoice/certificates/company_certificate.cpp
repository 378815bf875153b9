#include "einvoice/certificates/company_certificate.h"

#include <QRegularExpression>

#include "einvoice/certificates/certificate_form.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/state/trace.h"
#include "framework/tables/data_modules.h"
#include "framework/tables/opening.h"
#include "framework/text/conversions.h"
#include "framework/ui/main_window.h"
#include "framework/ui/messages.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/style.h"
#include "platform/ui/text_color.h"

using TznOBRVCL::DTOC;
using TznOBRVCL::MENSAGEM;

static constexpr const char* section = "NFELETRONICA";
static constexpr const char* nameKey = "NOMECERTIFICADO";

static std::optional<Certificate> askForPassword(const QString& file) {
    if (std::optional<Certificate> withoutPassword = Certificate::read(file, {})) return withoutPassword;
    while (const std::optional<QString> password = dialogs::askText(
               {.caption = "Certificado Digital", .label = "Senha do certificado", .secret = true})) {
        if (std::optional<Certificate> certificate = Certificate::read(file, *password)) return certificate;
        MENSAGEM("SENHA INCORRETA, OU O ARQUIVO NÃO É UM CERTIFICADO MODELO A1 COM A SUA CHAVE PRIVADA.",
                 somERRO);
    }
    return std::nullopt;
}

QString INSTALACAOdeCERTIFICADO() {
    const std::optional<QString> file =
        dialogs::openFile("Arquivo do certificado digital", znGERAL.KDIR_RAIZCOMDRIVE,
                          {"Certificado modelo A1 (*.pfx *.p12 *.PFX *.P12)"});
    const std::optional<Certificate> certificate = file ? askForPassword(*file) : std::nullopt;
    if (!certificate) return {};
    if (certificateStore::add(*file, *certificate)) return certificate->subject();
    MENSAGEM("O SISTEMA NÃO CONSEGUIU GRAVAR O CERTIFICADO NA PASTA DO USUÁRIO.\r\nPasta: " +
                 certificateStore::folder(),
             somERRO);
    return {};
}

bool TznCERTIFICADO::OBTENCAOdoNOMEdoCERTIFICADO() {
    vtNOMEdoCERTIFICADO = TiniTRATA(iniFATURAINI).LEITURA_INI(section, nameKey).trimmed();
    return !vtNOMEdoCERTIFICADO.isEmpty();
}

bool TznCERTIFICADO::ESCOLHAdeCERTIFICADO() {
    REGISTRA("ESCOLHAdeCERTIFICADO");
    OBTENCAOdoNOMEdoCERTIFICADO();
    const QString chosen = SELECIONA_NOMEdoCERTIFICADO(vtNOMEdoCERTIFICADO);
    if (chosen.isEmpty() || !TiniTRATA(iniFATURAINI).GRAVACAO_INI(section, nameKey, chosen)) return false;
    vtNOMEdoCERTIFICADO = chosen;
    vtCERTIFICADOdoCLIENTE.reset();
    APRESENTA_STATUSdoCERTIFICADO();
    return true;
}

// The authorities go by the clock, whatever day the user works in.
static qint64 daysLeftOf(const StoredCertificate& certificate) {
    return QDate::currentDate().daysTo(certificate.validUntil.date());
}

// A renewed certificate has the name of the old one, and may have been installed before its first day.
static std::pair<bool, QDateTime> preference(const StoredCertificate& certificate) {
    const bool isValid = certificate.validFrom.date() <= QDate::currentDate() && daysLeftOf(certificate) >= 0;
    return {isValid, certificate.validUntil};
}

bool TznCERTIFICADO::PESQUISA_CERTIFICADOSdaEMPRESA(TmsgOPCAO option) {
    vtCERTIFICADOdoCLIENTE.reset();
    QList<StoredCertificate> installed = certificateStore::all();
    if (installed.isEmpty())
        return MENS_DBSEEK(
            "NÃO EXISTE NENHUM CERTIFICADO DISPONÍVEL NESTE EQUIPAMENTO.\r\n"
            "PRECISA SER INSTALADO UM CERTIFICADO MODELO A1, NA OPÇÃO \"Escolha de Certificado\".",
            option);
    installed.removeIf(
        [&](const StoredCertificate& one) { return one.subject != vtNOMEdoCERTIFICADO.trimmed(); });
    if (installed.isEmpty())
        return MENS_DBSEEK(
            "O CERTIFICADO INFORMADO AO SISTEMA NÃO FOI ENCONTRADO NESTE EQUIPAMENTO.\r\n"
            "ESTE CERTIFICADO DEVERÁ SER INSTALADO OU INFORMADO UM OUTRO.\r\nCertificado informado: " +
                vtNOMEdoCERTIFICADO,
            option);

    const StoredCertificate& found =
        vtCERTIFICADOdoCLIENTE.emplace(std::ranges::max(installed, {}, preference));
    const qint64 daysLeft = daysLeftOf(found);
    vtPROVIDERNAME = "Arquivo PKCS#12 (modelo A1)";
    vtVALIDADEdoCERTIFICADOemCOLOR = daysLeft < 0     ? colors::Red
                                     : daysLeft <= 30 ? colors::Blue
                                                      : colors::Green;
    vtVALIDADEdoCERTIFICADOemTEXTO =
        QString(daysLeft < 0 ? "Certificado JÁ vencido. Válido" : "Validade do certificado:") + " de " +
        DTOC(found.validFrom.date()) + " até " + DTOC(found.validUntil.date());
    return true;
}

QString TznCERTIFICADO::CNPJdeOUTRA_EMPRESA() const {
    static const QRegularExpression cnpj(R"(:(\d{14})(?!\d))");
    constexpr int root = 8;
    const OpenTables opened(DMARQUIVOS.TBEMPREINS);
    const QString owner = cnpj.match(vtNOMEdoCERTIFICADO).captured(1),
                  company = opened ? DMARQUIVOS.TBEMPREINS.text("CGCINS") : QString();
    return company.isEmpty() || owner.left(root) == company.left(root) ? QString() : owner;
}

bool TznCERTIFICADO::VERIFICAseCERTIFICADOestaCONECTADO() {
    if (vtNOMEdoCERTIFICADO.isEmpty())
        return APRESENTA_KMENS("AINDA NÃO FOI INFORMADO O CERTIFICADO A SER UTILIZADO PELO SISTEMA.");
    if (!PESQUISA_CERTIFICADOSdaEMPRESA(msgCOM_MENSAGEM)) return false;
    const qint64 daysLeft = daysLeftOf(*vtCERTIFICADOdoCLIENTE);
    const QString nameLine = "\r\nCertificado informado: " + vtNOMEdoCERTIFICADO;
    if (daysLeft < 0)
        return APRESENTA_KMENS(
            "O certificado utilizado pela empresa JÁ está vencido a " + QString::number(-daysLeft) +
                " dias.\r\nNÃO PODERÁ MAIS SER UTILIZADO. DEVERÁ SER PROVIDENCIADO UM NOVO CERTIFICADO PARA UTILIZAÇÃO DO SISTEMA." +
                nameLine,
            "Atenção: Certificado Vencido.");
    if (daysLeft < 16 &&
        std::exchange(KDATAdoVECTOdoCERTIFICADO, QDate::currentDate()) != QDate::currentDate())
        MENSAGEM(
            "O certificado utilizado pela empresa IRÁ vencer em  " + QString::number(daysLeft) +
                " dias.\r\nDEVERÁ SER PROVIDENCIADO UM NOVO CERTIFICADO PARA PODER CONTINUAR A UTILIZAR O SISTEMA.\r\n" +
                vtVALIDADEdoCERTIFICADOemTEXTO + nameLine,
            somERRO, "Atenção: Certificado está vencendo...");
    return true;
}

std::optional<Certificate> TznCERTIFICADO::CERTIFICADOparaUSO() {
    if (!vtCERTIFICADOdoCLIENTE && !PESQUISA_CERTIFICADOSdaEMPRESA(msgCOM_MENSAGEM)) return std::nullopt;
    if (std::optional<Certificate> known = certificateStore::unlocked(*vtCERTIFICADOdoCLIENTE)) return known;
    const std::optional<Certificate> certificate = askForPassword(vtCERTIFICADOdoCLIENTE->file);
    if (certificate) certificateStore::keepUnlocked(*certificate);
    return certificate;
}

void TznCERTIFICADO::APRESENTA_CERTIFICADO_SELECIONADO() {
    REGISTRA("=1=>APRESENTA_CERTIFICADO_SELECIONADO");
    if (!OBTENCAOdoNOMEdoCERTIFICADO())
        MENSAGEM(
            "CERTIFICADO UTILIZADO PELA EMPRESA AINDA NÃO FOI INFORMADO AO SISTEMA.\r\nAcesse a opção \"Escolha de Certificado\" e informe ao sistema qual o certificado utilizado pela empresa.",
            somERRO);
    else if (VERIFICAseCERTIFICADOestaCONECTADO())
        MENSAGEM(vtVALIDADEdoCERTIFICADOemTEXTO + "\r\nProvedor do certificado: " + vtPROVIDERNAME +
                     "\r\nCertificado utilizado: " + vtNOMEdoCERTIFICADO,
                 somFINALIZA, "Detalhes do Certificado da empresa");
}

void APRESENTA_STATUSdoCERTIFICADO() {
    if (!MDIENTRADA) return;
    TznCERTIFICADO certificate;
    const bool found = certificate.OBTENCAOdoNOMEdoCERTIFICADO() &&
                       certificate.PESQUISA_CERTIFICADOSdaEMPRESA(msgSEM_MENSAGEM);
    const bool isOthers = found && !certificate.CNPJdeOUTRA_EMPRESA().isEmpty();
    QLabel& label = MDIENTRADA->LBLSTATUSdoCERTIFICADO;
    label.setText(isOthers ? "Certificado é de outra empresa"
                  : found  ? certificate.vtVALIDADEdoCERTIFICADOemTEXTO
                           : "Não tem registro de Certificado Digital");
    setTextColor(label, found && !isOthers ? certificate.vtVALIDADEdoCERTIFICADOemCOLOR : colors::Red);
}
