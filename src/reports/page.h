#pragma once

/// The codes and measures of pages, in reports and in print jobs.
namespace App {

inline constexpr int ReportUnitsPerInch = 96;

enum class Orientation { Portrait = 0, Landscape = 1 };
/// Any other number counts as A4.
enum class PaperSize { A0 = 0, A1 = 1, A2 = 2, A3 = 3, A4 = 4 };
enum class Alignment { Left = 0, Centre = 1, Right = 2 };
enum class PageBreak { UnlessEmpty = 0, Always = 1 };
enum class PageNumberPlace { None = 0, Header = 1, Footer = 2 };

/// In report units, from the top left corner of the page.
struct PageRect {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;
};

} // namespace App
