// Writes shadows, glows, reflections and soft edges into an effect list.

import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type {
  Effects,
  Glow,
  InnerShadow,
  OuterShadow,
  PresetShadow,
  Reflection,
} from '#drawing/model/effects.ts';
import { makeColorElement, withOpacity } from './color.ts';

/** A shadow that is only thrown another way keeps its color, however the file names that. */
function keepColor(
  shadow: LosslessNode,
  before: LosslessNode | undefined,
  { color, opacity }: Partial<InnerShadow>,
): void {
  const own = first(before);
  if (color || !own) return;
  const kept = opened(cloneTree(own));
  if (opacity !== undefined) {
    removeChildren(kept, 'alpha');
    kept.children.push(create('a:alpha', { val: percent(opacity) }));
  }
  shadow.children = [kept];
}

/** What is to change: a missing effect stays as it is, null takes it away. */
export type EffectsChange = { readonly [Key in keyof Effects]?: Effects[Key] | null };

const emu = (points: number | undefined) => Math.max(0, Math.round((points ?? 0) * 12_700));
const angle = (degrees = 0) => Math.round((((degrees % 360) + 360) % 360) * 60_000);
const skew = (degrees: number) => Math.round(degrees * 60_000);
const percent = (fraction: number) => Math.round(fraction * 100_000);

/** Attributes that differ from what the schema takes for granted. */
const stated = (
  values: Readonly<Record<string, readonly [value: string | number, usual: string | number]>>,
) =>
  Object.fromEntries(
    Object.entries(values)
      .filter(([, [value, usual]]) => value !== usual)
      .map(([name, [value]]) => [name, value]),
  );

const placement = (effect: OuterShadow | Reflection) =>
  stated({
    sx: [percent(effect.scaleX ?? 1), 100_000],
    sy: [percent(effect.scaleY ?? 1), 100_000],
    kx: [skew(effect.skewXDeg ?? 0), 0],
    ky: [skew(effect.skewYDeg ?? 0), 0],
    algn: [effect.alignment ?? 'b', 'b'],
    rotWithShape: [effect.rotateWithShape === false ? 0 : 1, 1],
  });

const tint = (effect: { readonly color?: string; readonly opacity?: number }) => [
  makeColorElement(withOpacity(effect.color ?? '#000000', effect.opacity)),
];

const thrown = (shadow: OuterShadow | InnerShadow) => ({
  blurRad: emu(shadow.blurPt),
  dist: emu(shadow.distPt),
  dir: angle(shadow.dirDeg),
});

const writers = {
  blurRadiusPt: ['blur', (radius: number) => create('a:blur', { rad: emu(radius) })],
  glow: ['glow', (glow: Glow) => create('a:glow', { rad: emu(glow.radiusPt) }, tint(glow))],
  innerShadow: ['innerShdw', (shadow: InnerShadow) => create('a:innerShdw', thrown(shadow), tint(shadow))],
  shadow: [
    'outerShdw',
    (shadow: OuterShadow) =>
      create(
        'a:outerShdw',
        // The light stays where it is when a shape is turned, unless something else is said.
        { ...thrown(shadow), ...placement({ ...shadow, rotateWithShape: shadow.rotateWithShape ?? false }) },
        tint(shadow),
      ),
  ],
  presetShadow: [
    'prstShdw',
    (shadow: PresetShadow) =>
      create(
        'a:prstShdw',
        { prst: shadow.preset, dist: Math.max(0, Math.round(shadow.distEmu)), dir: angle(shadow.dirDeg) },
        tint(shadow),
      ),
  ],
  reflection: ['reflection', reflectionElement],
  softEdgeRadiusPt: ['softEdge', (radius: number) => create('a:softEdge', { rad: emu(radius) })],
} as const;

function reflectionElement(reflection: Reflection): LosslessNode {
  const { startOpacity = 1, startPosition = 0, endOpacity = 0, endPosition = 1 } = reflection;
  return create('a:reflection', {
    blurRad: emu(reflection.blurPt ?? 0),
    ...stated({
      stA: [percent(startOpacity), 100_000],
      stPos: [percent(startPosition), 0],
      endA: [percent(endOpacity), 0],
      endPos: [percent(endPosition), 100_000],
    }),
    dist: emu(reflection.distancePt ?? 0),
    dir: angle(reflection.directionDeg ?? 0),
    ...stated({ fadeDir: [angle(reflection.fadeDirectionDeg ?? 90), 5_400_000] }),
    ...placement(reflection),
  });
}

/**
 * Changes the effects of shape or text properties. An effect that was taken away leaves an empty list where a style
 * could give it back. Fails on a graph of effects, which no list can stand for.
 */
export function writeEffects(
  properties: LosslessNode,
  change: EffectsChange,
  { keepEmpty = false }: { readonly keepEmpty?: boolean } = {},
): void {
  const named = Object.entries(writers).filter(([key]) => change[key as keyof Effects] !== undefined);
  if (named.length === 0) return;
  if (first(properties, 'effectDag')) throw new Error('Effects of an effect DAG can’t be edited');
  const list = ensure(properties, 'a:effectLst');
  for (const [key, [name, write]] of named) {
    const value = change[key as keyof Effects];
    if (value === null || (typeof value === 'number' && value <= 0)) removeChildren(list, name);
    else {
      const element = (write as (value: unknown) => LosslessNode)(value);
      if (key === 'innerShadow') keepColor(element, first(list, name), value as Partial<InnerShadow>);
      setChild(list, element);
    }
  }
  if (elements(list).length === 0 && !keepEmpty) removeChildren(properties, 'effectLst');
}
