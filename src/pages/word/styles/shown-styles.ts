// The styles of a document as a person reads them. Files know built-in styles by English names, in every language.
import { remembered } from '#core/lists/remembered.ts';
import { type ListedStyle, styleList } from '#docx/edit/styles/style-list.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { tr, withValues } from '#types/tr.ts';

/**
 * Keys are in lower case, because shownStyleName lowers a name before it looks here; a key with a
 * capital would not be found. What follows ¦ isn't shown: "annotation text" reads "Comment Text".
 * The texts are translated once, when the module loads.
 */
const named: Readonly<Record<string, string>> = {
  normal: tr('Normal ¦style'),
  'no spacing': tr('No Spacing'),
  title: tr('Title ¦style'),
  subtitle: tr('Subtitle'),
  'subtle emphasis': tr('Subtle Emphasis'),
  emphasis: tr('Emphasis ¦style'),
  'intense emphasis': tr('Intense Emphasis'),
  strong: tr('Strong ¦style'),
  quote: tr('Quote ¦style'),
  'intense quote': tr('Intense Quote'),
  'subtle reference': tr('Subtle Reference'),
  'intense reference': tr('Intense Reference'),
  'book title': tr('Book Title ¦style'),
  'list paragraph': tr('List Paragraph'),
  caption: tr('Caption ¦style'),
  'toc heading': tr('TOC Heading'),
  'table of figures': tr('Table of Figures ¦style'),
  'table of authorities': tr('Table of Authorities ¦style'),
  'toa heading': tr('TOA Heading'),
  'index heading': tr('Index Heading'),
  bibliography: tr('Bibliography ¦style'),
  header: tr('Header ¦style'),
  footer: tr('Footer ¦style'),
  'page number': tr('Page Number ¦style'),
  'line number': tr('Line Number ¦style'),
  hyperlink: tr('Hyperlink ¦style'),
  followedhyperlink: tr('Followed Hyperlink'),
  'footnote text': tr('Footnote Text'),
  'footnote reference': tr('Footnote Reference'),
  'endnote text': tr('Endnote Text'),
  'endnote reference': tr('Endnote Reference'),
  'annotation text': tr('Comment Text ¦style'),
  'annotation reference': tr('Comment Reference'),
  'annotation subject': tr('Comment Subject'),
  'balloon text': tr('Balloon Text'),
  'body text': tr('Body Text ¦style'),
  'body text indent': tr('Body Text Indent'),
  'block text': tr('Block Text'),
  'plain text': tr('Plain Text ¦style'),
  'placeholder text': tr('Placeholder Text'),
  'normal (web)': tr('Normal (Web)'),
  'default paragraph font': tr('Default Paragraph Font'),
  'document map': tr('Document Map'),
  'envelope address': tr('Envelope Address'),
  'envelope return': tr('Envelope Return'),
  list: tr('List ¦style'),
  'list bullet': tr('List Bullet'),
  'list number': tr('List Number'),
  'list continue': tr('List Continue'),
  date: tr('Date ¦style'),
  salutation: tr('Salutation'),
  closing: tr('Closing ¦style'),
  signature: tr('Signature ¦style'),
};

/** Their names end with a level. */
const leveled: Readonly<Record<string, string>> = {
  heading: tr('Heading {level}'),
  toc: tr('TOC {level}'),
  index: tr('Index {level}'),
};

/**
 * Tries the whole name, then a family with a level, and otherwise hands back the name exactly as
 * it was stored.
 */
export function shownStyleName(name: string): string {
  // For looking up only: an unknown name keeps its capitals.
  const known = name.toLowerCase();
  // A level is one digit behind a blank. "heading 3" splits into "heading" and "3"; "heading 10"
  // doesn't match, so the family is the whole name and the level stays undefined.
  const [, family = known, level] = /^(.+) (\d)$/.exec(known) ?? [];
  if (level === undefined) return named[known] ?? name;
  // The translation decides where the level stands, so these families come before the plain
  // joining below.
  if (leveled[family]) return withValues(leveled[family], { level });
  // "list bullet 2" has its family among the named ones and gets its digit back behind the
  // translated name.
  return named[family] ? `${named[family]} ${level}` : name;
}

/**
 * Each style is copied with its shown name, and the sorting works on the new array, so the list
 * that came in stays as it was. Lower priorities come first; equal ones follow the shown name, so
 * their order can differ between languages.
 */
const inTheirOrder = remembered((styles: readonly ListedStyle[]): readonly ListedStyle[] =>
  styles
    .map(style => ({ ...style, name: shownStyleName(style.name) }))
    .sort((a, b) => a.priority - b.priority || a.name.localeCompare(b.name)),
);

/** The same list for the same styles. */
export const shownStyles = (model: WordDocumentModel): readonly ListedStyle[] =>
  inTheirOrder(styleList(model));
