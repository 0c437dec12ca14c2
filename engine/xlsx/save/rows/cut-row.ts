// A stored row cut into its cells. They stay text, so that what nobody changed is written as it was read.
import { cellAddress, columnNumber } from '#xlsx/model/address.ts';
import type { RawElement } from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';

export interface CutRow {
  /** The row without its content. */
  readonly element: RawElement;
  /** The markup of its cells by column. */
  readonly cells: Map<number, string>;
  /** What else stands in the row. */
  readonly rest: string;
}

const startTag = /^<[^<>]*>/;
const cell = /<((?:[\w.-]+:)?c)(?=[\s/>])(?:[^<>]*\/>|[^<>]*>[\s\S]*?<\/\1\s*>)/g;
const address = /\sr=(?:"([^"]*)"|'([^']*)')/;
/** As nearly all rows begin. */
const plainTag = /^<([\w.:-]+)((?: [\w.:-]+="[^"&\s]*")*)\/?>$/;
const plainAttribute = / ([^=]+)="([^"]*)"/g;

/** `row` is the row's number. */
export function cutRow(markup: string, row: number): CutRow {
  const [tag] = startTag.exec(markup) ?? [''];
  const isEmpty = tag.endsWith('/>');
  const element = tagElement(tag) ?? parseFragment(isEmpty ? tag : `${tag.slice(0, -1)}/>`);
  element.attrs.set('r', String(row));
  const inside = isEmpty ? '' : markup.slice(tag.length, markup.lastIndexOf('</'));
  const cells = new Map<number, string>();
  let column = 0;
  const rest = inside.replace(cell, each => {
    const found = address.exec(each.slice(0, each.indexOf('>')));
    // A cell that doesn't say where it is follows the one before it; from here on it says it.
    column = (found && columnNumber((found[1] ?? found[2]).replace(/\d+$/, ''))) || column + 1;
    cells.set(column, found ? each : placedCell(each, row, column));
    return '';
  });
  return { element, cells, rest: rest.trim() };
}

/** The element that the tag begins; nothing where it takes a parser to tell. */
function tagElement(tag: string): RawElement | undefined {
  const [, name, attributes] = plainTag.exec(tag) ?? [];
  if (name === undefined) return undefined;
  const attrs = new Map<string, string>();
  for (const [, attribute, value] of attributes!.matchAll(plainAttribute)) attrs.set(attribute!, value!);
  return { name, attrs, children: [] };
}

/** The cell's markup with another address. */
export function placedCell(markup: string, row: number, column: number): string {
  const place = ` r="${cellAddress(row, column)}"`;
  const end = markup.indexOf('>');
  const found = address.exec(markup.slice(0, end));
  if (found) return markup.slice(0, found.index) + place + markup.slice(found.index + found[0].length);
  return markup.replace(/^<[^\s/>]+/, name => name + place);
}

/** Whether the row holds nothing and says nothing but its number. */
export function isEmptyRow({ element, cells, rest }: CutRow): boolean {
  return cells.size === 0 && rest === '' && element.attrs.size === 1;
}

export function joinedRow({ element, cells, rest }: CutRow): string {
  const tag = serializeRawElement(element);
  if (cells.size === 0 && rest === '') return tag;
  let markup = '';
  let last = 0;
  for (const [column, each] of cells) {
    if (column < last) {
      markup = [...cells]
        .sort(([one], [other]) => one - other)
        .map(([, cell]) => cell)
        .join('');
      break;
    }
    last = column;
    markup += each;
  }
  return `${tag.slice(0, -2)}>${markup}${rest}</${element.name}>`;
}
