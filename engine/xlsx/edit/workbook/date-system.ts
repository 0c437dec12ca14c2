// The day from which a workbook counts its dates: the first of 1900 or, as on old computers of another kind, of 1904.
import { booleanAttribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { first } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';

const chartPart = /\/charts\/chart\d*\.xml$/i;

/** Changes the day. Dates keep their numbers, so that every date shown moves by four years and a day. */
export function setDate1904(editor: WorkbookEditor, date1904: boolean): void {
  if (editor.book.date1904 === date1904) return;
  editPart(editor, editor.book.part, root => {
    if (date1904) setAttribute(ensureChild(root, 'workbookPr'), 'date1904', '1');
    else removeAttribute(first(root, 'workbookPr'), 'date1904');
    return true;
  });
  changeParts(editor, parts => {
    for (const part of parts.partNames()) if (chartPart.test(part)) countFrom(parts, part, date1904);
  });
  editor.changeBook({ date1904 });
}

/** Charts say for themselves how they count. */
function countFrom(parts: StagedParts, chart: string, date1904: boolean): void {
  const said = first(first(parts.read(chart)), 'date1904');
  // An element without a value says yes.
  if ((said !== undefined && (booleanAttribute(said, 'val') ?? true)) === date1904) return;
  const root = first(parts.write(chart))!;
  setAttribute(ensure(root, sameNamespace(root, 'date1904')), 'val', date1904 ? '1' : '0');
}
