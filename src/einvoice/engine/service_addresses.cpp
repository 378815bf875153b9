#include "einvoice/engine/service_addresses.h"

#include <QFile>

#include "framework/state/state.h"
#include "framework/text/states.h"
#include "platform/files/file_operations.h"

// Lines of "authority environment service address"; the last one that fits counts.
static QString addressIn(const QByteArray& content, const QByteArray& beginning) {
    QString address;
    for (const QByteArray& line : content.split('\n')) {
        const QByteArray words = line.simplified();
        if (words.startsWith(beginning)) address = QString::fromUtf8(words.mid(beginning.size()));
    }
    return address;
}

static QByteArray deliveredAddresses() {
    QFile file(":/resources/web_services.txt");
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

QString ENDERECOdoSERVICO(const QString& authority, const QString& environment, const QString& service) {
    const QString beginning = authority + (environment == "P" ? " production " : " test ") + service + ' ';
    const QByteArray own = files::readFile(ARQUIVOdeENDERECOS()).value_or(QByteArray());
    return addressIn(deliveredAddresses() + '\n' + own, beginning.toUtf8());
}

QString ARQUIVOdeENDERECOS() {
    return znGERAL.KDIR_RAIZCOMDRIVE + "\\ZUNONFE\\WEBSERVICES.TXT";
}

QString DIRETORIOdasCERTIFICADORAS() {
    return znGERAL.KDIR_RAIZCOMDRIVE + "\\ZUNONFE\\CERTIFICADORAS";
}

QString DIRETORIOdosESQUEMAS() {
    return znGERAL.KDIR_RAIZCOMDRIVE + "\\ZUNONFE\\ESQUEMAS";
}

QString AUTORIZADORdoESTADO(const QString& state, bool contingency) {
    static const QStringList withOwnAuthority = {"AM", "BA", "GO", "MG", "MS", "MT", "PE", "PR", "RS", "SP"};
    static const QStringList contingencyInRS = {"AM", "BA", "GO", "MA", "MS", "MT", "PE", "PR"};
    if (!stateOf(state)) return {};
    if (contingency) return contingencyInRS.contains(state) ? "SVC-RS" : "SVC-AN";
    if (withOwnAuthority.contains(state)) return state;
    return state == "MA" ? "SVAN" : "SVRS";
}

bool EMISSAOemCONTINGENCIA() {
    return znGERAL.KNFEmMODOdeEMISSAO == "3";
}

QString TIPOdeEMISSAO(const QString& state) {
    if (!EMISSAOemCONTINGENCIA()) return "1";
    return AUTORIZADORdoESTADO(state, true) == "SVC-RS" ? "7" : "6";
}

QString AMBIENTEdaSEFAZ() {
    return znGERAL.KNFEmAMBIENTE == "P" ? "1" : "2";
}

SeriesRange SERIESparaCONTINGENCIA(const QString& cnpjOrCpf) {
    return cnpjOrCpf.size() == 11 ? SeriesRange{920, 969} : SeriesRange{1, 889};
}

QString CODIGOdoIBGEdoESTADO(const QString& state) {
    const State* const found = stateOf(state);
    return found ? found->ibgeCode.toString() : QString();
}
