// Text typed into a shape of a diagram. The shape may show several items: each line goes to the one that it belongs to.

import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { textOfBody, typeText } from '#shapes/text/type-text.ts';
import { addItem, deleteItem } from '#smartart/data/move-items.ts';
import { changeText, type StoredItem, type StoredItems, textOf } from '#smartart/data/stored-items.ts';
import { readModel } from '#smartart/model/read-model.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { Draft } from './draft.ts';
import { earlierLines } from './typed-lines.ts';

export interface TypedText {
  /** The id that the shape has in the drawing. */
  readonly place: string;
  /** Its lines as they were drawn, and as they are now. */
  readonly drawn: readonly string[];
  readonly typed: readonly string[];
  /** Brings a body from some of the drawn lines, which are its paragraphs, to some of the typed ones. */
  readonly write: (body: LosslessNode, drawn: readonly number[], typed: readonly number[]) => void;
}

export function typeIntoPlace({ root, items }: Draft, { place, drawn, typed, write }: TypedText): void {
  const shown = (readModel(parseXmlText(serialize(root)))?.shown.get(place) ?? []).map(({ id }) =>
    items.find(id),
  );
  const owners = ownersOf(shown, drawn);
  if (!owners)
    throw new UserFacingError(tr('Edit this text in the text pane: its shape shows it differently.'));
  const now = new Map(shown.map(item => [item, [] as number[]]));
  const point = walk(root, 'pt').find(each => attribute(each, 'modelId') === place);
  const own = attribute(first(point, 'prSet'), 'presAssocID');
  let last = shown[0]!;
  for (const [at, from] of earlierLines(drawn, typed).entries()) {
    if (from !== undefined) last = owners[from]!;
    if (from === undefined && (shown.length > 1 || last.id !== own)) {
      const next = shown[shown.indexOf(last) + 1];
      const isFree = next && textOf(next) === '' && now.get(next)!.length === 0;
      last = writeLine(isFree ? next : newItem(items, last, own), last, last.id === own, typed[at]!);
    } else now.get(last)!.push(at);
  }
  for (const [item, lines] of now) {
    const before = owners.flatMap((owner, at) => (owner === item ? [at] : []));
    if (lines.length > 0) changeText(item, body => write(body, before, lines));
    else if (before.length > 0) deleteItem(item);
  }
}

/** The same for a plain text with a break between lines: letters that stay keep their look. */
export function typePlainText(draft: Draft, place: string, text: string): void {
  const { parts, drawing } = draft.diagram;
  const shapes = drawing === undefined ? [] : walk(parts.read(drawing), 'sp');
  const shape = shapes.find(each => attribute(each, 'modelId') === place);
  const paragraphs = elements(first(shape, 'txBody') ?? empty, 'p');
  const drawn = paragraphs.map(paragraph => textOfBody({ ...empty, children: [paragraph] }));
  const typed = typedParagraphs(drawn, text);
  const write: TypedText['write'] = (body, _, lines) =>
    typeText(body, lines.map(at => typed[at]!).join('\n'));
  typeIntoPlace(draft, { place, drawn: drawn.length > 0 ? drawn : [''], typed, write });
}

/** A paragraph with breaks in it stays one as long as nobody changes it. */
function typedParagraphs(drawn: readonly string[], text: string): readonly string[] {
  const lines = text.split('\n');
  for (const paragraph of drawn.filter(each => each.includes('\n'))) {
    const pieces = paragraph.split('\n');
    const at = lines.findIndex((_, from) => pieces.every((piece, index) => piece === lines[from + index]));
    if (at >= 0) lines.splice(at, pieces.length, paragraph);
  }
  return lines;
}

/** Behind the line before it, and below the item that the shape stands for, as its other lines are. */
function newItem(items: StoredItems, before: StoredItem, own: string | undefined): StoredItem {
  if (before.id !== own) return addItem(items, before, 'after');
  const [firstBelow] = before.children;
  return firstBelow ? addItem(items, firstBelow, 'before') : addItem(items, before, 'below');
}

/** With the look of the line before, unless that is the shape's own. */
function writeLine(item: StoredItem, before: StoredItem, isFirst: boolean, text: string): StoredItem {
  const model = isFirst ? undefined : first(before.point, 't');
  changeText(item, body => {
    if (model) body.children = cloneTree(model).children;
    typeText(body, text);
  });
  return item;
}

/** The item that each drawn line belongs to. Drawings mostly leave out items without text. */
function ownersOf(shown: readonly StoredItem[], drawn: readonly string[]): readonly StoredItem[] | undefined {
  const written = shown.filter(item => textOf(item) !== '');
  if (written.length === 0) return shown.length > 0 && drawn.length === 1 ? [shown[0]!] : undefined;
  return [written, shown]
    .map(linesOf)
    .find(lines => {
      const isSame = lines.every(({ text }, at) => plain(text) === plain(drawn[at] ?? ''));
      return lines.length === drawn.length && isSame;
    })
    ?.map(({ item }) => item);
}

const empty: LosslessNode = { name: '', open: '', close: '', children: [] };

const plain = (text: string) => text.replace(/\s+/g, ' ').trim();

const linesOf = (items: readonly StoredItem[]) =>
  items.flatMap(item =>
    elements(first(item.point, 't') ?? item.point, 'p').map(paragraph => ({
      item,
      text: textOfBody({ ...empty, children: [paragraph] }),
    })),
  );
