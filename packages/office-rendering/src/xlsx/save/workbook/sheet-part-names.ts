// Worksheet parts are numbered in the order of their tabs, as people who look into files expect. Commands leave the names
// alone, so that moving a tab copies nothing; the file gets them when it is written.
import { relationshipsPart } from '#core/package/relationships.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { PartList } from '#xlsx/package/part-list.ts';

const numbered = /^xl\/worksheets\/sheet\d+\.xml$/;

/** Does nothing where a part has a name of another form, or would take that of a part that stays. */
export function numberSheetParts(parts: PartList, book: Workbook): void {
  const names = book.sheets.map(sheet => sheet.part);
  if (!names.every(name => numbered.test(name))) return;
  const moved = new Map<string, string>();
  names.forEach((name, index) => {
    const wanted = `xl/worksheets/sheet${index + 1}.xml`;
    if (name === wanted) return;
    moved.set(name, wanted);
    const links = relationshipsPart(name);
    if (parts.has(links)) moved.set(links, relationshipsPart(wanted));
  });
  const isTaken = [...moved].some(([name, wanted]) => {
    const links = relationshipsPart(wanted);
    const inherits = !name.endsWith('.rels') && !parts.has(relationshipsPart(name)) && parts.has(links);
    return (parts.has(wanted) && !moved.has(wanted)) || (inherits && !moved.has(links));
  });
  if (moved.size > 0 && !isTaken) parts.rename(moved, book.part);
}
