#pragma once

#include <limits>

/// Texts and numbers that the whole program shares.
namespace App {

/// "No value" in numeric fields, series and coordinates; compared exactly.
inline constexpr double NullValue = -999999999.9;

inline constexpr int SmallestInt = std::numeric_limits<int>::min();
inline constexpr double Pi = 3.141592653589793;
inline constexpr double DegToRad = 0.017453292519943295;
inline constexpr double RadToDeg = 57.29577951308232;
inline constexpr double GradToRad = 0.015707963267948967;
inline constexpr double RadToGrad = 63.66197723675813;
/// The rounded value that geodetic parameter files have always been read with, not pi / 648000.
inline constexpr double ArcSecToRad = 4.8481368e-06;
inline constexpr double RadToArcSec = 206264.8067191503;
inline constexpr double MicrosecondsPerDay = 8.64e10;
inline constexpr double MicrosecondInDays = 1.0 / MicrosecondsPerDay;
inline constexpr double TenMillion = 10000000.0;

inline constexpr char MakerFullName[] = "Velkor Limited";
inline constexpr char MakerName[] = "Velkor";
inline constexpr char MakerWebSite[] = "https://www.velkor.example";
inline constexpr char MakerWebHost[] = "www.velkor.example";
inline constexpr char MakerWebLink[] = "<a href=\"https://www.velkor.example\">www.velkor.example</a>";
inline constexpr char MakerNameAndWebSite[] = "Velkor Limited - https://www.velkor.example";
inline constexpr char MakerSupportEmail[] = "support@velkor.example";
inline constexpr char MakerOfficeEmail[] = "office@velkor.example";
inline constexpr char MakerAddress[] = "Velkor Limited, Harbour Road 1";
inline constexpr char MakerPhone[] = "+00 000 000000";

/// Filters of file dialogs: description and masks. Join several to make a dialog's list:
/// `std::string(Filter::P1) + Filter::All`.
namespace Filter {
inline constexpr char P1[] = "P1 files|*p1*|";
inline constexpr char P2[] = "P2 files|*p2*|";
inline constexpr char P6[] = "P6 files|*p6*|";
inline constexpr char Px11[] = "Px11 files|*.??11|";
inline constexpr char SpsPoints[] = "SPS files|*.s;*.s??;*.r;*.r??|";
inline constexpr char Sps[] = "SPS files|*.s;*.s??;*.r;*.r??;*.x;*.x??|";
inline constexpr char Zip[] = "Zip files|*.zip|";
inline constexpr char Text[] = "Text files|*.txt|";
inline constexpr char Csv[] = "CSV files|*.csv|";
inline constexpr char RichText[] = "Rich Text Files|*.rtf|";
inline constexpr char Log[] = "Log files|*.log|";
inline constexpr char Config[] = "Config files|*.config|";
inline constexpr char Geo[] = "Geodetic parameter files|*.geo|";
inline constexpr char Dxf[] = "DXF files|*.dxf|";
inline constexpr char Shapefile[] = "Shapefiles|*.shp|";
inline constexpr char Graphics[] = "Graphics files|*.dxf;*.shp;|";
inline constexpr char Pdf[] = "PDF files|*.pdf|";
inline constexpr char Ads[] = "ADS files|*.ads|";
inline constexpr char All[] = "All files|*.*|";
inline constexpr char Image[] = "Image files|*.bmp;*.jpg;*.png;|";
inline constexpr char Ini[] = "INI files|*.ini|";
/// Has no closing "|": it can only stand last.
inline constexpr char ReportConfig[] = "Report configuration files|*.rep";
} // namespace Filter

} // namespace App
