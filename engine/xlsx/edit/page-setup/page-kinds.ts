// The edits of how a sheet is printed.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  oneOf,
  optional,
  optionalBoolean,
  optionalString,
  orNull,
  requireNonNegative,
  requireNonNegativeInteger,
} from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import type { Range } from '#xlsx/model/address.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { addToPrintArea, insertPageBreak } from './page-breaks.ts';
import { type PageSetupPatch, updatePageSetup } from './update-page-setup.ts';

/** Areas and titles go by cells, with edits of their own. */
type PageFields = Omit<PageSetupPatch, 'printArea' | 'titleRows' | 'titleColumns'>;

const size = optional(requireNonNegative);
const lines = optional(listOf(requireNonNegativeInteger));
const texts = { oddHeader: optionalString, oddFooter: optionalString, evenHeader: optionalString };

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
      headerFooter: optional(record(texts)),
    },
    step: () => tr('Page Setup'),
    run: (editor, { sheet }, patch) => updatePageSetup(editor, sheet, patch),
    help: 'How the sheet is printed: “landscape”, “margins” in inches, “scale” in percent, or “fit” to pages: {"width": 1, "height": 0}.',
  }),
  set_print_area: kind<{ readonly how: 'set' | 'add' | 'clear' }>({
    fields: { how: oneOf('set', 'add', 'clear') },
    step: ({ how }) => (how === 'clear' ? tr('Clear Print Area') : tr('Set Print Area')),
    run(editor, { sheet, ranges }, { how }) {
      if (how === 'add') addToPrintArea(editor, sheet, ranges);
      else updatePageSetup(editor, sheet, { printArea: how === 'set' ? ranges : [] });
    },
    help: 'Prints only the cells of “at”, or the whole sheet again.',
  }),
  set_print_titles: kind<{ readonly axis: 'row' | 'column' | 'none' }>({
    fields: { axis: oneOf('row', 'column', 'none') },
    step: () => tr('Print Titles'),
    run(editor, { sheet, ranges }, { axis }) {
      const { titleRows: rows, titleColumns: columns } = readPageSetup(editor.book, sheet);
      const [{ top, left, bottom, right }] = ranges as [Range];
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
  }),
  insert_page_break: kind({
    fields: {},
    step: () => tr('Insert Page Break'),
    run: (editor, { sheet, active }) => insertPageBreak(editor, sheet, active),
    repeats: true,
  }),
};
