// The customer or supplier of a commitment, of a stock movement or of a fiscal document.
#pragma once

#include <QDate>
#include <QStringList>

#include "framework/state/options.h"

class Cursor;
struct Register;
struct TmanCONTACOM;
enum class ToperaFUNCAO;

// `type` is that of any of them: "P", "E" and "F" mean a supplier, "N" nobody, all others a customer.
const Register& CLIFOR_CADASTRO(const QString& type);
[[nodiscard]] bool CLIFOR_DBSEEK(const QString& type, const QString& code, TmsgOPCAO option = msgCOM_MENSAGEM,
                                 TtpinfOBRIG mandatory = tpinfOBRIGATORIO);
QString CLIFOR_PESQNOME(const QString& type, const QString& code, TsdaGERAL output = sdaCOM_CODIGO);

// Takes these parties for the rest of the ChangeGroup. Whoever changes their commitments, orders or monthly
// totals does so first, so that stations take turns. Those who share totals with others, as branches or under
// one CNPJ, wait for them too. False: another station has one of the records.
[[nodiscard]] bool lockPartiesOfCommitments(const QString& type, QStringList codes);

// Counts the commitment on which a table of commitments stands in the party's open balance and in his monthly
// totals, or takes it out. A customer who has paid it notes the day as that of his last payment. False:
// another station has one of these records.
[[nodiscard]] bool ATUALIZA_SALDOeTOTAISdoCOMPROMISSO(const Cursor& commitment, ToperaFUNCAO operation,
                                                      const QDate& negotiated = {});

// Counts a late payment in the party's average delay. False: another station has his record.
[[nodiscard]] bool CALCULA_MEDIA_ATRASO_CLIFOR(const QString& type, const QString& code, const QDate& paid,
                                               const QDate& expected);

// The base of PIS, COFINS and CSLL for a commitment: nothing until the party's month passes the limit, then
// all of the month that has not been a base yet. The tables of GRAVACAO_COMPROMISSOS_ARQUIVOS are open.
double CONTAATL_APURA_BASE_CALCULO_PISFINCSOdoCONTAS(const TmanCONTACOM& commitment);
