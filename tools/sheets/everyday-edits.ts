// What people do with lists and cells every day, as edits of any workbook: each works on its first sheet.
import { finished } from '#core/bytes/paced.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { insertHyperlink, removeHyperlinks } from '#xlsx/edit/cells/hyperlinks.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { mergeCells } from '#xlsx/edit/cells/merge.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { clearCells } from '#xlsx/edit/clipboard/empty-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { filteringInPlace } from '#xlsx/edit/data/filters/advanced-filter.ts';
import { clearFilters, setColumnFilter, toggleAutoFilter } from '#xlsx/edit/data/filters/filter-commands.ts';
import { cellStylePatch } from '#xlsx/edit/data/formats/cell-style-patches.ts';
import { builtInStyles } from '#xlsx/edit/data/formats/cell-styles.ts';
import { customNumberFormats, deleteNumberFormat } from '#xlsx/edit/data/formats/custom-number-formats.ts';
import { pasteSpecial } from '#xlsx/edit/data/pasting/paste-special.ts';
import type { NewRule } from '#xlsx/edit/data/rules/new-rule.ts';
import { addRule, clearRules } from '#xlsx/edit/data/rules/rule-commands.ts';
import { fillingCells } from '#xlsx/edit/data/series/fill.ts';
import { fillSeries } from '#xlsx/edit/data/series/series.ts';
import { sortRows } from '#xlsx/edit/data/sorting/sort-rows.ts';
import { insertCheckboxes, toggleCheckboxes } from '#xlsx/edit/data/tools/checkboxes.ts';
import { removeDuplicates } from '#xlsx/edit/data/tools/remove-duplicates.ts';
import { addingSubtotals, removeSubtotals } from '#xlsx/edit/data/tools/subtotals.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetFilter } from '#xlsx/filters/filter-place.ts';
import { parseRange, type Range } from '#xlsx/model/address.ts';

/**
 * Holds named edits that each run a chain of editor commands on the first sheet of a workbook.
 * Each puts down the same small list with `listBeside` and works on or around the range it gets
 * back, so it doesn't depend on what the workbook holds. The sheet is looked up again for each
 * command, since the one before may have changed the book. Paced work is run to its end by
 * `finished` within a transaction. An edit leaves its cells in the editor, where a later one finds
 * them.
 */
const first = ({ book }: WorkbookEditor) => book.sheets[0];

/** A small list behind everything that the sheet holds. */
function listBeside(editor: WorkbookEditor): Range {
  const { rows, columns } = first(editor).cells.usedBounds();
  // With 10 rows and 4 columns in use the list starts at row 13, column 6, which leaves two rows
  // and a column empty between. The caps hold it at row 403 and column 62 at the furthest.
  const [top, left] = [Math.min(rows, 400) + 3, Math.min(columns, 60) + 2];
  // The edits count on these rows: a header, two equal rows of pear for the duplicates, and a
  // formula among the counts.
  const rowsOfList = [
    ['Name', 'Count'],
    ['pear', '5'],
    ['apple', '7'],
    ['pear', '5'],
    ['plum', '=1+2'],
  ];
  for (const [down, texts] of rowsOfList.entries()) {
    for (const [across, text] of texts.entries())
      setInput(editor, first(editor), top + down, left + across, text);
  }
  return { top, left, bottom: top + 4, right: left + 1 };
}

/**
 * The rules differ in kind, and the second has quotes and a less-than sign in its text or number
 * format, which need escaping in XML.
 */
const rules: readonly NewRule[] = [
  { test: { kind: 'cell', operator: 'greaterThan', values: ['3'] }, format: { fill: '#FFC7CE', bold: true } },
  {
    test: { kind: 'text', test: 'containsText', text: 'a"<b' },
    format: { color: '#9C0006', numberFormat: '0.0"x"' },
  },
  {
    kind: 'scale',
    stops: [
      { type: 'min', text: '', color: '#FFFFFF' },
      { type: 'max', text: '', color: '#63BE7B' },
    ],
  },
  {
    kind: 'bar',
    color: '#638EC6',
    showsValue: false,
    stops: [
      { type: 'num', text: '0' },
      { type: 'formula', text: '=10+1' },
    ],
  },
  {
    kind: 'icons',
    set: '3Arrows',
    reversed: true,
    showsValue: true,
    stops: ['0', '33', '67'].map(text => ({ type: 'percent', text })),
  },
];

const plain = { operation: 'none', skipBlanks: false, transpose: false } as const;

export const everydayEdits: Readonly<Record<string, (editor: WorkbookEditor) => void>> = {
  sorting: editor => {
    // The header row is kept out of the sorted range, or it would be moved among the data.
    const { bottom, ...list } = listBeside(editor);
    const look = { kind: 'fill', color: '#FF0000' } as const;
    sortRows(editor, first(editor), { ...list, top: list.top + 1, bottom }, [
      { line: list.left, descending: true, look },
      { line: list.left + 1, descending: false },
    ]);
  },
  filtering: editor => {
    const list = listBeside(editor);
    // A sheet has one auto filter at most and the command toggles, so a filter of the workbook's
    // own goes first.
    if (sheetFilter(editor.book, first(editor))) toggleAutoFilter(editor, first(editor), undefined);
    toggleAutoFilter(editor, first(editor), list);
    // Asked for again before each command, as the filter changes with every one of them.
    const place = () => sheetFilter(editor.book, first(editor))!;
    const texts = { kind: 'values', texts: ['pear'], blanks: true, dates: [] } as const;
    setColumnFilter(editor, first(editor), place(), 0, texts);
    setColumnFilter(editor, first(editor), place(), 1, {
      kind: 'top10',
      top: true,
      percent: false,
      value: 1,
    });
    // Clearing drops the conditions but has to keep the filter itself, which the next line looks
    // up; the edit so ends with the names filtered.
    clearFilters(editor, first(editor), place());
    setColumnFilter(editor, first(editor), place(), 0, texts);
  },
  'an advanced filter': editor => {
    const list = listBeside(editor);
    // The criteria are the first two cells of the list's own first column, Name above pear. Both
    // rows of pear meet them, and `unique` leaves one of the two.
    const criteria = { sheet: first(editor), range: { ...list, bottom: list.top + 1, right: list.left } };
    const filter = { list, criteria, unique: true };
    editor.transact('Filter', () => finished(filteringInPlace(editor, first(editor), filter)));
  },
  pasting: editor => {
    const area = parseRange('A1:F12');
    const copied = () => copiedCells(editor.book, first(editor), [area]);
    const { top, left } = listBeside(editor);
    // Targets are single cells, 20 rows apart: the 12 copied rows fill `top + 20` to `top + 31`,
    // so the next paste at `top + 40` doesn't touch them.
    const target = { top: top + 20, left, bottom: top + 20, right: left };
    pasteCells(editor, first(editor), target, copied());
    for (const part of [
      'formats',
      'values',
      'allButBorders',
      'links',
      'widths',
      'notes',
      'validation',
    ] as const) {
      pasteSpecial(editor, first(editor), { ...target, top: top + 40, bottom: top + 40 }, copied(), {
        ...plain,
        part,
      });
    }
    // Comes last because these cells lie within A1:F12, which the pastes above still copy.
    const cut = copiedCells(editor.book, first(editor), [parseRange('B2:C4')], true);
    pasteCells(editor, first(editor), { ...target, top: top + 60, bottom: top + 60 }, cut);
  },
  'filling and clearing': editor => {
    const { id } = first(editor);
    const { top, left } = listBeside(editor);
    const area = { top: top + 80, left, bottom: top + 83, right: left + 3 };
    pasteCells(editor, id, area, copiedCells(editor.book, first(editor), [parseRange('A1:D4')]));
    // The target includes its source: four rows are carried on over nine more, and the next step
    // empties the first two of them.
    editor.transact('Fill', () =>
      finished(fillingCells(editor, id, area, { ...area, bottom: area.bottom + 9 })),
    );
    editor.transact('Clear', () => clearCells(editor, id, { ...area, bottom: area.top + 1 }));
  },
  series: editor => {
    const list = listBeside(editor);
    // Only the counts below the header: from 5 in steps of 2 the four cells become 5, 7, 9 and 11.
    const start = { ...list, top: list.top + 1, left: list.right };
    fillSeries(editor, first(editor), start, { kind: 'linear', down: true, step: 2 });
  },
  'conditional formats': editor => {
    const list = listBeside(editor);
    for (const rule of rules) addRule(editor, first(editor), [list], rule);
    // Clears the header row alone, so each rule has to shrink from five rows to the four below.
    clearRules(editor, first(editor), [{ ...list, bottom: list.top }]);
  },
  'list tools': editor => {
    const list = listBeside(editor);
    removeDuplicates(editor, first(editor), { ...list, top: list.top + 1 }, [list.left]);
    const options = {
      by: list.left,
      kind: 'sum',
      columns: [list.right],
      replaces: true,
      breaksPages: true,
    } as const;
    // The second pear is gone by now, so the list ends a row higher than `listBeside` said. Adding
    // runs twice, hence a function.
    const add = () =>
      finished(
        addingSubtotals(
          editor,
          first(editor),
          { ...list, bottom: list.bottom - 1 },
          { ...options, below: true },
        ),
      );
    // The transaction hands on the range with its subtotals, which the removal needs. Adding them
    // again relies on the list being back at its former size.
    removeSubtotals(editor, first(editor), editor.transact('Subtotals', add));
    editor.transact('Subtotals', add);
  },
  checkboxes: editor => {
    const list = listBeside(editor);
    const boxes = { ...list, left: list.right + 1, right: list.right + 2 };
    insertCheckboxes(editor, first(editor), [boxes]);
    toggleCheckboxes(editor, first(editor), [boxes]);
  },
  'cell styles': editor => {
    const { top, left } = listBeside(editor);
    for (const [at, style] of builtInStyles.entries()) {
      const cell = { top: top + at, bottom: top + at, left, right: left };
      formatRange(editor, first(editor), cell, cellStylePatch(style, editor.book.normalFont));
    }
    // Many workbooks have no number format of their own, and then there is nothing to delete.
    const [code] = customNumberFormats(editor.book);
    if (code) deleteNumberFormat(editor, code);
  },
  links: editor => {
    const list = listBeside(editor);
    const cell = { ...list, bottom: list.top, right: list.left };
    insertHyperlink(editor, first(editor), cell, { address: 'https://example.org/?a=1&b="2"', tip: 'there' });
    insertHyperlink(
      editor,
      first(editor),
      { ...cell, left: list.right, right: list.right },
      { location: 'A1' },
      'top',
    );
    // This is about links the workbook had near its start; the new ones are met only where the
    // list begins within these cells.
    removeHyperlinks(editor, first(editor), [parseRange('A1:C9')]);
  },
  'merged cells': editor => {
    const list = listBeside(editor);
    // Merges each of the three rows by itself, two cells wide, with one row left free below the
    // list.
    mergeCells(editor, first(editor), [{ ...list, top: list.bottom + 2, bottom: list.bottom + 4 }], 'across');
  },
};
