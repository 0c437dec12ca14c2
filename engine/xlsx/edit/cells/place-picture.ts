// Makes a picture the value of a cell.
import { create } from '#core/lossless/edit.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { addRichValue, pushed, type RichPart, richPart } from '#xlsx/package/rich-values-part.ts';
import { cellOrBlank, setValue } from './enter.ts';

const office = 'http://schemas.microsoft.com/office';
const links = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** Lists the pictures that cells hold. */
const pictureList: RichPart = {
  kind: `${office}/2022/10/relationships/richValueRel`,
  name: 'richValueRel',
  type: 'application/vnd.ms-excel.richvaluerel+xml',
  empty: `<richValueRels xmlns="${office}/spreadsheetml/2022/richvaluerel" xmlns:r="${links}"/>`,
};

/** Somebody put the picture there; no formula gave it. */
const byHand = 5;

export interface CellPicture {
  readonly bytes: Uint8Array;
  /** Such as `image/png`. */
  readonly type: string;
}

/** What the cell held before is gone; programs that don't know such pictures show an error. */
export function placePicture(
  editor: WorkbookEditor,
  ref: SheetRef,
  row: number,
  column: number,
  { bytes, type }: CellPicture,
): void {
  editor.transact(tr('Place in Cell'), () => {
    setValue(editor, ref, row, column, '#VALUE!', 'e');
    const { part: workbook } = editor.book;
    const valueMetadata = changeParts(editor, parts => {
      const extension = type.replace(/^image\/(?:x-)?/, '');
      const media = parts.add(`xl/media/image1.${extension}`, bytes, type);
      const list = richPart(parts, workbook, pictureList);
      const root = parts.root(list);
      const id = parts.relate(list, 'image', media);
      const link = pushed(root, create(sameNamespace(root, 'rel'), { 'r:id': id }));
      return addRichValue(parts, workbook, '_localImage', {
        '_rvRel:LocalImageIdentifier': link,
        CalcOrigin: byHand,
      });
    });
    editor.putCell(ref, { ...cellOrBlank(editor, ref, row, column), valueMetadata });
  });
}
