// Gives worksheets their names back when the relationships that tie them to the workbook are lost.
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';

export const sheetNumber = (part: string): number => Number(/(\d+)\.xml$/i.exec(part)?.[1] ?? 0);

/**
 * The name of each worksheet part, or none at all. Only a workbook laid out as the spreadsheet application writes
 * its own files tells them: by position alone, one sheet's cells could come to stand under another's name.
 */
export function partSheetNames(
  workbook: XmlNode | undefined,
  worksheets: readonly string[],
): readonly string[] | undefined {
  const sheets = children(child(workbook, 'sheets'), 'sheet');
  const names = worksheets.map(part => {
    const number = sheetNumber(part);
    const sheet = sheets[number - 1];
    return attr(sheet, 'id') === `rId${number}` ? attr(sheet, 'name') : '';
  });
  return names.every(Boolean) ? names : undefined;
}
