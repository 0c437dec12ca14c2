// The edits of links on cells.
import { optionalBoolean, optionalString } from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import { insertHyperlink, type LinkTarget, removeHyperlinks } from './hyperlinks.ts';

/**
 * `set_link` works on the active cell alone, while `remove_links` goes over the shown ranges of
 * the selection.
 */
export const linkKinds = {
  set_link: kind<LinkTarget & { readonly text?: string }>({
    fields: { address: optionalString, location: optionalString, tip: optionalString, text: optionalString },
    step: () => tr('Hyperlink'),
    run(editor, { sheet, active }, { text, ...target }) {
      const { row, column } = active;
      // An empty cell shows the text, or else the address; what stands there stays.
      const { formula, value = null } = sheet.cells.at(row, column) ?? {};
      // A cell with a formula counts as filled even while its value is null, and a missing cell
      // counts as empty.
      const isEmpty = formula === undefined && value === null;
      // Given text wins even over a filled cell. An empty string counts as not given: with the
      // address #A and text '', an empty cell shows #A, and a filled one gets undefined, so its
      // content isn't replaced.
      const shown = text || (isEmpty ? target.address || target.location : undefined);
      const cell = { top: row, left: column, bottom: row, right: column };
      insertHyperlink(editor, sheet, cell, target, shown);
    },
    help: 'Links the first cell of “at” to an “address” such as a page, or to a “location” such as Sheet2!A1.',
  }),
  remove_links: kind<{ readonly withLook?: boolean }>({
    fields: { withLook: optionalBoolean },
    step: () => tr('Remove Hyperlink'),
    run: (editor, { sheet, shown }, { withLook = true }) => removeHyperlinks(editor, sheet, shown, withLook),
    repeats: true,
    help: 'Takes links off the cells.',
  }),
};
