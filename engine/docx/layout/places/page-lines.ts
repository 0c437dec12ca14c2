// The lines of a page where the page shows them: what carets, selections and searches go by.
import { remembered } from '#core/lists/remembered.ts';
import type { LaidPage, PlacedItem, PlacedLine, StoryFrame } from '#docx/layout/page.ts';
import { BODY } from '#docx/model/addresses.ts';
import { invert, mapBox, multiply, transformAffine } from '#painting/scene/affine.ts';
import type { Box, Matrix } from '#types/scene.ts';

/** What holds text that is edited by itself: a header, footer, note or text box. */
export interface StoryPlace {
  readonly kind: Exclude<StoryFrame, 'cell'>;
  /** The address of the note, or of the text in the box. */
  readonly address?: string;
}

export interface PageLine {
  readonly placed: PlacedLine;
  /** Where the column's left edge and the line's top stand on the page; in turned text, in its own plane. */
  readonly x: number;
  readonly y: number;
  /** Maps the plane of turned text to the page; absent on all other lines. */
  readonly plane?: Matrix;
  /** Absent in the body and its tables. */
  readonly story?: StoryPlace;
  /** The cell, header, note or text box around the line: a click in it is meant for its text. */
  readonly within?: Box;
  /** The innermost table cell around the line. */
  readonly cell?: Box;
  /** Where the outermost table's row begins, or what of it stands here. */
  readonly rowTop?: number;
  /** Shows bent while nobody edits it, and elsewhere than it stands. */
  readonly bent?: true;
  /** What lies below is cut off: its text box is too low. */
  readonly cutAt?: number;
  /** Stands on an earlier page already, in a heading row. */
  readonly repeated?: boolean;
}

/** All lines of a page in the order in which they were placed; the same list for the same page. */
export const pageLines = remembered((page: LaidPage): readonly PageLine[] =>
  linesOf(page.items, { x: 0, y: 0 }, []),
);

type Around = Omit<PageLine, 'placed'>;

/** Adds those of some items; each letter has them found anew for its page. */
function linesOf(items: readonly PlacedItem[], around: Around, lines: PageLine[]): readonly PageLine[] {
  for (const item of items) {
    const x = around.x + item.x;
    const y = around.y + item.y;
    if (item.kind === 'line') {
      const line = { ...around, placed: item, x, y };
      const own = boxAround(item, around) ?? noteAround(item, x, y, around);
      lines.push(own ? { ...line, ...own } : line);
    }
    if (item.kind !== 'frame') continue;
    const { story, address, width, height, turn, repeated, bent, clips } = item;
    const inside: Around = {
      ...around,
      x,
      y,
      ...(story && { within: { x, y, width, height } }),
      ...(story === 'cell' && { cell: { x, y, width, height }, rowTop: around.rowTop ?? y }),
      ...(repeated && { repeated }),
      ...(bent && { bent: true }),
      ...(clips && !turn && { cutAt: y + height }),
      ...(story && story !== 'cell' && { story: { kind: story, ...(address && { address }) } }),
    };
    linesOf(item.items, turn ? turned(inside, turn, story && { x: 0, y: 0, width, height }) : inside, lines);
  }
  return lines;
}

/** Text that runs on from one text box into others is a single story, whichever of them shows the line. */
function boxAround({ paragraph }: PlacedLine, { story }: Around): Partial<Around> | undefined {
  if (story?.kind !== 'textBox') return undefined;
  const address = /^.*\/txbx\/\d+/.exec(paragraph.source.address)?.[0];
  return address === undefined ? undefined : { story: { kind: 'textBox', address } };
}

/** Endnotes, and what parts notes from the text, stand in the text's own column without being part of it. */
function noteAround(
  { paragraph, width, line }: PlacedLine,
  x: number,
  y: number,
  { story }: Around,
): Partial<Around> | undefined {
  const { address } = paragraph.source;
  if (story || address.startsWith(BODY)) return undefined;
  const note = /^(?:footnote|endnote)\/([^/]+)/.exec(address);
  if (!note) return undefined;
  const isSeparator = Number(note[1]) <= 0;
  return {
    story: { kind: 'note', address: note[0] },
    ...(!isSeparator && { within: { x, y, width, height: line.height } }),
  };
}

/** In a plane of its own, text runs from left to right again. `own` is the turned frame there, if it holds the text. */
function turned({ x, y, plane, ...rest }: Around, rotation: number, own: Box | undefined): Around {
  const turn = transformAffine({ x, y, rotation });
  const { within: outer, ...around } = rest;
  const back = invert(turn);
  const within = own ?? (outer && back && mapBox(back, outer));
  return { ...around, x: 0, y: 0, ...(within && { within }), plane: plane ? multiply(plane, turn) : turn };
}
