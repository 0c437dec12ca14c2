// Lines that all have the same height show a taller picture over the text above them. Where one comes in, they may grow.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { numberOf } from '#docx/edit/objects/stored-numbers.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { emuPerPoint } from '#types/units.ts';
import { exactLines } from './paragraph-changes.ts';
import { trackParagraph } from './tracked-format.ts';

/** `node` is what a paragraph of the document has become. Its text stays as far apart as it was. */
export function letLinesGrow(edit: WordEdit, paragraph: number, node: LosslessNode): void {
  const { lineRule, line = 0 } = paragraphModel(edit.document, paragraph)?.style ?? {};
  // What is pasted may bring other spacing along.
  const own = attribute(first(first(node, 'pPr'), 'spacing'), 'lineRule') ?? lineRule;
  if (lineRule !== 'exact' || own !== lineRule || !holdsHigher(node, line / 20)) return;
  const properties = opened(ensure(node, `${edit.prefix}:pPr`));
  const settle = trackParagraph(edit, properties, edit.trackFormats);
  exactLines(line / 20, false)(properties, edit.prefix);
  settle();
}

/** Whether an object in the lines is higher than that. */
export const holdsHigher = (node: LosslessNode, points: number): boolean =>
  walk(node, 'inline').some(each => numberOf(first(each, 'extent'), 'cy') > points * emuPerPoint) ||
  walk(node, 'object').length > 0;
