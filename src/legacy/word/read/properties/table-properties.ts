// How the rows of tables look: each row of an old file tells everything about itself and its cells.
import { i16, tried, u8, u16 } from '#legacy/shared/bytes.ts';
import { type Border, border80, borderOf, colorOf, type Shading, shading80, shadingOf } from './looks.ts';
import { byteOf, type Sprm, signedOf, wordOf } from './sprms.ts';

/**
 * The order is part of the format: it gives the place of each border in a cell's record and the
 * bit of each side in the masks, with top at bit 0, left at 1, bottom at 2 and right at 3. Another
 * order would swap sides without any error.
 */
const cellSides = ['top', 'left', 'bottom', 'right'] as const;
type CellSide = (typeof cellSides)[number];
/**
 * Order matters here too: a change of all table borders holds six records in just this order.
 */
export const tableSides = [...cellSides, 'insideH', 'insideV'] as const;

/** A width with its unit: 1 automatic, 2 fiftieths of a percent, 3 twips. */
export interface Width {
  readonly unit: number;
  readonly value: number;
}

export interface Cell {
  /** It goes on with the cell to its left, or with the one above. */
  readonly isMerged?: boolean;
  readonly vMerge?: 'restart' | 'continue';
  readonly vAlign?: 'center' | 'bottom';
  readonly textDirection?: string;
  readonly noWrap?: boolean;
  readonly fitText?: boolean;
  readonly borders?: { readonly [Side in CellSide]?: Border };
  readonly shd?: Shading;
  /**
   * In twips, with only the sides that a change has stated.
   */
  readonly margins?: { readonly [Side in CellSide]?: number };
}

/** A row; lengths are in twips. */
export interface Tap {
  jc?: string;
  /** Where cells begin and end, from the left margin: one more than there are cells. */
  edges?: readonly number[];
  cells?: readonly Cell[];
  /**
   * Kept at zero or above by the change that sets it.
   */
  gapHalf?: number;
  /** Negative when it is exact. */
  height?: number;
  cantSplit?: boolean;
  isHeader?: boolean;
  bidi?: boolean;
  borders?: { readonly [Side in (typeof tableSides)[number]]?: Border };
  width?: Width;
  isAutofit?: boolean;
  margins?: { readonly [Side in CellSide]?: number };
  spacing?: number;
  /** The index of its style. */
  style?: number;
  /** Which parts of the style it takes. */
  look?: number;
  /** A place of its own on the page. */
  place?: {
    readonly anchors?: number;
    readonly x?: number;
    readonly y?: number;
    readonly left?: number;
    readonly top?: number;
    readonly right?: number;
    readonly bottom?: number;
    readonly noOverlap?: boolean;
  };
}

/**
 * Bounds both the definition of a row and later insertions, so the room that insertCells works out
 * can't be negative.
 */
const mostCells = 63;
/**
 * A number without an entry gives no direction, and the cell then has no `textDirection` at all.
 */
const textFlows: Readonly<Record<number, string>> = { 1: 'tbRl', 3: 'btLr', 4: 'lrTbV', 5: 'tbRlV' };

/**
 * Reads one record of 20 bytes: flags in the first two, and four borders of four bytes each from
 * byte 4 on. A property whose bits are zero is left out instead of being set to false.
 */
function cellOf(data: Uint8Array, at: number): Cell {
  const flags = u16(data, at);
  const borders = Object.fromEntries(
    cellSides.flatMap((side, index) => {
      const place = at + 4 + index * 4;
      // Zeros say nothing of the border; it is then the one of the table.
      const isStated = data.subarray(place, place + 4).some(byte => byte !== 0);
      return isStated ? [[side, border80(data, place)]] : [];
    }),
  );
  const flow = textFlows[(flags >> 2) & 7];
  // Flags of 0xa0, for example, give (0xa0 >> 5) & 3 = 1 and (0xa0 >> 7) & 3 = 1: a cell that
  // continues the one above and has its text centered.
  const [down, aligned] = [(flags >> 5) & 3, (flags >> 7) & 3];
  return {
    ...((flags & 2) !== 0 && { isMerged: true }),
    ...(down !== 0 && { vMerge: down === 1 ? 'continue' : 'restart' }),
    ...(aligned !== 0 && { vAlign: aligned === 1 ? 'center' : 'bottom' }),
    ...(flow && { textDirection: flow }),
    ...((flags & 0x1000) !== 0 && { fitText: true }),
    ...((flags & 0x2000) !== 0 && { noWrap: true }),
    borders,
  };
}

/** All cells of the row anew. */
function defineTable(tap: Tap, { operand }: Sprm): void {
  const count = Math.min(u8(operand, 0), mostCells);
  const edges: number[] = [];
  // Edges must be complete: when the operand ends among them, the read fails and applyTap keeps
  // the row as it was.
  for (let index = 0; index <= count; index++) edges.push(i16(operand, 1 + index * 2));
  // Two cells have three edges in bytes 1 to 6, so their records start at 1 + 3 * 2 = 7.
  const from = 1 + (count + 1) * 2;
  tap.edges = edges;
  tap.cells = Array.from({ length: count }, (_, index) => {
    // Records may stop early. A cell without all of its 20 bytes becomes an empty one, which keeps
    // `edges` one longer than `cells`.
    const at = from + index * 20;
    return at + 20 <= operand.length ? cellOf(operand, at) : {};
  });
}

type Apply = (tap: Tap, sprm: Sprm) => void;

/** Changes the cells from the operand's first byte up to its second one. */
function someCells(tap: Tap, { operand }: Sprm, change: (cell: Cell, operand: Uint8Array) => Cell): void {
  // The second byte is exclusive: 1 and 3 change cells 1 and 2. The callback gets the operand
  // without these two bytes, so its offsets count from byte 2.
  const [from, to] = [u8(operand, 0), u8(operand, 1)];
  const rest = operand.subarray(2);
  tap.cells =
    tap.cells?.map((cell, index) => (index >= from && index < to ? change(cell, rest) : cell)) ?? [];
}

/** Changes cells one by one, each by its piece of the operand. */
const eachCell =
  (first: number, bytes: number, change: (cell: Cell, operand: Uint8Array, at: number) => Cell): Apply =>
  (tap, { operand }) => {
    tap.cells =
      tap.cells?.map((cell, index) => {
        // Cells before `first` get a negative place and stay as they are, as do those whose piece
        // is missing or incomplete. With `first` 22 and pieces of 10 bytes, cell 23 reads from
        // byte 10.
        const at = (index - first) * bytes;
        return at >= 0 && at + bytes <= operand.length ? change(cell, operand, at) : cell;
      }) ?? [];
  };

/**
 * The size of such an operand is one byte, so it holds at most 25 pieces of 10 bytes; longer rows
 * need the changes that start at cells 22 and 44.
 */
const shadings = (first: number): Apply =>
  eachCell(first, 10, (cell, data, at) => ({ ...cell, shd: shadingOf(data, at) }));

/** The later colors of borders that have only one of the palette. */
const borderColors = (side: CellSide): Apply =>
  eachCell(0, 4, (cell, data, at) => {
    // A color needs a border to sit on, so this works only after the change that gave the cell its
    // border; a side without one stays unstated.
    const border = cell.borders?.[side];
    if (!border || border.val === 'nil') return cell;
    return { ...cell, borders: { ...cell.borders, [side]: { ...border, color: colorOf(data, at) } } };
  });

const cellBorders =
  (read: (data: Uint8Array, at: number) => Border): Apply =>
  (tap, sprm) =>
    someCells(tap, sprm, (cell, data) => {
      // Behind the range come a mask of sides and then one border for all of them. A mask of 5 has
      // bits 0 and 2 and so changes top and bottom; the other sides keep what they had.
      const border = read(data, 1);
      const changed = cellSides.filter((_, index) => (u8(data, 0) >> index) & 1);
      return { ...cell, borders: { ...cell.borders, ...sameFor(changed, border) } };
    });

/**
 * Every name gets the very same value, not a copy. The cast brings back the names, which
 * `Object.fromEntries` widens to plain strings.
 */
const sameFor = <Name extends string, Value>(names: readonly Name[], value: Value) =>
  Object.fromEntries(names.map(name => [name, value])) as { [Each in Name]?: Value };

const tableBorders =
  (bytes: number, read: (data: Uint8Array, at: number) => Border): Apply =>
  (tap, { operand }) => {
    // All six sides are replaced at once; nothing of earlier table borders remains.
    tap.borders = Object.fromEntries(
      tableSides.map((side, index) => [side, read(operand, index * bytes)] as const),
    );
  };

/** Distances of the text from the edges of cells: which edges, the unit, and how much. */
const margins = (data: Uint8Array) => {
  const changed = cellSides.filter((_, index) => (u8(data, 0) >> index) & 1);
  // Only twips are taken. Another unit gives an empty object, which leaves the earlier margins in
  // force when callers spread it over them. The bytes 2, 3, 108, 0 set the left margin to 108.
  return u8(data, 1) === 3 ? sameFor(changed, u16(data, 2)) : {};
};

const place =
  (name: keyof NonNullable<Tap['place']>, read: (sprm: Sprm) => number | boolean | undefined): Apply =>
  (tap, sprm) => {
    const found = read(sprm);
    // A new object, because the row before shares the old one. An operand that can't be read
    // leaves the earlier value.
    if (found !== undefined) tap.place = { ...tap.place, [name]: found };
  };

const alignments = ['left', 'center', 'right'];
const width = ({ operand }: Sprm): Width => ({ unit: u8(operand, 0), value: u16(operand, 1) });

/** Edges behind a column move along with it. */
function setColumnWidths(tap: Tap, { operand }: Sprm): void {
  // Widening column 0 of edges 0, 100, 300 to 150 gives a shift of 50 and edges 0, 150, 350: later
  // columns move but keep their widths.
  const [from, to, wide] = [u8(operand, 0), u8(operand, 1), u16(operand, 2)];
  if (!tap.edges) return;
  // The array belongs to the row before as well, so the loop works on a copy.
  const edges = [...tap.edges];
  for (let index = from; index < Math.min(to, edges.length - 1); index++) {
    const by = wide - (edges[index + 1]! - edges[index]!);
    for (let behind = index + 1; behind < edges.length; behind++) edges[behind]! += by;
  }
  tap.edges = edges;
}

function insertCells(tap: Tap, { operand }: Sprm): void {
  if (!tap.edges || !tap.cells) return;
  // A place behind the last cell means appending, and the count is cut to what the row can still
  // take.
  const at = Math.min(u8(operand, 0), tap.cells.length);
  const count = Math.min(u8(operand, 1), mostCells - tap.cells.length);
  const wide = u16(operand, 2);
  const start = tap.edges[at] ?? 0;
  tap.cells = tap.cells.toSpliced(at, 0, ...Array.from({ length: count }, () => ({})));
  // With edges 0, 100, 200, one cell of 50 put in at 1 gives 0, 100, 150, 250: the left edge of
  // the insertion stays, and all behind it moves by the added width.
  tap.edges = [
    ...tap.edges.slice(0, at + 1),
    ...Array.from({ length: count }, (_, index) => start + (index + 1) * wide),
    ...tap.edges.slice(at + 1).map(edge => edge + count * wide),
  ];
}

function deleteCells(tap: Tap, { operand }: Sprm): void {
  if (!tap.edges || !tap.cells) return;
  // The end is exclusive and cut to the row, so a range wholly behind the last cell is empty and
  // changes nothing.
  const [from, to] = [u8(operand, 0), Math.min(u8(operand, 1), tap.cells.length)];
  if (to <= from) return;
  const by = tap.edges[to]! - tap.edges[from]!;
  tap.cells = tap.cells.toSpliced(from, to - from);
  // Deleting cell 1 from edges 0, 100, 200, 300 gives 0, 100, 200: the gap closes, and the cells
  // behind move left.
  tap.edges = [...tap.edges.slice(0, from + 1), ...tap.edges.slice(to + 1).map(edge => edge - by)];
}

const changes: ReadonlyMap<number, Apply> = new Map<number, Apply>([
  [0x5400, (tap, sprm) => void (tap.jc = alignments[wordOf(sprm) ?? 0] ?? 'left')],
  [0x548a, (tap, sprm) => void (tap.jc = alignments[wordOf(sprm) ?? 0] ?? 'left')],
  [
    0x9601,
    (tap, sprm) => {
      // Moves the whole row until its first edge plus `gapHalf` equals the operand. With a first
      // edge of -108, a gap of 108 and an operand of 100, all edges move by 100. The result
      // depends on the edges and gap set so far; a later gap doesn't move them.
      const by = (signedOf(sprm) ?? 0) - (tap.edges?.[0] ?? 0) - (tap.gapHalf ?? 0);
      if (tap.edges) tap.edges = tap.edges.map(edge => edge + by);
    },
  ],
  [0x9602, (tap, sprm) => void (tap.gapHalf = Math.max(0, signedOf(sprm) ?? 0))],
  [0x3403, (tap, sprm) => void (tap.cantSplit = byteOf(sprm) === 1)],
  [0x3466, (tap, sprm) => void (tap.cantSplit = byteOf(sprm) === 1)],
  [0x3404, (tap, sprm) => void (tap.isHeader = byteOf(sprm) === 1)],
  [0xd605, tableBorders(4, border80)],
  [0xd613, tableBorders(8, borderOf)],
  [0x9407, (tap, sprm) => void (tap.height = signedOf(sprm) ?? 0)],
  [0xd608, defineTable],
  [0xd609, eachCell(0, 2, (cell, data, at) => ({ ...cell, shd: shading80(data, at) }))],
  [0xd612, shadings(0)],
  [0xd616, shadings(22)],
  [0xd60c, shadings(44)],
  [0xd61a, borderColors('top')],
  [0xd61b, borderColors('left')],
  [0xd61c, borderColors('bottom')],
  [0xd61d, borderColors('right')],
  [0xd620, cellBorders(border80)],
  [0xd62f, cellBorders(borderOf)],
  [0x7621, insertCells],
  [0x5622, deleteCells],
  [0x7623, setColumnWidths],
  [
    0x5624,
    (tap, sprm) => {
      // The first cell of the range stays unmarked, since the others merge into it: 1 and 4 mark
      // cells 2 and 3.
      const first = u8(sprm.operand, 0);
      tap.cells =
        tap.cells?.map((cell, index) =>
          index > first && index < u8(sprm.operand, 1) ? { ...cell, isMerged: true } : cell,
        ) ?? [];
    },
  ],
  [0x5625, (tap, sprm) => someCells(tap, sprm, ({ isMerged: _, ...cell }) => cell)],
  [0x7627, (tap, sprm) => someCells(tap, sprm, (cell, data) => ({ ...cell, shd: shading80(data) }))],
  [0xd62d, (tap, sprm) => someCells(tap, sprm, (cell, data) => ({ ...cell, shd: shadingOf(data) }))],
  [
    0x7629,
    (tap, sprm) =>
      someCells(tap, sprm, ({ textDirection: _, ...cell }, data) => {
        // The old direction is already taken out above, so a number without an entry returns the
        // cell to having none.
        const flow = textFlows[u8(data, 0)];
        return { ...cell, ...(flow && { textDirection: flow }) };
      }),
  ],
  [
    0xd62b,
    (tap, { operand }) => {
      const [at, kind] = [u8(operand, 0), u8(operand, 1)];
      tap.cells =
        tap.cells?.map(({ vMerge, ...cell }, index) => {
          // Only the cell at `at` changes: 0 ends its merging, 1 continues the one above, and
          // other numbers start a new merge.
          const merge = index !== at ? vMerge : kind === 0 ? undefined : kind === 1 ? 'continue' : 'restart';
          return { ...cell, ...(merge && { vMerge: merge }) };
        }) ?? [];
    },
  ],
  [
    0xd62c,
    (tap, sprm) =>
      someCells(tap, sprm, ({ vAlign: _, ...cell }, data) => {
        // Zero removes an earlier alignment, as the old value isn't carried over.
        const aligned = u8(data, 0);
        return { ...cell, ...(aligned > 0 && { vAlign: aligned === 1 ? 'center' : 'bottom' }) };
      }),
  ],
  [
    0xd632,
    (tap, sprm) =>
      someCells(tap, sprm, (cell, data) => ({ ...cell, margins: { ...cell.margins, ...margins(data) } })),
  ],
  [0xd634, (tap, { operand }) => void (tap.margins = { ...tap.margins, ...margins(operand.subarray(2)) })],
  [
    0xd633,
    (tap, { operand }) => {
      // The unit stands in byte 3 and the amount behind it; with other units the earlier spacing
      // stays.
      if (u8(operand, 3) === 3 || u8(operand, 3) === 0x13) tap.spacing = u16(operand, 4);
    },
  ],
  [0xd639, (tap, sprm) => someCells(tap, sprm, (cell, data) => ({ ...cell, noWrap: u8(data, 0) === 1 }))],
  [0xf614, (tap, sprm) => void (tap.width = width(sprm))],
  [0x3615, (tap, sprm) => void (tap.isAutofit = byteOf(sprm) === 1)],
  [0x560b, (tap, sprm) => void (tap.bidi = wordOf(sprm) === 1)],
  [0x5664, (tap, sprm) => void (tap.bidi = wordOf(sprm) === 1)],
  [0x563a, (tap, sprm) => void (tap.style = wordOf(sprm) ?? 0)],
  [0x740a, (tap, { operand }) => void (tap.look = u16(operand, 2))],
  [0x360d, place('anchors', byteOf)],
  [0x940e, place('x', signedOf)],
  [0x940f, place('y', signedOf)],
  [0x9410, place('left', wordOf)],
  [0x9411, place('top', wordOf)],
  [0x941e, place('right', wordOf)],
  [0x941f, place('bottom', wordOf)],
  [0x3465, place('noOverlap', sprm => byteOf(sprm) === 1)],
]);

/** The row after one more change; one that is damaged changes nothing. */
export function applyTap(tap: Tap, sprm: Sprm): Tap {
  const apply = changes.get(sprm.opcode);
  // The copy is shallow, so each change must assign new arrays and objects instead of altering
  // those it finds. Then a failure halfway can't reach `tap`. A number that isn't in the map gives
  // an equal copy.
  const changed = tried(() => {
    const next = { ...tap };
    apply?.(next, sprm);
    return next;
  });
  return changed ?? tap;
}
