#include "einvoice/rps_files/return_layouts.h"

#include "einvoice/rps_files/remittance_layouts.h"
#include "fiscal_files/text_files/file_reader.h"
#include "framework/text/conversions.h"
#include "framework/text/numbers.h"
#include "framework/text/texts.h"

using namespace TznOBRVCL;

double FixedLine::cents(int position) const {
    return FLOAT_ROUND(STR_FLOAT_GERAL(text(position, 15)) / 100, 2);
}

QString FixedLine::time(int position) const {
    return QTime::fromString(text(position, 6), "hhmmss").toString("hh:mm:ss");
}

namespace {

constexpr int kDigitsInHeader = 7;

ReturnedNote noteOfBarueri(const FixedLine& at) {
    return {at.integer(59, 6), {at.integer(7, 6), at.text(27, 8), at.day(13), at.time(21)}, at.text(108, 40)};
}

ReturnedNote rejectionOfBarueri(const FixedLine& at) {
    return {.rps = at.integer(20, 6),
            .nfse = {0, {}, at.day(26), {}},
            .KNOMECLI = at.text(519, 40),
            .rejection = at.text(1629)};
}

ReturnedNote noteOfRio(const FixedLine& at) {
    return {at.integer(57, 6),
            {at.integer(10, 8), at.text(19, 9), at.day(28), at.time(36)},
            at.text(757, 40),
            at.cents(1380),
            at.text(18, 1) == "2" || at.text(18, 1) == "C"};
}

ReturnedNote noteOfParnaiba(const FixedLine& at) {
    return {
        at.integer(17, 6), {at.integer(1, 8), {}, CTOD(at.text(25, 10)), {}}, at.text(224, 50), at.cents(65)};
}

ReturnFile fileOfParnaiba(const QStringList& lines) {
    ReturnFile file;
    for (const QString& line : lines)
        if (!ISSTRSPACE(line)) file.notes << noteOfParnaiba({line});
    return file;
}

ReturnFile fileOfSaoPaulo(const QStringList& lines) {
    const DelimitedFields fields{';', lines.first().startsWith(';')};
    ReturnFile file;
    for (const QString& line : lines) {
        const auto field = [&](int number) { return fields.EXTRACAOdoCAMPO(line, number).trimmed(); };
        if (!field(1).startsWith('2')) {
            ++file.KREGnaoTRATADOS;
            continue;
        }
        file.notes.append({field(7).toInt(),
                           {0, field(4), CTOD(field(3).left(10)), field(3).mid(11, 8)},
                           field(38),
                           STR_FLOAT_GERAL(field(27)),
                           field(23) == "C"});
        file.notes.last().nfse.takeNumber(field(2));
        if (!EXTRAE_NUMEROS(field(9)).isEmpty()) file.registrations << field(9);
    }
    return file;
}

// Barueri and Rio de Janeiro: a header, notes, their items, and a trailer with the total.
ReturnFile fileWithTrailer(const QStringList& lines, bool isRio, bool isOfErrors) {
    ReturnFile file;
    file.lacksHeader = !lines.first().startsWith('1');
    file.lacksTrailer = !isOfErrors;
    file.registrations << FixedLine{lines.first()}.text(isRio ? 29 : 2, kDigitsInHeader);
    for (const QString& line : lines) {
        const FixedLine at{line};
        if (line.startsWith('2')) {
            file.notes << (isRio ? noteOfRio(at) : isOfErrors ? rejectionOfBarueri(at) : noteOfBarueri(at));
            if (isRio)
                (at.text(18, 1) == "2" ? file.KAPURADO_VALORdoCANCELADO : file.computedTotal) +=
                    at.cents(1380);
            if (isRio && isOfErrors) file.notes.last().rejection = at.text(1629);
        } else if (line.startsWith('3')) {
            ++file.KREGdeITENSdaNF;
            if (!isRio) file.computedTotal += at.cents(77);
        } else if (line.startsWith('9')) {
            ++file.KREGdeCONTROLE;
            file.lacksTrailer = false;
            file.informedTotal = at.cents(isRio ? 11 : 9);
        } else {
            ++(line.startsWith('1') ? file.KREGdeCONTROLE : file.KREGnaoTRATADOS);
        }
    }
    if (isOfErrors) file.informedTotal = file.computedTotal = 0;
    return file;
}

}  // namespace

ReturnFile readReturnFile(const QString& city, const QStringList& lines, bool isOfErrors) {
    if (city == kSaoPaulo) return fileOfSaoPaulo(lines);
    if (city == kSantanaDeParnaiba) return fileOfParnaiba(lines);
    return fileWithTrailer(lines, city == kRioDeJaneiro, isOfErrors);
}

bool isSameRegistration(const QString& city, const QString& ofFile, const QString& CCMINS) {
    // Of Rio's fifteen digits the last ones are read.
    const auto numberOf = [&](const QString& text) {
        return EXTRAE_NUMEROS(text).right(city == kRioDeJaneiro ? kDigitsInHeader : -1).toLongLong();
    };
    return numberOf(ofFile) != 0 && numberOf(ofFile) == numberOf(CCMINS);
}
