// What a read leaves for the next read of the same document, kept beside the model that it gave.
import type { OfficePackage } from '#core/package/office-package.ts';
import { child, type XmlNode } from '#core/xml/node.ts';
import type { BlockKeys } from '#docx/model/block-keys.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { FontFallbacks } from '#docx/read/fonts/word-font.ts';
import { type DocumentScope, relatedRoot } from '#docx/read/scope.ts';
import type { Readings } from './kept-readings.ts';
import { contentKey, sameNodes } from './node-keys.ts';
import type { NumberingHistory } from './numbering-replay.ts';
import type { SettledBlocks } from './settled-blocks.ts';

/** The parts that every block is read by. */
export interface ReadingContext {
  readonly styles: XmlNode | undefined;
  readonly theme: XmlNode | undefined;
  readonly fontTable: XmlNode | undefined;
  readonly relationships: OfficePackage;
  /** The root's namespaces, and the language of the theme's fonts. */
  readonly around: string;
  readonly withFontFallbacks: FontFallbacks;
}

export interface ParagraphReuse {
  readonly context: ReadingContext;
  readonly looks: Pick<DocumentScope, 'styles' | 'looks'>;
  readonly body: XmlNode;
  readonly keys: BlockKeys;
  readonly readings: Readings;
  readonly settled: SettledBlocks;
  readonly numbering: NumberingHistory;
}

const reuses = new WeakMap<WordDocumentModel, ParagraphReuse>();

export const keepReuse = (model: WordDocumentModel, reuse: ParagraphReuse): void => {
  reuses.set(model, reuse);
};

export const reuseOf = (model: WordDocumentModel | undefined): ParagraphReuse | undefined =>
  model && reuses.get(model);

export function readingContext(
  pkg: OfficePackage,
  part: string,
  withFontFallbacks: FontFallbacks,
): ReadingContext {
  const settings = relatedRoot(pkg, part, 'settings');
  const language = child(settings, 'themeFontLang');
  return {
    styles: relatedRoot(pkg, part, 'styles'),
    theme: relatedRoot(pkg, part, 'theme'),
    fontTable: relatedRoot(pkg, part, 'fontTable'),
    relationships: pkg,
    around: `${attributesOfRoot(pkg.xml(part))}${language ? contentKey(language) : ''}`,
    withFontFallbacks,
  };
}

const UTC_DATES = 'http://schemas.microsoft.com/office/word/2023/wordml/word16du';

/** The root's attributes without those that the first tracked change adds, which no block is read by. */
function attributesOfRoot(root: XmlNode): string {
  const read = Object.entries(root.attributes).filter(([name, value]) => {
    if (value === UTC_DATES || name === 'Ignorable') return false;
    return value !== 'http://schemas.openxmlformats.org/markup-compatibility/2006';
  });
  return JSON.stringify(read);
}

/** Whether what was read last time reads alike in another context. */
export function sameContext({ context: a, looks }: ParagraphReuse, b: ReadingContext, part: string): boolean {
  return (
    a.theme === b.theme &&
    a.fontTable === b.fontTable &&
    a.around === b.around &&
    a.withFontFallbacks === b.withFontFallbacks &&
    (a.styles === b.styles || onlyAddsStyles(a.styles, b.styles, looks.styles.missing)) &&
    keepsRelationships(a.relationships, b.relationships, part)
  );
}

/** Whether all styles stayed and none of the new ones was asked for before: an edit often brings a style along. */
function onlyAddsStyles(
  a: XmlNode | undefined,
  b: XmlNode | undefined,
  missing: ReadonlySet<string>,
): boolean {
  if (a === undefined || b === undefined) return false;
  const kept = a.children.filter(each => each.name !== '#text');
  let at = 0;
  for (const node of b.children) {
    if (node.name === '#text') continue;
    if (at < kept.length && sameNodes(kept[at]!, node)) at++;
    else if (node.name !== 'style' || node.attributes.default || missing.has(node.attributes.styleId ?? '')) {
      return false;
    }
  }
  return at === kept.length;
}

/** Whether every relationship of the first package's part still leads where it led; new ones may have come. */
function keepsRelationships(a: OfficePackage, b: OfficePackage, part: string): boolean {
  const [old, now] = [a.relationships(part), b.relationships(part)];
  if (old === now) return true;
  const targets = new Map(now.map(each => [each.id, each]));
  return old.every(each => {
    const other = targets.get(each.id);
    return other !== undefined && other.target === each.target && other.external === each.external;
  });
}
