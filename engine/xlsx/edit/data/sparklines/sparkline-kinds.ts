// The edits of small charts in cells.
import { record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  requireNumber,
  requirePositive,
  requireString,
} from '#core/checks/value-checks.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { namedCells } from '#xlsx/calculation/readers/referenced-areas.ts';
import { colorCheck } from '#xlsx/edit/cells/looks/look-kinds.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import {
  axisLimits,
  pointKinds,
  type SparklineKind,
  sparklineKinds as storedKinds,
} from '#xlsx/grid/sparklines/sparkline-group.ts';
import { parseRange, type Range } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import {
  changeSparklines,
  coloredParts,
  groupSparklines,
  moveSparklines,
  pointSparkline,
  type SparklineChange,
  ungroupSparklines,
} from './change-sparklines.ts';
import { insertSparklines, removeSparklines } from './insert-sparklines.ts';

/**
 * The home sheet is passed along for a source that names no sheet, such as B2:F9. What comes back
 * holds both the sheet and the range, so the numbers may lie on another sheet than the sparklines.
 */
function sourceNamed({ book }: WorkbookEditor, home: Sheet, source: string) {
  const found = namedCells(book, home, source);
  if (!found) throw new UserFacingError(tr('Enter cells such as B2:F9 or Sales!B2:F9.'));
  return found;
}

/**
 * The edits take ranges, whereas the active cell is a single point; this makes it a range of one
 * cell.
 */
const cellOf = ({ row, column }: { readonly row: number; readonly column: number }): Range => ({
  top: row,
  bottom: row,
  left: column,
  right: column,
});

/**
 * Object.fromEntries forgets which names went in, which is why change_sparklines casts the result
 * back to its exact keys.
 */
const flags = (names: readonly string[]) => Object.fromEntries(names.map(name => [name, optionalBoolean]));
/**
 * The parts come from coloredParts, so a part added there is accepted here as well. Each is
 * optional: a change may name one color alone.
 */
const colors = record(Object.fromEntries(coloredParts.map(part => [part, optional(colorCheck)])));

/**
 * The checks in “fields” describe the arguments that “run” receives, so a field has to be changed
 * in both the type and the checks. The work itself is left to the imported functions, which get
 * the target sheet and ranges first.
 */
export const sparklineKinds = {
  insert_sparklines: kind<{ readonly kind: SparklineKind; readonly source: string }>({
    fields: { kind: oneOf(...storedKinds), source: requireString },
    step: () => tr('Insert Sparklines'),
    // Only the first range is used, since insertSparklines takes a single place. The argument
    // “kind” is renamed to “form” so that it doesn't hide the imported function of that name.
    run(editor, { sheet, ranges }, { kind: form, source }) {
      const { sheet: home, range } = sourceNamed(editor, sheet, source);
      insertSparklines(editor, sheet, ranges[0]!, form, home, range);
    },
    help: 'Draws the numbers of “source” as small charts in the cells of “at”: "line", "column", or "stacked" for gains and losses.',
  }),
  remove_sparklines: kind({
    fields: {},
    step: () => tr('Clear Sparklines'),
    repeats: true,
    // Takes every range, unlike inserting. Ranges without sparklines leave the sheet as it is.
    run: (editor, { sheet, ranges }) => removeSparklines(editor, sheet, ranges),
    help: 'Takes the small charts out of the cells.',
  }),
  change_sparklines: kind<SparklineChange>({
    fields: {
      ...(flags([...pointKinds, 'showsAxis', 'rightToLeft', 'showsHidden']) as Record<
        (typeof pointKinds)[number] | 'showsAxis' | 'rightToLeft' | 'showsHidden',
        typeof optionalBoolean
      >),
      kind: optional(oneOf(...storedKinds)),
      weight: optional(requirePositive),
      colors: optional(colors),
      least: optional(oneOf(...axisLimits)),
      most: optional(oneOf(...axisLimits)),
      ownLeast: optional(requireNumber),
      ownMost: optional(requireNumber),
      emptyCells: optional(oneOf('gap', 'zero', 'span')),
    },
    step: () => tr('Format Sparklines'),
    // The change is handed on whole, with only the fields that were given. Of its numbers, weight
    // has to be positive, but ownLeast and ownMost may be zero or negative, as an axis can start
    // below zero.
    run: (editor, { sheet, ranges }, change) => changeSparklines(editor, sheet, ranges, change),
    help: 'Changes the groups of small charts in “at”: {"high": true, "colors": {"high": "#00AA00"}, "least": "custom", "ownLeast": 0}.',
  }),
  group_sparklines: kind({
    fields: {},
    step: () => tr('Group Sparklines'),
    // The ranges are all that is needed here and for ungrouping: neither takes fields of its own.
    run: (editor, { sheet, ranges }) => groupSparklines(editor, sheet, ranges),
    help: 'Lets the small charts in “at” share one look and axis.',
  }),
  ungroup_sparklines: kind({
    fields: {},
    step: () => tr('Ungroup Sparklines'),
    run: (editor, { sheet, ranges }) => ungroupSparklines(editor, sheet, ranges),
    help: 'Gives each of the small charts in “at” a look and axis of its own.',
  }),
  point_sparklines: kind<{ readonly source: string; readonly location?: string }>({
    fields: { source: requireString, location: optional(requireString) },
    step: () => tr('Edit Sparkline Data'),
    // Works from the active cell and not from the selected ranges, so a larger selection still
    // points to one sparkline.
    run(editor, { sheet, active }, { source, location }) {
      // Resolved before the location is parsed, so a wrong source is reported first.
      const { sheet: home, range } = sourceNamed(editor, sheet, source);
      const at = cellOf(active);
      // Dollar signs are taken out of the location before it is parsed: $D$2:$D$5 is read as
      // D2:D5. The location is looked for on the sheet being edited, while the source may name
      // another.
      if (location === undefined) pointSparkline(editor, sheet, at, home, range);
      else moveSparklines(editor, sheet, at, parseRange(location.replaceAll('$', '')), home, range);
    },
    help: 'Lets the small chart in “at” show other numbers; with a “location”, its whole group moves there.',
  }),
};
