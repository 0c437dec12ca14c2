// The forms in which a script may give text, and the links in it.
import type { SlideLink } from '#drawing/model/links.ts';
import {
  normalizeParagraphs,
  type Paragraph,
  type ParagraphStyle,
  paragraphKeys,
} from '#pptx/generate/markup/paragraphs.ts';
import type { HyperlinkSpec, Run, RunStyle } from '#pptx/generate/markup/runs.ts';
import { checkedOptions, runKeys } from './options.ts';

/** An address, or a slide by its number. */
export type LinkInput =
  | string
  | { readonly url: string; readonly tooltip?: string }
  | { readonly slide: number; readonly tooltip?: string };

export interface StyledText extends Omit<RunStyle, 'hyperlink'>, ParagraphStyle {
  readonly hyperlink?: LinkInput;
}
export interface TextItem extends StyledText {
  readonly text: string;
}
export interface ParagraphItem extends StyledText {
  readonly runs: readonly TextItem[];
}

/** A text with a line for each paragraph, or a list of them; runs with blanks between them are one paragraph. */
export type TextContent =
  string | number | TextItem | readonly (string | number | TextItem | ParagraphItem)[];

export type ResolveLink = (link: SlideLink) => HyperlinkSpec;

/** Paragraphs with their links made; `style` is what nobody says of a single run or paragraph. */
export function resolveParagraphs(
  content: TextContent,
  style: StyledText,
  resolve: ResolveLink,
): Paragraph[] {
  const links = new Map<LinkInput, HyperlinkSpec>();
  const linked = <Item extends { readonly hyperlink?: LinkInput }>({ hyperlink, ...item }: Item) => {
    if (hyperlink === undefined) return item;
    const known = links.get(hyperlink) ?? resolve(slideLinkOf(hyperlink));
    links.set(hyperlink, known);
    return { ...item, hyperlink: known };
  };
  const base = linked(style);
  if (typeof content === 'string' || typeof content === 'number')
    return normalizeParagraphs(plainText(content), base);
  // An empty cell of a sheet has no value.
  const items = (Array.isArray(content) ? content : [content]).map(item => item ?? '') as readonly (
    | string
    | TextItem
    | ParagraphItem
  )[];
  for (const item of items) if (typeof item === 'object') checkItem(item);
  if (items.length > 0 && items.every(isRun) && isOneLine(items))
    return normalizeParagraphs(
      items.map(item => linked(item) as Run),
      base,
    );
  return items.flatMap(item => {
    if (typeof item !== 'object') return normalizeParagraphs(plainText(item), base);
    const { runs, ...own } = 'runs' in item ? item : { ...paragraphPart(item), runs: [runPart(item)] };
    return normalizeParagraphs(
      [{ ...(linked(own) as ParagraphStyle), runs: runs.map(run => linked(run) as Run) }],
      base,
    );
  });
}

const itemKeys = [...runKeys, ...paragraphKeys];

function checkItem(item: TextItem | ParagraphItem): void {
  if (Array.isArray(item))
    throw new Error(
      'A text is a list of lines, not of lists. Words of several looks in a line are { runs: [{ text }, …] }.',
    );
  if (!('runs' in item)) {
    checkedOptions('A line of text', item, ['text', ...itemKeys]);
    return;
  }
  checkedOptions('A line of text', item, ['runs', ...itemKeys]);
  for (const run of item.runs) checkedOptions('A piece of text', run, ['text', ...runKeys]);
}

/** Each item is a line of its own, unless blanks at their ends tell that they go on in one. */
const isOneLine = (items: readonly TextItem[]): boolean =>
  items.some(
    ({ text }, at) => at > 0 && (/^\s/.test(String(text)) || /\s$/.test(String(items[at - 1]!.text))),
  );

const plainText = (text: string | number) => String(text).replace(/\r\n?/g, '\n');

const isOfParagraph = (key: string) => (paragraphKeys as readonly string[]).includes(key);

/** A piece of text that says nothing of its paragraph. */
const isRun = (item: string | number | TextItem | ParagraphItem): item is TextItem =>
  typeof item === 'object' && !('runs' in item) && !Object.keys(item).some(isOfParagraph);

const paragraphPart = (item: TextItem): ParagraphStyle =>
  Object.fromEntries(Object.entries(item).filter(([key]) => isOfParagraph(key)));
const runPart = (item: TextItem): TextItem =>
  Object.fromEntries(Object.entries(item).filter(([key]) => !isOfParagraph(key))) as unknown as TextItem;

/** Only addresses that a click may open: others don't belong on a slide that somebody else shows. */
export function slideLinkOf(link: LinkInput): SlideLink {
  const given = typeof link === 'string' ? { url: link } : link;
  const tooltip = given.tooltip === undefined ? {} : { tooltip: given.tooltip };
  if ('slide' in given) return { kind: 'slide', slideIndex: given.slide - 1, ...tooltip };
  if (!/^(?:https?:\/\/|mailto:)/i.test(given.url))
    throw new Error(
      `“${given.url}” can't be linked: give an address that begins with https://, or { slide: 3 }.`,
    );
  return { kind: 'url', url: given.url, ...tooltip };
}
