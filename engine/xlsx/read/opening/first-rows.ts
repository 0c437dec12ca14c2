// A large workbook with no more than the first rows of the sheet in front, to be shown while the rest is read.
import { OfficePackage } from '#core/package/office-package.ts';
import { cellDataIn } from '#xlsx/markup/cell-data.ts';
import { frontSheetPart, isLargeSheet } from './front-sheet.ts';

const firstBytes = 2 ** 20;

const latin1 = new TextDecoder('latin1');

/**
 * Nothing when the sheet in front isn't large. All other parts are those of the file. What stands behind the rows, such as
 * merged cells, rules and protection, is there once the sheet's part `isInflated`.
 */
export function withFirstRows(source: OfficePackage, isInflated = false): OfficePackage | undefined {
  const part = frontSheetPart(source);
  if (part === undefined || !isLargeSheet(source, part)) return undefined;
  const head = source.partHead(part, firstBytes);
  // One character for each byte, so that offsets are the same.
  const text = latin1.decode(head);
  const row = /<((?:[\w.-]+:)?)sheetData>/.exec(text);
  const end = row ? text.lastIndexOf(`</${row[1]}row>`) : -1;
  if (!row || end < 0) return undefined;
  const rows = head.subarray(0, end + `</${row[1]}row>`.length);
  const closing = isInflated
    ? behindRows(source.partPeek(part))
    : new TextEncoder().encode(`</${row[1]}sheetData></${row[1]}worksheet>`);
  const cut = new Uint8Array(rows.length + closing.length);
  cut.set(rows);
  cut.set(closing, rows.length);
  const name = source.partName(part);
  return OfficePackage.fromParts({ ...source.partVersions(), [name]: cut }, { template: source });
}

function behindRows(sheet: Uint8Array): Uint8Array {
  return sheet.subarray(cellDataIn(sheet)?.to ?? sheet.length);
}
