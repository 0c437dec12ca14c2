// Shadows, glows and reflections as the letters of a font have them.
import type { Glow, InnerShadow, OuterShadow, Reflection } from '#drawing/model/effects.ts';
import type { ColorText } from '#drawing/model/paint.ts';
import type { SceneFont, TextReflection, TextShadow } from '#types/scene.ts';

/** Resolves a color of the file. */
type Shown = (color: ColorText | undefined) => string | undefined;

/** What shadows before and behind the letters have in common. */
const cast = (shadow: OuterShadow | InnerShadow, shown: Shown) => ({
  color: shown(shadow.color) ?? '#000000',
  opacity: shadow.opacity,
  distance: shadow.distPt,
  blurRadius: shadow.blurPt,
  direction: shadow.dirDeg,
});

export const fontShadow = (shadow: OuterShadow, shown: Shown): TextShadow => ({
  kind: 'outer',
  ...cast(shadow, shown),
  scaleX: shadow.scaleX,
  scaleY: shadow.scaleY,
  skewX: shadow.skewXDeg,
  skewY: shadow.skewYDeg,
  alignment: shadow.alignment,
});

/** A shadow that falls onto the letters from their own edge. */
export const fontInnerShadow = (shadow: InnerShadow, shown: Shown): TextShadow => ({
  kind: 'inner',
  ...cast(shadow, shown),
  scaleX: 1,
  scaleY: 1,
  skewX: 0,
  skewY: 0,
});

export const fontGlow = (
  { radiusPt, color, opacity = 1 }: Omit<Glow, 'opacity'> & Partial<Glow>,
  shown: Shown,
): SceneFont['glow'] => ({ radius: radiusPt, color: shown(color) ?? '#000000', opacity });

/** What the file leaves out is as it is without being named. */
export const fontReflection = (reflection: Partial<Reflection>): TextReflection => ({
  blurRadius: reflection.blurPt ?? 0,
  distance: reflection.distancePt ?? 0,
  direction: reflection.directionDeg ?? 0,
  fadeDirection: reflection.fadeDirectionDeg ?? 90,
  startOpacity: reflection.startOpacity ?? 1,
  startPosition: reflection.startPosition ?? 0,
  endOpacity: reflection.endOpacity ?? 0,
  endPosition: reflection.endPosition ?? 1,
  scaleX: reflection.scaleX ?? 1,
  scaleY: reflection.scaleY ?? 1,
  skewX: reflection.skewXDeg ?? 0,
  skewY: reflection.skewYDeg ?? 0,
  alignment: reflection.alignment ?? 'b',
});
