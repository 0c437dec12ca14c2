// The texts of a diagram, which its file holds twice: as data, and in the drawing that most programs show.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first, textContent, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { type StoredText, setTextContent } from '#core/lossless/stored-text.ts';

const between = ['parTrans', 'sibTrans', 'pres'];

/** Paragraph by paragraph; those without text are left out. */
export function diagramTexts(data: LosslessNode, drawing: LosslessNode | undefined): readonly StoredText[] {
  const drawn = drawing ? walk(drawing, 'txBody').flatMap(body => elements(body, 'p')) : [];
  const points = walk(data, 'pt').filter(point => !between.includes(attribute(point, 'type') ?? ''));
  return points
    .flatMap(point => elements(first(point, 't') ?? point, 'p'))
    .flatMap((paragraph): StoredText[] => {
      const text = textOf(paragraph);
      if (text.trim() === '') return [];
      const same = drawn.filter(each => textOf(each) === text);
      return [{ text, write: next => [paragraph, ...same].forEach(each => void writeText(each, next)) }];
    });
}

const runsOf = (paragraph: LosslessNode) => elements(paragraph, 'r').flatMap(run => first(run, 't') ?? []);

const textOf = (paragraph: LosslessNode) => runsOf(paragraph).map(textContent).join('');

/** It all looks like its first words. */
function writeText(paragraph: LosslessNode, text: string): void {
  for (const [at, run] of runsOf(paragraph).entries()) setTextContent(run, at === 0 ? text : '');
}
