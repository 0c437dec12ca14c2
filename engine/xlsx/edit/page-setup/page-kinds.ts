// The edits of how a sheet is printed.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  keyOf,
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  orNull,
  requireNonNegative,
  requireNonNegativeInteger,
} from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { addToPrintArea, insertPageBreak } from './page-breaks.ts';
import { typedAreas, typedLines } from './typed-areas.ts';
import { type PageSetupPatch, updatePageSetup } from './update-page-setup.ts';

/** Areas and titles are typed references, such as "A1:D20,F1:G5" and "$1:$2"; empty ones take them away. */
export interface PageFields extends Omit<PageSetupPatch, 'printArea' | 'titleRows' | 'titleColumns'> {
  /**
   * Left out, the stored print area stays as it is; an empty text is a change of its own and
   * reaches the setup as an empty list.
   */
  readonly areas?: string;
  readonly repeatedRows?: string;
  readonly repeatedColumns?: string;
}

/**
 * The check of a single margin here refuses negative numbers; the upper limit and the sum with the
 * opposite side are left to `checkSetup`, which knows the stored margins.
 */
const size = optional(requireNonNegative);
const lines = optional(listOf(requireNonNegativeInteger));
const headerFields = {
  oddHeader: optionalString,
  oddFooter: optionalString,
  evenHeader: optionalString,
  evenFooter: optionalString,
  firstHeader: optionalString,
  firstFooter: optionalString,
  differentFirst: optionalBoolean,
  differentOddEven: optionalBoolean,
  scaleWithDoc: optionalBoolean,
  alignWithMargins: optionalBoolean,
};

/**
 * Turns typed texts into ranges and line pairs, and passes all other fields on unchanged. A text
 * that is missing must add no key at all, since a key with `null` or an empty list takes the
 * stored area or titles away. For example, `repeatedRows: "3"` becomes `titleRows: [3, 3]`.
 */
function patchOf({ areas, repeatedRows, repeatedColumns, ...patch }: PageFields): PageSetupPatch {
  return {
    ...patch,
    ...(areas !== undefined && { printArea: typedAreas(areas) }),
    ...(repeatedRows !== undefined && { titleRows: typedLines(repeatedRows, 'row') }),
    ...(repeatedColumns !== undefined && { titleColumns: typedLines(repeatedColumns, 'column') }),
  };
}

/**
 * The keys double as the accepted values of `how` in `change_page_breaks`, so a new entry brings
 * its value and its label together. The labels are functions so that `tr` runs when a label is
 * needed, not when the module loads.
 */
const breakSteps = {
  insert: () => tr('Insert Page Break'),
  remove: () => tr('Remove Page Break'),
  reset: () => tr('Reset Page Breaks'),
};

export const pageKinds = {
  set_up_page: kind<PageFields>({
    fields: {
      paperSize: optional(requireNonNegativeInteger),
      landscape: optionalBoolean,
      margins: optional(
        record({ top: size, bottom: size, left: size, right: size, header: size, footer: size }),
      ),
      scale: optional(requireNonNegativeInteger),
      fit: orNull(record({ width: requireNonNegativeInteger, height: requireNonNegativeInteger })),
      overThenDown: optionalBoolean,
      gridlines: optionalBoolean,
      headings: optionalBoolean,
      centeredAcross: optionalBoolean,
      centeredDown: optionalBoolean,
      rowBreaks: lines,
      columnBreaks: lines,
      headerFooter: optional(record(headerFields)),
      firstPageNumber: orNull(requireNonNegativeInteger),
      blackAndWhite: optionalBoolean,
      notes: optional(oneOf('none', 'asDisplayed', 'atEnd')),
      errors: optional(oneOf('displayed', 'blank', 'dash', 'NA')),
      areas: optionalString,
      repeatedRows: optionalString,
      repeatedColumns: optionalString,
    },
    step: () => tr('Page Setup'),
    inGroups: true,
    // The typed references are parsed before `updatePageSetup` is entered, so a text that names no
    // cells throws before its transaction starts.
    run: (editor, { sheet }, fields) => updatePageSetup(editor, sheet, patchOf(fields)),
    help: 'How the sheet is printed: “landscape”, “margins” in inches, “scale” in percent, or “fit” to pages: {"width": 1, "height": 0}. “areas”, “repeatedRows” and “repeatedColumns” are references, such as "$1:$2".',
    anywhere: always,
  }),
  set_print_area: kind<{ readonly how: 'set' | 'add' | 'clear' }>({
    fields: { how: oneOf('set', 'add', 'clear') },
    step: ({ how }) => (how === 'clear' ? tr('Clear Print Area') : tr('Set Print Area')),
    // Adding needs the stored area and goes its own way; the other two replace it. Clearing passes
    // an empty list, not a missing one, because `updatePageSetup` leaves the area alone when
    // `printArea` is missing.
    run(editor, { sheet, ranges }, { how }) {
      if (how === 'add') addToPrintArea(editor, sheet, ranges);
      else updatePageSetup(editor, sheet, { printArea: how === 'set' ? ranges : [] });
    },
    help: 'Prints only the cells of “at”, or the whole sheet again.',
    // Clearing is the one choice that doesn't look at `ranges`.
    anywhere: ({ how }) => how === 'clear',
  }),
  set_print_titles: kind<{ readonly axis: 'row' | 'column' | 'none' }>({
    fields: { axis: oneOf('row', 'column', 'none') },
    step: () => tr('Print Titles'),
    run(editor, { sheet, ranges }, { axis }) {
      // The stored titles are read first so that the axis that isn't chosen can be handed back as
      // it was.
      const { titleRows: rows, titleColumns: columns } = readPageSetup(editor.book, sheet);
      // The first range alone counts, even when several are selected.
      const [{ top, left, bottom, right }] = ranges as [Range];
      // With `axis` “row” and B3:D4 selected, the rows become [3, 4] and stored title columns
      // stay. With “none” both values are `null`, which takes rows and columns away together.
      updatePageSetup(editor, sheet, {
        titleRows:
          axis === 'row' ? [top, bottom] : axis === 'column' && rows ? [rows.first, rows.last] : null,
        titleColumns:
          axis === 'column'
            ? [left, right]
            : axis === 'row' && columns
              ? [columns.first, columns.last]
              : null,
      });
    },
    help: 'Prints the rows or columns of “at” on every page.',
    anywhere: ({ axis }) => axis === 'none',
  }),
  /** Breaks stand above and before the first cell; a selected row or column gets only its own. */
  change_page_breaks: kind<{ readonly how: 'insert' | 'remove' | 'reset' }>({
    fields: { how: keyOf(breakSteps) },
    step: ({ how }) => breakSteps[how](),
    run(editor, { sheet, ranges, active }, { how }) {
      if (how === 'insert') {
        // A selection counts as rows when every range reaches from the first to the last column,
        // and as columns when every range reaches from the first to the last row.
        const isRow = ranges.every(({ left, right }) => left === 1 && right === lastColumn);
        const isColumn = ranges.every(({ top, bottom }) => top === 1 && bottom === lastRow);
        // Equal flags mean plain cells (both false) or the whole sheet (both true). Neither picks
        // one axis, so `axes` stays undefined and the choice is left to `insertPageBreak`.
        const axes = isRow === isColumn ? undefined : isRow ? (['row'] as const) : (['column'] as const);
        insertPageBreak(editor, sheet, active, axes);
        return;
      }
      const { rowBreaks, columnBreaks } = readPageSetup(editor.book, sheet);
      // A break is stored under the number of the line it follows: the one above row 5 has the id
      // 4, so removing it with the active cell in row 5 filters out 4. A line without a break
      // leaves the list as it was.
      const left = (breaks: readonly number[], line: number) =>
        how === 'reset' ? [] : breaks.filter(id => id !== line - 1);
      // Both lists are written whole, because a patch replaces the stored breaks of an axis. After
      // a reset they are empty, and `writeBreaks` then drops their elements.
      updatePageSetup(editor, sheet, {
        rowBreaks: left(rowBreaks, active.row),
        columnBreaks: left(columnBreaks, active.column),
      });
    },
    repeats: true,
    // A reset empties both lists whatever the active cell is, while the other two choices depend
    // on it.
    anywhere: ({ how }) => how === 'reset',
    help: 'Puts a page break before the cells or takes it away; “reset” takes all away.',
  }),
};
