// How an effect looks that only its file describes: by the values of the shape that it changes.

import { evaluate, type FormulaNames } from '#pptx/animations/formula.ts';
import type { EffectChange, KeyValue, ValueChange } from '#pptx/deck-model/animations.ts';
import { comings } from './comings.ts';
import { type Look, type Place, plainLook } from './look.ts';
import type { Repaint } from './repaint.ts';

/** `ms` have passed of the effect; `isGone` once an exit is over. */
export function changedLook(
  changes: readonly EffectChange[],
  ms: number,
  place: Place,
  isGone: boolean,
): Look {
  if (isGone) return { ...plainLook, opacity: 0 };
  // The centre and size of the shape in shares of the slide, under the names that formulas use.
  const names = {
    ppt_x: (place.left + place.right) / 2,
    ppt_y: (place.top + place.bottom) / 2,
    ppt_w: place.right - place.left,
    ppt_h: place.bottom - place.top,
  };
  let look = plainLook;
  for (const change of changes) {
    // A change that hasn't begun leaves the look alone, while one that is over still applies with
    // its final value.
    if (ms < change.fromMs) continue;
    // Counts one-way runs and may exceed 1; `withinRound` brings it back into range. Without a
    // duration, the change is complete one millisecond after its start.
    const passed = (ms - change.fromMs) / (change.durationMs || 1);
    if ('keys' in change) look = withValue(look, change, valueAt(change, passed, names), names, place);
    else look = repainted(look, { ...change, share: withinRound(change, passed) });
  }
  return look;
}

/**
 * Added at the end, as repaints are applied in their order.
 */
const repainted = (look: Look, repaint: Repaint): Look => ({
  ...look,
  repaints: [...(look.repaints ?? []), repaint],
});

/** Where the round is, from 0 to 1. */
function withinRound({ rounds = 1, goesBack, pace }: EffectChange, passed: number): number {
  // There and back takes two runs, so 1.25 runs are 0.75 of the way, coming back. After the last
  // round the change rests at 0 if it goes back, otherwise at 1, whatever its pace says.
  const ways = goesBack ? 2 : 1;
  if (passed >= rounds * ways) return goesBack ? 0 : 1;
  const at = passed % ways;
  const even = at > 1 ? 2 - at : at;
  return pace ? placeIn(pace, even) : even;
}

function placeIn(pace: NonNullable<EffectChange['pace']>, at: number): number {
  // Picks the stretch of the pace that holds `at`, at most the last but one point, so that a point
  // follows even at 1. It needs two points or more, in rising order. With points 0,0 then 0.5,0.8
  // then 1,1, an `at` of 0.25 gives 0.4.
  const index = Math.max(
    0,
    Math.min(
      pace.findLastIndex(([from]) => from <= at),
      pace.length - 2,
    ),
  );
  const [[from, start], [to, end]] = [pace[index]!, pace[index + 1]!];
  return to > from ? start + ((end - start) * (at - from)) / (to - from) : end;
}

/** A word stays until the next one; numbers run from one to the next. */
function valueAt(change: ValueChange, passed: number, names: FormulaNames): number | string {
  const at = withinRound(change, passed);
  const { keys } = change;
  // The last value is reached by the formula of the one before it.
  const last = Math.max(keys.length - 2, 0);
  // Before the first key the first stretch counts, and at the end the last one, so a next key
  // exists unless there is only one.
  const index = Math.min(
    Math.max(
      keys.findLastIndex(key => key.at <= at),
      0,
    ),
    last,
  );
  const [key, next] = [keys[index]!, keys[index + 1]];
  const way = next && next.at > key.at ? (at - key.at) / (next.at - key.at) : 0;
  const from = numberOf(key, names);
  // What can't be evaluated as a number is taken as a word, which gives way to the next only when
  // that one's time has come.
  if (from === undefined) return way >= 1 ? next!.value : key.value;
  const to = next ? (numberOf(next, names) ?? from) : from;
  const value = from + way * (to - from);
  // The formula sees the value between the keys as `$`; where it yields nothing, that value itself
  // is used.
  return key.formula ? (evaluate(key.formula, { ...names, $: value }) ?? value) : value;
}

const numberOf = ({ value }: KeyValue, names: FormulaNames) => evaluate(value, names);

function withValue(
  look: Look,
  { of, isAdded, filter = '' }: ValueChange,
  value: number | string,
  names: Readonly<Record<'ppt_x' | 'ppt_y' | 'ppt_w' | 'ppt_h', number>>,
  place: Place,
): Look {
  if (typeof value === 'string') {
    if (of === 'bold' || of === 'italic' || of === 'underline')
      return repainted(look, { of: 'letters', font: { [of]: value === of || value === 'true' } });
    if (of === 'font') return repainted(look, { of: 'letters', font: { family: value } });
    // Of the other words, only `hidden` for visibility has an effect.
    return of === 'visible' && value === 'hidden' ? { ...look, opacity: 0 } : look;
  }
  const [x, y] = look.move;
  const [across, up] = look.scale;
  switch (of) {
    case 'x':
      // The value is the centre's place on the slide, but a look holds the distance moved: 0.7 for
      // a centre at 0.3 moves by 0.4. An added value already is a distance.
      return { ...look, move: [value - (isAdded ? 0 : names.ppt_x), y] };
    case 'y':
      return { ...look, move: [x, value - (isAdded ? 0 : names.ppt_y)] };
    case 'width':
      return { ...look, scale: [scaleOf(value, names.ppt_w, isAdded), up] };
    case 'height':
      return { ...look, scale: [across, scaleOf(value, names.ppt_h, isAdded)] };
    case 'turn':
      return { ...look, turn: isAdded ? look.turn + value : value };
    case 'opacity':
      // Multiplied, so that an earlier `hidden` or fade still counts.
      return { ...look, opacity: look.opacity * value };
    case 'fontSize':
      return repainted(look, { of: 'letters', size: isAdded ? 1 + value : value });
    case 'filter':
      return { ...look, ...filtered(filter, value, place) };
    default:
      return look;
  }
}

/**
 * Turns a size into a factor: for a width of 0.2, a value of 0.3 gives 1.5, and so does an added
 * 0.1. A shape without extent, such as a level line's height, keeps 1 instead of dividing by zero.
 */
const scaleOf = (value: number, own: number, isAdded: boolean | undefined) =>
  own > 0 ? value / own + (isAdded ? 1 : 0) : 1;

/** Forms that known effects have too, by their numbers there. */
const forms: Readonly<Record<string, number>> = {
  blinds: 3,
  box: 4,
  checkerboard: 5,
  circle: 6,
  diamond: 8,
  dissolve: 9,
  fade: 10,
  plus: 13,
  randombar: 14,
  barn: 16,
  wedge: 20,
  wheel: 21,
  wipe: 22,
  slide: 2,
};

/**
 * These must match the subtypes that `comings` tests: sides as bits, 16 for inwards, 5 for
 * vertical and the pairs that `halves` compares.
 */
const sides: Readonly<Record<string, number>> = {
  up: 1,
  fromtop: 1,
  right: 2,
  fromright: 2,
  down: 4,
  frombottom: 4,
  left: 8,
  fromleft: 8,
  vertical: 5,
  in: 16,
  invertical: 21,
  inhorizontal: 26,
  outvertical: 37,
  outhorizontal: 42,
};

/** `there` is 0 where nothing of the shape is seen. */
function filtered(filter: string, there: number, place: Place): Partial<Look> {
  // `wipe(up)` becomes form 22 with subtype 1. An unknown form fades, and a number in the
  // brackets, as in `wheel(3)`, is passed on as it is.
  const [, name = '', way = ''] = /^(\w+)(?:\((\w+)\))?/.exec(filter.toLowerCase()) ?? [];
  const coming = comings[forms[name] ?? 10]!;
  return coming(there, sides[way] ?? (Number(way) || 0), place);
}
