// How text at a place is set, for new text that stands elsewhere: in a table, a note or a box.
import { attribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import { flattenInline, positioned } from './inline-items.ts';
import { sourceRun, typedLook } from './typed-format.ts';

/** The properties of text that is typed there. */
export function lookBeside(
  document: WordEditingDocument,
  { paragraph, offset }: WordPosition,
): LosslessNode | undefined {
  const { node } = document.paragraph(paragraph)!;
  return typedLook(sourceRun(positioned(flattenInline(node)), offset, offset, false, []), node);
}

/** Properties with the prefix `w` that say no more than the language there, where the text itself says it. */
export function languageBeside(
  document: WordEditingDocument,
  position: WordPosition,
): LosslessNode | undefined {
  const language = first(lookBeside(document, position), 'lang');
  const said = ['val', 'eastAsia', 'bidi'].flatMap(name => {
    const value = attribute(language, name);
    return value ? [[`w:${name}`, value]] : [];
  });
  if (said.length === 0) return undefined;
  return create('w:rPr', {}, [create('w:lang', Object.fromEntries(said))]);
}
