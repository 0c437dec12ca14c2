// Checks edited paragraphs: what the deck reader gives, changed.
import { namedAs } from '#core/checks/file-names.ts';
import { checkFields, listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  booleanOrNull,
  type Check,
  isNumber,
  isRecord,
  must,
  nonNegativeOrNull,
  numberFrom,
  numberOrNull,
  numberRange,
  oneOf,
  optional,
  orNull,
  positiveOrNull,
  requireNonNegativeInteger,
  requireString,
  strictly,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { colorOrNull, requireColor } from '#drawing/write/color-checks.ts';
import { glow, outerShadow, reflection } from '#shapes/format/paint-checks.ts';
import { type Bounds, textBounds } from './text-bounds.ts';

/**
 * Looks only at the types: a position of any size passes here, and the color's text isn't parsed.
 */
const isStop = (value: unknown) =>
  isRecord(value) && isNumber(value.position) && typeof value.color === 'string';

/**
 * Shared by the fill of characters and by their outline, so a change here affects both. An empty
 * list of stops passes, since `every` holds for no entries.
 */
const gradient = orNull(
  record({
    gradientStops: must(value => Array.isArray(value) && value.every(isStop), 'must be gradient stops'),
    gradientAngle: numberOrNull,
    gradientPath: orNull(oneOf('circle', 'rect', 'shape')),
  }),
);

/** What came from a file goes back as it is. */
const between = ([least, most]: Bounds): Check<number | null | undefined> =>
  all(numberOrNull, strictly(numberFrom(least, most)));

/** Where a link leads. */
export const slideLink: Check = (errors, value, path) => {
  // Null is refused here as well. The fields that may be without a link, `hyperlink` and
  // `hoverHyperlink`, wrap this check in `orNull`, which deals with null first.
  if (!isRecord(value)) {
    errors.push(`${path} must be an object or null`);
    return;
  }
  // Maps each kind of link to the fields that this kind needs. `{ kind: 'slide', slideIndex: 2 }`
  // is checked for its index alone, and a `url` link for its address alone. Slide positions may be
  // 0.
  const fields: Readonly<Record<string, Readonly<Record<string, Check>>>> = {
    url: { url: requireString },
    slide: { slideIndex: requireNonNegativeInteger },
    jump: {
      jump: oneOf('nextslide', 'previousslide', 'firstslide', 'lastslide', 'lastslideviewed', 'endshow'),
    },
    program: { path: requireString },
    macro: { name: requireString },
    customShow: { showId: requireNonNegativeInteger },
  };
  // `Object.hasOwn` keeps names that every object inherits, such as 'constructor', from passing as
  // a kind. A missing kind turns into the text 'undefined', which is no key either, and so ends in
  // the error below.
  const own = Object.hasOwn(fields, String(value.kind)) ? fields[String(value.kind)]! : undefined;
  // The message takes its names from the table, so a new kind shows up in it by itself. The
  // tooltip is added here because all kinds may have one.
  if (own === undefined) errors.push(`${path}.kind must be one of ${Object.keys(fields).join(', ')}`);
  else checkFields(errors, value, path, { ...own, tooltip: stringOrNull });
};

/** The look of characters, on a run or on a whole paragraph. */
export const characterChecks: Readonly<Record<string, Check>> = {
  fontSize: numberRange(1, 4000),
  fontName: stringOrNull,
  themeFontKind: orNull(oneOf('major', 'minor')),
  eastAsianFontName: stringOrNull,
  complexScriptFontName: stringOrNull,
  symbolFont: stringOrNull,
  sourceFontName: stringOrNull,
  bold: booleanOrNull,
  italic: booleanOrNull,
  underline: booleanOrNull,
  underlineStyle: all(stringOrNull, namedAs('TextUnderlineType')),
  underlineColor: colorOrNull,
  strikethrough: booleanOrNull,
  doubleStrikethrough: booleanOrNull,
  color: colorOrNull,
  themeColor: all(stringOrNull, namedAs('SchemeColorVal')),
  highlightColor: colorOrNull,
  baseline: numberOrNull,
  letterSpacing: between(textBounds.letterSpacingPt),
  kerningMinPt: between(textBounds.kerningPt),
  normalizeHeight: booleanOrNull,
  allCaps: booleanOrNull,
  smallCaps: booleanOrNull,
  textNoFill: booleanOrNull,
  textGradientFill: gradient,
  textPatternFill: orNull(
    record({
      preset: all(requireString, namedAs('PresetPatternVal')),
      foreground: requireColor,
      background: requireColor,
    }),
  ),
  textPictureFill: orNull(record({ rId: stringOrNull, imageData: stringOrNull })),
  textOutlineColor: colorOrNull,
  textOutlineGradient: gradient,
  textOutlineWidthPt: between(textBounds.outlinePt),
  textOutlineDash: all(stringOrNull, namedAs('PresetLineDashVal')),
  textShadow: outerShadow,
  textEffects: orNull(record({ glow, reflection, softEdgeRadiusPt: nonNegativeOrNull })),
  lang: stringOrNull,
  altLang: stringOrNull,
  noProof: booleanOrNull,
  hyperlink: orNull(slideLink),
  hyperlinkColor: orNull(oneOf('tx')),
  hoverHyperlink: orNull(slideLink),
};

/**
 * Both parts are needed: a missing `align` becomes the text 'undefined', which isn't in the list.
 * A stop at 0 passes, one at -1 doesn't.
 */
const isTabStop = (value: unknown) =>
  isRecord(value) &&
  isNumber(value.positionPt) &&
  value.positionPt >= 0 &&
  ['l', 'ctr', 'r', 'dec'].includes(String(value.align));

/** The tab stops of a paragraph. */
export const tabStops = orNull(
  listOf(must(isTabStop, 'must be { positionPt >= 0, align: l|ctr|r|dec }'), 'must be an array or null'),
);

/**
 * Exported because the paragraphs of replaced text check `horizontalAlignment` against the same
 * list; a value added here is accepted in both places.
 */
export const alignments = [
  ...['left', 'center', 'right', 'justify', 'justifyLow', 'distribute', 'thaiDistribute'],
] as const;

/** How a paragraph is set. */
export const paragraphChecks: Readonly<Record<string, Check>> = {
  level: numberRange(0, 8),
  align: orNull(oneOf(...alignments)),
  rtl: booleanOrNull,
  marginLeftPt: between(textBounds.marginPt),
  marginRightPt: between(textBounds.marginPt),
  indentPt: between(textBounds.indentPt),
  defaultTabSizePt: positiveOrNull,
  tabStops,
  spaceBeforePt: between(textBounds.spacingPt),
  spaceAfterPt: between(textBounds.spacingPt),
  spaceBeforePct: between(textBounds.spacingPct),
  spaceAfterPct: between(textBounds.spacingPct),
  lineSpacingPt: between(textBounds.spacingPt),
  lineSpacingPct: between(textBounds.spacingPct),
  bulletChar: stringOrNull,
  bulletFont: stringOrNull,
  bulletColor: colorOrNull,
  bulletSizePt: between(textBounds.bulletPt),
  bulletSizePct: between(textBounds.bulletPct),
  bulletNumberingFormat: all(stringOrNull, namedAs('TextAutonumberScheme')),
  bulletNumberingStartAt: between(textBounds.firstNumber),
  bulletImageData: stringOrNull,
  bulletImageContentType: stringOrNull,
  bulletImageRId: stringOrNull,
  latinLineBreak: booleanOrNull,
  hangingPunctuation: booleanOrNull,
  eastAsianLineBreak: booleanOrNull,
  fontAlign: orNull(must(isFontAlign, 'must be auto, t, ctr, base or b')),
};

/**
 * Must remain a function declaration, since `paragraphChecks` above passes it to `must` while the
 * module loads. As a `const` in this place it would throw there.
 */
function isFontAlign(value: unknown): boolean {
  return ['auto', 't', 'ctr', 'base', 'b'].includes(String(value));
}

/**
 * Checks only that the index is a whole number from 0 up. Whether the source has a run at that
 * position can't be told from the value, so whoever uses the index has to deal with one that is
 * too high.
 */
const sourceIndex = optional(requireNonNegativeInteger);

/**
 * A run takes the checks for characters but not those for paragraphs: alignment, margins and
 * bullets are checked on the paragraph around it. `text` is required even when it is empty of
 * formats, while the other fields may be left out or null wherever their checks allow it.
 */
const textRun = record({
  text: requireString,
  ...characterChecks,
  _sourceRunIndex: sourceIndex,
});

/** The paragraphs of a text body. */
export const textLines = listOf(
  record({
    text: requireString,
    ...characterChecks,
    ...paragraphChecks,
    runs: optional(listOf(textRun)),
  }),
);
