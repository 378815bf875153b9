#include "reports_commercial/analysis/diagram_window.h"

#include <QBuffer>
#include <QColorDialog>
#include <QPainter>
#include <QScrollBar>
#include <numeric>

#include "framework/reports/report_totals.h"
#include "framework/reports/text_report.h"
#include "framework/ui/input_controls.h"
#include "framework/ui/messages.h"
#include "framework/ui/printer_check.h"
#include "platform/files/file_operations.h"
#include "platform/ui/form.h"

namespace {

void chooseColour(QColor& colour) {
    QColorDialog dialog;
    dialog.setOption(QColorDialog::DontUseNativeDialog);
    dialog.setCurrentColor(colour);
    if (dialogs::run(dialog) == QDialog::Accepted) colour = dialog.currentColor();
}

// Shows a colour, and lets the user choose another.
class ColourButton : public QPushButton {
  public:
    explicit ColourButton(QColor& colour) : m_colour(colour) {
        setCursor(Qt::PointingHandCursor);
        setAutoDefault(false);
        setFixedWidth(80);
        connect(this, &QPushButton::clicked, this, [this] {
            chooseColour(m_colour);
            update();
        });
    }

  protected:
    void paintEvent(QPaintEvent* event) override {
        QPushButton::paintEvent(event);
        QPainter painter(this);
        painter.setPen(Qt::gray);
        painter.setBrush(m_colour);
        painter.drawRect(rect().adjusted(5, 5, -6, -6));
    }

  private:
    QColor& m_colour;
};

struct TFRMGRACONFIGURA : Form {
    explicit TFRMGRACONFIGURA(Diagram& shown) : Form(Close), diagram(shown) {
        setWindowTitle("Parâmetros para apresentação do gráfico");
        letEscapeClose();
        body().cells(CHK3D, "Profundidade :", TXTPROF3D);
        body().cells(CHKCOMGRIDE, "No. de linhas :", TXTTAMGRIDE);
        body().group("Cabeçalhos").row(CHKTITULOYLEFT, CHKTITULOXBOTTOM);
        body().group("Cor de Fundo").row("Inicial", TXTINICIO, "Final", TXTFINAL);
        body().group("Cor").add(CMBOPCAOCOR);
        TXTTAMGRIDE.setToolTip("0: automático");
        for (const DiagramSeries& series : diagram.series) CMBOPCAOCOR.addItem(series.title);
        connect(&CMBOPCAOCOR, &QComboBox::activated, this,
                [this](int series) { chooseColour(diagram.series[series].colour); });
    }

    void edit() {
        const std::pair<QCheckBox&, bool&> switches[] = {{CHK3D, diagram.is3D},
                                                         {CHKCOMGRIDE, diagram.hasGrid},
                                                         {CHKTITULOYLEFT, diagram.hasLeftAxis},
                                                         {CHKTITULOXBOTTOM, diagram.hasBottomAxis}};
        for (const auto& [box, isOn] : switches) box.setChecked(isOn);
        TXTPROF3D.SetASINTEGER(diagram.depth);
        TXTTAMGRIDE.SetASINTEGER(diagram.gridLines);
        exec();
        for (const auto& [box, isOn] : switches) isOn = box.isChecked();
        diagram.depth = std::max(TXTPROF3D.ASINTEGER(), 1);
        diagram.gridLines = TXTTAMGRIDE.ASINTEGER();
    }

    Diagram& diagram;
    CONTROL(QCheckBox, CHK3D, "Visão 3D");
    CONTROL(TZNGETINTEGER, TXTPROF3D, 2);
    CONTROL(QCheckBox, CHKCOMGRIDE, "Gride");
    CONTROL(TZNGETINTEGER, TXTTAMGRIDE, 2);
    CONTROL(QCheckBox, CHKTITULOYLEFT, "Título Y (esquerda)");
    CONTROL(QCheckBox, CHKTITULOXBOTTOM, "Título X (abaixo)");
    CONTROL(ColourButton, TXTINICIO, diagram.KCOREMBAIXO);
    CONTROL(ColourButton, TXTFINAL, diagram.KCOREMCIMA);
    CONTROL(ChoiceBox, CMBOPCAOCOR);
};

QStringList statisticsOf(const Diagram& diagram) {
    using Values = const QList<double>&;
    const auto line = [&](const QString& label, const auto& figure) {
        QString text = label.leftJustified(10);
        for (const DiagramSeries& series : diagram.series)
            text += "  " + numberInColumn(figure(series.values), "@E 999,999,999.99");
        return label.size() > 10 ? text.remove(label.size(), 1) : text;  // a salesman's code may have 11
    };
    QStringList lines;
    for (qsizetype point = 0; point < diagram.labels.size(); ++point)
        lines << line(diagram.labels[point], [point](Values values) { return values[point]; });
    return lines << QString() << line("Menor", [](Values values) { return std::ranges::min(values); })
                 << line("Maior", [](Values values) { return std::ranges::max(values); })
                 << line("Média", [](Values values) {
                        return std::accumulate(values.begin(), values.end(), 0.0) / double(values.size());
                    });
}

struct TFRMGRAESTATISTICAS : Form {
    explicit TFRMGRAESTATISTICAS(const Diagram& diagram) : Form(Close) {
        setWindowTitle("Estatística das Séries apresentadas no gráfico");
        Panel group = body().group("Séries");
        group.add(LBLSERIES);
        group.add(LBXSERIES);
        LBXSERIES.setLines(statisticsOf(diagram));
        LBLSERIES.setText(diagram.series[0].title);
        if (diagram.series.size() == 1) return;
        LBLSERIES.setFont(LBXSERIES.font());
        LBLSERIES.setText(QString(11, ' ') + diagram.series[0].title.rightJustified(15) + " " +
                          diagram.series[1].title.rightJustified(15));
    }

    CONTROL(QLabel, LBLSERIES);
    CONTROL(ListBox, LBXSERIES, 46, 17);
};

class DiagramView : public QWidget {
  public:
    explicit DiagramView(const Diagram& shown) : diagram(shown) {
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
        setMinimumSize(640, 320);
    }
    QSize sizeHint() const override { return {1060, 560}; }

    Diagram diagram;

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        paintDiagram(painter, size(), diagram);
    }
};

struct TFRMGRAGRAFICO : Form {
    TFRMGRAGRAFICO(const QString& caption, const Diagram& diagram)
        : Form(Close), oCHART(adopt(*new DiagramView(diagram), "oCHART")) {
        setWindowTitle(caption);
        letEscapeClose();
        body().add(oCHART);
        body().row("Gráfico :", CMBTIPO, LBLZOOM, SCRZOOM);
        actions(BTNCONFIGURA, BTNESTATISTICAS, BTNIMPRIMIR, BTNSALVAR);
        LBLZOOM.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        SCRZOOM.setRange(0, 500);
        SCRZOOM.setValue(diagram.zoom);
        SCRZOOM.setMinimumWidth(280);
        SCRZOOM.setFocusPolicy(Qt::StrongFocus);
        connect(&CMBTIPO, &QComboBox::currentIndexChanged, this, &TFRMGRAGRAFICO::DESENHA_GRAFICO);
        connect(&SCRZOOM, &QScrollBar::valueChanged, this, &TFRMGRAGRAFICO::DESENHA_GRAFICO);
        connect(&BTNCONFIGURA, &QPushButton::clicked, this, [this] {
            TFRMGRACONFIGURA(oCHART.diagram).edit();
            DESENHA_GRAFICO();
        });
        connect(&BTNESTATISTICAS, &QPushButton::clicked, this,
                [this] { TFRMGRAESTATISTICAS(oCHART.diagram).exec(); });
        connect(&BTNIMPRIMIR, &QPushButton::clicked, this, &TFRMGRAGRAFICO::print);
        connect(&BTNSALVAR, &QPushButton::clicked, this, &TFRMGRAGRAFICO::save);
    }

    void DESENHA_GRAFICO() {
        oCHART.diagram.kind = Diagram::Kind(CMBTIPO.currentIndex());
        oCHART.diagram.zoom = SCRZOOM.value();
        LBLZOOM.setEnabled(oCHART.diagram.is3D);
        SCRZOOM.setEnabled(oCHART.diagram.is3D);
        oCHART.update();
    }

    void print() {
        if (SIM_NAO("Esta opção irá emitir o Gráfico no modo em que esta na tela .\r\n"
                    "Portanto, posicione a folha na impressora e confirme: ",
                    "Deseja Imprimir ? ") &&
            VERIFICAsePRINTEROK())
            sendToPrinter(diagramPage(windowTitle(), oCHART.diagram, oCHART.size()));
    }

    void save() {
        const QString path =
            DIALOGO_GRAVAR_ARQUIVO(arqtipoBMP, "GRAFICO.BMP", "Informe o local e o nome do arquivo");
        if (path.isEmpty()) return;
        QBuffer bitmap;
        if (!pictureOf(oCHART.diagram, oCHART.size(), 2).save(&bitmap, "BMP") ||
            !files::writeFile(path, bitmap.data()))
            APRESENTA_KMENSdeERROcriacaoARQUIVO(path);
    }

    DiagramView& oCHART;
    CONTROL(ChoiceBox, CMBTIPO, QStringList{"Barras", "Linhas", "Pontos", "Área"});  // as Diagram::Kind
    CONTROL(QLabel, LBLZOOM, "Zoom");
    CONTROL(QScrollBar, SCRZOOM, Qt::Horizontal);
    CONTROL(Button, BTNCONFIGURA, "&Configurar", "configure");
    CONTROL(Button, BTNESTATISTICAS, "&Estatísticas", "view-statistics");
    CONTROL(Button, BTNIMPRIMIR, "&Imprimir", "document-print");
    CONTROL(Button, BTNSALVAR, "&Salvar", "document-save");
};

}  // namespace

void showDiagramWindow(const QString& caption, const Diagram& diagram) {
    TFRMGRAGRAFICO(caption, diagram).exec();
}

PageDocument diagramPage(const QString& title, const Diagram& diagram, QSize size) {
    constexpr double kMargin = 15;
    constexpr int kSharpness = 3;  // some 300 dots to the inch
    PageDocument document(title, {.landscape = true});
    const QRectF sheet({}, document.layout().pageSize());
    document.addPage().picture(sheet.adjusted(kMargin, kMargin, -kMargin, -kMargin),
                               pictureOf(diagram, size, kSharpness));
    return document;
}
