// Where each piece of a trade bill (duplicata) goes on its pre-printed form: lines and columns, kept in the
// module's installation record. The names of the fields tell their positions in its column LAYDUPINS.
#pragma once

struct TdupLAYOUT {
    int GER_PULADUP = 0;    // lines of one bill
    int GER_PULINIDUP = 0;  // skipped before its first one
    bool GER_ISDUPAVULSA = false;
    int GER_13a14COLINIXX = 0, GER_19NUMVIAS01 = 1;
    // The invoice
    int FAT_01a02TOTLIN04 = 0, FAT_03a04COLINIXX = 0, FAT_05a06COLVAL03 = 0, FAT_07a08COLORD05 = 0,
        FAT_09a10COLVEN04 = 0, FAT_11a12TAMNATXX = 0, FAT_15a16LINDATXX = 0, FAT_17a18COLNUMXX = 0;
    // The amount in words
    int EXT_31a32TOTLIN02 = 0, EXT_33a34COLINIXX = 0, EXT_35a36TAMLIN55 = 0, EXT_37a38LINEXT02 = 0;
    // The addressee
    int DES_51a52TOTLIN05 = 0, DES_53a54COLINIXX = 0, DES_55a56COLCEPXX = 0, DES_57a58COLESTXX = 0,
        DES_59a60COLIESXX = 0, DES_61a62LINENDXX = 0, DES_63a64LINCGCXX = 0, DES_66a67LINPRAXX = 0;
    bool DES_65ISTEMCLI_N = false;  // with his code

    // The numbers as they are stored in LAYDUPINS.
    QString packed() const;

    // The law wants the whole amount in words, for which three narrower lines have no room. 0: the usual width.
    static constexpr int kNarrowestWords = 38;
    bool hasRoomForWords() const { return EXT_35a36TAMLIN55 == 0 || EXT_35a36TAMLIN55 >= kNarrowestWords; }

    // DMARQUIVOS.TBARQINS is open.
    void LAY_DUPPREPVARIAVEIS();
    [[nodiscard]] bool LAY_DUPGRAVA() const;  // false: another station has the record
};

// One bill on each sheet of plain A4 paper, until the user sets another one.
TdupLAYOUT layoutForPlainPaper();

// The form in which the user sets it.
void FATURLAY_DUPINCALT();
