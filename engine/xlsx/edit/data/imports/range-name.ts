// An imported range is known by a defined name, which tells where it lies.
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { absoluteText, type Range } from '#xlsx/model/address.ts';
import { sheetPrefixText } from '#xlsx/model/sheet-prefix.ts';
import type { DefinedName } from '#xlsx/model/workbook.ts';

export const rangeFormula = (sheet: string, range: Range): string =>
  `${sheetPrefixText(sheet)}!${absoluteText(range)}`;

/** The range reaches further now, or less far. Call it within a step. */
export function resizeNamed(editor: WorkbookEditor, { sheet, name }: DefinedName, range: Range): void {
  const formula = rangeFormula(editor.sheet(sheet!).name, range);
  const isIt = (each: DefinedName) => each.sheet === sheet && each.name === name;
  editor.changeBook({ names: editor.book.names.map(each => (isIt(each) ? { ...each, formula } : each)) });
}
