// The forms into which text can be bent, each with a picture of its lines.
import type { Choice } from '#pages/shared/commands/ribbon.ts';
import type { Curve } from '#text/warps/curves.ts';
import { textWarpEnvelopes } from '#text/warps/envelopes.ts';
import { followsPath, textWarpRowPaths } from '#text/warps/row-paths.ts';
import { tr } from '#types/tr.ts';

/**
 * The choices keep this order. The first entry of each pair is the preset's name, which becomes
 * the choice's value and also decides how its picture is drawn; the second is the label that
 * people read.
 */
const bends: readonly (readonly [preset: string, label: string])[] = [
  ['textNoShape', tr('No Transform')],
  ['textArchUp', tr('Arch')],
  ['textArchDown', tr('Arch Down')],
  ['textCircle', tr('Circle')],
  ['textButton', tr('Button')],
  ['textPlain', tr('Square')],
  ['textStop', tr('Stop')],
  ['textTriangle', tr('Triangle Up')],
  ['textTriangleInverted', tr('Triangle Down')],
  ['textChevron', tr('Chevron Up')],
  ['textChevronInverted', tr('Chevron Down')],
  ['textCurveUp', tr('Curve Up')],
  ['textCurveDown', tr('Curve Down')],
  ['textCanUp', tr('Can Up')],
  ['textCanDown', tr('Can Down')],
  ['textWave1', tr('Wave')],
  ['textWave2', tr('Wave, Other Way')],
  ['textDoubleWave1', tr('Double Wave')],
  ['textWave4', tr('Double Wave, Other Way')],
  ['textInflate', tr('Inflate')],
  ['textDeflate', tr('Deflate')],
  ['textInflateBottom', tr('Inflate Bottom')],
  ['textDeflateBottom', tr('Deflate Bottom')],
  ['textInflateTop', tr('Inflate Top')],
  ['textDeflateTop', tr('Deflate Top')],
  ['textDeflateInflate', tr('Deflate Inflate')],
  ['textDeflateInflateDeflate', tr('Deflate Inflate Deflate')],
  ['textArchUpPour', tr('Filled Arch')],
  ['textArchDownPour', tr('Filled Arch Down')],
  ['textCirclePour', tr('Filled Circle')],
  ['textButtonPour', tr('Filled Button')],
  ['textRingInside', tr('Ring Inside')],
  ['textRingOutside', tr('Ring Outside')],
  ['textFadeRight', tr('Fade Right')],
  ['textFadeLeft', tr('Fade Left')],
  ['textFadeUp', tr('Fade Up')],
  ['textFadeDown', tr('Fade Down')],
  ['textSlantUp', tr('Slant Up')],
  ['textSlantDown', tr('Slant Down')],
  ['textCascadeUp', tr('Cascade Up')],
  ['textCascadeDown', tr('Cascade Down')],
];

/**
 * The drawing area inside the picture. With the shift by 6 in `pictureOf` it leaves an even
 * margin: 6 + 36 + 6 = 48 wide and 6 + 20 + 6 = 32 high. Change these numbers together with the
 * `viewBox` there.
 */
const [width, height] = [36, 20];

/**
 * Finds the curves of a preset in three steps: the paths that its rows of text follow, else the
 * upper and lower edges of its envelopes, else plain level lines.
 */
function linesOf(preset: string): readonly Curve[] {
  if (followsPath(preset)) {
    // `textButton` is drawn with three rows, each other preset that follows a path with one.
    const rows = Array.from({ length: preset === 'textButton' ? 3 : 1 }, () => ({
      spaceBefore: 0,
      height: 6,
    }));
    return textWarpRowPaths(preset, undefined, { width, height }, rows);
  }
  const envelopes = textWarpEnvelopes(preset, {}, width, height);
  // Each envelope gives two curves, its top and its bottom.
  if (envelopes) return envelopes.flatMap(({ top, bottom }) => [top, bottom]);
  // Neither paths nor envelopes: three straight lines across the full width, 6 apart and centred
  // on 10, the middle of the height.
  return [4, 10, 16].map(
    (y): Curve => [
      [0, y],
      [width, y],
    ],
  );
}

/**
 * Each curve becomes one open path of straight pieces. The level line at 4 turns into `M0.0
 * 4.0L36.0 4.0`.
 */
function pictureOf(preset: string): string {
  const paths = linesOf(preset)
    .map(curve => `<path d="M${curve.map(([x, y]) => `${x.toFixed(1)} ${y.toFixed(1)}`).join('L')}"/>`)
    .join('');
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 32" width="48" height="32"><g transform="translate(6 6)" fill="none" stroke="#5a6270" stroke-width="1.5">${paths}</g></svg>`;
  // The encoding is needed because the `#` of the stroke colour would otherwise start the fragment
  // of the address and cut the picture off there.
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}

/**
 * Filled by the first call of `bendChoices` and kept from then on, so later calls get the same
 * array.
 */
let choices: readonly Choice[] | undefined;

/** Their pictures are drawn when they are first asked for. */
export const bendChoices = (): readonly Choice[] =>
  (choices ??= bends.map(([value, label]) => ({ value, label, picture: pictureOf(value) })));
