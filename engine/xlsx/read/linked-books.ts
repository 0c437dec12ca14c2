// Other workbooks that this one reads: their names, and the values that were kept of their cells.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, attrIfAny, child, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { storedError } from '#xlsx/formula/values/errors.ts';
import { position } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The kept values of one sheet, by row and column. */
export type LinkedCells = ReadonlyMap<number, ReadonlyMap<number, Scalar>>;

export interface LinkedBook {
  /** The file's name without its folder. */
  readonly file: string;
  /** By the sheet's name in small letters; a sheet of which nothing was kept is there too. */
  readonly sheets: ReadonlyMap<string, LinkedCells>;
}

const known = new WeakMap<object, readonly (LinkedBook | undefined)[]>();

/** In the order of their numbers: `[1]` in a stored formula means the first. Links to no workbook keep their place. */
export function linkedBooks({ package: source, part }: Workbook): readonly (LinkedBook | undefined)[] {
  const version = source.partVersion(part);
  if (!version) return [];
  let books = known.get(version);
  if (!books) {
    const targets = new Map(source.relationships(part).map(({ id, target }) => [id, target]));
    const references = children(child(source.xml(part), 'externalReferences'), 'externalReference');
    books = references.map(each => readBook(source, targets.get(attr(each, 'id'))));
    known.set(version, books);
  }
  return books;
}

function readBook(source: OfficePackage, part: string | undefined): LinkedBook | undefined {
  if (part === undefined || !source.has(part)) return undefined;
  const book = child(source.xml(part), 'externalBook');
  const path = source.relationships(part).find(({ id }) => id === attrIfAny(book, 'id'))?.target;
  if (!book || path === undefined) return undefined;
  const names = children(child(book, 'sheetNames'), 'sheetName').map(name => attr(name, 'val').toLowerCase());
  const sheets = new Map<string, LinkedCells>(names.map(name => [name, new Map()]));
  for (const data of children(child(book, 'sheetDataSet'), 'sheetData')) {
    const name = names[numberAttr(data, 'sheetId', -1)];
    if (name !== undefined) sheets.set(name, readCells(data));
  }
  return { file: fileName(path), sheets };
}

function fileName(path: string): string {
  const name = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}

function readCells(data: XmlNode): LinkedCells {
  const rows = new Map<number, Map<number, Scalar>>();
  for (const line of children(data, 'row')) {
    for (const cell of children(line, 'cell')) {
      const { row, column } = position(attr(cell, 'r'));
      const own = rows.get(row) ?? new Map<number, Scalar>();
      rows.set(row, own.set(column, keptValue(cell)));
    }
  }
  return rows;
}

function keptValue(cell: XmlNode): Scalar {
  const node = child(cell, 'v');
  const text = node ? textContent(node) : '';
  switch (attr(cell, 't', 'n')) {
    case 'b':
      return text === '1';
    case 'e':
      return storedError(text);
    case 'str':
    case 's':
      return text;
    default:
      return text === '' ? null : Number(text);
  }
}
