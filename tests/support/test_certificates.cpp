#include "support/test_certificates.h"

#include <QProcess>

TestCertificates::TestCertificates() {
    const QString script = R"(set -e
        issue() { # name, subject, extensions
            openssl req -newkey rsa:2048 -nodes -utf8 -keyout $1.key -subj "$2" -out $1.csr
            printf "$3" > $1.ext
            openssl x509 -req -in $1.csr -CA authority.pem -CAkey authority.key -CAcreateserial -days 400 -extfile $1.ext -out $1.pem
        }
        openssl req -x509 -newkey rsa:2048 -nodes -days 400 -subj "/CN=Autoridade de Teste" -keyout authority.key -out authority.pem
        issue server "/CN=127.0.0.1" "subjectAltName=IP:127.0.0.1"
        issue company "/C=BR/O=ICP-Teste/CN=EMPRESA AÇÃO LTDA:11222333000181" "extendedKeyUsage=clientAuth"
        openssl pkcs12 -export -legacy -inkey company.key -in company.pem -passout pass:senha -out company.pfx
    )";
    QProcess bash;
    bash.setWorkingDirectory(m_folder.path());
    bash.setProcessChannelMode(QProcess::MergedChannels);
    bash.start("bash", {"-c", script});
    if (!bash.waitForFinished(-1) || bash.exitCode() != 0) qFatal("openssl: %s", bash.readAll().constData());
}
