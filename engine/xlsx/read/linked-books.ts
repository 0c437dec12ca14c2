// Other workbooks that this one reads: their names, and the values that were kept of their cells.
import { fileNameOf } from '#core/linked-files/linked-file.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import type { Scalar } from '#xlsx/formula/values/arr.ts';
import { storedError } from '#xlsx/formula/values/errors.ts';
import { position } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

/** The kept values of one sheet, by row and column. */
export type LinkedCells = ReadonlyMap<number, ReadonlyMap<number, Scalar>>;

export interface LinkedBook {
  /** The part that keeps its values. */
  readonly part: string;
  /** Its address as it is stored. */
  readonly target: string;
  /** The file's name without its folder. */
  readonly file: string;
  /** What stands before the name in its address, such as "../2024/"; empty for a file beside this one. */
  readonly folder: string;
  /** In their order there. */
  readonly sheetNames: readonly string[];
  /** By the sheet's name in small letters; a sheet of which nothing was kept is there too. */
  readonly sheets: ReadonlyMap<string, LinkedCells>;
  /** Sheets that the file no longer had when it was read last, in small letters. */
  readonly goneSheets: ReadonlySet<string>;
  /** What its names stand for, without an equals sign, by `linkedNameKey`. */
  readonly names: ReadonlyMap<string, string>;
}

/** How a name is found that belongs to a sheet of its workbook, or to all of it. */
export const linkedNameKey = (name: string, sheet?: string): string =>
  (sheet === undefined ? name : `${sheet}!${name}`).toLowerCase();

interface KnownLink {
  /** The file's address stands there: another one makes it another link. */
  readonly relationships: object;
  readonly book: LinkedBook | undefined;
}

const lastBooks = new WeakMap<XmlNode, KnownLink>();

/** In the order of their numbers: `[1]` in a stored formula means the first. Links to no workbook keep their place. */
export function linkedBooks({ package: source, part }: Workbook): readonly (LinkedBook | undefined)[] {
  if (!source.has(part)) return [];
  const references = children(child(source.xml(part), 'externalReferences'), 'externalReference');
  if (references.length === 0) return [];
  const targets = new Map(source.relationships(part).map(({ id, target }) => [id, target]));
  return references.map(each => bookOf(source, targets.get(attr(each, 'id'))));
}

function bookOf(source: OfficePackage, part: string | undefined): LinkedBook | undefined {
  if (part === undefined || !source.has(part)) return undefined;
  const root = source.xml(part);
  const relationships = source.relationships(part);
  const found = lastBooks.get(root);
  if (found?.relationships === relationships) return found.book;
  const book = readBook(source, part, root);
  lastBooks.set(root, { relationships, book });
  return book;
}

function readBook(source: OfficePackage, part: string, root: XmlNode): LinkedBook | undefined {
  const book = child(root, 'externalBook');
  const target = source.relationships(part).find(({ id }) => id === attrIfAny(book, 'id'))?.target;
  if (!book || target === undefined) return undefined;
  const sheetNames = children(child(book, 'sheetNames'), 'sheetName').map(name => attr(name, 'val'));
  const sheets = new Map<string, LinkedCells>(sheetNames.map(name => [name.toLowerCase(), new Map()]));
  const goneSheets = new Set<string>();
  for (const data of children(child(book, 'sheetDataSet'), 'sheetData')) {
    const name = sheetNames[numberAttr(data, 'sheetId', -1)]?.toLowerCase();
    if (name === undefined) continue;
    const cells = readCells(data);
    sheets.set(name, cells);
    // Some programs say so of all sheets when they didn't find the file, and keep what they knew.
    if (booleanAttr(data, 'refreshError') && cells.size === 0) goneSheets.add(name);
  }
  const names = children(child(book, 'definedNames'), 'definedName').map(name => {
    const key = linkedNameKey(attr(name, 'name'), sheetNames[numberAttr(name, 'sheetId', -1)]);
    return [key, attr(name, 'refersTo').replace(/^=/, '')] as const;
  });
  return { part, target, ...addressParts(target), sheetNames, sheets, goneSheets, names: new Map(names) };
}

function addressParts(address: string): Pick<LinkedBook, 'file' | 'folder'> {
  const file = fileNameOf(address);
  return { file: decoded(file), folder: decoded(address.slice(0, address.length - file.length)) };
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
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
