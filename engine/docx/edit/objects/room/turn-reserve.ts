// The room that a turned drawing needs beside its frame, which text keeps clear of too.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type Drawing, frameTransform } from '#docx/edit/objects/find-drawing.ts';
import { numberOf, setNumbers } from '#docx/edit/objects/stored-numbers.ts';
import { layoutSwapped } from '#docx/model/drawing.ts';
import { emuPerPoint } from '#types/units.ts';

export interface Reserve {
  readonly x: number;
  readonly y: number;
}

/** How far the turned frame reaches beyond the upright one on each side, in EMU. */
export function turnReserve(drawing: Drawing): Reserve {
  const extent = first(drawing.position, 'extent');
  const [width, height] = [numberOf(extent, 'cx'), numberOf(extent, 'cy')];
  const degrees = numberOf(frameTransform(drawing), 'rot') / 60000;
  if (degrees % 180 === 0) return { x: 0, y: 0 };
  const angle = (degrees * Math.PI) / 180;
  const [sin, cos] = [Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle))];
  const [own, other] = layoutSwapped(degrees) ? [height, width] : [width, height];
  const reach = (across: number, room: number) =>
    Math.max(0, Math.ceil((across - room) / 2 / emuPerPoint - 1e-6) * emuPerPoint);
  return {
    x: reach(width * cos + height * sin, own),
    y: reach(width * sin + height * cos, other),
  };
}

/** The old turn's share of the room around the drawing gives way to the new one's; that of effects stays. */
export function settleTurnReserve(drawing: Drawing, before: Reserve): void {
  const after = turnReserve(drawing);
  const room = first(drawing.position, 'effectExtent');
  if (!room || (before.x === after.x && before.y === after.y)) return;
  const side = (name: string, axis: 'x' | 'y') =>
    Math.max(0, numberOf(room, name) - before[axis]) + after[axis];
  setNumbers(room, { l: side('l', 'x'), t: side('t', 'y'), r: side('r', 'x'), b: side('b', 'y') });
}

/**
 * A turned drawing that text runs around never reaches above the text's top: it is lowered as far as it takes. `above`
 * is how far below that top its paragraph stands, in points.
 */
export function lowerTurnedAnchor(drawing: Drawing, above: number): void {
  const { position } = drawing;
  const turn = numberOf(frameTransform(drawing), 'rot') % 21600000;
  const wraps = ['wrapSquare', 'wrapTight', 'wrapThrough'].some(name => first(position, name));
  const vertical = first(position, 'positionV');
  const offset = first(vertical, 'posOffset');
  if (turn === 0 || !wraps || !offset || attribute(vertical, 'relativeFrom') !== 'paragraph') return;
  const least = numberOf(first(position, 'effectExtent'), 't') - Math.round(above * emuPerPoint);
  if (least > (Number(textContent(offset)) || 0)) offset.children = [String(least)];
}

/** What lies between the drawing's outline and its frame, in whole points and EMU. */
const wholePoints = (emu: number): number => Math.ceil(emu / emuPerPoint - 1e-6) * emuPerPoint;

export type Extent = Readonly<Record<'l' | 't' | 'r' | 'b', number>>;

/** How far a shape's line, glow and shadow reach beyond its frame. */
export function effectExtentOf(properties: LosslessNode | undefined): Extent {
  const line = first(properties, 'ln');
  const isDrawn = line !== undefined && first(line, 'noFill') === undefined;
  const half = isDrawn ? wholePoints((numberOf(line, 'w') || 9525) / 2) : 0;
  const effects = first(properties, 'effectLst');
  const glow = numberOf(first(effects, 'glow'), 'rad');
  const shadow = outerShadowExtent(first(effects, 'outerShdw'));
  const side = (name: keyof Extent) => half + wholePoints(Math.max(glow, shadow[name]));
  return { l: side('l'), t: side('t'), r: side('r'), b: side('b') };
}

function outerShadowExtent(shadow: LosslessNode | undefined): Extent {
  const [blur, distance] = [numberOf(shadow, 'blurRad'), numberOf(shadow, 'dist')];
  const angle = (numberOf(shadow, 'dir') / 60000 / 180) * Math.PI;
  const [dx, dy] = [Math.round(distance * Math.cos(angle)), Math.round(distance * Math.sin(angle))];
  const reach = (by: number) => Math.max(0, blur + by);
  return { l: reach(-dx), t: reach(-dy), r: reach(dx), b: reach(dy) };
}

/** After a change of line or effects: their old share of the room around the drawing gives way to the new one. */
export function settleEffects({ position, properties, member }: Drawing, before: Extent): void {
  const room = first(position, 'effectExtent');
  if (!room || member) return;
  const after = effectExtentOf(properties);
  for (const side of ['l', 't', 'r', 'b'] as const) {
    // Other programs keep less room than this one would.
    if (before[side] === after[side]) continue;
    setAttribute(room, side, String(Math.max(0, numberOf(room, side) - before[side]) + after[side]));
  }
}
