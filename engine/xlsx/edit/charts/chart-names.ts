// Charts of the younger kinds don't name cells themselves: each reference stands behind a hidden name of the workbook.
import { newerFormulas, newerReferences } from '#charts/data/newer-data.ts';
import { first, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { DefinedName, Workbook } from '#xlsx/model/workbook.ts';

const prefix = '_xlchart.v1.';

const isChartName = ({ name, sheet }: DefinedName) => sheet === undefined && /^_xlchart\./i.test(name);

/** Gives the references of a chart hidden names. Those that no chart uses any more go. */
export function nameCells(editor: WorkbookEditor, root: LosslessNode, parts: StagedParts): void {
  const { names } = editor.book;
  const known = new Map(names.filter(isChartName).map(each => [each.formula, each.name]));
  const numbers = names.filter(isChartName).map(({ name }) => Number(name.slice(name.lastIndexOf('.') + 1)));
  let next = Math.max(-1, ...numbers.filter(Number.isInteger)) + 1;
  const added: DefinedName[] = [];
  for (const formula of newerFormulas(root)) {
    const reference = textContent(formula).trim();
    if (reference === '' || /^_xlchart\./i.test(reference)) continue;
    let name = known.get(reference);
    if (name === undefined) {
      name = `${prefix}${next++}`;
      known.set(reference, name);
      added.push({ name, formula: reference, sheet: undefined, comment: undefined, hidden: true });
    }
    formula.children = [escapeText(name)];
  }
  const used = new Set([...usedNames(parts), ...newerReferences(root)].map(name => name.toLowerCase()));
  const kept = names.filter(each => !isChartName(each) || used.has(each.name.toLowerCase()));
  if (added.length > 0 || kept.length < names.length) editor.changeBook({ names: [...added, ...kept] });
}

const usedNames = (parts: StagedParts): readonly string[] =>
  parts
    .partNames()
    .filter(name => /\/chartEx[^/]*\.xml$/i.test(name))
    .flatMap(name => {
      const root = first(parts.read(name));
      return root ? newerReferences(root) : [];
    });

/** The other way round: the chart names its cells itself, until it gets names again. */
export function showCells(book: Workbook, root: LosslessNode): void {
  const formulas = new Map(book.names.filter(isChartName).map(each => [each.name, each.formula]));
  for (const formula of newerFormulas(root)) {
    const reference = formulas.get(textContent(formula).trim());
    if (reference !== undefined) formula.children = [escapeText(reference)];
  }
}
