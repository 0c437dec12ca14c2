// Misspelt words of a Word document: lines under those on the pages, and the way from one to the next.
import { storiesOf } from '#docx/edit/document/all-stories.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { openedStory } from '#docx/edit/document/opened-story.ts';
import { paragraphModel } from '#docx/edit/document/paragraph-models.ts';
import { isCaret, ordered, type WordPosition, type WordSelection } from '#docx/edit/document/positions.ts';
import { type StoryName, sameStory } from '#docx/edit/document/story-name.ts';
import { replacePlace } from '#docx/edit/typing/replace-all.ts';
import type { PlacedLine } from '#docx/layout/page.ts';
import { type PageLine, pageLines } from '#docx/layout/places/page-lines.ts';
import { footOf, type LineStretch, stretchOn, type Underline } from '#docx/layout/places/text-places.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import { removesText } from '#docx/views/markup-options.ts';
import {
  type CheckedWord,
  type SpelledText,
  usualLanguage,
  type WordInLanguage,
  wordsOfRuns,
} from '#pages/shared/spelling/checked-words.ts';
import { speller } from '#pages/shared/spelling/speller.ts';
import { AfterPainting } from '#pages/shared/surface/after-painting.ts';
import { hides, objectsOn } from '#pages/word/objects/object-places.ts';
import type { PageWave } from '#pages/word/pages/page-view.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

export interface Mistake extends WordInLanguage {
  readonly story: StoryName;
  readonly paragraph: number;
}

const lineColor = '#e5484d';

/** Words: a question for each paragraph would take long in a clean text. */
const askedAtOnce = 2000;
/** Paragraphs of a page whose words are looked at before it is painted. */
const mostAtOnce = 2;

const knownWords = new WeakMap<WordParagraph, readonly WordInLanguage[]>();

/** Deleted text, labels of lists, and what the person took out of the check are left alone. */
function wordsOf(paragraph: WordParagraph, usual: string): readonly WordInLanguage[] {
  const kept = knownWords.get(paragraph);
  if (kept) return kept;
  const runs = paragraph.runs.flatMap((run): SpelledText[] => {
    const isOut =
      run.noProof ||
      run.numberingMarker ||
      run.numberingMarkerTab ||
      (run.revision && removesText(run.revision));
    if (isOut || run.math || run.fieldId !== undefined) return [];
    return [{ text: run.text, start: run.source.offset ?? 0, language: run.language ?? usual }];
  });
  const words = wordsOfRuns(runs);
  knownWords.set(paragraph, words);
  return words;
}

export class WordSpelling {
  readonly #view: WordEditor;
  readonly #stop: () => void;
  /** The caret as the last edit left it: a word that is being written gets its line when the caret leaves it. */
  #written: WordSelection | undefined;
  /** Paragraphs that were painted before anybody looked at their words. */
  readonly #coming = new Set<WordParagraph>();
  readonly #looking = new AfterPainting(() => this.#lookAtComing());
  /** Where words stand on their lines. Most lines stay the same while one is written. */
  readonly #stretches = new WeakMap<PlacedLine['line'], Map<CheckedWord, LineStretch | undefined>>();

  constructor(view: WordEditor) {
    this.#view = view;
    this.#stop = speller.onNews(() => view.pages.surface.repaint());
  }

  close(): void {
    this.#stop();
  }

  edited(): void {
    this.#written = this.#view.session.drawnSelection;
  }

  /** Lines below the misspelt words of a page. */
  waves(page: number): readonly PageWave[] {
    const { pages } = this.#view.pages;
    const { measure } = pages;
    const lines = Map.groupBy(pageLines(pages.page(page)), ({ placed }) => placed.paragraph);
    const fresh = [...lines.keys()].filter(paragraph => !knownWords.has(paragraph));
    // A page that somebody turns to shows its text first. What is typed keeps its lines while it changes.
    if (fresh.length > mostAtOnce) {
      for (const paragraph of fresh) this.#coming.add(paragraph);
      this.#looking.soon();
    }
    const objects = objectsOn(pages, page);
    const isHidden = ({ story }: PageLine, { x, y, length }: Underline) =>
      story?.kind !== 'textBox' && objects.some(object => hides(object, { x: x + length / 2, y }));
    let above: WordParagraph | undefined;
    return Array.from(lines).flatMap(([paragraph, own]) => {
      const previous = above;
      above = paragraph;
      if (this.#coming.has(paragraph)) return [];
      const wrong = speller.marked(wholeWords(this.#writtenWords(paragraph), previous));
      return own.flatMap(line =>
        (line.bent ? [] : wrong).flatMap(word => {
          const stretch = this.#stretchOn(line.placed, word);
          const foot = stretch && footOf(line, stretch, measure);
          const isSeen = foot && foot.y <= (line.cutAt ?? foot.y) && !isHidden(line, foot);
          return isSeen ? [{ ...foot, color: lineColor }] : [];
        }),
      );
    });
  }

  #lookAtComing(): void {
    const paragraphs = [...this.#coming];
    this.#coming.clear();
    const isWrong = paragraphs.map(each => speller.marked(this.#wordsOf(each)).length > 0);
    if (isWrong.includes(true)) this.#view.pages.surface.repaint();
  }

  #stretchOn(placed: PlacedLine, word: CheckedWord): LineStretch | undefined {
    const stretches = this.#stretches.get(placed.line) ?? new Map<CheckedWord, LineStretch | undefined>();
    this.#stretches.set(placed.line, stretches);
    if (!stretches.has(word)) {
      const stretch = stretchOn(placed, word.start, word.end, this.#view.pages.pages.measure);
      stretches.set(word, stretch && stretch.width > 0 ? stretch : undefined);
    }
    return stretches.get(word);
  }

  /** The misspelt word at the caret, or the selected one. */
  at({ anchor, focus }: WordSelection = this.#view.selection): Mistake | undefined {
    const { start, end } = ordered({ anchor, focus });
    if (start.paragraph !== end.paragraph) return undefined;
    const found = this.#inParagraph(start.paragraph).find(
      word => word.start <= start.offset && word.end >= end.offset,
    );
    return found && speller.isMisspelt(found) ? found : undefined;
  }

  /** Whether there is a line below the word at the caret. */
  marksCaret(): boolean {
    const { focus } = this.#view.selection;
    const paragraph = paragraphModel(this.#view.session.document, focus.paragraph);
    const words = paragraph ? this.#writtenWords(paragraph) : [];
    const here = words.filter(({ start, end }) => start <= focus.offset && focus.offset <= end);
    return speller.marked(here).length > 0;
  }

  /**
   * Selects the next misspelt word behind the caret, in this text or the next one: those of notes, boxes and headers come
   * behind the document's, and lead back to its beginning. Answers the word.
   */
  async next(
    firstWrong: (words: readonly Mistake[]) => Promise<Mistake | undefined>,
  ): Promise<Mistake | undefined> {
    for (const words of together(this.#fromCaret())) {
      const found = await firstWrong(words);
      if (!found) continue;
      this.#view.session.openStory(found.story);
      this.#view.select(selectionOf(found));
      return found;
    }
    return undefined;
  }

  /** The words of each paragraph from the caret on, once around the whole document. */
  *#fromCaret(): Generator<readonly Mistake[], undefined> {
    const { document } = this.#view.session;
    const { paragraph: from, offset } = ordered(this.#view.selection).end;
    const stories = storiesOf(document.model);
    const at = stories.findIndex(story => sameStory(story, document.story));
    for (let paragraph = from; paragraph < document.paragraphCount; paragraph++)
      yield this.#inParagraph(paragraph).filter(({ start }) => paragraph > from || start >= offset);
    for (const story of [...stories.slice(at + 1), ...stories.slice(0, Math.max(at, 0))]) {
      const opened = openedStory(document, story);
      for (let paragraph = 0; paragraph < opened.paragraphCount; paragraph++)
        yield this.#inParagraph(paragraph, opened);
    }
    for (let paragraph = 0; paragraph <= from; paragraph++)
      yield this.#inParagraph(paragraph).filter(({ start }) => paragraph < from || start < offset);
  }

  /** The person may have gone elsewhere since the word was found. */
  correct(mistake: Mistake, text: string): void {
    this.#view.session.openStory(mistake.story);
    const { anchor: start, focus: end } = selectionOf(mistake);
    this.#view.editOnce(tr('Correct Spelling'), replacePlace({ start, end }, text));
  }

  #wordsOf(paragraph: WordParagraph): readonly WordInLanguage[] {
    return wordsOf(paragraph, this.#view.session.document.model.defaultLanguage ?? usualLanguage);
  }

  /** Without the one that is being written: nobody is asked about it at each letter. */
  #writtenWords(paragraph: WordParagraph): readonly WordInLanguage[] {
    const words = this.#wordsOf(paragraph);
    const caret = this.#writesAt(paragraph);
    return caret === undefined ? words : words.filter(({ start, end }) => caret < start || caret > end);
  }

  /** Where the person writes; nothing in all other paragraphs. */
  #writesAt({ source }: WordParagraph): number | undefined {
    const { selection, session } = this.#view;
    if (this.#written !== session.drawnSelection || !isCaret(selection)) return undefined;
    const { paragraph, offset }: WordPosition = selection.focus;
    const isHere =
      session.document.story.part === source.part &&
      session.document.paragraph(paragraph)?.id === source.address;
    return isHere ? offset : undefined;
  }

  #inParagraph(
    index: number,
    document: WordEditingDocument = this.#view.session.document,
  ): readonly Mistake[] {
    const paragraph = paragraphModel(document, index);
    if (!paragraph) return [];
    const words = wholeWords(this.#wordsOf(paragraph), paragraphModel(document, index - 1));
    return words.map(word => ({ ...word, story: document.story, paragraph: index }));
  }
}

/** Lists joined to long ones. */
function* together(lists: Iterable<readonly Mistake[]>): Generator<readonly Mistake[], undefined> {
  let joined: Mistake[] = [];
  for (const list of lists) {
    joined.push(...list);
    if (joined.length < askedAtOnce) continue;
    yield joined;
    joined = [];
  }
  yield joined;
}

/** Behind a drop cap, the first word lacks its first letter. */
const wholeWords = (words: readonly WordInLanguage[], above: WordParagraph | undefined) =>
  above?.style.dropCap ? words.filter(({ start }) => start > 0) : words;

const selectionOf = ({ paragraph, start, end }: Mistake): WordSelection => ({
  anchor: { paragraph, offset: start },
  focus: { paragraph, offset: end },
});
