// Charts that bring their cells along may name them in ways that no workbook of their own knows: by the file that they were
// linked to once, or by a sheet that is called otherwise there.
import { areasOf, type SheetArea, unionText } from '#charts/data/area.ts';
import { readSources } from '#charts/data/series-sources.ts';
import { textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { chartWorkbooks } from './chart-workbook.ts';

/** Gives other names to the sheets of all plain references. */
export function renameSheets(root: LosslessNode, nameOf: (sheet: string) => string): void {
  for (const formula of walk(root, 'f')) {
    const areas = areasOf(textContent(formula));
    const named = areas?.map((area): SheetArea => ({ ...area, sheet: nameOf(area.sheet) }));
    if (named?.some(({ sheet }, at) => sheet !== areas![at]!.sheet))
      formula.children = [escapeText(unionText(named))];
  }
}

/** The name of a sheet without that of its file: "Q1" of "[Book.xlsx]Q1". */
export const withoutFile = (sheet: string): string => sheet.replace(/^.*\[[^\]]*\]/, '');

/** For a chart that is linked to no file. What it names is looked for in its workbook, where it has one. */
export function nameOwnCells(root: LosslessNode, workbook: Uint8Array | undefined): void {
  if (walk(root, 'f').some(formula => textContent(formula).includes('['))) renameSheets(root, withoutFile);
  const [values] = readSources(root).flatMap(source => areasOf(source.values.replace(/^=/, '')) ?? []);
  if (!workbook || !values) return;
  const cells = chartWorkbooks().cellsOf(workbook, true);
  if (cells(unionText([values]))) return;
  const only = chartWorkbooks().onlySheet(workbook);
  const isThere =
    only !== undefined &&
    cells(unionText([{ ...values, sheet: only }]))?.some(({ value }) => typeof value === 'number');
  if (isThere) renameSheets(root, sheet => (sheet === values.sheet ? only : sheet));
}
