// Where arrow keys and clicks lead in an equation, by the carets that are drawn.
import type { MathStop } from '#math/model/math-node.ts';
import type { Box } from '#types/scene.ts';
import { itemsOf, lettersOf, shownArguments } from './items.ts';
import { type MathPlaces, type MathSelection, sameStop } from './places.ts';

/** A place with the box of its caret. */
export interface DrawnCaret extends Box, MathStop {}

interface Point {
  readonly x: number;
  readonly y: number;
}

/** Height counts more than what lies beside a point. */
const downWeight = 3;

const outside = (value: number, from: number, to: number): number => Math.max(from - value, value - to, 0);

/** The place that a click means. Behind the end of a structure's last argument, that is the place behind the structure. */
export function stopAt(carets: readonly DrawnCaret[], { x, y }: Point): MathStop | undefined {
  const isPassed = (caret: DrawnCaret) =>
    caret.argument !== '' &&
    caret.x < x &&
    !carets.some(({ argument, index }) => argument === caret.argument && index > caret.index) &&
    carets.some(
      ({ argument, x: other }) => isWithin(caret.argument, argument) && Math.abs(other - caret.x) < 0.5,
    );
  const scored = carets
    .filter(caret => !isPassed(caret))
    .map(caret => ({
      caret,
      away: Math.abs(caret.x - x) + downWeight * outside(y, caret.y, caret.y + caret.height),
    }));
  return leastOf(scored);
}

const isWithin = (argument: string, outer: string): boolean =>
  argument !== outer && (outer === '' || argument.startsWith(`${outer}.`));

/**
 * Where Tab leads: into the next argument, also from deep within a cell of a matrix or a limit. Behind the last one that is
 * the place behind its structure; nothing at the edge of the equation.
 */
export function nextArgument(places: MathPlaces, stop: MathStop, by: 1 | -1): MathStop | undefined {
  const { argument, container } = places.at(stop);
  let next = places.beside(stop, by);
  while (next?.argument === argument) next = places.beside(next, by);
  if (!next || !isWithin(argument, next.argument)) return next;
  let inner = container;
  for (let around = places.around(inner); around; around = places.around(inner)) {
    const all = shownArguments(itemsOf(around.container)[around.index]!.node);
    const other = all[all.indexOf(inner) + by];
    if (other) return places.in(other, by > 0 ? 0 : itemsOf(other).length);
    inner = around.container;
  }
  return next;
}

/** The letters and digits around a place that stand together; without any, the sign or structure beside it. */
export function wordAt(places: MathPlaces, stop: MathStop): MathSelection {
  const { container, argument, index } = places.at(stop);
  const items = itemsOf(container);
  const isLetter = (at: number) => {
    const { node, at: letter } = items[at] ?? {};
    return node !== undefined && letter !== undefined && /[\p{L}\p{N}]/u.test(lettersOf(node)[letter]!);
  };
  let [from, to] = [index, index];
  while (isLetter(from - 1)) from--;
  while (isLetter(to)) to++;
  if (from === to && to < items.length) to++;
  else if (from === to && from > 0) from--;
  return from === to
    ? { focus: { argument, index } }
    : { anchor: { argument, index: from }, focus: { argument, index: to } };
}

interface Scored {
  readonly caret: DrawnCaret;
  readonly away: number;
}

function leastOf(scored: readonly Scored[]): MathStop | undefined {
  const [first, ...others] = scored;
  if (!first) return undefined;
  const { argument, index } = others.reduce(
    (least, each) => (each.away < least.away ? each : least),
    first,
  ).caret;
  return { argument, index };
}

/** The place above or below one: of the same structure first, then of those around it. */
function stopAbove(carets: readonly DrawnCaret[], from: MathStop, by: 1 | -1): MathStop | undefined {
  const own = carets.find(caret => sameStop(caret, from));
  if (!own) return undefined;
  const middle = ({ y, height }: Box) => y + height / 2;
  const scored = carets.flatMap((caret): readonly Scored[] => {
    const down = by * (middle(caret) - middle(own));
    return down > own.height / 4 ? [{ caret, away: Math.abs(caret.x - own.x) + downWeight * down }] : [];
  });
  const steps = from.argument === '' ? [] : from.argument.split('.');
  for (let { length } = steps; length >= 0; length--) {
    const outer = steps.slice(0, length).join('.');
    const inside = scored.filter(
      ({ caret: { argument } }) =>
        argument !== from.argument && (argument === outer || isWithin(argument, outer)) && argument !== '',
    );
    const found = leastOf(inside);
    if (found) return found;
  }
  return leastOf(scored);
}

/** Where a key leads; nothing for one that leads out of the equation, or means nothing there. */
export function movedBy(
  key: string,
  { focus, anchor }: MathSelection,
  places: MathPlaces,
  carets: readonly DrawnCaret[],
  isSelecting: boolean,
): MathStop | undefined {
  const by = /Right|Down|End/.test(key) ? 1 : -1;
  switch (key) {
    case 'ArrowLeft':
    case 'ArrowRight': {
      if (!anchor || isSelecting) return places.beside(focus, by);
      const { container, from, to } = places.between(anchor, focus);
      return places.in(container, by < 0 ? from : to);
    }
    case 'ArrowUp':
    case 'ArrowDown':
      return stopAbove(carets, focus, by);
    case 'Home':
    case 'End': {
      const { container } = places.at(focus);
      const [first, last] = [places.in(container, 0), places.in(container, Number.POSITIVE_INFINITY)];
      const edge = by < 0 ? first : last;
      // At the end already, it means that of the whole equation.
      return sameStop(edge, focus) ? places.all.at(by < 0 ? 0 : -1) : edge;
    }
    default:
      return undefined;
  }
}
