// What lies over the pages: the selection, and what was searched for.
import { isCaret, ordered } from '#docx/edit/document/positions.ts';
import { leavesTables } from '#docx/edit/tables/grid/covered-rows.ts';
import { cellParagraphs, selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { storedParagraphs } from '#docx/layout/places/joined-text.ts';
import { pageLines } from '#docx/layout/places/page-lines.ts';
import { selectionBoxes } from '#docx/layout/places/text-places.ts';
import type { PagePoint } from '#pages/word/pages/page-stack.ts';
import type { PageMark } from '#pages/word/pages/page-view.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import type { Box } from '#types/scene.ts';

/**
 * `isSelectionAt` recognizes the selection's boxes by this color alone, so it has to differ from
 * the color of found text.
 */
const selectionColor = '#b9d3f4';
const foundColor = '#ffe58a';
const composedLine = 0.75;

/** A box for each line of the selection and of what a search found. */
export function pageMarks(view: WordWriting, page: number): readonly PageMark[] {
  // Two sources feed the marks, the selection and the search, and either may be absent. The
  // selection is drawn in one of three ways: as chosen cells, as text together with whole cells
  // where it leaves a table, or as plain text.
  const { selection, find, session } = view;
  // A selected object has handles; its colors stay as they are.
  const isSelected = !isCaret(selection) && !view.objects.shown;
  if (!isSelected && !find.isOpen) return [];
  const { document } = session;
  // Puts the ends in reading order, so that a selection drawn backwards gives the same marks.
  const { start, end } = ordered(selection);
  const cells = selectedCells(document, selection);
  const coversCells = isSelected && !cells && leavesTables(document, selection);
  const { pages } = view.pages;
  const onPage = pageLines(pages.page(page));
  // A laid out paragraph may be joined from several stored ones, and it has a line here for each
  // of its lines. The set leaves each stored paragraph once, so its boxes aren't drawn repeatedly.
  const shown = new Set(onPage.flatMap(line => storedParagraphs(line.placed.paragraph)));
  const isBetween = (index: number) => index >= start.paragraph && index <= end.paragraph;
  const inCells = cells && cellParagraphs(document, cells);
  // Chosen cells count by their own paragraphs, since a block of cells needn't be a run of
  // consecutive ones. A selection that leaves a table takes every cell between its ends. Otherwise
  // no cell is shaded as a whole.
  const covered = inCells ? (index: number) => inCells.has(index) : coversCells ? isBetween : undefined;
  const selected = covered ? cellMarks(view, page, covered) : [];
  // Text in these cells gets no boxes of its own, as the whole cell is shaded already. Cells
  // outside the selection are in the set too, which does no harm: `isBetween` has ruled them out
  // anyway.
  const inCoveredCells = new Set(
    coversCells ? onPage.filter(({ cell }) => cell).map(({ placed }) => placed.paragraph.source) : [],
  );
  const texts = [...shown].flatMap(source => {
    const boxes = (from: number, to: number, color: string) =>
      selectionBoxes(pages, page, source, from, to).map(box => ({ ...box, color }));
    const found = find.matchesIn(source).flatMap(match => boxes(match.start, match.end, foundColor));
    // Addresses are looked up only within the part of the open story. A paragraph of another part,
    // such as a header beside the open body, still shows what was found in it but never a
    // selection.
    const index = source.part === document.story.part ? document.indexOf(source.address) : undefined;
    if (index === undefined || !isSelected || cells || !isBetween(index) || inCoveredCells.has(source))
      return found;
    // From paragraph 3, offset 5, to paragraph 5, offset 2: paragraph 3 is marked from 5 to its
    // end, paragraph 4 entirely, and paragraph 5 from 0 to 2.
    const from = index === start.paragraph ? start.offset : 0;
    const to = index === end.paragraph ? end.offset : Number.POSITIVE_INFINITY;
    return [...found, ...boxes(from, to, selectionColor)];
  });
  return [...selected, ...texts];
}

/** A line below what an input method still holds. */
export function composedMarks(
  { session, typing, pages: { pages } }: WordWriting,
  page: number,
): readonly PageMark[] {
  // Nothing is drawn when no text is being composed, or when its paragraph is no longer in the
  // document.
  const { composed } = typing;
  const paragraph = composed && session.document.paragraph(composed.paragraph);
  if (!paragraph) return [];
  const source = { part: session.document.story.part, address: paragraph.id };
  // The line lies inside the lower edge of each text box: a box at 100 with a height of 14 gives a
  // line from 113.25 to 114.
  return selectionBoxes(pages, page, source, composed.start, composed.end).map(({ x, y, width, height }) => ({
    x,
    y: y + height - composedLine,
    width,
    height: composedLine,
    color: '#000',
  }));
}

/** Whether a point of a page lies on the selection's color. */
export const isSelectionAt = (view: WordWriting, { page, x, y }: PagePoint): boolean =>
  pageMarks(view, page).some(
    mark =>
      mark.color === selectionColor &&
      x >= mark.x &&
      x <= mark.x + mark.width &&
      y >= mark.y &&
      y <= mark.y + mark.height,
  );

/** Selected cells are shaded as a whole. */
function cellMarks(
  view: WordWriting,
  page: number,
  isSelected: (paragraph: number) => boolean,
): readonly PageMark[] {
  const { document } = view.session;
  // Every line of a cell carries the cell's box, and the set keeps the same object only once. A
  // cell with three lines is thus shaded by a single box.
  const boxes = new Set<Box>();
  for (const { placed, cell } of pageLines(view.pages.pages.page(page))) {
    const { part, address } = placed.paragraph.source;
    const index = part === document.story.part ? document.indexOf(address) : undefined;
    if (cell && index !== undefined && isSelected(index)) boxes.add(cell);
  }
  return [...boxes].map(box => ({ ...box, color: selectionColor }));
}
