// Text, tables and pictures that were copied together, such as a part of a document or of a web page: each stands on the
// slide as what it is, one below the other.
import { toBase64 } from '#core/bytes/base64.ts';
import type { SlideTextLine } from '#drawing/model/text.ts';
import { foreignPage } from '#pages/shared/clipboard/html/foreign-page.ts';
import { pageMeasurer } from '#pages/shared/fonts/page-fonts.ts';
import { type PickedPicture, pictureInHtml } from '#pages/shared/pictures/picked-pictures.ts';
import type { SlideRooms } from '#pages/slides/slide-rooms.ts';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { equationBox } from '#text/paragraphs/equation-box.ts';
import { type PastedTable, tableOfHtml } from './html-table.ts';
import { linesOfHtml } from './html-text.ts';
import { editsOf, settingsOf, usualRowHeight } from './pasted-table.ts';

export type Piece =
  | { readonly kind: 'text'; readonly lines: readonly SlideTextLine[] }
  | { readonly kind: 'table'; readonly table: PastedTable }
  | { readonly kind: 'picture'; readonly picture: PickedPicture };

/** Tables around others only place these on their page. */
const innermost = 'table:not(:has(table))';
const held = `${innermost}, img[src^="data:image/"]`;

/** What a piece of HTML consists of, in its order; pictures count only where the HTML holds them itself. */
export async function piecesOfHtml(html: string, keepsLooks: boolean): Promise<readonly Piece[]> {
  const { head, body } = foreignPage(html);
  const rules = Array.from(head.querySelectorAll('style'), style => style.outerHTML).join('');
  const pieces: Piece[] = [];
  const rest = body.ownerDocument.createRange();
  rest.selectNodeContents(body);
  const addText = (until?: Element) => {
    const part = rest.cloneRange();
    if (until) part.setEndBefore(until);
    const holder = body.ownerDocument.createElement('div');
    holder.append(part.cloneContents());
    const lines = linesOfHtml(holder.innerHTML, keepsLooks);
    const isSaid = ({ text }: SlideTextLine) => text.trim() !== '';
    const said = lines.slice(Math.max(0, lines.findIndex(isSaid)), lines.findLastIndex(isSaid) + 1);
    if (said.length > 0) pieces.push({ kind: 'text', lines: said });
  };
  for (const element of body.querySelectorAll(held)) {
    if (element.parentElement?.closest(innermost)) continue;
    addText(element);
    rest.setStartAfter(element);
    if (element instanceof HTMLImageElement) {
      const picture = await pictureInHtml(element);
      if (picture) pieces.push({ kind: 'picture', picture });
    } else {
      const table = tableOfHtml(rules + element.outerHTML, keepsLooks);
      if (table) pieces.push({ kind: 'table', table });
    }
  }
  addText();
  return pieces;
}

/** Where they go: the place of an empty placeholder, or most of the slide. */
interface Ground {
  readonly slideIndex: number;
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly bottom: number;
}

export function groundFor(view: SlideRooms, slideIndex: number, slot: SlideShape | undefined): Ground {
  const { width, height } = view.deck.dimensions;
  const { left, top, ...room } = slot ?? { left: width * 0.1, top: height * 0.1, width: width * 0.8 };
  return { slideIndex, left, top, width: room.width, bottom: height * 0.95 };
}

const gap = 12;
const lineHeight = 22;
/** About as wide as a letter of the usual size. */
const letterWidth = 9;
const cellMargins = { across: 14.4, down: 7.2 };

/** About how high a piece stands. */
function heightOf(piece: Piece, width: number): number {
  if (piece.kind === 'table') return heightOfTable(piece.table, width);
  if (piece.kind === 'picture') return piece.picture.height * Math.min(1, width / piece.picture.width);
  return sumOf(piece.lines.map(line => heightOfLine(line, width))) + 8;
}

/** Rows are as high as the longest text in them needs. */
function heightOfTable({ values, columnWidths }: PastedTable, width: number): number {
  const widths = columnWidths ?? values[0]!.map(() => 1);
  const roomOf = (column: number) => ((widths[column] ?? 1) * width) / sumOf(widths) - cellMargins.across;
  return sumOf(
    values.map(row => {
      const needed = row.map(
        (text, at) => lineHeight * rowsOf(text ?? '', Math.max(letterWidth, roomOf(at))),
      );
      return Math.max(usualRowHeight, ...needed.map(height => height + cellMargins.down));
    }),
  );
}

const rowsOf = (text: string, width: number): number =>
  sumOf(text.split(/[\v\n]/).map(({ length }) => Math.ceil((length * letterWidth) / width) || 1));

function heightOfLine({ text, runs }: SlideTextLine, width: number): number {
  const formulas = runs.flatMap(({ equation }) =>
    equation === undefined ? [] : (equationBox(equation, { size: 18, scale: 1 }, pageMeasurer()) ?? []),
  );
  return Math.max(
    lineHeight * rowsOf(text, width),
    ...formulas.map(({ ascent, descent }) => ascent + descent + 4),
  );
}

const sumOf = (numbers: readonly number[]): number => numbers.reduce((sum, each) => sum + each, 0);

/** Pictures give way to the rest, but never become smaller than this. */
const smallestShare = 0.3;

/** The edits that put the pieces on a slide. All lengths are in points. */
export function piecesOnSlide(
  pieces: readonly Piece[],
  { slideIndex, left, top: first, width, bottom }: Ground,
  keepsLooks: boolean,
): readonly DeckOperation[] {
  const room = bottom - first - gap * (pieces.length - 1);
  const wanted = pieces.map(piece => heightOf(piece, width));
  const pictures = sumOf(wanted.filter((_, at) => pieces[at]!.kind === 'picture'));
  const share = Math.min(1, Math.max(smallestShare, (room - sumOf(wanted) + pictures) / pictures));
  const heights = wanted.map((height, at) => (pieces[at]!.kind === 'picture' ? height * share : height));
  // Where there is too much all the same, it overlaps, and all of it begins where somebody sees it.
  const density = Math.min(1, room / sumOf(heights));
  return pieces.flatMap((piece, at): readonly DeckOperation[] => {
    const top = first + (sumOf(heights.slice(0, at)) + gap * at) * density;
    const box = { left, top, width, height: heights[at]! };
    if (piece.kind === 'text') {
      const look = { shapeType: 'TEXT_BOX', autoSize: 'SHAPE_TO_FIT_TEXT', textLines: piece.lines } as const;
      return [{ type: 'shape.insert', slideIndex, shape: { ...look, ...box } }];
    }
    if (piece.kind === 'picture') {
      const { bytes, type, width: own, height } = piece.picture;
      const look = { shapeType: 'PICTURE', imageData: toBase64(bytes), imageContentType: type } as const;
      return [
        { type: 'shape.insert', slideIndex, shape: { ...look, ...box, width: (own * box.height) / height } },
      ];
    }
    const { table } = piece;
    const frame = { slideIndex, frameId: `pasted-${at}` };
    const { columnWidths = [], ...settings } = settingsOf(table, keepsLooks);
    const widths = columnWidths.map(each => (each * width) / sumOf(columnWidths));
    const look = { ...settings, ...(widths.length > 0 && { columnWidths: widths }) };
    // Its rows grow with their texts.
    const height = usualRowHeight * table.values.length;
    return [
      { type: 'table.insert', ...frame, table: { values: table.values, ...box, height, ...look } },
      ...editsOf(table, frame, keepsLooks),
    ];
  });
}
