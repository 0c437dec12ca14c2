// What Format Control refuses.
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { withinLimits } from '#xlsx/drawings/controls/control-cells.ts';
import type { ControlProperties, ControlType } from '#xlsx/drawings/controls/form-control.ts';
import { absoluteText } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { referencedRange } from '#xlsx/read/referenced-range.ts';

/**
 * Tests what someone enters for a form control and gives it back in the form to be stored. Numbers
 * pass through `whole`, by way of `checkedProperties`, and cell references through
 * `storedReference`. What doesn't fit is thrown as this error with translated words; nothing is
 * written to the workbook here.
 */
class FormControlError extends UserFacingError {
  override name = 'FormControlError';
}

/**
 * The message in `whole` spells this limit out, so the two must change together.
 */
const highest = 30_000;

function whole(label: string, value: number, low: number): number {
  // The range is tested before rounding: with `low` 1, 0.6 is refused though it would round to 1,
  // while 2.5 becomes 3.
  if (Number.isFinite(value) && value >= low && value <= highest) return Math.round(value);
  throw new FormControlError(
    tr('{label} must be a whole number between {low} and 30000.', { label, low: String(low) }),
  );
}

/** The properties with whole numbers that fit each other; throws where they can't. */
export function checkedProperties(type: ControlType, properties: ControlProperties): ControlProperties {
  if (type === 'Drop')
    return { ...properties, dropLines: whole(tr('Drop down lines'), properties.dropLines, 1) };
  if (type !== 'Spin' && type !== 'Scroll') return properties;
  const min = whole(tr('Minimum value'), properties.min, 0);
  const max = whole(tr('Maximum value'), properties.max, 0);
  const inc = whole(tr('Incremental change'), properties.inc, 1);
  const page = whole(tr('Page change'), properties.page, 1);
  if (min > max)
    throw new FormControlError(tr('The minimum value must not be greater than the maximum value.'));
  // A value from 0 to 30000 but outside the limits is pulled in: 50 with `max` 20 becomes 20. One
  // above 30000 throws instead.
  const val = withinLimits(whole(tr('Current value'), properties.val, 0), { min, max });
  return { ...properties, min, max, inc, page, val };
}

/** A typed reference as it is stored; throws for one that names no cells. */
export function storedReference(book: Workbook, home: Sheet, typed: string): string {
  const text = typed.trim().replace(/^=/, '');
  if (!text) return '';
  const plain = referencedRange(book, home, text);
  if (plain) {
    const prefix = plain.sheet.id === home.id ? '' : `${sheetPrefixText(plain.sheet.name)}!`;
    // A single cell comes out as a range with equal ends, so `$A$1:$A$1` is cut to `$A$1`.
    return prefix + absoluteText(plain.range).replace(/^(.+):\1$/, '$1');
  }
  // Text that leads to cells without being a plain range is kept as typed, less its equals sign.
  if (referencedAreas(book, home, text)?.length) return text;
  throw new FormControlError(tr('Reference isn’t valid.'));
}
