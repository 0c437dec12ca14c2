// The entries of an index or a table of authorities, collected from the marks in the text.

import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { TextPiece } from '#docx/edit/references/citations/format-source.ts';
import {
  boxedParagraphs,
  fieldsIn,
  type ListedField,
} from '#docx/edit/references/listed/paragraph-fields.ts';
import { bookmarkNamed } from '#docx/edit/references/results/bookmark-texts.ts';
import type { FieldValues } from '#docx/edit/references/results/field-results.ts';
import { argument, fieldTokens, hasSwitch, switchArgument } from '#docx/read/fields/field-code.ts';
import { tr } from '#types/tr.ts';
import { chapterBefore, partAsked } from './contents-entries.ts';

/** The number of the page that a paragraph begins on, or a place in it; `FieldValues` tells the rest. */
export type PageOf = FieldValues['pageOf'];

/** A line of such a table: a style by its built-in id, and what stands in it. */
export interface MarkedLine {
  readonly style: string;
  readonly pieces: readonly TextPiece[];
}

/**
 * What the marks with the same text add up to; `collected` fills it mark by mark.
 */
interface Entry {
  /** The main entry and what stands below it. */
  readonly path: readonly string[];
  /** Each as its own mark says: the page that matters most may be bold. */
  readonly pages: TextPiece[];
  /**
   * Text of the `\t` switch, from the first mark that has one; undefined where the entry only has
   * pages.
   */
  readonly cross: string | undefined;
  readonly category: number;
}

interface Mark extends ListedField {
  readonly paragraph: number;
}

/** Those in text boxes count where the box stands. */
const marksOf = ({ paragraphs }: WordEditingDocument, kind: 'XE' | 'TA'): readonly Mark[] =>
  paragraphs.flatMap(({ node }, paragraph) => {
    // An offset inside the box means nothing in the paragraph that holds it, so `start` becomes 0
    // and the page is asked for that paragraph's beginning.
    const boxed = boxedParagraphs(node).flatMap(each =>
      fieldsIn(each).map(field => ({ ...field, start: 0 })),
    );
    return [...boxed, ...fieldsIn(node)]
      .filter(({ name }) => name === kind)
      .map(field => ({ ...field, paragraph }));
  });

/**
 * Without a `\c` switch a mark counts as category 1.
 */
const categoryOf = (args: readonly string[]): number => Math.trunc(Number(switchArgument(args, 'c') ?? 1));

interface LongForm {
  readonly text: string;
  readonly category: number;
}

/** The whole citation behind each short one. */
function longForms(marks: readonly Mark[]): ReadonlyMap<string, LongForm> {
  // Keyed by the `\s` text. Where several marks give a long form for the same short one, the first
  // in the text wins.
  const forms = new Map<string, LongForm>();
  for (const { args } of marks) {
    const [short, text] = [switchArgument(args, 's'), switchArgument(args, 'l')];
    if (short && text && !forms.has(short)) forms.set(short, { text, category: categoryOf(args) });
  }
  return forms;
}

/** The kinds of authorities that are cited, by their numbers. */
export function authorityCategories(document: WordEditingDocument): readonly number[] {
  // Short citations are left out here: they say nothing of their own about the category, which
  // comes from the long form.
  const marked = marksOf(document, 'TA').filter(({ args }) => switchArgument(args, 'l'));
  const found = new Set(marked.map(({ args }) => categoryOf(args)).filter(each => each > 0));
  return [...found].sort((a, b) => a - b);
}

/** Main entries and those below them are parted by colons; one behind a backslash is part of the text. */
const pathOf = (text: string): readonly string[] =>
  text
    .split(/(?<!\\):/)
    .map(each => each.replaceAll('\\:', ':').trim())
    .filter(each => each !== '');

/**
 * Makes one entry for each distinct text, keyed by the text as the mark has it, before colons are
 * split. The entries come in the order of their first marks, so both callers sort them.
 */
function collected(
  document: WordEditingDocument,
  kind: 'XE' | 'TA',
  isAsked: (args: readonly string[], category: number) => boolean,
  pageOf: PageOf,
  code: string,
): readonly Entry[] {
  const isListed = partAsked(document, code);
  const range = argument(code, 'g') ?? '–';
  const all = marksOf(document, kind);
  const marks = all.filter(({ paragraph }) => isListed(paragraph));
  // Long forms come from all marks, not just from those in the part asked for: a short citation
  // inside that part may have its long form outside it.
  const forms = kind === 'TA' ? longForms(all) : new Map<string, LongForm>();
  const entries = new Map<string, Entry>();
  for (const { args, paragraph, start } of marks) {
    const long = switchArgument(args, 'l');
    const form = long ? undefined : forms.get(switchArgument(args, 's') ?? '');
    // A short citation without a known long form gets an empty text here and is skipped below.
    const text = kind === 'XE' ? (args[0] ?? '') : (long ?? form?.text ?? '');
    // The long form's category goes first. A mark with only `\s` would otherwise fall back to 1,
    // although its long form says `\c 2`.
    const category = form?.category ?? categoryOf(args);
    if (text === '' || !isAsked(args, category)) continue;
    const known = entries.get(text);
    const cross = switchArgument(args, 't');
    // A later mark takes over the same `pages` array, so what is pushed below adds to the pages
    // already found.
    const entry = {
      path: known?.path ?? (kind === 'XE' ? pathOf(text) : [text]),
      pages: known?.pages ?? [],
      cross: known?.cross ?? cross,
      category: known?.category ?? category,
    };
    // Has to come before the check for a cross-reference: an entry whose marks have only `\t` is
    // still listed, just without pages.
    entries.set(text, entry);
    if (cross !== undefined) continue;
    // With a bookmark, the entry covers the pages from its beginning to its end, wherever the mark
    // itself stands.
    const bookmark = bookmarkNamed(document, switchArgument(args, 'r'));
    const pages = bookmark
      ? [pageOf(bookmark.paragraph, bookmark.start), pageOf(bookmark.last, bookmark.end)]
      : [pageOf(paragraph, start)];
    // Equal ends collapse: 4 and 4 give "4", while 4 and 7 give "4–7" with the usual sign. An end
    // without a page is dropped.
    const page = [...new Set(pages.filter(Boolean))].join(range);
    const told = page && chapterBefore(document, paragraph, code) + page;
    // Each page is told once for an entry, so the first mark on a page decides whether it is bold
    // or italic.
    if (!told || entry.pages.some(other => other.text === told)) continue;
    const [bold, italic] = [hasSwitch(args, 'b'), hasSwitch(args, 'i')];
    entry.pages.push({ text: told, ...(bold && { bold }), ...(italic && { italic }) });
  }
  // A text of nothing but colons and spaces has an empty path. Callers read `path[0]` unchecked,
  // so it must not get through.
  return [...entries.values()].filter(({ path }) => path.length > 0);
}

/**
 * Separators are pieces of their own, so a bold page doesn't make the comma beside it bold.
 */
const listedPages = (pages: readonly TextPiece[], between: string): readonly TextPiece[] =>
  pages.flatMap((page, at) => (at === 0 ? [page] : [{ text: between }, page]));

/** Neighbors without a look of their own become one piece. */
function line(style: string, pieces: readonly TextPiece[]): MarkedLine {
  // For example "Tax", ", " and "4" become the one piece "Tax, 4", but a bold "4" stays apart.
  // Empty pieces leave nothing behind.
  const joined: TextPiece[] = [];
  for (const piece of pieces) {
    const last = joined.at(-1);
    const isPlain = last && ![last, piece].some(({ bold, italic }) => bold || italic);
    if (isPlain) joined[joined.length - 1] = { text: last.text + piece.text };
    else if (piece.text !== '') joined.push(piece);
  }
  return { style, pieces: joined };
}

/** The lines of an index: entries by their letters, each below its main entry. */
export function indexLines(
  document: WordEditingDocument,
  code: string,
  pageOf: PageOf,
  language: string | undefined,
): readonly MarkedLine[] {
  const tokens = fieldTokens(code);
  const type = argument(code, 'f');
  const sign = (name: string, usual: string) => argument(code, name) ?? usual;
  // Where the field has no `\f`, only marks without one match.
  const isAsked = (args: readonly string[]) => switchArgument(args, 'f') === type;
  const entries = collected(document, 'XE', isAsked, pageOf, code);
  const { compare } = new Intl.Collator(localeOf(language));
  // The first level that differs decides; where none does, the shorter path goes first. So "Tax"
  // comes before "Tax:Income", and entries with the same main entry are neighbors, which the loop
  // below relies on.
  const sorted = [...entries].sort((a, b) => {
    const at = a.path.findIndex((each, index) => compare(each, b.path[index] ?? '') !== 0);
    return at < 0 ? a.path.length - b.path.length : compare(a.path[at]!, b.path[at] ?? '');
  });
  const runsIn = hasSwitch(tokens, 'r');
  const lines: MarkedLine[] = [];
  let [above, letter]: [readonly string[], string] = [[], ''];
  for (const { path, pages, cross } of sorted) {
    // Decomposing splits accents off, so "Étude" stands under E.
    const initial = path[0]!.normalize('NFD').charAt(0).toUpperCase();
    if (hasSwitch(tokens, 'h') && initial !== letter) {
      // A single letter in `\h` stands for the initial of each group; anything else is repeated as
      // it is.
      const heading = sign('h', 'A');
      lines.push(line('IndexHeading', [{ text: /^[a-z]$/i.test(heading) ? initial : heading }]));
    }
    letter = initial;
    // The first level that differs from the entry before, or -1 where there is none.
    const shared = path.findIndex((each, at) => each !== above[at]);
    for (const [at, text] of path.entries()) {
      const isLast = at === path.length - 1;
      // Levels that the entry before has already shown aren't repeated: after "Tax:Income",
      // "Tax:Sales" has `shared` 1 and writes only "Sales". A main entry without a mark of its own
      // still gets a line, without pages.
      if (!isLast && (shared < 0 || at < shared)) continue;
      const behind: readonly TextPiece[] = [
        { text: pages.length > 0 ? sign('e', ', ') : '' },
        ...listedPages(pages, sign('l', ', ')),
        { text: cross ? sign('k', '. ') + cross : '' },
      ];
      const told = [{ text }, ...(isLast ? behind : [])];
      const main = lines.at(-1);
      // With `\r`, lower levels continue the main entry's line: "Tax: Income, 4; Sales, 7". The
      // colon comes only right behind the main entry, which was either written just now or was the
      // whole entry before.
      if (runsIn && at > 0 && main) {
        const isBehindMain = at === 1 && (shared === 0 || above.length === 1);
        const before = { text: isBehindMain ? ': ' : '; ' };
        lines[lines.length - 1] = line(main.style, [...main.pieces, before, ...told]);
      } else lines.push(line(`Index${Math.min(at + 1, 9)}`, told));
    }
    above = path;
  }
  return lines;
}

function localeOf(language: string | undefined): string | undefined {
  try {
    // A malformed language tag throws here. Then, as with an unsupported or absent one, the
    // collator gets undefined and uses the default locale.
    return Intl.Collator.supportedLocalesOf(language ?? []).at(0);
  } catch {
    return undefined;
  }
}

/**
 * Category 1 is at index 0. Numbers beyond the list serve as their own headings.
 */
export const categoryNames: readonly string[] = [
  tr('Cases'),
  tr('Statutes'),
  tr('Other Authorities'),
  tr('Rules'),
  tr('Treatises'),
  tr('Regulations'),
  tr('Constitutional Provisions'),
];

/** So many pages are told in a word. */
const PASSIM = 5;

/** The lines of a table of authorities. */
export function authorityLines(
  document: WordEditingDocument,
  code: string,
  pageOf: PageOf,
  language: string | undefined,
): readonly MarkedLine[] {
  const tokens = fieldTokens(code);
  // No `\c`, or one that isn't a number, gives 0, which asks for all categories.
  const asked = Math.trunc(Number(argument(code, 'c') ?? 0)) || 0;
  const isAsked = (_: readonly string[], category: number) => asked === 0 || category === asked;
  const sign = (name: string, usual: string) => argument(code, name) ?? usual;
  const entries = collected(document, 'TA', isAsked, pageOf, code);
  const { compare } = new Intl.Collator(localeOf(language));
  // Category goes first, so that each one is a single run and gets one heading.
  const sorted = [...entries].sort((a, b) => a.category - b.category || compare(a.path[0]!, b.path[0]!));
  return sorted.flatMap(({ path, pages, category }, at): MarkedLine[] => {
    const isFirst = sorted[at - 1]?.category !== category;
    const heading = categoryNames[category - 1] ?? String(category);
    // Counts distinct page texts, so a range such as "4–7" is one of the five.
    const isEverywhere = hasSwitch(tokens, 'p') && pages.length >= PASSIM;
    const told = isEverywhere ? [{ text: 'passim' }] : listedPages(pages, sign('l', ', '));
    return [
      ...(isFirst && hasSwitch(tokens, 'h') ? [line('TOAHeading', [{ text: heading }])] : []),
      line('TableofAuthorities', [{ text: path[0]! + sign('e', '\t') }, ...told]),
    ];
  });
}
