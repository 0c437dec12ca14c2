// Names that belong to one sheet alone: formulas that leave it go on meaning them by naming the sheet, too.
import { renameNameInFormula } from '#xlsx/formula/rewrite/rename-name.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** Formulas that are copied take to names of their new sheet, where it has the same ones; those that are cut don't. */
export function keepingOwnNames(
  { names }: Workbook,
  source: Sheet,
  home: Sheet,
  cut: boolean,
): (formula: string) => string {
  if (home.id === source.id) return formula => formula;
  const there = names.filter(({ sheet }) => sheet === home.id).map(({ name }) => name.toLowerCase());
  const own = names.filter(
    ({ name, sheet }) => sheet === source.id && (cut || !there.includes(name.toLowerCase())),
  );
  const prefix = `${sheetPrefixText(source.name)}!`;
  return formula =>
    own.reduce(
      (text, { name }) => renameNameInFormula(text, '', name, prefix + name, written => written === ''),
      formula,
    );
}
