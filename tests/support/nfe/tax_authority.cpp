#include "support/nfe/tax_authority.h"

#include <QJsonArray>
#include <QJsonDocument>

#include "einvoice/engine/electronic_invoices.h"
#include "einvoice/engine/note_key.h"
#include "einvoice/engine/service_addresses.h"
#include "framework/state/ini.h"
#include "framework/state/state.h"
#include "framework/tables/opening.h"
#include "nfe_model/key_reading.h"
#include "nfe_model/xml_store.h"
#include "platform/files/file_operations.h"
#include "platform/files/stored_path.h"
#include "support/installation.h"
#include "support/paths.h"
#include "support/test_certificates.h"

static QStringList schemaFolder() {
    const QString folder = qEnvironmentVariable("NFE_SCHEMAS", testDataFolder() + "/../../shared/schemas");
    if (QDir(folder).exists("nfe")) return {folder};
    EXPECT_FALSE(qEnvironmentVariableIsSet("CI")) << "the official schemas are missing";
    std::cout << "[  SKIPPED ] the check against the official schemas: set NFE_SCHEMAS to their folder\n";
    return {};
}

static void describeCompany() {
    Installation::change("EMPREINS", {{"RAZAOSOC", "EMPRESA AÇÃO LTDA"},
                                      {"CGCINS", TaxAuthority::cnpj},
                                      {"INSCRINS", "110.042.490.114"},
                                      {"ENDEREINS", "RUA DO COMÉRCIO"},
                                      {"NUMEROINS", "10"},
                                      {"BAIRROINS", "CENTRO"},
                                      {"CIDADEINS", "SANTOS"},
                                      {"ESTADOINS", "SP"},
                                      {"CEPINS", "11010-000"},
                                      {"MODNFNEMP", "M55"},
                                      {"SERNFNEMP", "1"},
                                      {"MODCONEMP", "M55"},
                                      {"SERCONEMP", "889"},
                                      {"MODOEMINFE", "1"}});
    znGERAL.KNFEmAMBIENTE = "P";
    znGERAL.KNFEmVersaoAtualCompleto = "versao=\"4.00\"";
    znGERAL.vtSIGLAdaUFdaEMPRESA = "SP";
    znGERAL.vtCODIGOdoIBGEdaEMPRESA = "3548500";
}

static void cutOffMaker() {
    TiniTRATA settings(iniZUNOINST);
    settings.GRAVACAO_INI("SUPORTE", "HOST", "127.0.0.1");
    settings.GRAVACAO_INI("SUPORTE", "PORTA", "1");
    settings.GRAVACAO_INI("SITE", "ENDERECO", "https://127.0.0.1:1/");
}

static void installCertificate() {
    const QString file = files::storedPath(TaxAuthority::certificates().company());
    static const Certificate certificate = Certificate::read(file, "senha").value();
    ASSERT_TRUE(certificateStore::add(file, certificate));
    TiniTRATA(iniFATURAINI).GRAVACAO_INI("NFELETRONICA", "NOMECERTIFICADO", certificate.subject());
}

static void trustIssuer() {
    ASSERT_TRUE(files::makeFolder(DIRETORIOdasCERTIFICADORAS()));
    ASSERT_TRUE(files::copyFile(files::storedPath(TaxAuthority::certificates().authority()),
                                DIRETORIOdasCERTIFICADORAS() + "\\TESTE.CRT"));
}

static void pointServicesAt(int port) {
    QString lines;
    for (const char* authority : {"AM", "BA", "GO", "MG", "MS", "MT", "PE", "PR", "RS", "SP", "SVAN", "SVRS",
                                  "SVC-AN", "SVC-RS", "AN"})
        for (const char* environment : {"production", "test"})
            for (const char* service : {"authorisation", "receipt", "situation", "event", "voiding", "status",
                                        "registry", "distribution"})
                lines += QString("%1 %2 %3 https://127.0.0.1:%4/%1/%3\n")
                             .arg(authority, environment, service)
                             .arg(port);
    for (const char* provider : {"GINFES", "RIO", "FIORILLI", "DSF", "SAO_PAULO"})
        for (const char* environment : {"production", "test"})
            lines +=
                QString("%1 %2 nfse https://127.0.0.1:%3/%1/nfse\n").arg(provider, environment).arg(port);
    ASSERT_TRUE(files::writeFile(ARQUIVOdeENDERECOS(), lines.toUtf8()));
}

const TestCertificates& TaxAuthority::certificates() {
    static const TestCertificates made;
    return made;
}

QByteArray TaxAuthority::nextLine() {
    while (!m_process.canReadLine())
        if (!m_process.waitForReadyRead(-1)) {
            QFile complaints(complaintsFile());
            const QByteArray said = complaints.open(QIODevice::ReadOnly) ? complaints.readAll() : "";
            qFatal("the tax authority does not answer: %s, exit code %d\n%s",
                   qPrintable(m_process.errorString()), m_process.exitCode(), said.constData());
        }
    return m_process.readLine();
}

TaxAuthority::TaxAuthority(Company company) {
    m_process.setStandardErrorFile(complaintsFile());
    m_process.start("/usr/bin/python3", QStringList{testDataFolder() + "/support/nfe/tax_authority.py",
                                                    certificates().serverCertificate(),
                                                    certificates().serverKey(), certificates().authority()} +
                                            schemaFolder());
    qputenv("XDG_DATA_HOME", m_userFolder.path().toLocal8Bit());
    KDATAdoVECTOdoCERTIFICADO = {};
    TznNFEMeNFES::KPAUSAentreTENTATIVAS = 0;
    if (company == Company::Prepared) {
        describeCompany();
        installCertificate();
    }
    cutOffMaker();
    trustIssuer();
    pointServicesAt(nextLine().toInt());
}

TaxAuthority::~TaxAuthority() {
    EXPECT_THAT(takeFaults(), testing::IsEmpty()) << "requests that the authority found wrong";
    certificateStore::lockAll();
    m_process.kill();
    m_process.waitForFinished();
}

QStringList TaxAuthority::command(const QString& line) {
    m_process.write(line.toUtf8() + '\n');
    return QJsonDocument::fromJson(nextLine()).toVariant().toStringList();
}

void TaxAuthority::next(const QString& service, const Behaviour& behaviour) {
    command(QString("behave %1 %2 %3 %4 %5")
                .arg(service)
                .arg(behaviour.status)
                .arg(int(behaviour.givesReceipt))
                .arg(behaviour.delivery)
                .arg(behaviour.times));
}

static QString smallNote(const QString& key) {
    QFile file(testDataFolder() + "/support/nfe/small_note.xml");
    if (!file.open(QIODevice::ReadOnly)) qFatal("small_note.xml");
    return QString::fromUtf8(file.readAll())
        .remove('\n')
        .arg(key, key.mid(35, 8), QString::number(TchaveNfeTRATA::NUMEROdaCHAVE(key)),
             znGERAL.DATADIA.toString(Qt::ISODate), key.right(1), AMBIENTEdaSEFAZ());
}

TaxAuthority::Note TaxAuthority::issue(int number) {
    const OpenTables tables(DMARQUIVOS.TBEMPREINS);
    const QString key = TchaveNfeTRATA::GERACAOdaCHAVEdeACESSO("1", znGERAL.DATADIA, number);
    TznTRATANFeM invoices;
    TznNFEMeNFES& services = invoices.oznNFEMeNFES;
    EXPECT_TRUE(invoices.NFE_INICIALIZA_COMPONENTES(tpnfDEMERCADORIA) &&
                services.ASSINAR_ZUNO(smallNote(key), "NFe") &&
                services.NFeM_4_1_GRAVACAOdoLOTE(number, number, services.XML_ASSINADO));
    const QString answer =
        services.NFeM_4_1_TRANSMISSAO_LOTE_MERCADORIA(number, number, services.XML_ASSINADO);
    EXPECT_TRUE(invoices.GRAVACAO_XML_NOTA_EMITIDA(answer, services.XML_ASSINADO, number));
    return {key, TznxmlTRATA::EXTRACAOdeTAGdoXML(answer, "nProt")};
}
