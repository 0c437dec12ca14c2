// Lines flow through the columns of a text body.

import type { TextBody } from '#text/model/text-body.ts';
import type { PlacedLine } from '#text/model/text-layout.ts';

export interface TextColumns {
  readonly count: number;
  readonly gap: number;
  readonly width: number;
  readonly rtl: boolean;
}

const mostColumns = 16;
const mostBalanceSteps = 24;
/** Lines may reach this far below their column. */
const overhang = 0.5;

/** One column where the asked ones wouldn't fit side by side. */
export function textColumns(body: TextBody, width: number): TextColumns {
  const { textColumnCount = 1, textColumnGapPt = 0, textColumnsRtl: rtl = false } = body;
  const asked = Math.max(1, Math.floor(textColumnCount));
  const gap = Math.max(0, textColumnGapPt);
  if (asked === 1 || width <= gap * (asked - 1) + 1) return { count: 1, gap: 0, width, rtl };
  const count = Math.min(asked, mostColumns);
  return { count, gap, width: Math.max(1, (width - gap * (count - 1)) / count), rtl };
}

export interface Flowed {
  readonly lines: readonly PlacedLine[];
  /** The lowest line's bottom. */
  readonly height: number;
}

/** `lines` stand below one another as in one column. Text that is too long makes all columns higher. */
export function flowColumns(lines: readonly PlacedLine[], columns: TextColumns, height: number): Flowed {
  if (columns.count === 1) return { lines, height: bottomOf(lines) };
  let columnHeight = height;
  let flowed = flowAt(lines, columns, columnHeight);
  for (let step = 0; step < mostBalanceSteps; step++) {
    const over = bottomOf(flowed) - columnHeight;
    if (over <= overhang) break;
    columnHeight += Math.max(overhang, over / columns.count);
    flowed = flowAt(lines, columns, columnHeight);
  }
  return { lines: flowed, height: bottomOf(flowed) };
}

const bottomOf = (lines: readonly PlacedLine[]): number =>
  lines.reduce((bottom, { y, line }) => Math.max(bottom, y + line.height), 0);

function flowAt(lines: readonly PlacedLine[], columns: TextColumns, height: number): readonly PlacedLine[] {
  const { count, width, gap, rtl } = columns;
  let column = 0;
  let moved = 0;
  return lines.map(placed => {
    const bottom = placed.y - moved + placed.line.height;
    if (column < count - 1 && placed.y > moved && bottom > height + overhang) {
      column++;
      moved = placed.y;
    }
    const place = rtl ? count - 1 - column : column;
    return { ...placed, x: placed.x + place * (width + gap), y: placed.y - moved };
  });
}
