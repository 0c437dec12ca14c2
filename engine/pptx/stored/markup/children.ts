// The name of an element in its text, and children added to it.
import type { NativeElement } from './element.ts';

/** The qualified name of the element with which a text begins. */
export function tagNameOf(xml: string): string | undefined {
  return /^<([^\s/>!?]+)/.exec(xml)?.[1];
}

/** The whole text with a child added at the end of one of its elements. */
export function appendElement(text: string, element: NativeElement, child: string): string {
  const { start, end, closingStart, name } = element;
  if (closingStart < end) return text.slice(0, closingStart) + child + text.slice(closingStart);
  return `${text.slice(0, end - 2)}>${child}</${name}>${text.slice(Math.max(end, start))}`;
}
