// How the letters of a diagram look, in all of its shapes or in one.
import type { ElementFont } from '#charts/edit/element-change.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { formatParagraph, type LetterChange } from '#shapes/text/format-letters.ts';
import { textOfParagraph } from '#shapes/text/type-text.ts';
import { changeText, type StoredItem } from '#smartart/data/stored-items.ts';
import { readModel } from '#smartart/model/read-model.ts';
import { usualSize } from '#text/paragraphs/run-font.ts';
import { type Draft, drawnShapes } from './draft.ts';

export interface DiagramLetters extends LetterChange {
  readonly look?: ElementFont | undefined;
}

/** `shape` is the id that one has in the drawing; without it and an item, all are meant. */
export function formatLetters(
  draft: Draft,
  { shape: place, item: only }: { readonly shape?: string | undefined; readonly item?: string | undefined },
  change: DiagramLetters,
): void {
  const { root, items } = draft;
  const shown = readModel(parseXmlText(serialize(root)))?.shown;
  const holders = new Map<string, LosslessNode>();
  for (const shape of drawnShapes(draft)) {
    const id = attribute(shape, 'modelId') ?? '';
    if (place === undefined || place === id)
      for (const item of shown?.get(id) ?? [])
        if (only === undefined || only === item.id) holders.set(item.id, shape);
  }
  for (const [id, shape] of holders) formatItem(items.find(id), sizesIn(shape), change);
}

function formatItem(item: StoredItem, sizeOf: (text: string) => number, change: DiagramLetters): void {
  changeText(item, body => {
    for (const paragraph of elements(body, 'p'))
      formatParagraph(paragraph, change, sizeOf(textOfParagraph(paragraph)));
  });
}

/** How large a shape shows each of its lines, in points. */
function sizesIn(shape: LosslessNode): (text: string) => number {
  const lines = walk(shape, 'p');
  return text => {
    const line = lines.find(each => textOfParagraph(each) === text) ?? lines[0];
    const look = line && (walk(line, 'rPr')[0] ?? first(line, 'endParaRPr'));
    return Number(attribute(look, 'sz') ?? usualSize * 100) / 100;
  };
}
