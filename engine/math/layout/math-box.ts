// What a laid-out equation is made of. Lengths are points; the origin is the left end of the baseline, with y growing
// downwards.
import type { MathFont, MathStop } from '#math/model/math-node.ts';
import type { PathCommand } from '#types/scene.ts';

export type MathBoxItem =
  | {
      readonly kind: 'text';
      readonly x: number;
      readonly y: number;
      readonly text: string;
      readonly font: MathFont;
      readonly width: number;
    }
  | {
      readonly kind: 'path';
      readonly x: number;
      readonly y: number;
      readonly commands: readonly PathCommand[];
      readonly width: number;
      readonly color?: string;
    };

/** Where the caret of a place stands: its baseline, and its height above and below that. */
export interface MathCaret extends MathStop {
  readonly x: number;
  readonly y: number;
  readonly size: number;
  /** An argument that may stay empty: only whoever writes there sees a box for it. */
  readonly isQuiet?: boolean;
}

/** How high a caret stands over its baseline, and how far it reaches below, by the size of its text. */
export const caretReach = { above: 0.8, below: 0.2 } as const;

/** A line may end at `end`; the next one then begins at `start`. */
export interface MathBreak {
  readonly end: number;
  readonly start: number;
}

export interface MathBox {
  readonly width: number;
  readonly ascent: number;
  readonly descent: number;
  readonly items: readonly MathBoxItem[];
  readonly carets: readonly MathCaret[];
  readonly breaks?: readonly MathBreak[];
}

export const emptyBox: MathBox = { width: 0, ascent: 0, descent: 0, items: [], carets: [] };

export interface PlacedBox {
  readonly box: MathBox;
  readonly x: number;
  readonly y: number;
}

const moved = <Place extends { readonly x: number; readonly y: number }>(
  place: Place,
  dx: number,
  dy: number,
): Place => ({ ...place, x: place.x + dx, y: place.y + dy });

/** One box around all parts. What is drawn beside them, such as lines, takes no room of its own. */
export function compose(
  parts: readonly PlacedBox[],
  drawn: readonly MathBoxItem[] = [],
  color?: string,
): MathBox {
  let [width, ascent, descent] = [0, 0, 0];
  const items: MathBoxItem[] = color ? drawn.map(item => ({ ...item, color })) : [...drawn];
  const carets: MathCaret[] = [];
  for (const { box, x, y } of parts) {
    width = Math.max(width, x + box.width);
    ascent = Math.max(ascent, box.ascent - y);
    descent = Math.max(descent, box.descent + y);
    for (const item of box.items) items.push(moved(item, x, y));
    for (const caret of box.carets) carets.push(moved(caret, x, y));
  }
  return { width, ascent, descent, items, carets };
}

/** The box with at least that much room. */
export const atLeast = (
  box: MathBox,
  room: Partial<Pick<MathBox, 'width' | 'ascent' | 'descent'>>,
): MathBox => ({
  ...box,
  width: Math.max(box.width, room.width ?? 0),
  ascent: Math.max(box.ascent, room.ascent ?? 0),
  descent: Math.max(box.descent, room.descent ?? 0),
});

/** A stroked line through points. */
export const stroke = (
  points: readonly (readonly [number, number])[],
  width: number,
  color?: string,
): MathBoxItem => ({
  kind: 'path',
  x: 0,
  y: 0,
  commands: points.map(([x, y], index): PathCommand => [index ? 'L' : 'M', x, y]),
  width,
  ...(color && { color }),
});

/** Where an item is drawn: its left end, and how high and low it reaches. */
export function itemSpan(item: MathBoxItem): {
  readonly left: number;
  readonly top: number;
  readonly bottom: number;
} {
  if (item.kind === 'text') {
    const { size } = item.font;
    return { left: item.x, top: item.y - 0.75 * size, bottom: item.y + 0.25 * size };
  }
  const points = item.commands.flatMap(([, ...numbers]) => numbers as number[]);
  const xs = points.filter((_, index) => index % 2 === 0);
  const ys = points.filter((_, index) => index % 2 === 1);
  return {
    left: item.x + Math.min(...xs),
    top: item.y + Math.min(...ys) - item.width / 2,
    bottom: item.y + Math.max(...ys) + item.width / 2,
  };
}
