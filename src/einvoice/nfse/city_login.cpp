#include "einvoice/nfse/city_login.h"

#include "einvoice/certificates/company_certificate.h"
#include "framework/state/ini.h"
#include "platform/certificates/key_operations.h"

static const QString kSection = "NFELETRONICA", kUser = "CODIGUSUARIOPM", kPassword = "SENHAUSUARIOPM";
static const QString kEncrypted = "{RSA}";

CityLogin readCityLogin(TznCERTIFICADO& certificate) {
    TiniTRATA settings(iniFATURAINI);
    const QString user = settings.LEITURA_INI(kSection, kUser),
                  kept = settings.LEITURA_INI(kSection, kPassword);
    if (!kept.startsWith(kEncrypted)) {
        if (!kept.isEmpty()) keepCityLogin({user, kept}, certificate);
        return {user, kept};
    }
    const std::optional<Certificate> key = certificate.CERTIFICADOparaUSO();
    const QByteArray encrypted = QByteArray::fromBase64(kept.mid(kEncrypted.size()).toLatin1());
    return {user, key ? QString::fromUtf8(decryptWith(encrypted, *key)) : QString()};
}

void keepCityLogin(const CityLogin& login, TznCERTIFICADO& certificate) {
    const std::optional<Certificate> key = certificate.CERTIFICADOparaUSO();
    TiniTRATA settings(iniFATURAINI);
    if (key && settings.GRAVACAO_INI(kSection, kUser, login.user))
        settings.GRAVACAO_INI(kSection, kPassword,
                              kEncrypted + encryptFor(login.password.toUtf8(), *key).toBase64());
}
