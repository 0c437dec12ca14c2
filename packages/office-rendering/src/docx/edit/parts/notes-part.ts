// The parts of footnotes and endnotes, which hold the lines above the notes too.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { prefixOfRoot, withPrefix, writeMainPart } from './main-parts.ts';

/** The part's root, to be written; a new part has its separators. */
export function writeNotes(edit: WordEdit, kind: 'footnote' | 'endnote'): LosslessNode {
  const root = opened(writeMainPart(edit, `${kind}s`));
  const hasSeparators = elements(root, kind).some(note => attribute(note, 'type') !== undefined);
  if (hasSeparators) return root;
  const separators = ['separator', 'continuationSeparator'].map((type, index) => {
    const xml = `<w:${kind} w:type="${type}" w:id="${index - 1}"><w:p><w:pPr><w:spacing w:after="0" w:line="240" w:lineRule="auto"/></w:pPr><w:r><w:${type}/></w:r></w:p></w:${kind}>`;
    return first(parseLossless(withPrefix(xml, prefixOfRoot(root))))!;
  });
  root.children.unshift(...separators);
  return root;
}
