// Charts that bring their cells along may name them in ways that no workbook of their own knows: by the file that they were
// linked to once, or by a sheet that is called otherwise there.
import { areasOf, type SheetArea, unionText } from '#charts/data/area.ts';
import { isNewerRoot } from '#charts/data/newer-data.ts';
import { readSources, seriesOf } from '#charts/data/series-sources.ts';
import { first, textContent, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { chartWorkbooks } from './chart-workbook.ts';
import { dataSheet } from './default-data.ts';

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

/** Some programs write words such as "categories" where cells should be named. */
function namesNothing(root: LosslessNode, workbook: Uint8Array | undefined): boolean {
  const references = readSources(root).flatMap(({ values }) =>
    values.startsWith('=') ? [values.slice(1)] : [],
  );
  if (references.length === 0 || references.some(reference => areasOf(reference))) return false;
  const cells = workbook && chartWorkbooks().cellsOf(workbook, true);
  return !cells || references.every(reference => !cells(reference));
}

/** What the part keeps gets places on a sheet: names in its first row, and a column for each list of values. */
function nameKeptValues(root: LosslessNode): void {
  const sheet = dataSheet();
  const columns = new Map<string, number>();
  const name = (source: LosslessNode, top: number, column: number) => {
    const bottom = top + Math.max(countIn(source), 1) - 1;
    const area = { sheet, top, bottom, left: column, right: column };
    first(source, 'f')!.children = [escapeText(unionText([area]))];
  };
  for (const { series } of seriesOf(root)) {
    const sources = ['cat', 'xVal', 'val', 'yVal', 'bubbleSize'].flatMap(each => {
      const source = first(first(series, each));
      return source && first(source, 'f') ? [{ each, source }] : [];
    });
    for (const { each, source } of sources) {
      // Most series have the names of their points in common.
      const key = /^(?:cat|xVal)$/.test(each) ? serialize(source) : `${columns.size}`;
      const column = columns.get(key) ?? columns.size + 1;
      columns.set(key, column);
      name(source, 2, column);
      const title = first(first(series, 'tx'), 'strRef');
      if (title && /^(?:val|yVal)$/.test(each)) name(title, 1, column);
    }
  }
}

const countIn = (source: LosslessNode): number =>
  Number(valueIn(first(source, 'numCache') ?? first(source, 'strCache'), 'ptCount') ?? 0);

/** For a chart that is linked to no file. What it names is looked for in its workbook, where it has one. */
export function nameOwnCells(root: LosslessNode, workbook: Uint8Array | undefined): void {
  if (walk(root, 'f').some(formula => textContent(formula).includes('['))) renameSheets(root, withoutFile);
  if (!isNewerRoot(root) && namesNothing(root, workbook)) nameKeptValues(root);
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
