// The depth of drawn objects and words: old programs pull them out of the page to one side.
import type { ThreeD } from '#drawing/model/effects.ts';
import { artColor, type FormatColor } from './colors.ts';
import { fraction, signedValue, switchOf } from './properties.ts';
import type { ArtProperties } from './shape.ts';

const usualDepth = 457_200;
const usualAngle = -135;
const usualSlant = 50;

/** Nothing for an object that lies flat. */
export function threeDOf(properties: ArtProperties, format: FormatColor): ThreeD | undefined {
  if (!switchOf(properties, 0x2bf, 3)) return undefined;
  const depth = (signedValue(properties, 0x284) ?? 0) + (signedValue(properties, 0x285) ?? usualDepth);
  // Without a color of its own, the depth has that of the fill.
  const color = properties.get(switchOf(properties, 0x2bf, 1) ? 0x287 : 0x181)?.value ?? 0xffffff;
  const extrusionColor = artColor(color, properties, format);
  const family = (switchOf(properties, 0x2ff, 2) ?? true) ? 'Oblique' : 'Perspective';
  return {
    cameraPreset: `legacy${family}${sideOf(properties)}`,
    lightRig: 'legacyFlat3',
    lightRigDirection: 't',
    presetMaterial: switchOf(properties, 0x2bf, 2) ? 'legacyMetal' : 'legacyMatte',
    extrusionHeightEmu: Math.max(0, depth),
    ...(extrusionColor && { extrusionColor }),
  };
}

/** As cameras of today are named. */
function sideOf(properties: ArtProperties): string {
  if ((signedValue(properties, 0x2d1) ?? usualSlant) === 0) return 'Front';
  const angle = ((fraction(properties, 0x2d0) ?? usualAngle) * Math.PI) / 180;
  const named = (length: number, back: string, forth: string) =>
    Math.abs(length) < 0.4 ? '' : length < 0 ? back : forth;
  return named(Math.sin(angle), 'Top', 'Bottom') + named(Math.cos(angle), 'Right', 'Left');
}
