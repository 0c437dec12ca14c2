// What dialogs and summaries of scenarios call a cell: by its name, where it has one.
import { absoluteText, type Position } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** A name of the sheet comes before one of the workbook. */
export function cellLabels({ names }: Workbook, { id, name: sheet }: Sheet): (cell: Position) => string {
  const quoted = `'${sheet.replaceAll("'", "''")}'`.toLowerCase();
  const labels = new Map<string, string>();
  const own = new Set(names.flatMap(each => (each.sheet === id ? [each.name.toLowerCase()] : [])));
  for (const isOwn of [false, true]) {
    for (const each of names) {
      const isHidden = each.hidden || each.name.startsWith('_xlnm.');
      if (isHidden || (isOwn ? each.sheet !== id : each.sheet !== undefined)) continue;
      if (!isOwn && own.has(each.name.toLowerCase())) continue;
      const [, home = '', cell] = /^(.*)!(\$[A-Z]+\$\d+)$/i.exec(each.formula) ?? [];
      if (cell && [sheet.toLowerCase(), quoted].includes(home.toLowerCase()))
        labels.set(cell.toUpperCase(), each.name);
    }
  }
  return ({ row, column }) => {
    const address = absoluteText({ top: row, bottom: row, left: column, right: column });
    return labels.get(address) ?? address;
  };
}
