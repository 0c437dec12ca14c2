// Makes a picture the value of a cell.
import { tr } from '#types/tr.ts';
import { changeParts } from '#xlsx/edit/markup/edit-markup.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { addMetadata } from '#xlsx/package/metadata-part.ts';
import type { WorkbookParts } from '#xlsx/package/workbook-parts.ts';
import { elementChildren, type RawElement, rawElement, sameNamespace } from '#xlsx/raw-xml/element.ts';
import { cellOrBlank, setValue } from './enter.ts';

const office = 'http://schemas.microsoft.com/office';
const richData = `${office}/spreadsheetml/2017/richdata`;
const links = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';

/** The parts that pictures in cells need, as they are without any. */
const kinds = {
  values: {
    kind: `${office}/2017/06/relationships/rdRichValue`,
    name: 'rdrichvalue',
    type: 'application/vnd.ms-excel.rdrichvalue+xml',
    empty: `<rvData xmlns="${richData}"/>`,
  },
  structures: {
    kind: `${office}/2017/06/relationships/rdRichValueStructure`,
    name: 'rdrichvaluestructure',
    type: 'application/vnd.ms-excel.rdrichvaluestructure+xml',
    empty: `<rvStructures xmlns="${richData}"/>`,
  },
  links: {
    kind: `${office}/2022/10/relationships/richValueRel`,
    name: 'richValueRel',
    type: 'application/vnd.ms-excel.richvaluerel+xml',
    empty: `<richValueRels xmlns="${office}/spreadsheetml/2022/richvaluerel" xmlns:r="${links}"/>`,
  },
} as const;

const pictureKeys = ['_rvRel:LocalImageIdentifier', 'CalcOrigin'];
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
      const value = addValue(parts, workbook, media);
      const entry = `<bk><extLst><ext uri="{3e2802c4-a4d2-4d8b-9148-e3be6c30e623}"><xlrd:rvb xmlns:xlrd="${richData}" i="${value}"/></ext></extLst></bk>`;
      return addMetadata(parts, workbook, { name: 'XLRICHVALUE', entry, list: 'valueMetadata' });
    });
    editor.putCell(ref, { ...cellOrBlank(editor, ref, row, column), valueMetadata });
  });
}

/** Gives the number of the new value. */
function addValue(parts: WorkbookParts, workbook: string, media: string): number {
  const linkPart = partOf(parts, workbook, 'links');
  const { root: pictures } = parts.tree(linkPart);
  const id = parts.relate(linkPart, 'image', media);
  const link = push(pictures, rawElement(sameNamespace(pictures, 'rel'), { 'r:id': id }));
  const { root: structures } = parts.tree(partOf(parts, workbook, 'structures'));
  const { root: values } = parts.tree(partOf(parts, workbook, 'values'));
  const value = [link, byHand].map(each => rawElement(sameNamespace(values, 'v'), {}, [String(each)]));
  const at = push(values, rawElement(sameNamespace(values, 'rv'), { s: structureOf(structures) }, value));
  values.attrs.set('count', String(at + 1));
  return at;
}

function structureOf(structures: RawElement): number {
  const isSame = (each: RawElement) =>
    each.attrs.get('t') === '_localImage' &&
    elementChildren(each)
      .map(key => key.attrs.get('n'))
      .join() === pictureKeys.join();
  const known = elementChildren(structures).findIndex(isSame);
  if (known >= 0) return known;
  const keys = pictureKeys.map(n => rawElement(sameNamespace(structures, 'k'), { n, t: 'i' }));
  const at = push(structures, rawElement(sameNamespace(structures, 's'), { t: '_localImage' }, keys));
  structures.attrs.set('count', String(at + 1));
  return at;
}

function push(list: RawElement, element: RawElement): number {
  list.children.push(element);
  return elementChildren(list).length - 1;
}

/** Some programs let the metadata lead to these parts, others the workbook. */
function partOf(parts: WorkbookParts, workbook: string, which: keyof typeof kinds): string {
  const { kind, name, type, empty } = kinds[which];
  const metadata = parts.related(workbook, 'sheetMetadata');
  const local = kind.slice(kind.lastIndexOf('/') + 1);
  const known = parts.related(workbook, local) ?? (metadata && parts.related(metadata, local));
  if (known) return known;
  const part = parts.add(`xl/richData/${name}.xml`, empty, type);
  parts.relate(workbook, kind, part);
  return part;
}
