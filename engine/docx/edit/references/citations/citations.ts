// Citations in the text and the list of what they cite.
import { create, opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { fieldRuns } from '#docx/edit/references/captions/insert-caption.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import { withCode } from '#docx/edit/references/fields/field-commands.ts';
import { withResult } from '#docx/edit/references/fields/write-result.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { followItems } from '#docx/edit/text/follow-items.ts';
import { flattenInline, type InlineItem, paragraphText, positioned } from '#docx/edit/text/inline-items.ts';
import { rebuildInline } from '#docx/edit/text/rebuild-inline.ts';
import { replaceWith } from '#docx/edit/typing/replace-selection.ts';
import { argument, fieldTokens } from '#docx/read/fields/field-code.ts';
import { languageNumber, languageNumbered } from '#formats/locale/language-ids.ts';
import { citationStyle } from './citation-languages.ts';
import { type CitationStyle, citationStyles } from './citation-styles.ts';
import { citedTags, citingItems, holdersIn, inputsIn, isCitation } from './cited-sources.ts';
import { type CitationInput, citationText, sourceEntry, type TextPiece } from './format-source.ts';
import type { BibliographySource } from './source.ts';
import { documentSources } from './source-list.ts';

/**
 * Puts a backslash before each quote and backslash in the text, so that neither ends the quoted
 * part early: `a"b` becomes `"a\"b"`.
 */
const quoted = (text: string) => `"${text.replace(/["\\]/g, '\\$&')}"`;
/** One word of a code. */
const word = (text: string) => (/\s|^$/.test(text) ? quoted(text) : text);

/**
 * Gives a list to spread into the code. Empty or absent pages yield no switch at all, while
 * `12-14` yields `\p "12-14"`.
 */
const pagesIn = (pages = '') => (pages ? [`\\p ${quoted(pages)}`] : []);

/**
 * The order of the parts matters, as `citationInput` splits the code at each `\m` and takes pages
 * and volume from the part before the first one. So the first source's `\p` and `\v` have to stand
 * ahead of the others: tags A and B with pages 5 and 7 give `CITATION A \p "5" \m B \p "7"`.
 */
function citationCode(input: CitationInput): string {
  const { tags, pages, morePages = [], prefix, suffix, language, volume, ...omits } = input;
  // `morePages` begins with the second source, so `others[0]` goes with `morePages[0]`. Where that
  // list is shorter, `pagesIn` gets undefined and writes nothing.
  const [tag, ...others] = tags;
  return [
    `CITATION ${word(tag ?? '')}`,
    ...(language ? [`\\l ${language}`] : []),
    ...(volume ? [`\\v ${quoted(volume)}`] : []),
    ...pagesIn(pages),
    ...(prefix ? [`\\f ${quoted(prefix)}`] : []),
    ...(suffix ? [`\\s ${quoted(suffix)}`] : []),
    ...(omits.omitAuthor ? ['\\n'] : []),
    ...(omits.omitYear ? ['\\y'] : []),
    ...(omits.omitTitle ? ['\\t'] : []),
    ...others.flatMap((each, at) => [`\\m ${word(each)}`, ...pagesIn(morePages[at])]),
  ].join(' ');
}

/** Numbers count sources as they are cited; those that aren't come last. */
function inOrder(document: WordEditingDocument): readonly BibliographySource[] {
  const { sources, style } = documentSources(document.package);
  const { order } = citationStyles[style];
  const cited = citedTags(document);
  if (order === 'cited') {
    // With B and A cited in that order, the sources A, B, C get the places 1, 0, 2 and come out as
    // B, A, C. Sources that aren't cited share the last place and, as the sort is stable, keep
    // their order in the list.
    const place = ({ tag }: BibliographySource) => (cited.includes(tag) ? cited.indexOf(tag) : cited.length);
    return sources.toSorted((a, b) => place(a) - place(b));
  }
  // A source without an author is sorted by its title among the authors' names. The year, then the
  // title, part works of the same author.
  const key = ({ author, title, year }: BibliographySource) =>
    order === 'title' ? title : `${author || title} ${year} ${title}`;
  return sources.toSorted((a, b) => key(a).localeCompare(key(b)));
}

/** That which a field names by its number, or that of the whole text. */
const languageOf = ({ model }: WordEditingDocument, number: string | undefined): string | undefined =>
  (number && languageNumbered(Number(number))) ?? model.defaultLanguage;

/** Writes all citations of the story anew, in the document's style. */
export const updateCitations: WordCommand = edit => {
  const { document, prefix } = edit;
  const { sources, style } = documentSources(document.package);
  // `citationText` asks for the number of listed sources only, and `inOrder` keeps them all, so
  // the numbers start at 1.
  const numbered = inOrder(document).map(({ tag }) => tag);
  const textOf = (input: CitationInput) =>
    citationText(
      input,
      input.tags.map(tag => sources.find(each => each.tag === tag)),
      citationStyle(style, languageOf(document, input.language)),
      tag => numbered.indexOf(tag) + 1,
      sources,
    );
  for (const [index, { node }] of document.paragraphs.entries()) {
    // Compares texts on the document as it stands, so that `edit.paragraph` is called just for
    // paragraphs where some citation reads differently.
    const isRight =
      inputsIn(node).length === 0 ||
      holdersIn(node).every(holder =>
        citingItems(holder).every(({ item, input }) => isSame(item, textOf(input))),
      );
    if (isRight) continue;
    // `holdersIn` puts the paragraph first and the contents of its controls behind it. Reversed,
    // the contents are rebuilt before the paragraph around them.
    for (const holder of holdersIn(edit.paragraph(index)).toReversed()) {
      const citing = citingItems(holder).filter(({ item, input }) => !isSame(item, textOf(input)));
      if (citing.length === 0) continue;
      const items = flattenInline(holder);
      // `at` counts the items of `flattenInline`, as `citingItems` does. Each item is replaced by
      // exactly one, so the other places stay valid.
      for (const { at, input } of citing) items[at] = withResult(items[at]!, textOf(input), prefix);
      rebuildInline(holder, items, edit.nextId);
    }
  }
  // New texts may differ in length from the old ones, so both ends of the selection are followed
  // once all paragraphs are rebuilt.
  const { anchor, focus } = edit.selection;
  return { anchor: followItems(edit, anchor), focus: followItems(edit, focus) };
};

/** Has the citations of a source go by the name that it has now. */
export const retagCitations =
  (previous: string, tag: string): WordCommand =>
  edit => {
    // Takes an object with an `input`, so that it fits the results of `citingItems` as well as a
    // bare input wrapped in one.
    const cites = ({ input }: { readonly input: CitationInput }) => input.tags.includes(previous);
    for (const [index, { node }] of edit.document.paragraphs.entries()) {
      if (!inputsIn(node).some(input => cites({ input }))) continue;
      for (const holder of holdersIn(edit.paragraph(index)).toReversed()) {
        const citing = citingItems(holder).filter(cites);
        if (citing.length === 0) continue;
        const items = flattenInline(holder);
        for (const { at } of citing) {
          const code = (codePieces(items[at]!) ?? []).join('');
          // Just the code is changed here; the shown text is worked out by `updateCitations`.
          items[at] = withCode(items[at]!, retagged(code, previous, tag), edit.prefix);
        }
        rebuildInline(holder, items, edit.nextId);
      }
    }
    return undefined;
  };

/** Tags stand behind the field's name, and behind each `\m`. */
function retagged(code: string, previous: string, tag: string): string {
  const tokens = fieldTokens(code);
  const written = tokens.map((each, at) => {
    // Going by position leaves alone a prefix or page that happens to read like the tag.
    const isTag = at === 1 || tokens[at - 1]?.toLowerCase() === '\\m';
    // Each token passes through `word` again, so one with blanks gets its quotes: renaming B to `B
    // 2` turns `\m B` into `\m "B 2"`.
    return word(isTag && each === previous ? tag : each);
  });
  return ` ${written.join(' ')} `;
}

/** A blank may lead a citation; one whose sources nobody knows keeps what it says. */
const isSame = ({ text }: InlineItem, wanted: string): boolean => text.trim() === wanted.trim();

/** Cites sources at the caret, with a blank between a word and them. */
export const insertCitation =
  (input: CitationInput): WordCommand =>
  edit => {
    const { prefix } = edit;
    const language = languageNumber(edit.document.model.defaultLanguage);
    // `input` is spread last, so a language of its own wins over the document's.
    const code = citationCode({ ...(language && { language }), ...input });
    // Yields a whole number from 1 to 2147483646, which fits a signed 32-bit integer and is never
    // 0.
    const id = create(`${prefix}:id`, { [`${prefix}:val`]: Math.floor(1 + Math.random() * 0x7ffffffe) });
    // The `citation` element in the properties is what `isCitation` looks for later. The tags in
    // brackets, such as `(A; B)`, serve as the shown text until `updateCitations` replaces them.
    const control = create(`${prefix}:sdt`, {}, [
      create(`${prefix}:sdtPr`, {}, [id, create(`${prefix}:citation`)]),
      create(`${prefix}:sdtContent`, {}, fieldRuns(code, `(${input.tags.join('; ')})`, prefix)),
    ]);
    const { paragraph, offset } = edit.range.start;
    // At the start of a paragraph there is no character before the caret; a blank stands in for
    // it, so none is inserted.
    const before = paragraphText(edit.document.paragraph(paragraph)!.node)[offset - 1] ?? ' ';
    const content = /[\s([{]/.test(before) ? [control] : [' ', control];
    return { anchor: replaceWith(edit, edit.range, [{ content }]).caret };
  };

/** Has the citation at the selection say something else. */
export const setCitation =
  (input: CitationInput): WordCommand =>
  edit => {
    const { paragraph, offset } = edit.range.start;
    // Both edges of an item count as inside it, so a caret right behind a citation finds it, too.
    // Items without text are passed over.
    const at = positioned(flattenInline(edit.document.paragraph(paragraph)!.node)).findIndex(
      item => item.text !== '' && item.start <= offset && item.end >= offset && isCitation(item.node),
    );
    if (at < 0) return undefined;
    const { prefix } = edit;
    const node = edit.paragraph(paragraph);
    // The index found above holds here because this node is flattened before anything in it
    // changes.
    const { node: control, start } = positioned(flattenInline(node))[at]!;
    const shown = `(${input.tags.join('; ')})`;
    // Only the content is exchanged; the control keeps its properties, and with them its id and
    // citation mark.
    opened(first(control, 'sdtContent')!).children = fieldRuns(citationCode(input), shown, prefix);
    // Places the caret right behind the new text: a start of 10 and a shown `(Doe99)` give 17.
    return { anchor: { paragraph: node, offset: start + shown.length } };
  };

/** The citation at a place, to be changed. */
export function citationAt(
  { paragraphs }: WordEditingDocument,
  { paragraph, offset }: { readonly paragraph: number; readonly offset: number },
): CitationInput | undefined {
  let end = 0;
  for (const item of flattenInline(paragraphs[paragraph]!.node)) {
    const start = end;
    end += item.text.length;
    // Neighbouring items share an edge, so at such an offset both are tried and the first that
    // holds a citation wins.
    if (start > offset || end < offset || item.text === '') continue;
    const holder =
      hasLocalName(item.node, 'sdt') && isCitation(item.node) ? first(item.node, 'sdtContent') : undefined;
    const input = holder && citingItems(holder)[0]?.input;
    if (input) return input;
  }
  return undefined;
}

/** The entries of a bibliography: all sources that the document keeps. `code` is that of its field. */
export function bibliographyEntries(
  document: WordEditingDocument,
  code = '',
): readonly (readonly TextPiece[])[] {
  const style = citationStyle(
    documentSources(document.package).style,
    languageOf(document, argument(code, 'l')),
  );
  // Numbers follow the same order as in `updateCitations`, so an entry and the citations of it
  // agree.
  return inOrder(document).map((source, at) => sourceEntry(source, style, at + 1));
}

/** Whether the further lines of an entry stand behind its first one. */
export function bibliographyHangs(document: WordEditingDocument): boolean {
  const style: CitationStyle = citationStyles[documentSources(document.package).style];
  // A style that says nothing about hanging counts as not hanging.
  return style.hangs === true;
}
