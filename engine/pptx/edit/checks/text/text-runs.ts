// Checks text that replaces all that a shape or cell holds: a flat list of runs with their formats.
import { listOf, numberArray, record } from '#core/checks/list-checks.ts';
import {
  all,
  booleanOrNull,
  type Check,
  named,
  nonNegativeOrNull,
  numberOrNull,
  orNull,
  positiveOrNull,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import { colorOrNull } from '#drawing/write/color-checks.ts';
import { isWellFormedRunProperties } from '#pptx/edit/text/replace/run-properties.ts';
import { alignments, characterChecks, paragraphChecks, tabStops } from './text-lines.ts';

/**
 * Gives several fields the same check: `every(colorOrNull, 'a b')` makes `{ a: colorOrNull, b:
 * colorOrNull }`. Names are split at single spaces, so a doubled space would add a field with an
 * empty name.
 */
const every = (check: Check, names: string) =>
  Object.fromEntries(names.split(' ').map(name => [name, check]));

/**
 * Some names mean something else than in `characterChecks`: `underline` holds the name of a style
 * here, not a boolean, and `size` is what is called `fontSize` there.
 */
const font = orNull(
  record(
    {
      name: stringOrNull,
      ...every(colorOrNull, 'color highlightColor textOutlineColor'),
      themeColor: characterChecks.themeColor!,
      underline: characterChecks.underlineStyle!,
      size: characterChecks.fontSize!,
      baselinePct: numberOrNull,
      textOutlineWidthPt: nonNegativeOrNull,
      ...every(
        booleanOrNull,
        'bold italic strikethrough doubleStrikethrough subscript superscript allCaps smallCaps textNoFill',
      ),
    },
    'must be a font object or null',
  ),
);

/**
 * Taken over by name so that the limits stay the same as for edited paragraphs, such as 0 to 4032
 * for `marginLeftPt`. The `!` hides a misspelled name from the type checker, and its check would
 * then be undefined.
 */
const measures = Object.fromEntries(
  'marginLeftPt marginRightPt indentPt spaceBeforePt spaceAfterPt spaceBeforePct spaceAfterPct lineSpacingPct lineSpacingPt bulletSizePt bulletNumberingStartAt'
    .split(' ')
    .map(name => [name, paragraphChecks[name]!]),
);

/**
 * `indentLevel` borrows the check of `level`, so it runs from 0 to 8. Tab stops can come as plain
 * numbers in `tabStopsPt` or with their alignment in `tabStops`.
 */
const paragraph = orNull(
  record(
    {
      ...every(stringOrNull, 'bulletChar bulletFont bulletImageData bulletImageContentType bulletImageRId'),
      horizontalAlignment: all(stringOrNull, named(alignments)),
      bulletColor: colorOrNull,
      bulletNumberingFormat: paragraphChecks.bulletNumberingFormat!,
      bulletFormatVisible: booleanOrNull,
      indentLevel: paragraphChecks.level!,
      ...measures,
      defaultTabSizePt: positiveOrNull,
      tabStopsPt: orNull(numberArray),
      tabStops,
      ...every(booleanOrNull, 'latinLineBreak hangingPunctuation eastAsianLineBreak'),
      fontAlign: paragraphChecks.fontAlign!,
    },
    'must be a paragraph object or null',
  ),
);

/**
 * The type is tested first, so the parser behind the second test is handed strings only.
 */
const runProperties: Check = orNull((errors, value, path) => {
  if (typeof value !== 'string') errors.push(`${path} must be a string or null`);
  else if (!isWellFormedRunProperties(value)) errors.push(`${path} must be one complete <a:rPr> element`);
});

/** The runs of a text. */
export const textRuns = listOf(record({ text: requireString, font, paragraph, rPrOverride: runProperties }));
