// Find and replace in the open story.
import { caretAt } from '#docx/edit/document/positions.ts';
import type { StoryParagraph } from '#docx/edit/document/story-paragraphs.ts';
import { replaceAll, type TextMatch } from '#docx/edit/typing/replace-all.ts';
import { emptyQuery, type FindQuery, type FindState, findAll } from '#pages/shared/find-state.ts';
import { tr } from '#types/tr.ts';
import type { WordView } from './word-view.ts';

export class WordFind {
  readonly #view: WordView;
  #query: FindQuery = emptyQuery;
  #isOpen = false;
  #replaces = false;
  #matches: readonly TextMatch[] = [];
  #searched: readonly StoryParagraph[] | undefined;
  #current = 0;

  constructor(view: WordView) {
    this.#view = view;
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  /** Starts with the selected words, as people expect. */
  open(replaces: boolean): void {
    const selected = this.#view.typing.selectedText();
    const text = selected && selected.length < 200 && !selected.includes('\n') ? selected : this.#query.text;
    this.#isOpen = true;
    this.#replaces = replaces;
    this.#search({ ...this.#query, text });
    this.#view.tell();
  }

  /** What the frame's find bar shows; searched again when the text has changed. */
  get state(): FindState | undefined {
    if (!this.#isOpen) return undefined;
    this.#refresh();
    return {
      query: this.#query,
      matches: this.#matches.length,
      current: this.#current,
      replaces: this.#replaces,
      search: query => this.#told(() => this.#search(query)),
      step: by => this.#told(() => this.#go(this.#current - 1 + by)),
      replace: text => this.#told(() => this.#replace(text)),
      replaceAll: text => this.#told(() => this.#replaceAll(text)),
      close: () => this.#close(),
    };
  }

  /** The matches in a paragraph. */
  matchesIn(paragraph: number): readonly TextMatch[] {
    if (!this.#isOpen || this.#matches.length === 0) return [];
    return this.#matches.filter(match => match.paragraph === paragraph);
  }

  /** The find bar shows what was typed into it only when it is told. */
  #told(searches: () => void): void {
    searches();
    this.#view.tell();
  }

  #refresh(): void {
    const { paragraphs } = this.#view.session.document;
    if (paragraphs === this.#searched) return;
    this.#searched = paragraphs;
    const { text } = this.#query;
    this.#matches = paragraphs.flatMap((each, paragraph) =>
      findAll(each.text, this.#query).map(start => ({ paragraph, start, end: start + text.length })),
    );
    this.#current = Math.min(this.#current, this.#matches.length);
  }

  #search(query: FindQuery): void {
    this.#query = query;
    this.#searched = undefined;
    this.#refresh();
    const { anchor, focus } = this.#view.selection;
    const from = anchor.paragraph < focus.paragraph || anchor.offset < focus.offset ? anchor : focus;
    const next = this.#matches.findIndex(
      ({ paragraph, start }) =>
        paragraph > from.paragraph || (paragraph === from.paragraph && start >= from.offset),
    );
    this.#go(Math.max(next, 0));
  }

  #go(index: number): void {
    const count = this.#matches.length;
    this.#current = count === 0 ? 0 : ((index + count) % count) + 1;
    const match = this.#matches[this.#current - 1];
    if (match) {
      const { paragraph, start, end } = match;
      this.#view.select({ anchor: { paragraph, offset: start }, focus: { paragraph, offset: end } });
    } else this.#view.changed();
  }

  #replace(text: string): void {
    const match = this.#matches[this.#current - 1];
    if (!match) return;
    this.#view.edit(tr('Replace'), replaceAll([match], text));
    this.#view.select(caretAt(match.paragraph, match.start + text.length));
    this.#search(this.#query);
  }

  #replaceAll(text: string): void {
    const { length: count } = this.#matches;
    if (count === 0) return;
    this.#view.edit(tr('Replace All'), replaceAll(this.#matches, text));
    this.#view.host.notify(tr('{count} replaced.', { count }));
  }

  #close(): void {
    this.#isOpen = false;
    this.#view.pages.surface.repaint();
    this.#view.changed();
    this.#view.focus();
  }
}
