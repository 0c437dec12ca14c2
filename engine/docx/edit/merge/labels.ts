// Sheets of labels: a table whose cells lie on the labels of the paper.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, creator, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { renewIds } from '#docx/edit/clipboard/carried/carried-parts.ts';
import { LetterIds } from '#docx/edit/merge/letters/letter-ids.ts';
import { fieldRuns } from '#docx/edit/references/captions/insert-caption.ts';
import { applySetup } from '#docx/edit/sections/page-setup.ts';
import { copiedSection, writeSection } from '#docx/edit/sections/section-properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type LabelSheet, labelSheets } from './label-sheets.ts';

/** What a label that goes on to the next recipient shows. */
export const NEXT_RECORD = '«Next Record»';

/** A label on its sheet, counted from 1. */
export interface LabelPlace {
  readonly row: number;
  readonly column: number;
}

/** A page of labels before the text, in a section of its own; all of them say `text`, or `only` one. */
export const insertLabels =
  (id: string, text = '', only?: LabelPlace): WordCommand =>
  edit => {
    const { prefix, document } = edit;
    // An unknown id gets the first sheet instead of an error.
    const sheet = labelSheets.find(each => each.id === id) ?? labelSheets[0]!;
    const { across, down } = sheet;
    // Checked before anything is written, so a place beyond the sheet leaves the document as it
    // was.
    if (only && (only.row > down || only.column > across))
      throw new UserFacingError(tr('This sheet has {down} rows of {across} labels.', { down, across }));
    const table = labelTable(sheet, text, prefix, only);
    const own = writeSection(edit, 0);
    const isEmpty = document.paragraphCount === 1 && document.paragraph(0)!.text === '';
    // A document with text keeps its own section, and the labels get a changed copy of it. An
    // empty one has nothing to keep, so its section becomes the sheet's.
    const section = isEmpty ? own : copiedSection(own);
    const { page, top, side, pitch, width } = sheet;
    // From the left edge of the first label to the right edge of the last: for "letter30", 2 ×
    // 3960 + 3780 = 11700, which leaves 12240 - 270 - 11700 = 270 on the right. For "a4-24" it is
    // 11907 on paper of 11906, so the margin is held at 0. Lengths are divided by 20 because the
    // setup takes points.
    const used = (across - 1) * pitch + width;
    applySetup(
      section,
      {
        size: { width: page.width / 20, height: page.height / 20 },
        margins: {
          top: top / 20,
          bottom: 0,
          left: side / 20,
          right: Math.max(0, page.width - side - used) / 20,
          header: 0,
          footer: 0,
          gutter: 0,
        },
      },
      prefix,
    );
    const named = creator(prefix);
    // So low that it stays on the sheet.
    const closing = create(`${prefix}:p`, {}, [
      create(`${prefix}:pPr`, {}, [
        named('spacing', { before: 0, after: 0, line: 20, lineRule: 'exact' }),
        ...(isEmpty ? [] : [section]),
      ]),
    ]);
    const body = edit.body;
    // The empty paragraph must go too, or it would follow the full sheet and could start another
    // page.
    if (isEmpty) body.children = body.children.filter(each => each === own);
    // The closing paragraph has to stand right behind the table: with text in the document, its
    // properties hold the section that ends the sheet.
    body.children.unshift(table, closing);
    return { anchor: { paragraph: elements(rowCells(tableRows(table)[0]!)[0]!, 'p')[0]!, offset: 0 } };
  };

/** Between labels that don't touch stand columns without text. */
function labelTable(sheet: LabelSheet, text: string, prefix: string, only?: LabelPlace): LosslessNode {
  const { across, down, width, height, pitch } = sheet;
  const named = creator(prefix);
  const gap = pitch - width;
  // For "letter30" the gap is 180, giving 3780, 180, 3780, 180, 3780. For "a4-24" it is 0, giving
  // three columns of 3969 and none between.
  const widths = Array.from({ length: across }, (_, at) =>
    at > 0 && gap > 0 ? [gap, width] : [width],
  ).flat();
  const line = (shown: string) =>
    named('p', {}, [
      named('pPr', {}, [named('spacing', { before: 0, after: 0 }), named('ind', { left: 115, right: 115 })]),
      ...(shown === '' ? [] : [named('r', {}, textNodes(prefix, shown))]),
    ]);
  const cell = (wide: number, lines: readonly string[]) =>
    named('tc', {}, [
      named('tcPr', {}, [named('tcW', { w: wide, type: 'dxa' }), named('vAlign', { val: 'center' })]),
      ...lines.map(line),
    ]);
  // An empty text still gives one empty line, as a cell must hold a paragraph.
  const address = text.split(/\r\n|\r|\n/);
  // Counts label columns only. With "letter30", the cell at 2 is the second label, because the gap
  // at 1 is passed over.
  const says = (row: number, at: number) => {
    if (widths[at] !== width) return false;
    const column = widths.slice(0, at + 1).filter(each => each === width).length;
    return !only || (only.row === row && only.column === column);
  };
  // The exact height keeps a long address from stretching its row and pushing all rows below off
  // their labels.
  const row = (_: unknown, index: number) =>
    named('tr', {}, [
      named('trPr', {}, [named('cantSplit'), named('trHeight', { val: height, hRule: 'exact' })]),
      ...widths.map((wide, at) => cell(wide, says(index + 1, at) ? address : [''])),
    ]);
  // Cells have no margins at the sides; the indent of each line keeps the text off the label's
  // edge instead.
  const margins = ['left', 'right'].map(side => named(side, { w: 0, type: 'dxa' }));
  return named('tbl', {}, [
    named('tblPr', {}, [
      named('tblW', { w: widths.reduce((sum, each) => sum + each, 0), type: 'dxa' }),
      named('tblLayout', { type: 'fixed' }),
      named('tblCellMar', {}, margins),
    ]),
    named(
      'tblGrid',
      {},
      widths.map(w => named('gridCol', { w })),
    ),
    ...Array.from({ length: down }, row),
  ]);
}

/** All labels of the sheet say what the first one does, each for the next record. */
export const repeatLabel: WordCommand = edit => {
  const { document, range, prefix } = edit;
  const location = tableAt(document, range.start.paragraph);
  if (!location) throw new UserFacingError(tr('Put the caret into a sheet of labels first.'));
  const table = edit.own(location.path);
  // The pattern is the first label of the sheet, wherever in the table the caret stands.
  const [label, ...others] = labelCells(table);
  const content = elements(label!).filter(each => !/:?tcPr$/.test(each.name));
  const ids = new LetterIds(edit);
  for (const cell of others) {
    // Cloned afresh for each cell, since the ids in it are renewed and no two labels may share
    // them.
    const copy = content.map(cloneTree);
    renewIds(edit, copy);
    for (const block of copy) ids.renew(block);
    const paragraph = copy.find(each => /:?p$/.test(each.name));
    if (paragraph) {
      // Paragraph properties have to stay the first child, so the field goes in behind them. It
      // comes before the label's other fields, which then show the next record. The first label
      // has none and shows the record the merge is at.
      const at = first(paragraph, 'pPr') ? 1 : 0;
      opened(paragraph).children.splice(at, 0, ...fieldRuns('NEXT', NEXT_RECORD, prefix));
    }
    // The cell keeps its own width and alignment, and its old content is replaced. Repeating after
    // a change to the first label therefore doesn't pile up NEXT fields.
    opened(cell).children = [...elements(cell, 'tcPr'), ...copy];
  }
  return undefined;
};

/** Those as wide as the first column: the others only keep labels apart. */
function labelCells(table: LosslessNode): readonly LosslessNode[] {
  // Widths of 3780, 180, 3780, 180, 3780 keep the cells at 0, 2 and 4. Where the grid gives no
  // width for a cell, it counts as a label.
  const grid = first(table, 'tblGrid');
  const widths = grid ? elements(grid, 'gridCol').map(column => attribute(column, 'w')) : [];
  return tableRows(table).flatMap(row =>
    rowCells(row).filter((_, at) => widths[at] === undefined || widths[at] === widths[0]),
  );
}
