// The text of a note as it is stored: runs, of which the first is mostly the bold name of who wrote it.
import {
  cloneRaw,
  type RawElement,
  rawChild,
  rawChildren,
  rawElement,
  rawText,
  sameNamespace,
} from '#xlsx/raw-xml/element.ts';

/** A text in the looks of the one that it replaces; `old` is the stored `text` element. */
export function changedText(old: RawElement, text: string): RawElement {
  const named = (local: string) => sameNamespace(old, local);
  const made = (children: readonly RawElement[]) => rawElement(old.name, {}, children);
  const runs = rawChildren(old, 'r');
  if (runs.length === 0) return made([textPart(named('t'), text)]);
  const run = (content: string, like: RawElement) => {
    const look = rawChild(like, 'rPr');
    return rawElement(named('r'), {}, [...(look ? [cloneRaw(look)] : []), textPart(named('t'), content)]);
  };
  const [first, second = first] = runs as [RawElement, RawElement?];
  const name = rawText(rawChild(first, 't'));
  const keepsName = runs.length > 1 && name !== '' && text.startsWith(name);
  const rest = keepsName ? text.slice(name.length) : text;
  return made([
    ...(keepsName ? [run(name, first)] : []),
    ...(rest !== '' || !keepsName ? [run(rest, second)] : []),
  ]);
}

/** The text of a new note, without prefixes: the name that it begins with is bold. */
export function newText(text: string, author: string): RawElement {
  const begin = author && text.startsWith(`${author}:`) ? author.length + 1 : 0;
  const run = (content: string, isBold: boolean) => {
    const look = rawElement('rPr', {}, [
      ...(isBold ? [rawElement('b')] : []),
      rawElement('sz', { val: 10 }),
      rawElement('color', { rgb: 'FF000000' }),
      rawElement('rFont', { val: 'Tahoma' }),
      rawElement('family', { val: 2 }),
    ]);
    return rawElement('r', {}, [look, textPart('t', content)]);
  };
  const [name, rest] = [text.slice(0, begin), text.slice(begin)];
  return rawElement('text', {}, [
    ...(name ? [run(name, true)] : []),
    ...(rest !== '' || !name ? [run(rest, false)] : []),
  ]);
}

/** Blanks at the ends and line breaks count only where the element says so. */
export const textPart = (name: string, text: string): RawElement =>
  rawElement(name, /^\s|\s$|\n/.test(text) ? { 'xml:space': 'preserve' } : {}, text ? [text] : []);
