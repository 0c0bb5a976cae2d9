#pragma once

#include "foundation/text/string_utils.h"
#include "tests/support/command_output.h"

#include <algorithm>
#include <string>
#include <vector>

#include <gtest/gtest.h>

// A PDF file as other programs read it; the test fails when qpdf has anything to say against it. Positions are points
// from the top left corner of a page.
struct PdfFile {
    struct Word {
        std::string text;
        double left, top, right, bottom;
    };
    struct Page {
        double width, height;
        std::vector<Word> words; // line by line from the top, each from the left

        // The first word that begins so; the test fails without one.
        Word Find(const std::string &start) const {
            for (const Word &word : words) {
                if (word.text.starts_with(start)) {
                    return word;
                }
            }
            ADD_FAILURE() << start << " isn't on the page";
            return {};
        }
    };

    std::string path;
    std::vector<Page> pages;

    explicit PdfFile(const std::string &fileName) : path(fileName) {
        EXPECT_EQ(OutputOf("qpdf --check '" + path + "'").find("WARNING"), std::string::npos);
        for (const std::string &line : Utils::SplitString(OutputOf("pdftotext -bbox '" + path + "' -"), '\n', true)) {
            const auto number = [&line](int n) {
                return Utils::LeadingDouble(Utils::GetDelimitedField(line, 2 * n + 1, '"'));
            };
            if (line.starts_with("<page ")) {
                pages.push_back({number(0), number(1)});
            } else if (line.starts_with("<word ")) {
                const std::size_t start = line.find('>') + 1;
                pages.back().words.push_back({Unescaped(line.substr(start, line.rfind('<') - start)), number(0),
                                              number(1), number(2), number(3)});
            }
        }
        for (Page &page : pages) {
            SortIntoLines(page.words);
        }
    }

    // The words of all pages without blanks, but for those in a band of that height at the top and the bottom.
    std::string Letters(double band = 0) const {
        std::string letters;
        for (const Page &page : pages) {
            for (const Word &word : page.words) {
                const double middle = (word.top + word.bottom) / 2;
                letters += middle > band && middle < page.height - band ? word.text : "";
            }
        }
        return letters;
    }

    // "page 2: A over B" for the first two words that cover each other; empty when none do.
    std::string FindOverlap() const {
        constexpr double Touch = 0.5;
        for (std::size_t number = 0; number < pages.size(); ++number) {
            const std::vector<Word> &words = pages[number].words;
            for (auto a = words.begin(); a != words.end(); ++a) {
                for (auto b = a + 1; b != words.end(); ++b) {
                    if (std::min(a->right, b->right) - std::max(a->left, b->left) > Touch &&
                        std::min(a->bottom, b->bottom) - std::max(a->top, b->top) > Touch) {
                        return "page " + std::to_string(number + 1) + ": " + a->text + " over " + b->text;
                    }
                }
            }
        }
        return {};
    }

  private:
    static std::string Unescaped(std::string text) {
        const char *const entities[][2] = {
            {"&lt;", "<"}, {"&gt;", ">"}, {"&quot;", "\""}, {"&apos;", "'"}, {"&amp;", "&"}};
        for (const auto &[entity, character] : entities) {
            text = Utils::ReplaceText(text, entity, character);
        }
        return text;
    }

    static void SortIntoLines(std::vector<Word> &words) {
        std::ranges::sort(words, {}, &Word::bottom);
        for (auto first = words.begin(); first != words.end();) {
            const auto end =
                std::find_if(first, words.end(), [&](const Word &w) { return w.bottom > first->bottom + 3; });
            std::ranges::sort(first, end, {}, &Word::left);
            first = end;
        }
    }
};
