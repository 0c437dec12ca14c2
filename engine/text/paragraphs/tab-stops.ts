// Where tabs lead. Positions are points from the column's edge at which reading begins.
import type { SlideTextLine, TabStop } from '#drawing/model/text.ts';
import type { Atom } from './atoms.ts';

export interface TabStops {
  readonly own: readonly { readonly position: number; readonly align: TabStop['align'] }[];
  /** The distance between those that stand everywhere behind the last own one. */
  readonly every: number;
}

const usualDistance = 72;
/** Text that ends this little before a stop has reached it. */
const reached = 0.05;

export function tabStopsOf(paragraph: SlideTextLine): TabStops {
  const { tabStops = [], defaultTabSizePt } = paragraph;
  const own = tabStops.map(({ positionPt, align }) => ({ position: positionPt, align }));
  return { own, every: defaultTabSizePt || usualDistance };
}

/** How wide the tab at `index` is when it begins at `x`; `field` is what stands behind it. */
export function tabWidth(
  x: number,
  { own, every }: TabStops,
  field: (wholeNumberOnly: boolean) => number,
): number {
  let next: TabStops['own'][number] | undefined;
  for (const stop of own) {
    if (stop.position > x + reached && (!next || stop.position < next.position)) next = stop;
  }
  if (!next) return (Math.floor((x + reached) / every) + 1) * every - x;
  const room = next.position - x;
  if (next.align === 'l') return room;
  const before = next.align === 'ctr' ? field(false) / 2 : field(next.align === 'dec');
  return Math.max(0, room - before);
}

const decimalPoint = /[.,](?=\d)/;

/** The width of the text up to the next tab or break, or of what stands before its decimal point. */
export function fieldWidth(
  atoms: readonly Atom[],
  from: number,
  wholeNumberOnly: boolean,
  widthOf: (atom: Atom, shown: string) => number,
): number {
  let width = 0;
  for (let at = from; at < atoms.length; at++) {
    const atom = atoms[at]!;
    if (atom.kind === 'tab' || atom.kind === 'break') break;
    const point = wholeNumberOnly ? atom.shown.search(decimalPoint) : -1;
    if (point >= 0) return width + widthOf(atom, atom.shown.slice(0, point));
    const isLast = atoms[at + 1] === undefined || /tab|break/.test(atoms[at + 1]!.kind);
    if (atom.kind !== 'blank' || !isLast) width += atom.width;
  }
  return width;
}
