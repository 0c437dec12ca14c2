// Stored markup written so that two pieces of it can be compared: without blanks between elements, and with the
// attributes in one order.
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
  const content = element.children.map(child => {
    const before = text.slice(at, child.start).trim();
    at = child.end;
    return before + comparableMarkup(child, text, what);
  });
  const rest = text.slice(at, element.closingStart);
  const tail = element.children.length > 0 ? rest.trim() : rest;
  return `<${element.name}${own.join('')}>${content.join('')}${tail}</>`;
}
