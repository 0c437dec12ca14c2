// The elements of a slide that is written as HTML.
import { decodeHtmlEntities } from '#core/xml/html-entities.ts';

export interface HtmlElement {
  readonly tagName: string;
  readonly attrs: Readonly<Record<string, string>>;
  readonly parent: HtmlElement | undefined;
  readonly children: (HtmlElement | string)[];
  /** Its place in the document, and with its end the markup between both. */
  readonly start: number;
  end: number;
}

const empty = new Set('area base br col embed hr img input link meta source track wbr'.split(' '));
/** What an element ends that was left open: a list item the one before it, and so on. */
const endedBy: Readonly<Record<string, readonly string[]>> = {
  li: ['li'],
  td: ['td', 'th'],
  th: ['td', 'th'],
  tr: ['td', 'th', 'tr'],
  tbody: ['td', 'th', 'tr', 'thead'],
};
const blocks = new Set('div p ul ol table h1 h2 h3 h4 h5 h6 section article header footer figure'.split(' '));

const token =
  /<!--[\s\S]*?(?:-->|$)|<(style|script|title|template)\b[^>]*>[\s\S]*?<\/\1\s*>|<(\/?)([a-z][\w:-]*)((?:"[^"]*"|'[^']*'|[^>"'])*)>|<[!?][^>]*>|[^<]+|</gi;

/** The document as a tree; what is no markup is text, and an end without a beginning is passed over. */
export function parseHtml(html: string): HtmlElement {
  const root = elementOf('#document', {}, undefined, 0);
  let open = root;
  for (const match of html.matchAll(token)) {
    const [piece, , slash, name, attributes = ''] = match;
    if (name === undefined) {
      if (!/^<(?:[!?a-z])/i.test(piece)) open.children.push(decodeHtmlEntities(piece));
      continue;
    }
    const tagName = name.toLowerCase();
    const end = match.index + piece.length;
    if (slash) {
      open = closed(open, [tagName], end) ?? open;
      continue;
    }
    const ended = endedBy[tagName] ?? (blocks.has(tagName) && open.tagName === 'p' ? ['p'] : []);
    if (ended.includes(open.tagName)) open = closed(open, ended, match.index) ?? open;
    const element = elementOf(tagName, attributesOf(attributes), open, match.index);
    open.children.push(element);
    if (empty.has(tagName) || attributes.trimEnd().endsWith('/')) element.end = end;
    else open = element;
  }
  for (let each: HtmlElement | undefined = open; each; each = each.parent) each.end ||= html.length;
  return root;
}

const elementOf = (
  tagName: string,
  attrs: HtmlElement['attrs'],
  parent: HtmlElement | undefined,
  start: number,
): HtmlElement => ({ tagName, attrs, parent, children: [], start, end: 0 });

/** What is open after the nearest element of these names ends; nothing when none is open. */
function closed(open: HtmlElement, names: readonly string[], end: number): HtmlElement | undefined {
  let found: HtmlElement | undefined = open;
  while (found && !names.includes(found.tagName)) found = found.parent;
  if (!found) return undefined;
  for (let each: HtmlElement = open; ; each = each.parent!) {
    each.end ||= end;
    if (each === found) break;
  }
  // A row ends its cells, and then itself.
  const next = found.parent!;
  return names.length > 1 && names.includes(next.tagName) ? closed(next, names, end) : next;
}

function attributesOf(text: string): Record<string, string> {
  const found = text.matchAll(/([^\s"'=<>/]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+)))?/g);
  return Object.fromEntries(
    Array.from(found, ([, name, double, single, bare]) => [
      name!.toLowerCase(),
      decodeHtmlEntities(double ?? single ?? bare ?? ''),
    ]),
  );
}

export const classesOf = ({ attrs }: HtmlElement): readonly string[] =>
  (attrs.class ?? '').split(/\s+/).filter(Boolean);

export const childElements = ({ children }: HtmlElement): HtmlElement[] =>
  children.filter(each => typeof each !== 'string');

/** All elements within one, in the order of the document. */
export const descendantsOf = (element: HtmlElement): HtmlElement[] =>
  childElements(element).flatMap(each => [each, ...descendantsOf(each)]);

/** The text within an element on one line, with its line breaks. */
export function textOf(element: HtmlElement | string): string {
  const raw = (node: HtmlElement | string): string => {
    if (typeof node === 'string') return node.replace(/[ \t\r\n\f]+/g, ' ');
    return node.tagName === 'br' ? '\n' : node.children.map(raw).join('');
  };
  return raw(element)
    .replace(/ *\n */g, '\n')
    .replace(/ {2,}/g, ' ')
    .trim();
}
