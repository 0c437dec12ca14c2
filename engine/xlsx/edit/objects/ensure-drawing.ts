// The part that holds a sheet's objects, for a sheet that has none yet.
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { showObjects } from '#xlsx/edit/workbook/show-objects.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';

const type = 'application/vnd.openxmlformats-officedocument.drawing+xml';
const empty =
  '<xdr:wsDr xmlns:xdr="http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing" xmlns:a="http://schemas.openxmlformats.org/drawingml/2006/main"></xdr:wsDr>';

/**
 * The name of the sheet's drawing, which is made and named by the sheet where it is missing, for something new that is to
 * be seen. Call it within a step.
 */
export function ensureDrawing(step: WorkbookStep, ref: SheetRef): string {
  showObjects(step, true);
  const { part } = step.sheet(ref);
  const made = changeParts(step, parts => {
    const stored = parts.related(part, 'drawing');
    if (stored !== undefined) return { name: stored };
    // A link whose part is lost leads nowhere, and another sheet may have the same one.
    const lost = parts.relationships(part).filter(link => link.type.endsWith('/drawing'));
    parts.unlink(part, new Set(lost.map(({ id }) => id)));
    const name = parts.add('xl/drawings/drawing1.xml', empty, type);
    return { name, id: parts.relate(part, 'drawing', name) };
  });
  if (made.id === undefined) return made.name;
  editSheetMarkup(step, ref, root => {
    const named = { [`${relationshipsPrefix(root)}:id`]: made.id };
    setChild(root, create(sameNamespace(root, 'drawing'), named));
    return true;
  });
  return made.name;
}
