// Shapes that show the text of a cell. The drawing keeps what the cell showed last, as a field of its own kind.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened, renamed } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';
import { ensureBody } from '#shapes/text/type-text.ts';
import { referencedAreas } from '#xlsx/calculation/readers/referenced-areas.ts';
import { formatCell, lookFor } from '#xlsx/display/cell-text.ts';
import { isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';

const isLinked = (field: LosslessNode) => localName(field) === 'fld' && attribute(field, 'type') === 'TxLink';

/** What a linked shape shows; nothing for a link that names no single cell: the shape keeps its text then. */
export function linkedText(book: Workbook, home: Sheet, link: string, locale = 'en-US'): string | undefined {
  if (link.includes('#REF!') || nameIn(book, home, link)?.includes('#REF!')) return '#REF!';
  const [area, ...others] = referencedAreas(book, home, link.trim()) ?? [];
  if (!area || others.length > 0) return undefined;
  const { sheet, range } = area;
  if (range.top !== range.bottom || range.left !== range.right) return undefined;
  const cell = sheet.cells.at(range.top, range.left);
  return cell && !isBlank(cell) ? formatCell(cell, lookFor(book, { locale })) : '';
}

/** What the defined name stands for that a link may be. */
function nameIn({ names }: Workbook, home: Sheet, link: string): string | undefined {
  const meant = names.filter(({ name }) => name.toLowerCase() === link.trim().toLowerCase());
  return (meant.find(({ sheet }) => sheet === home.id) ?? meant.find(({ sheet }) => sheet === undefined))
    ?.formula;
}

/** The text stands in the place of the whole body, and looks as its beginning did. */
export function writeLinkedText(shape: LosslessNode, text: string): void {
  const body = ensureBody(shape);
  const paragraphs = elements(body, 'p');
  const [like] = paragraphs;
  const model = like && elements(like).find(each => ['r', 'fld'].includes(localName(each)));
  const id = model && isLinked(model) ? attribute(model, 'id') : undefined;
  const copy = (node: LosslessNode | undefined) => (node ? [cloneTree(node)] : []);
  const look = first(model, 'rPr') ?? create('a:rPr', { lang: 'en-US', sz: 1100 });
  const field = create('a:fld', { id: id ?? newGuid(), type: 'TxLink' }, [
    cloneTree(look),
    create('a:pPr'),
    create('a:t', {}, [escapeText(text)]),
  ]);
  const made = create('a:p', {}, [...copy(first(like, 'pPr')), field, ...copy(first(like, 'endParaRPr'))]);
  const kept = opened(body).children.filter(each => typeof each === 'string' || !paragraphs.includes(each));
  body.children = [...kept, made];
}

/** The shape keeps the text that it showed. */
export function unlinkText(shape: LosslessNode): void {
  removeAttribute(shape, 'textlink');
  for (const paragraph of walk(shape, 'p')) {
    paragraph.children = paragraph.children.map(each => {
      if (typeof each === 'string' || !isLinked(each)) return each;
      const run = renamed(each, 'r');
      for (const name of ['id', 'type']) removeAttribute(run, name);
      removeChildren(run, 'pPr');
      if (!first(run, 't')) opened(run).children.push(create('a:t'));
      return run;
    });
  }
}

export const linkOf = (shape: LosslessNode): string => attribute(shape, 'textlink') ?? '';

export const linkText = (shape: LosslessNode, link: string, text: string): void => {
  setAttribute(shape, 'textlink', link);
  writeLinkedText(shape, text);
};

/** The text that the drawing keeps for a linked shape. */
export const keptText = (shape: LosslessNode): string =>
  walk(first(shape, 'txBody') ?? shape, 't')
    .map(textContent)
    .join('');
