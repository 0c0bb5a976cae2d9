// make_pdf MANUAL.md MANUAL.pdf: a manual on A4 pages. Its pictures are found from the folder of the Markdown file.

#include <algorithm>
#include <cstdio>
#include <utility>
#include <vector>

#include <QDir>
#include <QGuiApplication>
#include <QImage>
#include <QPdfWriter>
#include <QSaveFile>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextTable>

namespace {

constexpr double WidestPicture = 630; // the text's width, in the pixels of a screen
constexpr double PictureScale = 0.6;  // the letters in a window come out a little smaller than the text

int Fail(const QString &text) {
    std::fprintf(stderr, "make_pdf: %s\n", qUtf8Printable(text));
    return 1;
}

/// False for a picture that can't be read.
bool StyleFragment(QTextDocument &document, const QDir &folder, QTextCharFormat &format) {
    if (format.isImageFormat()) {
        const QString name = format.toImageFormat().name();
        const QImage picture(folder.filePath(name));
        document.addResource(QTextDocument::ImageResource, name, picture);
        format.setProperty(QTextFormat::ImageWidth, std::min(WidestPicture, picture.width() * PictureScale));
        return !picture.isNull();
    }
    if (format.isAnchor() && !format.anchorHref().startsWith("https:")) { // another file of the sources
        format = {};
    } else if (format.fontFixedPitch()) {
        format.setFontFamilies({"Liberation Mono"});
        format.setFontPointSize(9);
    }
    return true;
}

/// Returns the name of a picture that is missing.
QString StyleText(QTextDocument &document, const QDir &folder) {
    std::vector<std::pair<QTextCursor, QTextCharFormat>> runs; // changing one may join it with the next
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) {
        QTextBlockFormat paragraph = block.blockFormat();
        if (paragraph.headingLevel() > 0) {
            paragraph.setTopMargin(22);
            paragraph.setBottomMargin(4);
            QTextCursor(block).setBlockFormat(paragraph);
        }
        for (auto piece = block.begin(); !piece.atEnd(); ++piece) {
            QTextCursor run(&document);
            run.setPosition(piece.fragment().position());
            run.setPosition(run.position() + piece.fragment().length(), QTextCursor::KeepAnchor);
            runs.emplace_back(run, piece.fragment().charFormat());
        }
    }
    for (auto &[run, format] : runs) {
        if (!StyleFragment(document, folder, format)) {
            return format.toImageFormat().name();
        }
        run.setCharFormat(format);
    }
    return {};
}

void StyleTables(const QTextDocument &document) {
    for (QTextFrame *frame : document.rootFrame()->childFrames()) {
        if (auto *table = qobject_cast<QTextTable *>(frame)) {
            QTextTableFormat format = table->format();
            format.setBorder(0.5);
            format.setBorderBrush(Qt::gray);
            format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
            format.setCellSpacing(0);
            format.setCellPadding(4);
            format.setHeaderRowCount(1);
            table->setFormat(format);
        }
    }
}

} // namespace

int main(int argc, char **argv) {
    if (argc != 3) {
        return Fail("give the Markdown file and the PDF file");
    }
    const QFileInfo source(argv[1]);
    const QFileInfo target(argv[2]);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false"); // about the desktop, which a build hasn't
    const QGuiApplication application(argc, argv);

    QFile markdown(source.filePath());
    if (!markdown.open(QIODevice::ReadOnly)) {
        return Fail(source.filePath() + ": " + markdown.errorString());
    }
    QTextDocument document;
    document.setDefaultFont(QFont("Liberation Sans", 10));
    document.setIndentWidth(24);
    // Without HTML, or "<name>" in a text would swallow what follows.
    document.setMarkdown(markdown.readAll(), {QTextDocument::MarkdownDialectGitHub, QTextDocument::MarkdownNoHTML});
    if (const QString missing = StyleText(document, source.dir()); !missing.isEmpty()) {
        return Fail(source.filePath() + ": the picture " + missing + " can't be read");
    }
    StyleTables(document);

    QSaveFile file(target.filePath());
    if (QDir().mkpath(target.path()) && file.open(QIODevice::WriteOnly)) {
        QPdfWriter pdf(&file);
        pdf.setTitle(document.begin().text());
        pdf.setPageLayout({QPageSize(QPageSize::A4), QPageLayout::Portrait, {}}); // printing adds margins and numbers
        document.print(&pdf);
    }
    return file.commit() ? 0 : Fail(target.filePath() + ": " + file.errorString());
}
