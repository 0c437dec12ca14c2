// Styles that other programs hide until somebody uses them.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { elements, first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** Shows a style in their lists from now on, together with the character style that belongs to it. */
export function showUsedStyle(edit: WordEdit, id: string): void {
  const used = styleIn(mainPartRoot(edit, 'styles'), id);
  const waits = first(used, 'unhideWhenUsed');
  const isOff = /^(?:0|false|off)$/i.test(attribute(waits, 'val') ?? '');
  if (!first(used, 'semiHidden') || !waits || isOff) return;
  const root = writeMainPart(edit, 'styles');
  const linked = attribute(first(used, 'link'), 'val');
  for (const each of [id, ...(linked ? [linked] : [])]) {
    const style = styleIn(root, each);
    if (style) removeChildren(style, 'semiHidden');
  }
}

const styleIn = (root: LosslessNode | undefined, id: string): LosslessNode | undefined =>
  root && elements(root, 'style').find(each => attribute(each, 'styleId') === id);
