// The text of a deck as an outline: each slide's number and title, then what its placeholders say.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Scene, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emptyPage, type Paper } from './handout-pages.ts';
import { type ColumnLine, type ColumnParagraph, columnLines, placeLines } from './text-column.ts';

const margin = 54;
const [titleSize, textSize] = [14, 11];
const [titleIndent, levelIndent] = [24, 18];

const titles = new Set(['TITLE', 'CENTER_TITLE']);
const bodies = new Set(['BODY', 'OBJECT', 'SUBTITLE']);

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
  const lines = columnLines(paragraphsOf(deck), width, measure);
  // Starting with one empty page keeps `at(-1)` defined and gives a deck without text lines a
  // page.
  const pages: ColumnLine[][] = [[]];
  let filled = 0;
  for (const line of lines) {
    // A line taller than the whole room still goes on a page of its own; without the check on
    // `filled` an empty page would come before it.
    if (filled + line.height > room && filled > 0) {
      pages.push([]);
      filled = 0;
    }
    pages.at(-1)!.push(line);
    filled += line.height;
  }
  return pages.map(page => emptyPage(paper, placeLines(page, margin, margin)));
}

function paragraphsOf({ slides, firstSlideNum }: DeckModel): ColumnParagraph[] {
  return slides.flatMap(({ index, shapes }) => {
    // Shapes keep their order in the slide, whichever of the given kinds they have; a shape
    // without a placeholder type matches neither set.
    const textOf = (kinds: ReadonlySet<string>) =>
      shapes.filter(shape => kinds.has(shape.placeholderType ?? '')).flatMap(linesOf);
    const title = textOf(titles)
      .map(line => line.text)
      .join(' ');
    // The heading is there even for a slide without a title, so each slide shows at least its
    // number. Body text of level 0 is indented by 24 + 18 = 42, level 1 by 60.
    return [
      {
        runs: [{ text: `${index + firstSlideNum}\t${title}`, font: font(titleSize, true) }],
        indent: 0,
        spaceBefore: index === 0 ? 0 : titleSize,
      },
      ...textOf(bodies).map(({ text, level }) => ({
        runs: [{ text: `• ${text}`, font: font(textSize) }],
        indent: titleIndent + levelIndent * (level + 1),
        spaceBefore: 2,
      })),
    ];
  });
}

/**
 * Vertical tabs become spaces before trimming, so a line made of them alone counts as empty and
 * gets no bullet.
 */
const linesOf = ({ textLines = [] }: SlideShape) =>
  textLines
    .map(({ text, level }) => ({ text: text.replaceAll('\v', ' ').trim(), level }))
    .filter(line => line.text);
