// Reads, inserts and replaces the children of an element in its text.
import { XmlTokens } from '#core/xml/tokens.ts';
import type { NativeElement } from './element.ts';
import { getOuterElementInner, splitTopLevelElements, type TopLevelPiece } from './split.ts';

/** The qualified name of the element with which a text begins. */
export function tagNameOf(xml: string): string | undefined {
  return /^<([^\s/>!?]+)/.exec(xml)?.[1];
}

/** Where the content of an element of that name lies in its text; nothing when the text is none, or an empty one. */
function contentOf(xml: string, root: string): { readonly start: number; readonly end: number } | undefined {
  if (tagNameOf(xml) !== root) return undefined;
  const inner = getOuterElementInner(xml);
  const end = xml.lastIndexOf(`</${root}`);
  return inner === undefined || end < inner.innerStart ? undefined : { start: inner.innerStart, end };
}

/** The top-level pieces of an element's content, texts included, with their places in the element's text. */
export function chartObjectChildren(xml: string, root: string): TopLevelPiece[] {
  const content = contentOf(xml, root);
  if (content === undefined) return [];
  return splitTopLevelElements(xml.slice(content.start, content.end)).map(piece => ({
    xml: piece.xml,
    start: piece.start + content.start,
    end: piece.end + content.start,
  }));
}

/** The first child of that qualified name. */
export function chartObjectChild(xml: string, root: string, child: string): TopLevelPiece | undefined {
  return chartObjectChildren(xml, root).find(piece => tagNameOf(piece.xml) === child);
}

/** Inserts a child before the first piece of the content that matches a pattern, else at the content's end. */
export function insertChildBefore(xml: string, root: string, child: string, before: RegExp): string {
  const content = contentOf(xml, root);
  if (content === undefined) return xml;
  const at = chartObjectChildren(xml, root).find(piece => before.test(piece.xml))?.start ?? content.end;
  return xml.slice(0, at) + child + xml.slice(at);
}

/**
 * Replaces the first child of that qualified name, removes it (null), or inserts it as `insertChildBefore` does. An
 * empty root is opened for it.
 */
export function patchChartObjectChild(
  xml: string,
  root: string,
  child: string,
  next: string | null,
  before: RegExp,
): string {
  const expanded = openedElement(xml, root);
  const old = chartObjectChild(expanded, root, child);
  if (old !== undefined) return expanded.slice(0, old.start) + (next ?? '') + expanded.slice(old.end);
  return next ? insertChildBefore(expanded, root, next, before) : xml;
}

/** An element written as an empty one, with an end tag; any other text as it is. */
function openedElement(xml: string, name: string): string {
  const tokens = new XmlTokens(xml);
  tokens.next();
  const empty = tokens.end === xml.length && xml.endsWith('/>');
  return empty ? `${xml.slice(0, -2)}></${name}>` : xml;
}

/** The whole text with a child added at the end of one of its elements. */
export function appendWorkbookElement(text: string, element: NativeElement, child: string): string {
  const { start, end, closingStart, name } = element;
  if (closingStart < end) return text.slice(0, closingStart) + child + text.slice(closingStart);
  return `${text.slice(0, end - 2)}>${child}</${name}>${text.slice(Math.max(end, start))}`;
}
