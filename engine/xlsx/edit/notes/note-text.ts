// The text of a note as it is stored: runs, of which the first is mostly the bold name of who wrote it.
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

/** A text in the looks of the one that it replaces; `old` is the stored `text` element. */
export function changedText(old: LosslessNode, text: string): LosslessNode {
  const named = (local: string) => sameNamespace(old, local);
  const made = (children: readonly LosslessNode[]) => create(old.name, {}, children);
  const runs = elements(old, 'r');
  if (runs.length === 0) return made([textPart(named('t'), text)]);
  const run = (content: string, like: LosslessNode) => {
    const look = first(like, 'rPr');
    return create(named('r'), {}, [...(look ? [cloneTree(look)] : []), textPart(named('t'), content)]);
  };
  const [firstRun, second = firstRun] = runs as [LosslessNode, LosslessNode?];
  const name = textContent(first(firstRun, 't'));
  const keepsName = runs.length > 1 && name !== '' && text.startsWith(name);
  const rest = keepsName ? text.slice(name.length) : text;
  return made([
    ...(keepsName ? [run(name, firstRun)] : []),
    ...(rest !== '' || !keepsName ? [run(rest, second)] : []),
  ]);
}

/** The text of a new note, without prefixes: the name that it begins with is bold. */
export function newText(text: string, author: string): LosslessNode {
  const begin = author && text.startsWith(`${author}:`) ? author.length + 1 : 0;
  const run = (content: string, isBold: boolean) => {
    const look = create('rPr', {}, [
      ...(isBold ? [create('b')] : []),
      create('sz', { val: 10 }),
      create('color', { rgb: 'FF000000' }),
      create('rFont', { val: 'Tahoma' }),
      create('family', { val: 2 }),
    ]);
    return create('r', {}, [look, textPart('t', content)]);
  };
  const [name, rest] = [text.slice(0, begin), text.slice(begin)];
  return create('text', {}, [
    ...(name ? [run(name, true)] : []),
    ...(rest !== '' || !name ? [run(rest, false)] : []),
  ]);
}

/** Blanks at the ends and line breaks count only where the element says so. */
export const textPart = (name: string, text: string): LosslessNode =>
  create(name, /^\s|\s$|\n/.test(text) ? { 'xml:space': 'preserve' } : {}, text ? [escapeText(text)] : []);
