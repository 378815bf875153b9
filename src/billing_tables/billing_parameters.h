// The billing module's switches and small settings, in its installation record. All routines work on
// DMARQUIVOS.TBARQINS, which is open. A new installation has none of them set: what that means stands in
// brackets where it is not "off".
#pragma once

#include "framework/tables/packed_flags.h"

// "S" is on where nothing else is said. Histories are codes of standard histories.
enum class TflgFLAGFAT {
    flg01DUP_E_BLO = flagAt(1),  // trade bills also for orders with a current account
    flg02PFATSEMUSO = flagAt(2),
    flg03PFATSEMUSO = flagNotUsed(3),
    flg04DESCRXLIN = flagAt(4),   // descriptions of products are their names alone
    flg05ABREDESCR = flagAt(5),   // they may be changed in orders and quotes
    flg06DUPAVULSA = flagAt(6),   // trade bills on loose forms
    flg07DESTMERULT = flagAt(7),  // destination of goods chosen last
    flg08PFATSEMUSO = flagNotUsed(8),
    flg09PFATSEMUSO = flagNotUsed(9),
    flg10CODFRETINS = flagAt(10),  // freight mode chosen last
    flg11PFATSEMUSO = flagAt(11),
    flg12BASCALVEN = flagAt(12),        // commissions: "B" on net values, else on their own base
    flg13QTDNAODIS = flagAt(13),        // quantity not in stock: "B" blocks, "S" asks, "N" no check
    flg14PFATEMIETIINS = flagAt(14),    // labels: "S" always, "I" as each order says, "N" never
    flg15TEMDIAHOR = flagAt(15),        // services have days and hours
    flg16EMPTEMVEN = flagAt(16),        // there are salespersons
    flg17a18PULINIDUP = flagAt(17, 2),  // lines skipped before each trade bill
    flg19DESTMERINS = flagAt(19),       // goods go to "S" final consumers, "N" resale, "I" by customer
    flg20a21PFATSEMUSO = flagNotUsed(20),
    flg22a23PFATSEMUSO = flagNotUsed(22),
    flg24TURNOPRINS = flagAt(24),  // quotes need a production shift
    flg25PFATSEMUSO = flagAt(25),
    flg26PFATSEMUSO = flagNotUsed(26),
    flg27PFATSEMUSO = flagNotUsed(27),
    flg28PFATSEMUSO = flagNotUsed(28),
    flg29a30PFATSEMUSO = flagNotUsed(29),
    flg31SEREMIDUP = flagAt(31),         // trade bills for services
    flg32a34CODHISEMP1 = flagAt(32, 3),  // history: first line in place of a contract's services
    flg35PFAT_I_CONTAS = flagAt(35),     // works together with receivables
    flg36PFAT_I_CONTABIL = flagAt(36),   // with accounting: "S" here, "R" remote, "N" not (remote)
    flg37PFAT_I_ESTOQUE = flagAt(37),    // with stock
    flg38PFAT_I_LIVROS = flagAt(38),     // with the fiscal books, as for accounting
    flg39a41CODHISPRE = flagAt(39, 3),   // history: nature of operation of orders with services
    flg42a44CODHISNAT = flagAt(42, 3),   // history: nature of operation of service notes
    flg45a47HISINTCOM = flagAt(45, 3),   // history: commitments of receivables
    flg48EMPTEMCON = flagAt(48),         // there are contracts
    flg49PFATSEMUSO = flagAt(49),
    flg50PFATSEMUSO = flagNotUsed(50),
    flg51TRMODporEMP = flagAt(51),       // references of commitments begin with the company's code
    flg52UTIULTCUS = flagAt(52),         // a product without price takes its last cost
    flg53INSEMITEOS = flagAt(53),        // new work orders are issued at once (on)
    flg54a56CODHISEMP2 = flagAt(54, 3),  // history: second line in place of a contract's services
    flg57a58NUMDIASPEN = flagAt(57, 2),  // days ahead in the count of pending orders, 0 does not count
    flg59PFATSEMUSO = flagNotUsed(59),
    flg60PFATSEMUSO = flagNotUsed(60),
    flg61PFATSEMUSO = flagNotUsed(61),
    flg62PFATSEMUSO = flagAt(62),
    flg63PFATSEMUSO = flagNotUsed(63),
    flg64GRAVAemPDF = flagAt(64),  // service notes and receipts also as PDF
    flg65PFATSEMUSO = flagNotUsed(65),
    flg66PFATSEMUSO = flagNotUsed(66),
    flg67PFATSEMUSO = flagNotUsed(67),
    flg68NUMVIASOS = flagAt(68),  // copies of work orders
    flg69PFATSEMUSO = flagNotUsed(69),
    flg70PFATSEMUSO = flagNotUsed(70),
    flg71NUMVIASRPS = flagAt(71),        // copies of the RPS (1)
    flg72a73QTDEPACINS = flagAt(72, 2),  // packages of new orders (1)
    flg74PFATSEMUSO = flagNotUsed(74),
    flg75PFATAPUPOSICAO = flagAt(75),  // "N": pending work is counted once a day, else at each login
    flg76EMPDETSEMP = flagAt(76),      // invoices of contracts list their services in any case
    flg77RESFALTAENT = flagAt(77),     // which version has counted what orders and quotes hold
};
using enum TflgFLAGFAT;
// What it says since this version has, on the day of the update and later. A cure of what they hold takes
// new letters. Earlier versions have had P to X, and G to M.
inline constexpr const char *kReservationsCountedToday = "F", *kReservationsCounted = "Y";
inline FlagColumn columnOfFlags(TflgFLAGFAT) {
    return {DMARQUIVOS.TBARQINS, "FLAG_FAT"};
}

enum class TflgLAYNFINS { flg03EMICODCLINF = flagAt(3) };  // invoices show the customer's code
using enum TflgLAYNFINS;
inline FlagColumn columnOfFlags(TflgLAYNFINS) {
    return {DMARQUIVOS.TBARQINS, "LAYNFINS"};
}
