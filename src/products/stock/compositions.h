// What finished products are made of. A composition is one level deep: nothing expands its components.
// ESTOQEXP and ESTOQMAT are open, and ESTOQMAT stays where it stands.
#pragma once

#include "framework/registers/register.h"

struct TKTBCOMPONENTES {
    QString EXP_CODCOMPEXP;
    double EXP_QTDCOMPEXP = 0;  // in one unit of the finished product
};
constexpr int KMAXIMOdeCOMPONENTES = 150;

// seek({finished product, component}).
extern const Register ESTOQEXP;

// The components in the order of their codes. Those beyond the limit are left out, which is shown unless
// silence is asked for.
QList<TKTBCOMPONENTES> ESTOQEXP_LEITEM(const QString& product, TmsgOPCAO option = msgCOM_MENSAGEM);
QString tooManyComponents(const QString& product);  // that message
// Put ESTOQEXP on the row of a component, or say why there is none. They differ in what must be named.
[[nodiscard]] bool ESTOQEXP_DBSEEK_CODMAT_CODCOMP(const QString& product, const QString& component,
                                                  TmsgOPCAO option = msgCOM_MENSAGEM,
                                                  TtpinfOBRIG mandatory = tpinfOBRIGATORIO);
[[nodiscard]] bool ESTOQEXP_DBSEEK_CODCOMP_CODMAT(const QString& component, const QString& product,
                                                  TmsgOPCAO option = msgCOM_MENSAGEM,
                                                  TtpinfOBRIG mandatory = tpinfOBRIGATORIO);
// The finished products into which it goes.
QStringList productsMadeOf(const QString& component);

// Add components or change their quantities, and take components out; all or none, with the flags that tell
// whether a product has or is a component. False, after the user was told: a record is in use.
[[nodiscard]] bool ESTOQEXP_ATUALIZA_MANUT(const QString& product, const QList<TKTBCOMPONENTES>& components);
[[nodiscard]] bool ESTOQEXP_EXCLUSAO(const QString& product, const QStringList& components);

// The window in which compositions are maintained.
void ESTOQEXP_MANUT();
