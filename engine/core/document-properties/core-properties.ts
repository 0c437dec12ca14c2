// What a document says about itself: title, author, keywords, who saved it and when.
import { elements, first, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { type CoreField, coreField, emptyCore, setCoreField } from './core-fields.ts';

/** Texts are empty and dates missing where a document doesn't tell. */
export interface CoreProperties extends Readonly<Record<CoreText, string>> {
  /** How often the document was saved; 0 when it doesn't tell. */
  readonly revision: number;
  readonly created?: Date;
  readonly modified?: Date;
  readonly lastPrinted?: Date;
}

const texts = {
  title: 'title',
  author: 'creator',
  subject: 'subject',
  description: 'description',
  keywords: 'keywords',
  category: 'category',
  contentStatus: 'contentStatus',
  language: 'language',
  identifier: 'identifier',
  version: 'version',
  lastModifiedBy: 'lastModifiedBy',
} as const satisfies Record<string, CoreField>;

export type CoreText = keyof typeof texts;

export const coreTexts = Object.keys(texts) as readonly CoreText[];

const dates = ['created', 'modified', 'lastPrinted'] as const;

/** Fails when the part is no XML. */
export function parseCoreProperties(xml: string): CoreProperties {
  const root = first(parseLossless(xml));
  if (root === undefined) throw new Error('The core properties part has no root element');
  const textOf = (name: CoreField) => ownText(coreField(root, name)).trim();
  const revision = Number.parseInt(textOf('revision'), 10);
  const read = Object.entries(texts).map(([key, name]) => [key, textOf(name)]);
  const known = dates.flatMap(name => {
    const date = new Date(textOf(name));
    return Number.isNaN(date.getTime()) ? [] : [[name, date]];
  });
  return { ...Object.fromEntries([...read, ...known]), revision: Number.isNaN(revision) ? 0 : revision };
}

/** An element's own text, without that of elements in it. */
export function ownText(node: LosslessNode | undefined): string {
  return (node?.children ?? []).map(each => (typeof each === 'string' ? textContent(each) : '')).join('');
}

/**
 * The part with other texts; an empty one clears its field. Everything else in the part stays as it is written, but who takes
 * out the author leaves no name of who saved the document either.
 */
export function editCoreProperties(
  xml: string | undefined,
  changes: Readonly<Partial<Record<CoreText, string>>>,
): string {
  const tree = parseLossless(xml ?? emptyCore);
  const [root] = elements(tree);
  if (root === undefined) throw new Error('The core properties part has no root element');
  if (changes.author === '') setCoreField(root, 'lastModifiedBy', '');
  for (const [key, text] of Object.entries(changes)) {
    const field = texts[key as CoreText];
    const old = ownText(coreField(root, field));
    if (text !== old) setCoreField(root, field, text);
  }
  return serialize(tree);
}
