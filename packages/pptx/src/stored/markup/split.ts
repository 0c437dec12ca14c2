// Cuts a stored text into its top-level pieces and finds where elements end.
import { BROKEN, EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';

/** An element, a run of text, or one piece of other markup, with its place in the text that was cut. */
export interface TopLevelPiece {
  readonly xml: string;
  readonly start: number;
  readonly end: number;
}

/** The top-level pieces of a fragment in order; joined they are the fragment. An element never closed runs to its end. */
export function splitTopLevelElements(xml: string): TopLevelPiece[] {
  const pieces: TopLevelPiece[] = [];
  for (let start = 0; start < xml.length; ) {
    const tokens = new XmlTokens(xml, start);
    const kind = tokens.next();
    let { end } = tokens;
    if (kind === START) end = findMatchingClose(xml, xml.slice(start + 1, tokens.nameEnd), start);
    if (kind === BROKEN) end = xml.indexOf('>', start) + 1 || xml.length;
    pieces.push({ xml: xml.slice(start, end), start, end });
    start = end;
  }
  return pieces;
}

/** The end of the element of that qualified name that begins at an offset; the text's length when it is never closed. */
export function findMatchingClose(xml: string, name: string, start: number): number {
  const end = matchingClose(xml, name, start);
  return end < 0 ? xml.length : end;
}

/** As `findMatchingClose`, but -1 when the element is never closed. */
export function matchingClose(xml: string, name: string, start: number): number {
  const tokens = new XmlTokens(xml, start);
  let depth = 0;
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    if (kind === BROKEN) return -1;
    if (kind !== START && kind !== END && kind !== EMPTY) continue;
    const nameStart = tokens.start + (kind === END ? 2 : 1);
    if (tokens.nameEnd - nameStart !== name.length || !xml.startsWith(name, nameStart)) continue;
    if (kind === START) depth++;
    if (kind === END) depth--;
    if (depth <= 0) return depth < 0 ? -1 : tokens.end;
  }
  return -1;
}

/** As `matchingClose`: just after the element of that name that begins at `start`, or -1. */
export const elementEnd = matchingClose;

/** The text within an element's tags, and its place; nothing for an empty element and for what begins with no tag. */
export function getOuterElementInner(
  xml: string,
): { readonly inner: string; readonly innerStart: number; readonly innerEnd: number } | undefined {
  const tokens = new XmlTokens(xml);
  const innerStart = tokens.next() === START ? tokens.end : xml.length;
  const innerEnd = xml.lastIndexOf('</');
  return innerEnd < innerStart ? undefined : { inner: xml.slice(innerStart, innerEnd), innerStart, innerEnd };
}
