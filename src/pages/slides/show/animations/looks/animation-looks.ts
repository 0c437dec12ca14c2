// How an effect has a shape look at one moment of its time.
import type { AnimationEffect } from '#pptx/deck-model/animations.ts';
import { changedLook } from './changed-look.ts';
import { comings } from './comings.ts';
import { type Look, type Place, plainLook } from './look.ts';
import { pathPoint } from './path-point.ts';

/** `at` runs from 0 to 1. */
export function lookOf(effect: AnimationEffect, at: number, place: Place): Look {
  const { presetClass, presetId, presetSubtype, turn = 0, scale = [1, 1], path, changes } = effect;
  // Changes read from the file win over the preset's number; they count in milliseconds, so `at`
  // is turned back into time.
  if (changes) return changedLook(changes, at * effect.durationMs, place, presetClass === 'exit' && at >= 1);
  if (presetClass === 'entr' || presetClass === 'exit') {
    // An exit is its entrance played backwards: a quarter of the way through, `there` is 0.75.
    const there = presetClass === 'entr' ? at : 1 - at;
    const coming = comings[presetId];
    const isThere = presetClass === 'entr' || at < 1;
    // A number without an entry in `comings` still works: the shape is simply there, or gone once
    // an exit reaches 1.
    return { ...plainLook, opacity: isThere ? 1 : 0, ...coming?.(there, presetSubtype, place) };
  }
  if (presetClass === 'path' && path) return { ...plainLook, move: pathPoint(path, at) };
  if (presetClass !== 'emph') return plainLook;
  // Grows from 1 towards the target: 1.5 is 1.25 at half time.
  const scaled = ([x, y]: readonly [number, number]) => [1 + (x - 1) * at, 1 + (y - 1) * at] as const;
  return { ...plainLook, turn: turn * at, scale: scaled(scale) };
}
