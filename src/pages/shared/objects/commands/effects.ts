// Shadows, glows and reflections ready to choose from.
import { evenShadow } from '#drawing/effects/even-shadow.ts';
import type { FormatChange } from '#shapes/format/object-format.ts';
import { tr } from '#types/tr.ts';

/** Falls towards that direction. */
export const shadow = (
  dirDeg: number,
  distPt: number,
  blurPt: number,
): NonNullable<FormatChange['shadow']> => ({
  ...evenShadow,
  color: '#000000',
  opacity: 0.4,
  blurPt,
  distPt,
  dirDeg,
  alignment: 'tl',
});

/**
 * Every kind is named with null because the entries of `effects` each name only the kind they set.
 * This one change therefore clears any of them, also several at once.
 */
export const noEffects: FormatChange = {
  shadow: null,
  innerShadow: null,
  presetShadow: null,
  glow: null,
  reflection: null,
  softEdgeRadiusPt: null,
};

/**
 * A `scaleY` of -1 turns the image upside down, and `bl` holds it at the lower edge. It fades from
 * an opacity of 0.5 at its start to nothing at 0.35 of its extent. Letters use the same object for
 * their reflection, so a change here shows there too.
 */
export const reflectionBelow: NonNullable<FormatChange['reflection']> = {
  blurPt: 0.5,
  startOpacity: 0.5,
  startPosition: 0,
  endOpacity: 0,
  endPosition: 0.35,
  distancePt: 0,
  directionDeg: 90,
  fadeDirectionDeg: 90,
  scaleX: 1,
  scaleY: -1,
  skewXDeg: 0,
  skewYDeg: 0,
  alignment: 'bl',
  rotateWithShape: false,
};

/** With their names in menus. */
export const effects: readonly (readonly [id: string, label: string, change: FormatChange])[] = [
  ['none', tr('No Effects'), noEffects],
  ['shadowBelow', tr('Shadow Below Right'), { shadow: shadow(45, 3, 4) }],
  ['shadowSoft', tr('Soft Shadow'), { shadow: shadow(90, 4, 15) }],
  [
    'innerShadow',
    tr('Inner Shadow'),
    {
      innerShadow: { kind: 'innerShadow', color: '#000000', opacity: 0.5, blurPt: 5, distPt: 4, dirDeg: 225 },
    },
  ],
  ['glow', tr('Glow'), { glow: { color: 'theme:accent1', radiusPt: 8, opacity: 0.4 } }],
  ['reflection', tr('Reflection'), { reflection: reflectionBelow }],
  ['softEdges', tr('Soft Edges'), { softEdgeRadiusPt: 5 }],
];
