#include "platform/ui/sounds.h"

#include <QDir>
#include <QFile>
#include <QGuiApplication>
#include <QProcess>
#include <QTemporaryDir>
#include <QtEndian>
#include <cmath>

#include "platform/files/stored_path.h"

namespace {

struct Tone {
    int hertz, milliseconds;  // 0 hertz: a pause
};

QList<Tone> tonesOf(Sound sound) {
    switch (sound) {
        case Sound::Error:
            return {{87, 175}, {0, 30}, {40, 335}};
        case Sound::Success:
            return {{261, 65}, {0, 30}, {392, 345}};
        case Sound::Finish:
            return {{800, 80}, {0, 30},   {800, 80}, {0, 30},  {800, 80},
                    {0, 30},   {800, 80}, {0, 30},   {800, 80}};
        case Sound::Hint:
            return {{200, 150}, {0, 30}, {300, 300}};
        case Sound::Question:
            break;
    }
    return {{200, 135}};
}

// The tones as a wave file of one channel with 16 bits.
QByteArray waveOf(const QList<Tone>& tones) {
    constexpr int Rate = 22050;
    QByteArray samples;
    auto add16 = [](QByteArray& to, int value) {
        const qint16 little = qToLittleEndian(qint16(value));
        to.append(reinterpret_cast<const char*>(&little), 2);
    };
    auto add32 = [](QByteArray& to, int value) {
        const qint32 little = qToLittleEndian(qint32(value));
        to.append(reinterpret_cast<const char*>(&little), 4);
    };
    for (const Tone& tone : tones) {
        const int count = Rate * tone.milliseconds / 1000;
        for (int i = 0; i < count; ++i) {
            // Small speakers hardly play the low tones: the odd overtones of a soft square make them audible.
            const double phase = 2 * M_PI * tone.hertz * i / Rate;
            const double wave = std::sin(phase) + std::sin(3 * phase) / 3 + std::sin(5 * phase) / 5;
            const double fade = std::min({1.0, i / 100.0, (count - i) / 100.0});  // no clicks at the ends
            add16(samples, int(6000 * wave * fade));
        }
    }
    QByteArray file = "RIFF";
    add32(file, 36 + int(samples.size()));
    file += "WAVEfmt ";
    add32(file, 16);
    add16(file, 1);
    add16(file, 1);
    add32(file, Rate);
    add32(file, 2 * Rate);
    add16(file, 2);
    add16(file, 16);
    file += "data";
    add32(file, int(samples.size()));
    return file + samples;
}

}  // namespace

void playSound(Sound sound) {
    if (!areSoundsWanted || QGuiApplication::platformName() == "offscreen") return;
    QString path = sound == Sound::Finish ? files::hostPath("ENCERRA.WAV") : QString();
    if (path.isEmpty() || !QFile::exists(path)) {
        static const QTemporaryDir folder;
        path = folder.filePath(QString::number(int(sound)) + ".wav");
        if (!QFile::exists(path)) {
            QFile file(path);
            if (!file.open(QIODevice::WriteOnly)) return;
            file.write(waveOf(tonesOf(sound)));
        }
    }
    // A process of its own plays on while the program goes on, or ends.
    QProcess player;
    player.setProgram("aplay");
    player.setArguments({"-q", path});
    player.setStandardOutputFile(QProcess::nullDevice());
    player.setStandardErrorFile(QProcess::nullDevice());
    player.startDetached();
}
