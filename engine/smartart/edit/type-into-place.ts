// Text typed into a shape of a diagram. The shape may show several items: each line goes to the one that it belongs to.
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { textOfBody, typeText } from '#shapes/text/type-text.ts';
import { addItem, deleteItem } from '#smartart/data/move-items.ts';
import { changeText, type StoredItem, type StoredItems, textOf } from '#smartart/data/stored-items.ts';
import { readModel } from '#smartart/model/read-model.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { Draft } from './diagram-edit.ts';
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
  const top = shown[0]!;
  let last = top;
  for (const [at, from] of earlierLines(drawn, typed).entries()) {
    if (from !== undefined) last = owners[from]!;
    if (from === undefined && shown.length > 1) last = newLine(items, last, top, typed[at]!);
    else now.get(last)!.push(at);
  }
  for (const [item, lines] of now) {
    const before = owners.flatMap((owner, at) => (owner === item ? [at] : []));
    if (lines.length > 0) changeText(item, body => write(body, before, lines));
    else if (before.length > 0) deleteItem(item);
  }
}

/** Behind the line before it, and looking as that; below the item that the shape stands for, as its other lines are. */
function newLine(items: StoredItems, before: StoredItem, top: StoredItem, text: string): StoredItem {
  const [firstBelow] = before === top ? top.children : [];
  const made = firstBelow
    ? addItem(items, firstBelow, 'before')
    : addItem(items, before, before === top ? 'below' : 'after');
  const model = before === top ? undefined : first(before.point, 't');
  changeText(made, body => {
    if (model) body.children = cloneTree(model).children;
    typeText(body, text);
  });
  return made;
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

const plain = (text: string) => text.replace(/\s+/g, ' ').trim();

const linesOf = (items: readonly StoredItem[]) =>
  items.flatMap(item =>
    elements(first(item.point, 't') ?? item.point, 'p').map(paragraph => ({
      item,
      text: textOfBody({ name: '', open: '', close: '', children: [paragraph] }),
    })),
  );
