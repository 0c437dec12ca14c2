// While a header or footer is open, each page shows where they end, and which of them it has.
import { isLinked } from '#docx/edit/sections/headers/header-setup.ts';
import type { LaidPage } from '#docx/layout/page.ts';
import { storyKind } from '#docx/layout/pages/page-box.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { StoryKind, WordSection } from '#docx/model/section.ts';
import { tr } from '#types/tr.ts';
import { pixelsPerPoint } from '#types/units.ts';

/**
 * `odd` is no kind of story: it only names the default one where odd and even pages differ, so
 * that the label says which pages it serves.
 */
const names: Readonly<Record<StoryKind | 'odd', readonly [header: string, footer: string]>> = {
  default: [tr('Header'), tr('Footer')],
  first: [tr('First Page Header'), tr('First Page Footer')],
  even: [tr('Even Page Header'), tr('Even Page Footer')],
  odd: [tr('Odd Page Header'), tr('Odd Page Footer')],
};

/** The parts of a section's headers and footers. */
export const marginParts = ({ headers, footers }: Pick<WordSection, 'headers' | 'footers'>) =>
  new Set<string | undefined>(
    [...Object.values(headers), ...Object.values(footers)].map(story => story?.part),
  );

const color = '#5b6b80';
const height = 18;

/** The context stands on the page's top left corner, in pixels at 100 %; `index` is that of the page's section. */
export function paintMarginEdges(
  context: CanvasRenderingContext2D,
  document: WordDocumentModel,
  page: LaidPage,
  index: number,
): void {
  const { top, bottom } = page.section.page;
  const lines = pageLines(page);
  const ends = lines.filter(line => line.story?.kind === 'header');
  const begins = lines.filter(line => line.story?.kind === 'footer');
  // Margins may be negative, so their size counts. A header that reaches below the margin moves
  // the edge down: with a top of 72 and a last line at 70 that is 14 high, it is 84. Without
  // header lines the margin alone decides.
  const above = Math.max(Math.abs(top), ...ends.map(({ y, placed }) => y + placed.line.height));
  // The same from below: on a page 792 high with a bottom of 72 the edge is 720, or 700 if a
  // footer line begins there.
  const below = Math.min(page.height - Math.abs(bottom), ...begins.map(({ y }) => y));
  const isOneOfMany = (document.sections?.length ?? 1) > 1;
  const section = isOneOfMany ? ` – ${tr('Section {number}', { number: index + 1 })}` : '';
  const kind = storyKind(document, page);
  const [header, footer] = names[kind === 'default' && document.differentOddEvenPages ? 'odd' : kind];
  context.save();
  context.strokeStyle = color;
  context.font = '11px Inter, sans-serif';
  context.textBaseline = 'middle';
  for (const [edge, label, under, side] of [
    [above, header, -1, 'header'],
    [below, footer, 1, 'footer'],
  ] as const) {
    // The half pixel lets a line one pixel wide fill a single row at 100 % instead of blurring
    // over two.
    const y = Math.round(edge * pixelsPerPoint) + 0.5;
    context.setLineDash([4, 3]);
    context.beginPath();
    context.moveTo(0, y);
    context.lineTo(page.width * pixelsPerPoint, y);
    context.stroke();
    const text = label + section;
    const width = context.measureText(text).width + 12;
    context.fillStyle = '#e8edf4';
    // The label touches the line from the margin's side: with y at 112.5 the header's box spans
    // 94.5 to 112.5, the footer's 112.5 to 130.5.
    context.fillRect(8, under > 0 ? y : y - height, width, height);
    context.fillStyle = color;
    context.fillText(text, 14, y + (under * height) / 2);
    // The first section has none before it to share with. `kind` is still the story's own here,
    // never `odd`.
    if (index === 0 || !isLinked(document, { section: index, side, kind })) continue;
    const shared = tr('Same as Previous');
    // 12 of the 20 pixels are the box's padding, so it ends 8 before the page's right edge.
    const from = page.width * pixelsPerPoint - context.measureText(shared).width - 20;
    context.fillStyle = '#e8edf4';
    context.fillRect(from, under > 0 ? y : y - height, context.measureText(shared).width + 12, height);
    context.fillStyle = color;
    context.fillText(shared, from + 6, y + (under * height) / 2);
  }
  context.restore();
}
