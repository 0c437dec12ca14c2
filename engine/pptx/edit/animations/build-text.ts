// Has a text come all at once, or paragraph by paragraph.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { playInParts } from './play-in-parts.ts';

/** Of the text that an effect is about. */
export function buildText(slide: LosslessNode, place: number, byParagraph: boolean): void {
  const partsOf = (id: string) => {
    const body = textOf(slide, id);
    if (!body) throw new Error('This effect is about no text');
    return byParagraph ? paragraphs(body) : [undefined];
  };
  playInParts(slide, place, partsOf, line => {
    if (byParagraph) setAttribute(line, 'build', 'p');
    else removeAttribute(line, 'build');
  });
}

function textOf(slide: LosslessNode, id: string): LosslessNode | undefined {
  const shape = walk(slide, 'sp').find(each => attribute(walk(each, 'cNvPr')[0], 'id') === id);
  return first(shape, 'txBody');
}

/** Each paragraph of the first level comes with those below it; what says nothing doesn't come. */
function paragraphs(body: LosslessNode): readonly LosslessNode[] {
  const ranges: (readonly [st: number, end: number])[] = [];
  for (const [index, paragraph] of elements(body, 'p').entries()) {
    const says = walk(paragraph, 't').some(text => textContent(text) !== '');
    const isBelow = Number(attribute(first(paragraph, 'pPr'), 'lvl') ?? 0) > 0;
    const last = ranges.at(-1);
    if (says && isBelow && last) ranges[ranges.length - 1] = [last[0], index];
    else if (says) ranges.push([index, index]);
  }
  return ranges.map(([st, end]) => create('p:txEl', {}, [create('p:pRg', { st, end })]));
}
