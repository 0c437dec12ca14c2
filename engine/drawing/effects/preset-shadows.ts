// The shadows that older files name by number, as the ordinary ones that look like them.
import type { OuterShadow, PresetShadow } from '#drawing/model/effects.ts';
import { emuPerPoint } from '#types/units.ts';
import { evenShadow } from './even-shadow.ts';

/** How far the shadows of a low light lean, in degrees. */
const lean = 45;
const faint = 0.6;

/** What a preset changes of the plain shadow; several fall one over the other. */
type Cast = Partial<OuterShadow> & {
  readonly fainter?: number;
  readonly farther?: number;
  readonly opposite?: true;
};

const plain: readonly Cast[] = [{}];
const low = (scaleY: number, skewXDeg: number): readonly Cast[] => [{ scaleY, skewXDeg, alignment: 'b' }];
const both: readonly Cast[] = [{ fainter: faint, opposite: true }, {}];

const presets: Readonly<Record<string, readonly Cast[]>> = {
  shdw1: plain,
  shdw2: plain,
  shdw3: low(0.5, lean),
  shdw4: low(0.5, -lean),
  shdw5: plain,
  shdw6: plain,
  shdw7: low(-0.5, lean),
  shdw8: low(-0.5, -lean),
  shdw9: [{ scaleX: 0.75, scaleY: 0.75, alignment: 'tl' }],
  shdw10: [{ scaleX: 1.25, scaleY: 1.25, alignment: 'br' }],
  shdw11: low(0.5, lean),
  shdw12: low(0.5, -lean),
  shdw13: [{ fainter: faint, farther: 2 }, {}],
  shdw14: plain,
  shdw15: low(-0.5, lean),
  shdw16: low(-0.5, -lean),
  shdw17: both,
  shdw18: both,
  shdw20: low(-1, 0),
};

/** In painting order; none for a preset that nobody knows. */
export function presetShadowCopies(shadow: PresetShadow | undefined): readonly OuterShadow[] {
  if (!shadow) return [];
  const { preset, color, opacity, distEmu, dirDeg } = shadow;
  return (presets[preset] ?? []).map(({ fainter = 1, farther = 1, opposite, ...cast }) => ({
    ...evenShadow,
    color,
    opacity: opacity * fainter,
    blurPt: 0,
    distPt: (distEmu / emuPerPoint) * farther,
    dirDeg: opposite ? (dirDeg + 180) % 360 : dirDeg,
    alignment: 'ctr',
    ...cast,
  }));
}
