// The parts of footnotes and endnotes, which hold the lines above the notes too.
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { withPrefix, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import { setSetting } from '#docx/edit/review/track-setting.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** The part's root, to be written; a new part has its separators. */
export function writeNotes(edit: WordEdit, kind: 'footnote' | 'endnote'): LosslessNode {
  const root = opened(writeMainPart(edit, `${kind}s`));
  // A note with a type counts as a separator, and one is enough to leave the part as it is.
  // Ordinary notes have no type.
  const hasSeparators = elements(root, kind).some(note => attribute(note, 'type') !== undefined);
  if (hasSeparators) return root;
  // The index gives the ids: -1 for the separator, 0 for its continuation. `nameSeparators` lists
  // the same two numbers, so both places must change together.
  const separators = ['separator', 'continuationSeparator'].map((type, index) => {
    const xml = `<w:${kind} w:type="${type}" w:id="${index - 1}"><w:p><w:pPr><w:spacing w:after="0" w:line="240" w:lineRule="auto"/></w:pPr><w:r><w:${type}/></w:r></w:p></w:${kind}>`;
    return parseElement(withPrefix(xml, prefixOfRoot(root)));
  });
  // In front of notes that the part may already hold.
  root.children.unshift(...separators);
  nameSeparators(edit, kind);
  return root;
}

/** The settings say which notes are the lines. */
function nameSeparators(edit: WordEdit, kind: 'footnote' | 'endnote'): void {
  const settings = writeMainPart(edit, 'settings');
  // Settings that already have this element stay as they are, with whatever it lists.
  if (first(settings, `${kind}Pr`)) return;
  setSetting(settings, `${kind}Pr`, {});
  const prefix = prefixOfRoot(settings);
  const named = (local: string) => `${prefix}:${local}`;
  // These ids refer to the two notes that `writeNotes` has just put into the part.
  opened(first(settings, `${kind}Pr`)!).children = [-1, 0].map(id =>
    create(named(kind), { [named('id')]: id }),
  );
}
