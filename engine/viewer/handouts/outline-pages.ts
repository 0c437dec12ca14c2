// A deck's outline on paper.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { Scene, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emptyPage, type Paper } from './handout-pages.ts';
import { deckOutline } from './outline.ts';
import { type ColumnParagraph, columnLines, linesByPage, placeLines } from './text-column.ts';

const margin = 54;
const [titleSize, textSize] = [14, 11];
const [titleIndent, levelIndent] = [24, 18];

const font = (size: number, bold = false): SceneFont => ({
  family: 'Calibri',
  size,
  color: '#000000',
  ...(bold && { bold }),
});

/** All pages, at least one. */
export function outlinePages(deck: DeckModel, paper: Paper, measure: TextMeasurer): Scene[] {
  const width = paper.width - 2 * margin;
  const room = paper.height - 2 * margin;
  // Wrapping comes first, because pages are filled by whole lines. A deck without slides still
  // gives one empty page.
  const pages = linesByPage(columnLines(paragraphsOf(deck), width, measure), room);
  return pages.map(page => emptyPage(paper, placeLines(page, margin, margin)));
}

/**
 * Indents count from the column's left edge: level 0 stands at 24 + 18 = 42 points, level 1 at 60.
 * Wrapped lines get the same indent, so they begin beneath the bullet, which is part of the text.
 * The first title has no space above it, which keeps it at the top margin.
 */
const paragraphsOf = (deck: DeckModel): ColumnParagraph[] =>
  deckOutline(deck).flatMap(({ number, title, lines }, index) => [
    {
      runs: [{ text: `${number}\t${title}`, font: font(titleSize, true) }],
      indent: 0,
      spaceBefore: index === 0 ? 0 : titleSize,
    },
    ...lines.map(({ text, level }) => ({
      runs: [{ text: `• ${text}`, font: font(textSize) }],
      indent: titleIndent + levelIndent * (level + 1),
      spaceBefore: 2,
    })),
  ]);
