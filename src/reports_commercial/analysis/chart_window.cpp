#include "reports_commercial/analysis/chart_window.h"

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
    explicit TFRMGRACONFIGURA(Chart& shown) : Form(Close), chart(shown) {
        setWindowTitle("Parâmetros para apresentação do gráfico");
        letEscapeClose();
        body().cells(CHK3D, "Profundidade :", TXTPROF3D);
        body().cells(CHKCOMGRIDE, "No. de linhas :", TXTTAMGRIDE);
        body().group("Cabeçalhos").row(CHKTITULOYLEFT, CHKTITULOXBOTTOM);
        body().group("Cor de Fundo").row("Inicial", TXTINICIO, "Final", TXTFINAL);
        body().group("Cor").add(CMBOPCAOCOR);
        TXTTAMGRIDE.setToolTip("0: automático");
        for (const ChartSeries& series : chart.series) CMBOPCAOCOR.addItem(series.title);
        connect(&CMBOPCAOCOR, &QComboBox::activated, this,
                [this](int series) { chooseColour(chart.series[series].colour); });
    }

    void edit() {
        const std::pair<QCheckBox&, bool&> switches[] = {{CHK3D, chart.is3D},
                                                         {CHKCOMGRIDE, chart.hasGrid},
                                                         {CHKTITULOYLEFT, chart.hasLeftAxis},
                                                         {CHKTITULOXBOTTOM, chart.hasBottomAxis}};
        for (const auto& [box, isOn] : switches) box.setChecked(isOn);
        TXTPROF3D.SetASINTEGER(chart.depth);
        TXTTAMGRIDE.SetASINTEGER(chart.gridLines);
        exec();
        for (const auto& [box, isOn] : switches) isOn = box.isChecked();
        chart.depth = std::max(TXTPROF3D.ASINTEGER(), 1);
        chart.gridLines = TXTTAMGRIDE.ASINTEGER();
    }

    Chart& chart;
    CONTROL(QCheckBox, CHK3D, "Visão 3D");
    CONTROL(TZNGETINTEGER, TXTPROF3D, 2);
    CONTROL(QCheckBox, CHKCOMGRIDE, "Gride");
    CONTROL(TZNGETINTEGER, TXTTAMGRIDE, 2);
    CONTROL(QCheckBox, CHKTITULOYLEFT, "Título Y (esquerda)");
    CONTROL(QCheckBox, CHKTITULOXBOTTOM, "Título X (abaixo)");
    CONTROL(ColourButton, TXTINICIO, chart.KCOREMBAIXO);
    CONTROL(ColourButton, TXTFINAL, chart.KCOREMCIMA);
    CONTROL(ChoiceBox, CMBOPCAOCOR);
};

QStringList statisticsOf(const Chart& chart) {
    using Values = const QList<double>&;
    const auto line = [&](const QString& label, const auto& figure) {
        QString text = label.leftJustified(10);
        for (const ChartSeries& series : chart.series)
            text += "  " + numberInColumn(figure(series.values), "@E 999,999,999.99");
        return label.size() > 10 ? text.remove(label.size(), 1) : text;  // a salesman's code may have 11
    };
    QStringList lines;
    for (qsizetype point = 0; point < chart.labels.size(); ++point)
        lines << line(chart.labels[point], [point](Values values) { return values[point]; });
    return lines << QString() << line("Menor", [](Values values) { return std::ranges::min(values); })
                 << line("Maior", [](Values values) { return std::ranges::max(values); })
                 << line("Média", [](Values values) {
                        return std::accumulate(values.begin(), values.end(), 0.0) / double(values.size());
                    });
}

struct TFRMGRAESTATISTICAS : Form {
    explicit TFRMGRAESTATISTICAS(const Chart& chart) : Form(Close) {
        setWindowTitle("Estatística das Séries apresentadas no gráfico");
        Panel group = body().group("Séries");
        group.add(LBLSERIES);
        group.add(LBXSERIES);
        LBXSERIES.setLines(statisticsOf(chart));
        LBLSERIES.setText(chart.series[0].title);
        if (chart.series.size() == 1) return;
        LBLSERIES.setFont(LBXSERIES.font());
        LBLSERIES.setText(QString(11, ' ') + chart.series[0].title.rightJustified(15) + " " +
                          chart.series[1].title.rightJustified(15));
    }

    CONTROL(QLabel, LBLSERIES);
    CONTROL(ListBox, LBXSERIES, 46, 17);
};

class ChartView : public QWidget {
  public:
    explicit ChartView(const Chart& shown) : chart(shown) {
        setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
        setMinimumSize(640, 320);
    }
    QSize sizeHint() const override { return {1060, 560}; }

    Chart chart;

  protected:
    void paintEvent(QPaintEvent*) override {
        QPainter painter(this);
        paintChart(painter, size(), chart);
    }
};

struct TFRMGRAGRAFICO : Form {
    TFRMGRAGRAFICO(const QString& caption, const Chart& chart)
        : Form(Close), oCHART(adopt(*new ChartView(chart), "oCHART")) {
        setWindowTitle(caption);
        letEscapeClose();
        body().add(oCHART);
        body().row("Gráfico :", CMBTIPO, LBLZOOM, SCRZOOM);
        actions(BTNCONFIGURA, BTNESTATISTICAS, BTNIMPRIMIR, BTNSALVAR);
        LBLZOOM.setAlignment(Qt::AlignRight | Qt::AlignVCenter);
        SCRZOOM.setRange(0, 500);
        SCRZOOM.setValue(chart.zoom);
        SCRZOOM.setMinimumWidth(280);
        SCRZOOM.setFocusPolicy(Qt::StrongFocus);
        connect(&CMBTIPO, &QComboBox::currentIndexChanged, this, &TFRMGRAGRAFICO::DESENHA_GRAFICO);
        connect(&SCRZOOM, &QScrollBar::valueChanged, this, &TFRMGRAGRAFICO::DESENHA_GRAFICO);
        connect(&BTNCONFIGURA, &QPushButton::clicked, this, [this] {
            TFRMGRACONFIGURA(oCHART.chart).edit();
            DESENHA_GRAFICO();
        });
        connect(&BTNESTATISTICAS, &QPushButton::clicked, this,
                [this] { TFRMGRAESTATISTICAS(oCHART.chart).exec(); });
        connect(&BTNIMPRIMIR, &QPushButton::clicked, this, &TFRMGRAGRAFICO::print);
        connect(&BTNSALVAR, &QPushButton::clicked, this, &TFRMGRAGRAFICO::save);
    }

    void DESENHA_GRAFICO() {
        oCHART.chart.kind = Chart::Kind(CMBTIPO.currentIndex());
        oCHART.chart.zoom = SCRZOOM.value();
        LBLZOOM.setEnabled(oCHART.chart.is3D);
        SCRZOOM.setEnabled(oCHART.chart.is3D);
        oCHART.update();
    }

    void print() {
        if (SIM_NAO("Esta opção irá emitir o Gráfico no modo em que esta na tela .\r\n"
                    "Portanto, posicione a folha na impressora e confirme: ",
                    "Deseja Imprimir ? ") &&
            VERIFICAsePRINTEROK())
            sendToPrinter(chartPage(windowTitle(), oCHART.chart, oCHART.size()));
    }

    void save() {
        const QString path =
            DIALOGO_GRAVAR_ARQUIVO(arqtipoBMP, "GRAFICO.BMP", "Informe o local e o nome do arquivo");
        if (path.isEmpty()) return;
        QBuffer bitmap;
        if (!pictureOf(oCHART.chart, oCHART.size(), 2).save(&bitmap, "BMP") ||
            !files::writeFile(path, bitmap.data()))
            APRESENTA_KMENSdeERROcriacaoARQUIVO(path);
    }

    ChartView& oCHART;
    CONTROL(ChoiceBox, CMBTIPO, QStringList{"Barras", "Linhas", "Pontos", "Área"});  // as Chart::Kind
    CONTROL(QLabel, LBLZOOM, "Zoom");
    CONTROL(QScrollBar, SCRZOOM, Qt::Horizontal);
    CONTROL(Button, BTNCONFIGURA, "&Configurar", "configure");
    CONTROL(Button, BTNESTATISTICAS, "&Estatísticas", "view-statistics");
    CONTROL(Button, BTNIMPRIMIR, "&Imprimir", "document-print");
    CONTROL(Button, BTNSALVAR, "&Salvar", "document-save");
};

}  // namespace

void showChartWindow(const QString& caption, const Chart& chart) {
    TFRMGRAGRAFICO(caption, chart).exec();
}

PageDocument chartPage(const QString& title, const Chart& chart, QSize size) {
    constexpr double kMargin = 15;
    constexpr int kSharpness = 3;  // some 300 dots to the inch
    PageDocument document(title, {.landscape = true});
    const QRectF sheet({}, document.layout().pageSize());
    document.addPage().picture(sheet.adjusted(kMargin, kMargin, -kMargin, -kMargin),
                               pictureOf(chart, size, kSharpness));
    return document;
}
