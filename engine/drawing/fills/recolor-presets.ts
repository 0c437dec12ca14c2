// The ready-made ways to recolor a picture, as galleries offer them: told from what a file stores, and stored again.
import { resolveColorText } from '#drawing/colors/color-text.ts';
import type { ColorText, PictureRecolor } from '#drawing/model/paint.ts';

/** What a preset does; each takes the place of all others. */
type Recoloring = Pick<
  PictureRecolor,
  'imageGrayscale' | 'imageDuotone' | 'imageBiLevelThreshold' | 'imageLuminance'
>;

const slots = ['dk2', 'accent1', 'accent2', 'accent3', 'accent4', 'accent5', 'accent6'];

const black = '#000000';
const white = '#ffffff';

const duotone = (color1: ColorText, color2: ColorText): Recoloring => ({ imageDuotone: { color1, color2 } });

const darkened = (slot: string) => duotone(black, `theme:${slot}|tint=45000|satMod=400000`);
const lightened = (slot: string) => duotone(`theme:${slot}|shade=45000|satMod=135000`, white);

/** By name, in the order in which they are offered. */
export const recolorPresets: ReadonlyMap<string, Recoloring> = new Map([
  ['grayscale', { imageGrayscale: true }],
  ['sepia', duotone(black, '#d9c3a5|tint=50000|satMod=180000')],
  ['washout', { imageLuminance: { brightness: 0.7, contrast: -0.7 } }],
  ['blackWhite25', { imageBiLevelThreshold: 0.25 }],
  ['blackWhite50', { imageBiLevelThreshold: 0.5 }],
  ['blackWhite75', { imageBiLevelThreshold: 0.75 }],
  ...slots.map((slot): [string, Recoloring] => [`dark:${slot}`, darkened(slot)]),
  ...slots.map((slot): [string, Recoloring] => [`light:${slot}`, lightened(slot)]),
]);

/** The preset that a picture shows; brightness and contrast may have been changed beside it. */
export function recolorPresetOf(picture: PictureRecolor): string | undefined {
  const { imageGrayscale, imageDuotone, imageBiLevelThreshold, imageLuminance } = picture;
  const colored = { imageGrayscale, imageDuotone, imageBiLevelThreshold };
  const isColored = Object.values(colored).some(value => value !== undefined);
  const shown = textOf(isColored ? colored : { imageLuminance });
  return [...recolorPresets].find(([, preset]) => textOf(preset) === shown)?.[0];
}

/** Colors that name no theme are known by what they come to. */
const plain = (color: ColorText) => (color.startsWith('theme:') ? color : resolveColorText(color, {}));

const textOf = (recoloring: Recoloring) =>
  JSON.stringify([
    recoloring.imageGrayscale,
    recoloring.imageDuotone && [plain(recoloring.imageDuotone.color1), plain(recoloring.imageDuotone.color2)],
    recoloring.imageBiLevelThreshold,
    recoloring.imageLuminance && [recoloring.imageLuminance.brightness, recoloring.imageLuminance.contrast],
  ]);
