// Writes how text lies in its shape: insets, anchor, wrapping, columns, fitting, bends.

import {
  all,
  booleanOrNull,
  type Check,
  nonNegativeOrNull,
  numberFrom,
  numberOrNull,
  oneOf,
  orNull,
  strictly,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import { removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { emuPerPoint } from '#types/units.ts';
import type { BodyChange } from './object-format.ts';
import { textWarp } from './paint-checks.ts';

/**
 * These are the text direction names of DrawingML itself, so a checked value is written to `vert`
 * unchanged.
 */
const directions = ['horz', 'vert', 'vert270', 'wordArtVert', 'eaVert', 'mongolianVert', 'wordArtVertRtl'];

/**
 * A fraction from 0 to 1, which `writeScale` later stores in thousandths of a percent.
 */
const share = all(nonNegativeOrNull, strictly(numberFrom(0, 1)));

/** The checks of a body's values by name. */
export const bodyChecks: Readonly<Record<keyof BodyChange, Check>> = {
  verticalAlign: orNull(oneOf('top', 'middle', 'bottom')),
  anchorCtr: booleanOrNull,
  marginLeftPt: numberOrNull,
  marginTopPt: numberOrNull,
  marginRightPt: numberOrNull,
  marginBottomPt: numberOrNull,
  wordWrap: booleanOrNull,
  autoSize: orNull(oneOf('NONE', 'SHAPE_TO_FIT_TEXT', 'TEXT_TO_FIT_SHAPE', 'FONT_ONLY')),
  autoFitFontScale: share,
  autoFitLineSpacingReduction: share,
  textDirection: orNull(oneOf(...directions)),
  textRotation: numberOrNull,
  textUpright: booleanOrNull,
  textVerticalOverflow: orNull(oneOf('clip', 'ellipsis', 'overflow')),
  textHorizontalOverflow: orNull(oneOf('clip', 'overflow')),
  textColumnCount: orNull(wholeNumberFrom(1, 16)),
  textColumnGapPt: nonNegativeOrNull,
  textColumnsRtl: booleanOrNull,
  prstTxWarp: textWarp,
  flatText: booleanOrNull,
};

/**
 * EMU are stored as whole numbers, hence the rounding: at 12,700 to the point, 7.2 points become
 * 91440.
 */
const emu = (points: number) => String(Math.round(points * emuPerPoint));
const flag = (on: boolean) => (on ? '1' : '0');
const anchors = { top: 't', middle: 'ctr', bottom: 'b' } as const;

/** Attributes by the value that they hold. */
const attributes: {
  /**
   * Ties a converter to the type of its own key, without null, because null is handled before a
   * converter is called. Keys that end up as child elements instead of attributes (fitting, warp,
   * flat text) are missing here and written separately.
   */
  readonly [Key in keyof BodyChange]?: readonly [string, (value: NonNullable<BodyChange[Key]>) => string];
} = {
  textRotation: ['rot', degrees => String(Math.round(degrees * 60_000))],
  textVerticalOverflow: ['vertOverflow', String],
  textHorizontalOverflow: ['horzOverflow', String],
  textDirection: ['vert', String],
  wordWrap: ['wrap', wraps => (wraps ? 'square' : 'none')],
  marginLeftPt: ['lIns', emu],
  marginTopPt: ['tIns', emu],
  marginRightPt: ['rIns', emu],
  marginBottomPt: ['bIns', emu],
  textColumnCount: ['numCol', String],
  textColumnGapPt: ['spcCol', emu],
  textColumnsRtl: ['rtlCol', flag],
  verticalAlign: ['anchor', align => anchors[align]],
  anchorCtr: ['anchorCtr', flag],
  textUpright: ['upright', flag],
};

/** Changes a `bodyPr`. */
export function writeBodyProperties(properties: LosslessNode, change: BodyChange): void {
  // `Object.entries` forgets which value type belongs to which converter, hence the casts in this
  // loop. A `textRotation` of 45, for example, is written as `rot="2700000"`, in 60,000ths of a
  // degree.
  for (const [key, [name, written]] of Object.entries(attributes)) {
    const value = change[key as keyof BodyChange];
    // Three cases: undefined leaves the attribute as it is, null takes it away, and a value is
    // written. False and 0 count as values, so `wordWrap: false` gives `wrap="none"`.
    if (value === null) removeAttribute(properties, name);
    else if (value !== undefined)
      setAttribute(properties, name, (written as (value: unknown) => string)(value));
  }
  // Null has to get through here, since `writeWarp` takes it as the wish to remove the warp.
  if (change.prstTxWarp !== undefined) writeWarp(properties, change.prstTxWarp);
  writeFit(properties, change);
  if (change.flatText) setChild(properties, create('a:flatTx'));
  else if (change.flatText !== undefined && first(properties, 'flatTx')) removeChildren(properties, 'flatTx');
}

function writeWarp(properties: LosslessNode, warp: BodyChange['prstTxWarp']): void {
  // A missing preset and `textNoShape` both mean unbent text, which is stored by having no
  // element; adjustments that come with them are ignored.
  if (!warp?.preset || warp.preset === 'textNoShape') {
    removeChildren(properties, 'prstTxWarp');
    return;
  }
  // Guides are formulas of the form `val 50000`. Blank names and values such as NaN are left out,
  // as they would give a guide that can't be read.
  const guides = Object.entries(warp.adjustments ?? {})
    .filter(([name, value]) => name.trim() !== '' && Number.isFinite(value))
    .map(([name, value]) => create('a:gd', { name, fmla: `val ${Math.round(value)}` }));
  // Built from this change alone: adjustments that the old warp had are not looked up, so a caller
  // must pass those that should stay.
  setChild(properties, create('a:prstTxWarp', { prst: warp.preset }, [create('a:avLst', {}, guides)]));
}

/**
 * Two of the sizes share `normAutofit`, so which of them was asked for can't be told from the
 * markup afterwards.
 */
const fits = {
  NONE: 'a:noAutofit',
  SHAPE_TO_FIT_TEXT: 'a:spAutoFit',
  TEXT_TO_FIT_SHAPE: 'a:normAutofit',
  FONT_ONLY: 'a:normAutofit',
} as const;

/** How text and shape are fitted to each other; scales alone turn on the fitting that has them. */
function writeFit(properties: LosslessNode, change: BodyChange): void {
  // The scales count only together with `normAutofit`: they are not written when `autoSize` is
  // null or names another fitting.
  const { autoSize, autoFitFontScale: scale, autoFitLineSpacingReduction: reduction } = change;
  if (autoSize === undefined && scale === undefined && reduction === undefined) return;
  if (autoSize === null) {
    removeChildren(properties, 'noAutofit');
    return;
  }
  const shrinking = first(properties, 'normAutofit');
  if (autoSize !== undefined) {
    const isShrinking = fits[autoSize] === 'a:normAutofit';
    // A `normAutofit` that is already there is kept when it is asked for again; only its scales
    // are then brought up to date.
    if (!isShrinking || shrinking === undefined) setChild(properties, create(fits[autoSize]));
    if (!isShrinking) return;
  } else if (shrinking === undefined) {
    // Null or 0 has nothing to clear where the text isn't being shrunk, and must not turn
    // shrinking on.
    if (!scale && !reduction) return;
    setChild(properties, create('a:normAutofit'));
  }
  const fit = ensure(properties, 'a:normAutofit');
  // Naming the fitting states it anew, so a scale left undefined is removed; changing one scale
  // alone leaves the other. With `lnSpcReduction` at 10000, a change of only `autoFitFontScale:
  // 0.9` writes 90000 and keeps the 10000, but with `autoSize: 'TEXT_TO_FIT_SHAPE'` beside it the
  // 10000 goes.
  const stays = autoSize === undefined;
  writeScale(fit, 'fontScale', scale, stays);
  writeScale(fit, 'lnSpcReduction', reduction, stays);
}

function writeScale(fit: LosslessNode, name: string, value: number | null | undefined, stays: boolean): void {
  // 0.625 becomes 62500. Zero isn't written but removes the attribute, as null does.
  if (value) setAttribute(fit, name, String(Math.round(value * 100_000)));
  else if (value !== undefined || !stays) removeAttribute(fit, name);
}
