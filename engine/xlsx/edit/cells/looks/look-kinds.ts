// The edits of how cells look.

import type { Paced } from '#core/bytes/paced.ts';
import { namedAs } from '#core/checks/file-names.ts';
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  all,
  must,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  orNull,
  requireBoolean,
  requireNonNegativeInteger,
  requireNumber,
  requireObject,
  requirePositive,
  requireString,
  strictly,
  wholeNumberFrom,
} from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { assertAllowed } from '#xlsx/edit/protection/may-edit.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import type { EditPlace } from '#xlsx/edit/records/record-place.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import { type BorderBox, type BorderPreset, drawingBorders, frameCells } from './borders.ts';
import { defineStyle, duplicateStyle, namedStylePatch, type StyleParts } from './cell-style.ts';
import { formattingRange } from './format.ts';
import { storedNumberFormat } from './stored-number-format.ts';
import { changeStyle, deleteStyle, type StyleChange, updateStyle } from './update-style.ts';

/**
 * Takes `automatic`, six hex digits in either case, or an object with a numeric `theme`. A short
 * form such as #FFF fails, and null gets through the optional chaining to a plain no. Other fields
 * of a theme color aren't looked at here.
 */
export const colorCheck = must(
  value =>
    (typeof value === 'string' && (value === 'automatic' || /^#[\da-f]{6}$/i.test(value))) ||
    typeof (value as { theme?: unknown } | null)?.theme === 'number',
  'must be a color such as #1F4E79',
);
const flag = optional(requireBoolean);

/**
 * Null is a valid line and means that the line is taken away, whereas a side that is left out
 * stays as it is.
 */
const line = orNull(
  record({ line: all(requireString, namedAs('BorderStyle')), color: optional(colorCheck) }),
);
/**
 * Makes an entry for each name, all with the same check, for both records below.
 */
const sides = (...names: readonly string[]) => Object.fromEntries(names.map(name => [name, line]));
/**
 * Borders of single cells: one `diagonal` line, and two flags that say in which directions it
 * runs.
 */
const borders = record({
  ...sides('left', 'right', 'top', 'bottom', 'diagonal'),
  diagonalUp: flag,
  diagonalDown: flag,
});
/**
 * Lines of an area as `frameCells` takes them. Here `diagonalUp` and `diagonalDown` are lines
 * themselves rather than flags, so the two records can't be merged.
 */
const frame = record(
  sides('top', 'bottom', 'left', 'right', 'horizontal', 'vertical', 'diagonalUp', 'diagonalDown'),
);
const pattern = record({
  pattern: all(requireString, namedAs('PatternType')),
  foreground: optional(colorCheck),
  background: optional(colorCheck),
});
const gradient = record({
  degrees: optional(requireNumber),
  path: optional(
    record({ left: requireNumber, right: requireNumber, top: requireNumber, bottom: requireNumber }),
  ),
  stops: listOf(record({ position: requireNumber, color: colorCheck })),
});

/**
 * For a complete `cellStyle` link, where the first four parts must be decided. `styleParts` below
 * loosens them, since somebody who changes a style may name just one.
 */
const defined = {
  numberFormat: requireBoolean,
  font: requireBoolean,
  border: requireBoolean,
  fill: requireBoolean,
  alignment: flag,
  protection: flag,
};
/** What a style says of its cells, as far as somebody decides it. */
const styleParts = optional(record({ ...defined, numberFormat: flag, font: flag, border: flag, fill: flag }));

/**
 * The fields of a `StylePatch`, shared by `format_cells` and the `look` of a style. Fields with
 * `orNull` accept null as a value of its own, such as a fill that is removed; a field that is left
 * out changes nothing.
 */
const patchChecks = {
  numberFormat: optionalString,
  numberFormatBuiltin: optional(requireNonNegativeInteger),
  font: optional(
    record({
      family: optionalString,
      size: optional(requirePositive),
      color: optional(colorCheck),
      bold: flag,
      italic: flag,
      strike: flag,
      underline: orNull(oneOf('single', 'double', 'singleAccounting', 'doubleAccounting')),
      verticalAlign: orNull(oneOf('superscript', 'subscript')),
      scheme: orNull(oneOf('major', 'minor')),
    }),
  ),
  borders: optional(all(requireObject, strictly(borders))),
  fill: orNull(colorCheck),
  pattern: optional(all(requireObject, strictly(pattern))),
  gradient: optional(all(requireObject, strictly(gradient))),
  horizontal: optional(
    oneOf('general', 'left', 'center', 'right', 'fill', 'justify', 'centerContinuous', 'distributed'),
  ),
  vertical: optional(oneOf('top', 'center', 'bottom', 'justify', 'distributed')),
  wrap: optionalBoolean,
  shrinkToFit: optionalBoolean,
  indent: optional(wholeNumberFrom(0, 250)),
  textRotation: optional(
    must(
      value => value === 'stacked' || (Number.isInteger(value) && Math.abs(Number(value)) <= 90),
      'must be whole degrees from -90 to 90, or stacked',
    ),
  ),
  readingOrder: orNull(oneOf('leftToRight', 'rightToLeft')),
  justifyLastLine: optionalBoolean,
  protection: optional(record({ locked: flag, hidden: flag })),
  quotePrefix: optionalBoolean,
  checkbox: optionalBoolean,
  cellStyle: optional(
    record({ name: requireString, builtinId: optional(requireNonNegativeInteger), defines: record(defined) }),
  ),
};

/**
 * The same fields as in `format_cells` except `frame`, which is about an area and has no meaning
 * for a style.
 */
const styleLook = optional(all(requireObject, strictly(record(patchChecks))));

/**
 * Replaces a number format by the code that `storedNumberFormat` gives for it, with the id if
 * there is one. Patches from records pass through here before they reach cells or styles. A patch
 * without a number format, or with an empty one, comes back unchanged.
 */
function asStored(editor: WorkbookEditor, patch: StylePatch): StylePatch {
  if (!patch.numberFormat) return patch;
  const { code, id } = storedNumberFormat(editor, patch.numberFormat);
  return { ...patch, numberFormat: code, ...(id !== undefined && { numberFormatBuiltin: id }) };
}

/** Rows that a filter left out keep their look. */
function* formatting(editor: WorkbookEditor, { sheet, shown }: EditPlace, patch: StylePatch): Paced<void> {
  // Passes on the pauses of each range, so a large selection doesn't run in one go.
  for (const range of shown) yield* formattingRange(editor, sheet, range, patch);
}

/**
 * For the edits that format cells directly. Those that change a style itself do without it.
 */
const common = { doing: () => tr('Formatting…'), repeats: true, inGroups: true } as const;

export const lookKinds = {
  format_cells: kind<
    Omit<StylePatch, 'pivotButton'> & { /** Lines of the areas themselves. */ readonly frame?: BorderBox }
  >({
    ...common,
    fields: { ...patchChecks, frame: optional(all(requireObject, strictly(frame))) },
    step: () => tr('Format Cells'),
    // `frame` is taken out first because it isn't part of a `StylePatch`, and what remains goes to
    // the cells.
    *run(editor, place, { frame, ...patch }) {
      // With nothing but a `frame` in the record, the cells' formats aren't gone through at all.
      if (Object.keys(patch).length > 0) yield* formatting(editor, place, asStored(editor, patch));
      // Comes second, so that lines of the frame win over `borders` of the same record. It uses
      // the full `ranges` rather than the shown ones, as an outline belongs to the area as a
      // whole, and each range gets a frame of its own.
      for (const range of frame ? place.ranges : []) frameCells(editor, place.sheet, range, frame!);
    },
    help: 'Changes how cells look: “numberFormat” such as "#,##0.00", “font” with family, size, color, bold, italic, “fill” as #rrggbb or null, “horizontal”, “vertical”, “wrap”.',
  }),
  draw_borders: kind<{ readonly preset: BorderPreset; readonly color?: ColorChoice }>({
    ...common,
    fields: {
      preset: oneOf(
        'none',
        'all',
        'outside',
        'top',
        'bottom',
        'left',
        'right',
        'thickOutside',
        'topBottom',
        'doubleBottom',
      ),
      color: optional(colorCheck),
    },
    step: () => tr('Borders'),
    *run(editor, { sheet, ranges }, { preset, color }) {
      // Each range is handled by itself: `outside` on A1:B2 and D1:E2 draws two boxes.
      for (const range of ranges) yield* drawingBorders(editor, sheet, range, preset, color);
    },
    help: 'Draws lines around or between the cells, or takes them away.',
  }),
  apply_cell_style: kind<{ readonly style: string }>({
    ...common,
    fields: { style: requireString },
    step: () => tr('Cell Style'),
    // The patch is looked up before the first cell is touched, so an unknown style name throws
    // with nothing formatted.
    run: (editor, place, { style }) => formatting(editor, place, namedStylePatch(editor.book, style)),
    help: 'Gives cells a named style such as “Good”, “Heading 1” or “Total”.',
  }),
  update_cell_style: kind<{ readonly style: string }>({
    fields: { style: requireString },
    step: () => tr('Cell Style'),
    run(editor, { sheet, active }, { style }) {
      // Asked here because this edit doesn't go through `formattingRange`, which makes the same
      // check for edits of cells.
      assertAllowed(sheet, 'formatCells');
      // The active cell is only the model. `cellOrBlank` stands in where no cell is stored, so
      // there is a format index in either case.
      updateStyle(editor, style, cellOrBlank(editor, sheet, active.row, active.column).styleIndex);
    },
    help: 'Gives a named style the look of the cell at “at”; all cells of that style follow.',
  }),
  change_cell_style: kind<{ readonly style: string } & StyleChange>({
    fields: {
      style: requireString,
      name: optionalString,
      look: styleLook,
      includes: styleParts,
    },
    step: () => tr('Cell Style'),
    // `change` holds the rest, `name` and `includes`; `look` is kept apart because its number
    // format has to be converted first.
    run(editor, { sheet }, { style, look, ...change }) {
      assertAllowed(sheet, 'formatCells');
      // Without a `look`, undefined is passed on, and `asStored` isn't called.
      changeStyle(editor, style, { ...change, look: look && asStored(editor, look) });
    },
    help: 'Changes a named style, and all cells of it: “look” as for format_cells, “includes” such as { numberFormat: false } for what its cells decide themselves, “name” for another one.',
    anywhere: always,
  }),
  duplicate_cell_style: kind<{ readonly style: string; readonly name: string }>({
    fields: { style: requireString, name: requireString },
    step: () => tr('Duplicate Cell Style'),
    // Trimmed before the check for names in use, so “ Mine ” counts as “Mine” and is refused if
    // that exists.
    run: (editor, _, { style, name }) => duplicateStyle(editor, style, name.trim()),
    help: 'Adds a cell style that says the same as another one.',
    anywhere: always,
  }),
  delete_cell_style: kind<{ readonly style: string }>({
    fields: { style: requireString },
    step: () => tr('Delete Cell Style'),
    run(editor, { sheet }, { style }) {
      assertAllowed(sheet, 'formatCells');
      deleteStyle(editor, style);
    },
    help: 'Takes a cell style away; its cells go back to Normal.',
    anywhere: always,
  }),
  /** The look of the active cell under a name, which the cells follow from then on. */
  create_cell_style: kind<{
    readonly name: string;
    readonly look?: StylePatch;
    /**
     * Without it, `defineStyle` includes font, fill, border, number format and alignment. Once
     * given, it replaces that default: `{ font: true }` makes a style that says nothing about
     * fill, border or number format.
     */
    readonly includes?: Partial<StyleParts>;
  }>({
    fields: { name: requireString, look: styleLook, includes: styleParts },
    step: () => tr('Cell Style'),
    run(editor, place, { name, look, includes }) {
      const { row, column } = place.active;
      // The look is read before anything changes, from the active cell, even if that cell isn't
      // stored.
      const { style } = cellOrBlank(editor, place.sheet, row, column);
      // `defineStyle` runs first, as an argument, and throws if the name is taken, before any cell
      // is formatted. The patch it returns carries the link to the new style, so the shown cells,
      // too, belong to it afterwards.
      return formatting(
        editor,
        place,
        defineStyle(editor, { name: name.trim(), look: look && asStored(editor, look), includes }, style),
      );
    },
    help: 'Makes a cell style that looks like the first cell, and gives it to the cells.',
  }),
};
