// The clicks of a slide: what plays at each, and how every shape looks before, in between and after.

import { lookOf } from '#pages/slides/show/animations/looks/animation-looks.ts';
import { joined, type Look, type Place, plainLook } from '#pages/slides/show/animations/looks/look.ts';
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';

export interface TimedEffect {
  readonly effect: AnimationEffect;
  /** When it begins, counted from its click. */
  readonly from: number;
  readonly to: number;
  /** Into how many letters or words its text is cut, where it reaches one after the other. */
  readonly pieces?: number;
}

export interface AnimationStep {
  readonly effects: readonly TimedEffect[];
  readonly durationMs: number;
  /** It begins as the slide appears, without a click. */
  readonly isAutomatic: boolean;
  /** Something in it goes on until the next click. */
  readonly isEndless: boolean;
}

/** What moves on its own: a shape, paragraphs of its text, or a part of a chart or diagram. */
export type Part = Pick<AnimationEffect, 'shapeId' | 'layer' | 'paragraphs' | 'chartPart' | 'diagramPart'>;

export const keyOf = ({ shapeId, layer, paragraphs, chartPart, diagramPart }: Part): string =>
  [
    ...(layer ? [layer] : []),
    shapeId,
    ...(paragraphs ?? []),
    ...(chartPart ? ['chart', chartPart.series, chartPart.category] : []),
    ...(diagramPart ? [diagramPart] : []),
  ].join(' ');

/**
 * The effects by the clicks that start them: those of the slide's own course, or those that wait for a click on a shape.
 * `piecesOf` tells how many letters or words an effect reaches one after the other.
 */
export function stepsOf(
  effects: readonly AnimationEffect[],
  trigger?: number,
  piecesOf: (effect: AnimationEffect) => number = () => 0,
): readonly AnimationStep[] {
  const steps: TimedEffect[][] = [];
  let begin = 0;
  for (const [index, effect] of effects.filter(each => each.trigger === trigger).entries()) {
    if (index === 0 || effect.start === 'onClick') {
      steps.push([]);
      begin = 0;
    }
    const step = steps.at(-1)!;
    if (effect.start === 'afterPrevious') begin = endOf(step);
    const from = begin + effect.delayMs;
    const pieces = effect.pieces ? piecesOf(effect) : 0;
    const later = Math.max(0, pieces - 1) * (effect.pieces?.everyMs ?? 0);
    const to = from + effect.durationMs * roundsOf(effect) * waysOf(effect) + later;
    step.push({ effect, from, to, ...(pieces > 1 && { pieces }) });
  }
  return steps.map((step, index) => ({
    effects: step,
    durationMs: endOf(step),
    isEndless: step.some(({ effect }) => typeof effect.repeat === 'string'),
    isAutomatic: index === 0 && trigger === undefined && step[0]!.effect.start !== 'onClick',
  }));
}

/** As good as without an end: the next click or slide comes first. */
const manyRounds = 1000;
const roundsOf = ({ repeat = 1 }: AnimationEffect) => (typeof repeat === 'string' ? manyRounds : repeat);
const waysOf = ({ autoReverse }: AnimationEffect) => (autoReverse ? 2 : 1);

/** Whether it plays until the next slide comes. */
export const goesOn = ({ repeat }: AnimationEffect): boolean => repeat === 'slide';

/** How far a round is, from 0 to 1, when `passed`, from 0 to 1, of all of them have passed. */
function withinRound(effect: AnimationEffect, passed: number): number {
  const [rounds, ways] = [roundsOf(effect), waysOf(effect)];
  if (passed >= 1) return ways === 2 ? 0 : rounds % 1 || 1;
  const at = ((passed * rounds) % 1) * ways;
  return eased(effect, at > 1 ? 2 - at : at);
}

/** How far an effect is that gathers speed at its start and slows down at its end. */
function eased({ smoothStart = 0, smoothEnd = 0 }: AnimationEffect, at: number): number {
  if (smoothStart + smoothEnd > 1) return at;
  const speed = 1 / (1 - smoothStart / 2 - smoothEnd / 2);
  if (at < smoothStart) return (speed * at ** 2) / (2 * smoothStart);
  if (at > 1 - smoothEnd) return 1 - (speed * (1 - at) ** 2) / (2 * smoothEnd);
  return speed * (at - smoothStart / 2);
}

const endOf = (step: readonly TimedEffect[]) => Math.max(0, ...step.map(({ to }) => to));

/** When an effect reaches one letter or word of its text; without a number, the text as a whole. */
function timeOf({ effect, from, to, pieces }: TimedEffect, piece: number | undefined): [number, number] {
  if (piece === undefined || !effect.pieces || !pieces) return [from, to];
  const { everyMs, backwards } = effect.pieces;
  const before = (backwards ? pieces - 1 - piece : piece) * everyMs;
  return [from + before, to - ((pieces - 1) * everyMs - before)];
}

/** Whether some letters or words of a part look different from others at this moment. */
export const playsInPieces = (
  steps: readonly AnimationStep[],
  part: string,
  done: number,
  ms: number,
): boolean =>
  steps[done]?.effects.some(
    ({ effect, from, to, pieces }) => pieces && keyOf(effect) === part && ms >= from && ms < to,
  ) === true;

const dimmed = (to: string): Look => ({
  ...plainLook,
  repaints: [{ of: 'color', to, share: 1 }],
});

/**
 * How a part looks when `done` steps are over and `ms` of the next one have passed, less than 0 before it begins;
 * nothing while it isn't there. What an effect will bring is hidden until then. `piece` is the number of a letter or word
 * of it; `sinceStep` tells how long ago a step began, for what goes on over later ones.
 */
export function lookAt(
  steps: readonly AnimationStep[],
  part: string,
  done: number,
  ms: number,
  place: Place,
  piece?: number,
  sinceStep: (index: number) => number | undefined = () => undefined,
): Look | undefined {
  const own = steps.flatMap(({ effects }, index) =>
    effects.filter(({ effect }) => keyOf(effect) === part).map(timed => ({ ...timed, index })),
  );
  let isThere =
    own.find(({ effect }) => /^(entr|exit)$/.test(effect.presetClass))?.effect.presetClass !== 'entr';
  let look = plainLook;
  for (const timed of own) {
    const { effect, index } = timed;
    const [from, to] = timeOf(timed, piece);
    if (index > done || (index === done && ms < from)) break;
    const passed = index === done ? ms : goesOn(effect) ? (sinceStep(index) ?? to) : to;
    const at = passed >= to ? 1 : Math.max(0, passed - from) / (to - from);
    const now = lookOf(effect, withinRound(effect, at), place);
    if (effect.presetClass === 'entr') isThere = true;
    if (effect.presetClass === 'exit' && at === 1) isThere = false;
    // What brings or takes a shape leaves nothing behind when it is over.
    const isPassing = effect.presetClass === 'entr' || effect.presetClass === 'exit';
    if (at < 1 || !(isPassing || effect.rewinds)) look = joined(look, now);
    if (at === 1 && effect.rewinds && isPassing) isThere = effect.presetClass === 'exit';
    const { afterwards } = effect;
    const isNextClick = done > index + 1 || (done === index + 1 && ms >= 0);
    if (afterwards === 'hide' && at === 1) isThere = false;
    if (afterwards === 'hideOnNextClick' && isNextClick) isThere = false;
    if (typeof afterwards === 'object' && isNextClick) look = joined(look, dimmed(afterwards.color));
  }
  return isThere ? look : undefined;
}
