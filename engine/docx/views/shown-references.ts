// References to items of a list say the numbers that the view gives these: a claim that was deleted isn't counted on
// paper without markup, and those that follow it are named as they are numbered there.
import type { WordDocumentModel } from '#docx/model/document.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { WordTextRun } from '#docx/model/run.ts';
import { mapStories } from './map-stories.ts';

/** By the names of their bookmarks, items with the number that they were read with, and the one that is shown. */
export type RenumberedItems = ReadonlyMap<string, readonly [read: WordParagraph, shown: WordParagraph]>;

const copies = new WeakMap<object, object>();
const shownRuns = new WeakMap<WordTextRun, WordTextRun>();

export function withShownReferences(doc: WordDocumentModel, items: RenumberedItems): WordDocumentModel {
  if (items.size === 0) return doc;
  const shown = (paragraph: WordParagraph): WordParagraph => {
    const runs = paragraph.runs.map(run => withShownNumber(run, items));
    if (runs.every((run, at) => run === paragraph.runs[at])) return paragraph;
    const last = copies.get(paragraph) as WordParagraph | undefined;
    if (last && runs.every((run, at) => run === last.runs[at])) return last;
    const copy = { ...paragraph, runs };
    copies.set(paragraph, copy);
    return copy;
  };
  return mapStories(doc, { copies, paragraphs: paragraphs => paragraphs.map(shown) });
}

/** Of a reference that was up to date; its saved text stays, since carets count it. */
function withShownNumber(run: WordTextRun, items: RenumberedItems): WordTextRun {
  const [, name] = /^\s*REF\s+"?([^\s"]+)"?\s.*\\[nrw]\b/i.exec(run.fieldCode ?? '') ?? [];
  const item = name === undefined ? undefined : items.get(name);
  if (!item) return run;
  const [read, shown] = item.map(numbersOf);
  const display = shown![read!.indexOf(run.text)];
  if (display === undefined || display === run.text) return run;
  const last = shownRuns.get(run);
  if (last?.display === display) return last;
  const copy = { ...run, display };
  shownRuns.set(run, copy);
  return copy;
}

/** In the ways in which a reference may give it. */
const numbersOf = ({ listMarker = '', listNumbers }: WordParagraph): readonly string[] =>
  [listMarker, listNumbers?.full ?? '', listNumbers?.own ?? ''].map(text =>
    text.trim().replace(/[.,:;]+$/, ''),
  );
