// Stored markup written so that two pieces of it can be compared: without blanks between elements, with the attributes
// in one order, and with letters of one look in one run.
import { attributes } from './attributes.ts';
import type { NativeElement } from './element.ts';

export interface WhatCounts {
  /** An attribute's value as it counts; nothing when it doesn't. */
  attribute(element: NativeElement, name: string, value: string): string | undefined;
  /** Whether an element doesn't count, with all that is in it. */
  leavesOut(element: NativeElement): boolean;
}

/** `text` is the one in which the element was read. */
export function comparableMarkup(element: NativeElement, text: string, what: WhatCounts): string {
  if (what.leavesOut(element)) return '';
  const own = attributes(element)
    .filter(([name]) => !/^xmlns(?::|$)/.test(name))
    .toSorted(([a], [b]) => (a < b ? -1 : 1))
    .flatMap(([name, value]) => {
      const counted = what.attribute(element, name, value);
      return counted === undefined ? [] : ` ${name}="${counted}"`;
    });
  let at = element.openingEnd;
  const content: string[] = [];
  for (const child of element.children) {
    const before = text.slice(at, child.start).trim();
    at = child.end;
    const written = before + comparableMarkup(child, text, what);
    const joined = child.localName === 'r' ? joinedRuns(content.at(-1), written) : undefined;
    if (joined === undefined) content.push(written);
    else content[content.length - 1] = joined;
  }
  const rest = text.slice(at, element.closingStart);
  const tail = element.children.length > 0 ? rest.trim() : rest;
  const inside = content.join('') + tail;
  if (inside === '' && own.length === 0 && textProperties.has(element.localName)) return '';
  return `<${element.name}${own.join('')}>${inside}</>`;
}

/** As good as missing when they say nothing. */
const textProperties = new Set(['rPr', 'endParaRPr']);

/** Two neighboring runs as one, unless they look different: checks of spelling cut a run at each misspelt word. */
function joinedRuns(one: string | undefined, next: string): string | undefined {
  if (one === undefined || one === next.replace(letters, '$1')) return one;
  const [, look, text] = letters.exec(next) ?? [];
  return look !== undefined && letters.exec(one)?.[1] === look
    ? one.replace(/<\/><\/>$/, `${text}</></>`)
    : undefined;
}

/** A written run: all before its letters, and these. */
const letters = /^(<(?:\w+:)?r>.*<(?:\w+:)?t>)([^<]*)<\/><\/>$/s;
