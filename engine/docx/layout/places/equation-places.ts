// Carets within the equations of a page, and the equation at a point.
import type { EquationPart } from '#docx/layout/text/layout-run.ts';
import type { WordPages } from '#docx/layout/word-pages.ts';
import { caretReach } from '#math/layout/math-box.ts';
import type { MathStop } from '#math/model/math-node.ts';
import { mapBox } from '#painting/scene/affine.ts';
import { shownOffset, storedParagraphs, storedPlace } from './joined-text.ts';
import { type PageLine, pageLines, type StoryPlace } from './page-lines.ts';
import { inPlane, isSameStory, type Point } from './pointed-text.ts';
import { type CaretBox, lineOf, type TextPosition } from './text-places.ts';

export interface EquationCaret extends CaretBox, MathStop {
  /** Nothing is drawn there although something may be written. */
  readonly isQuiet?: boolean;
}

/** Every place in the equation that stands at a position, in the order in which it is drawn. */
export function equationCarets(pages: WordPages, position: TextPosition, near = 0): readonly EquationCaret[] {
  const begin = lineOf(pages, position, near);
  const { part, address } = position.paragraph;
  const carets: EquationCaret[] = [];
  for (let page = begin?.page ?? pages.count; page < pages.count; page++) {
    const lines = pageLines(pages.page(page)).filter(({ placed }) =>
      storedParagraphs(placed.paragraph).some(each => each.address === address && each.part === part),
    );
    const own = lines.flatMap(line =>
      caretsOn(line, shownOffset(line.placed.paragraph, address, position.offset), page),
    );
    if (own.length === 0 && carets.length > 0) break;
    carets.push(...own);
  }
  return carets;
}

interface PlacedPart {
  readonly equation: EquationPart;
  /** From the left edge of the line's column. */
  readonly x: number;
  readonly width: number;
}

const partsOn = ({ placed }: PageLine): readonly PlacedPart[] =>
  placed.line.runs.flatMap(({ run: { equation }, x, width }) => (equation ? [{ equation, x, width }] : []));

function caretsOn(line: PageLine, offset: number, page: number): readonly EquationCaret[] {
  const baseline = line.y + line.placed.line.baseline;
  return partsOn(line)
    .filter(({ equation }) => equation.offset === offset)
    .flatMap(({ equation, x: left }) =>
      equation.carets.map(({ x, y, size, ...stop }) => {
        const top = baseline + y - caretReach.above * size;
        const height = (caretReach.above + caretReach.below) * size;
        const box = { x: line.x + left + x, y: top, width: 0, height };
        return { ...stop, page, ...(line.plane ? mapBox(line.plane, box) : box) };
      }),
    );
}

/** The equation at a point of a page, among those of the open story. */
export function equationAt(
  pages: WordPages,
  page: number,
  point: Point,
  story?: StoryPlace,
): TextPosition | undefined {
  for (const line of pageLines(pages.page(page))) {
    if (!isSameStory(line.story, story)) continue;
    const { x, y } = inPlane(line, point);
    if (y < line.y || y > line.y + line.placed.line.height) continue;
    const found = partsOn(line).find(part => x >= line.x + part.x && x <= line.x + part.x + part.width);
    if (found) return storedPlace(line.placed.paragraph, found.equation.offset);
  }
  return undefined;
}
