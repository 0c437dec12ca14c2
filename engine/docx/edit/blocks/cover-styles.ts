// Styles for the lines of a cover. Some programs don't read how the letters in a control look: they show what the
// paragraph's style says.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, creator, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';

const lines = [
  ['title', 'Cover Title'],
  ['subject', 'Cover Subtitle'],
  ['creator', 'Cover Author'],
] as const;

/** Each line with a control has a style that looks like it, in the place of that of an earlier cover. */
export function styleCoverLines(edit: WordEdit, cover: LosslessNode): void {
  for (const paragraph of walk(cover, 'p')) {
    const control = first(first(paragraph, 'sdt'), 'sdtPr');
    const path = attribute(first(control, 'dataBinding'), 'xpath');
    const line = lines.find(([property]) => path?.includes(`:${property}[`));
    const look = first(control, 'rPr');
    if (!line || !look) continue;
    const named = creator(edit.prefix);
    const style = named('pStyle', { val: putStyle(edit, line[1], look) });
    opened(first(paragraph, 'pPr')!).children.unshift(style);
  }
}

function putStyle(edit: WordEdit, name: string, look: LosslessNode): string {
  const base = ensureStyle(edit, 'Normal')!;
  const root = opened(writeMainPart(edit, 'styles'));
  const prefix = prefixOfRoot(root);
  const named = creator(prefix);
  const old = elements(root, 'style').find(each => attribute(first(each, 'name'), 'val') === name);
  const id = attribute(old, 'styleId') ?? name.replace(' ', '');
  const letters = withOwnPrefix(cloneTree(look), first(edit.document.tree)!, prefix);
  const says = [named('name', { val: name }), named('basedOn', { val: base }), named('semiHidden'), letters];
  if (old) remove(root, old);
  root.children.push(named('style', { type: 'paragraph', customStyle: 1, styleId: id }, says));
  return id;
}
