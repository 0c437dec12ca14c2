// Sheets of labels, and envelopes.
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { fieldRuns } from '#docx/edit/references/captions/insert-caption.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { rowCells, tableRows } from '#docx/edit/tables/grid/table-grid.ts';
import { textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** A grid without lines before the paragraph with the caret. Whoever fills the first cell updates the others. */
export const insertLabels =
  (columns: number, rows: number): WordCommand =>
  edit => {
    const { prefix, document, range } = edit;
    const named = (
      name: string,
      attributes: Record<string, string | number> = {},
      children: LosslessNode[] = [],
    ) =>
      create(
        `${prefix}:${name}`,
        Object.fromEntries(Object.entries(attributes).map(([key, value]) => [`${prefix}:${key}`, value])),
        children,
      );
    const width = Math.floor((textWidthAt(document, range.start.paragraph) * 20) / columns);
    const height = Math.floor((9 * 1440) / rows);
    const paragraph = () => named('p', {}, []);
    const cell = () =>
      named('tc', {}, [
        named('tcPr', {}, [named('tcW', { w: width, type: 'dxa' }), named('vAlign', { val: 'center' })]),
        paragraph(),
      ]);
    const row = () =>
      named('tr', {}, [
        named('trPr', {}, [named('cantSplit'), named('trHeight', { val: height, hRule: 'exact' })]),
        ...Array.from({ length: columns }, cell),
      ]);
    const table = named('tbl', {}, [
      named('tblPr', {}, [
        named('tblW', { w: width * columns, type: 'dxa' }),
        named('tblLayout', { type: 'fixed' }),
      ]),
      named(
        'tblGrid',
        {},
        Array.from({ length: columns }, () => named('gridCol', { w: width })),
      ),
      ...Array.from({ length: rows }, row),
    ]);
    const holder = edit.holder(range.start.paragraph);
    const at = holder.children.indexOf(edit.current(document.paragraphs[range.start.paragraph]!.node));
    holder.children.splice(at, 0, table);
    const first = elements(elements(elements(table, 'tr')[0]!, 'tc')[0]!, 'p')[0]!;
    return { anchor: { paragraph: first, offset: 0 } };
  };

/** All labels of the sheet say what the first one does, each for the next record. */
export const repeatLabel: WordCommand = edit => {
  const { document, range, prefix } = edit;
  const location = tableAt(document, range.start.paragraph);
  if (!location) throw new UserFacingError(tr('Put the caret into a sheet of labels first.'));
  const cells = tableRows(edit.own(location.path)).flatMap(rowCells);
  const [label, ...others] = cells;
  const content = elements(label!).filter(each => !/:?tcPr$/.test(each.name));
  for (const cell of others) {
    const copy = content.map(cloneTree);
    const paragraph = copy.find(each => /:?p$/.test(each.name));
    if (paragraph) {
      const at = first(paragraph, 'pPr') ? 1 : 0;
      opened(paragraph).children.splice(at, 0, ...fieldRuns('NEXT', '', prefix));
    }
    opened(cell).children = [...elements(cell, 'tcPr'), ...copy];
  }
  return undefined;
};

/** A page of its own before the text, as large as an envelope. */
export const insertEnvelope =
  (to: string, from: string): WordCommand =>
  edit => {
    const { prefix } = edit;
    const named = (
      name: string,
      attributes: Record<string, string | number> = {},
      children: LosslessNode[] = [],
    ) =>
      create(
        `${prefix}:${name}`,
        Object.fromEntries(Object.entries(attributes).map(([key, value]) => [`${prefix}:${key}`, value])),
        children,
      );
    const paragraph = (style: string, text: string, more: readonly LosslessNode[] = []) =>
      named('p', {}, [
        named('pPr', {}, [named('pStyle', { val: ensureStyle(edit, style) ?? style }), ...more]),
        named('r', {}, textNodes(prefix, text)),
      ]);
    // A long envelope, 9½ by 4⅛ inches.
    const section = named('sectPr', {}, [
      named('pgSz', { w: 13680, h: 5940, orient: 'landscape' }),
      named('pgMar', { top: 360, right: 720, bottom: 720, left: 576, header: 720, footer: 720, gutter: 0 }),
    ]);
    const body = edit.body;
    body.children.unshift(paragraph('EnvelopeReturn', from), paragraph('EnvelopeAddress', to, [section]));
    return undefined;
  };
