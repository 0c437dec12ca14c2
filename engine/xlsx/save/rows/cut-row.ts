// A stored row cut into its cells, as text.
import type { LosslessNode } from '#core/lossless/node.ts';
import { cellAddress, columnNumber } from '#xlsx/model/address.ts';

const startTag = /^<[^<>]*>/;
const cell = /<((?:[\w.-]+:)?c)(?=[\s/>])(?:[^<>]*\/>|[^<>]*>[\s\S]*?<\/\1\s*>)/g;
const address = /\sr\s*=\s*(?:"([^"]*)"|'([^']*)')/;

interface CutRow {
  /** The markup of its cells by column; each says where it is. */
  readonly cells: ReadonlyMap<number, string>;
  /** What else stands in the row. */
  readonly rest: string;
}

/** `row` is the row's number. */
export function cutRow(markup: string, row: number): CutRow {
  const [tag] = startTag.exec(markup) ?? [''];
  const inside = tag.endsWith('/>') ? '' : markup.slice(tag.length, markup.lastIndexOf('</'));
  const cells = new Map<number, string>();
  let column = 0;
  const rest = inside.replace(cell, each => {
    const found = address.exec(each.slice(0, each.indexOf('>')));
    // A cell that doesn't say where it is follows the one before it.
    column = (found && columnNumber((found[1] ?? found[2]).replace(/\d+$/, ''))) || column + 1;
    cells.set(column, placedCell(each, row, column));
    return '';
  });
  return { cells, rest: rest.trim() };
}

/** The same row with its cells in their order, and anything else behind them. */
export function orderedRow(markup: string, row: number): string {
  const [tag] = startTag.exec(markup) ?? [''];
  const { cells, rest } = cutRow(markup, row);
  const ordered = [...cells].sort(([one], [other]) => one - other).map(([, each]) => each);
  return [tag, ...ordered, rest, markup.slice(markup.lastIndexOf('</'))].join('');
}

/** The element that a start tag begins, without content. */
export function tagElement(tag: string): LosslessNode {
  const [, name] = /^<([^\s/>]+)/.exec(tag)!;
  return { name: name!, open: tag.endsWith('/>') ? tag : `${tag.slice(0, -1)}/>`, close: '', children: [] };
}

/** The cell's markup with another address. */
function placedCell(markup: string, row: number, column: number): string {
  const place = ` r="${cellAddress(row, column)}"`;
  const end = markup.indexOf('>');
  const found = address.exec(markup.slice(0, end));
  if (found) return markup.slice(0, found.index) + place + markup.slice(found.index + found[0].length);
  return markup.replace(/^<[^\s/>]+/, name => name + place);
}
