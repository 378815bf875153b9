#include "support/installed_printer.h"

#include <dlfcn.h>

#include <QFile>
#include <QTemporaryFile>

namespace {

// As the library of the print system has them.
struct Option {
    char *name, *value;
};
struct Destination {
    char *name, *instance;
    int isDefault, optionCount;
    Option* options;
};

InstalledPrinter* installed = nullptr;
QByteArrayList names;
QList<Destination> destinations;

// What a driver says at the least.
constexpr const char* kDescription = R"ppd(*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "COUNTER.PPD"
*Manufacturer: "Counter"
*Product: "(Counter)"
*ModelName: "Counter"
*ShortNickName: "Counter"
*NickName: "Counter"
*PSVersion: "(3010.000) 0"
*LanguageLevel: "3"
*ColorDevice: True
*DefaultColorSpace: RGB
*DefaultResolution: 600dpi
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4/A4: ""
*PageSize A5/A5: ""
*CloseUI: *PageSize
*DefaultPageRegion: A4
*DefaultImageableArea: A4
*ImageableArea A4/A4: "12 12 583 830"
*ImageableArea A5/A5: "12 12 408 583"
*DefaultPaperDimension: A4
*PaperDimension A4/A4: "595 842"
*PaperDimension A5/A5: "420 595"
*OpenUI *Duplex/Duplex: PickOne
*DefaultDuplex: None
*Duplex None/Off: ""
*Duplex DuplexNoTumble/Long: ""
*Duplex DuplexTumble/Short: ""
*CloseUI: *Duplex
)ppd";

void setLastError(int status) {
    using Setter = void (*)(int, const char*, int);
    static const auto set =
        reinterpret_cast<Setter>(dlsym(dlopen("libcups.so.2", RTLD_NOW), "_cupsSetError"));
    set(status, "", 0);
}

}  // namespace

InstalledPrinter::InstalledPrinter(const QStringList& printers) {
    installed = this;
    for (const QString& printer : printers) names << printer.toLocal8Bit();
    for (QByteArray& name : names)
        destinations.append({name.data(), nullptr, destinations.isEmpty(), 0, nullptr});
}
InstalledPrinter::~InstalledPrinter() {
    installed = nullptr;
    destinations.clear();
    names.clear();
}

// They take the place of the print system's own in the whole test program.
extern "C" {
int cupsGetDests(Destination** found) {
    *found = destinations.data();
    return int(destinations.size());
}
void cupsFreeDests(int, Destination*) {}
Destination* cupsGetNamedDest(void*, const char* name, const char*) {
    for (Destination& destination : destinations)
        if (name ? qstrcmp(name, destination.name) == 0 : destination.isDefault) return &destination;
    return nullptr;
}
const char* cupsGetPPD(const char*) {
    static QByteArray path;
    QTemporaryFile file;
    file.setAutoRemove(false);  // whoever asks removes it
    if (!installed || !file.open() || file.write(kDescription) < 0) return nullptr;
    path = file.fileName().toLocal8Bit();
    return path.constData();
}
int cupsPrintFile(const char* printer, const char* path, const char* title, int optionCount,
                  Option* options) {
    InstalledPrinter::Job job{QString::fromLocal8Bit(printer), QString::fromLocal8Bit(title), {}, {}};
    for (int i = 0; i < optionCount; ++i)
        job.options << QString("%1=%2").arg(options[i].name, options[i].value);
    QFile file(QString::fromLocal8Bit(path));
    if (file.open(QFile::ReadOnly)) job.pdf = file.readAll();
    constexpr int ok = 0, notAcceptingJobs = 0x506;
    const bool isTaken = installed && installed->takes(job);
    setLastError(isTaken ? ok : notAcceptingJobs);
    if (isTaken) installed->jobs << job;
    return isTaken;
}
}
