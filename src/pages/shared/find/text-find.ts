// Find and replace in texts that a person edits. Each kind of document says what a match is.
import type { ViewHost } from '#pages/shared/document-view.ts';
import { tr } from '#types/tr.ts';
import { emptyQuery, type FindQuery, type FindState } from './find-state.ts';

/** What the search needs of the view that it belongs to. */
export interface SearchedView {
  readonly host: ViewHost;
  readonly typing: { selectedText(): string };
  focus(): void;
  tellFrameSoon(): void;
  /** Shows the frame the view's state at once. */
  tellFrame(): void;
}

export abstract class TextFind<View extends SearchedView, Match> {
  protected readonly view: View;
  #query: FindQuery = emptyQuery;
  #isOpen = false;
  #asked = 0;
  #replaces = false;
  #matches: readonly Match[] = [];
  #searched: object | undefined;
  #current = 0;
  /** Where the person was when the search began, and what the last match left selected. */
  #from: (() => void) | undefined;
  #left: unknown;

  constructor(view: View) {
    this.view = view;
  }

  /** Another record after each change of the text. */
  protected abstract content(): object;
  /** Another value once something else is selected. */
  protected abstract place(): unknown;
  /** Answers what leads back to where the person is now. */
  protected abstract wayBack(): () => void;
  protected abstract find(query: FindQuery): readonly Match[];
  /** A search goes to the first match that lies ahead of the person. */
  protected abstract isAhead(match: Match): boolean;
  protected abstract show(match: Match): void;
  /** Whether the match is what is selected now. */
  protected abstract isShown(match: Match): boolean;
  /** Replaces the match, and leaves the person behind the new text. */
  protected abstract replaceOne(match: Match, text: string): void;
  /** Answers how many were replaced. */
  protected abstract replaceEach(matches: readonly Match[], text: string): number;

  /** Selected words as a search for just these. */
  protected asQuery(selected: string): string {
    return selected;
  }

  /** Why nothing can be replaced by a text. */
  protected faultIn(_replacement: string): string | undefined {
    return undefined;
  }

  /** Does it once the view shows all that was done before. */
  protected inTurn(work: () => void): void {
    work();
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  /** Starts with the selected words, as people expect; the last search is offered, and leads nowhere yet. */
  open(replaces: boolean): void {
    const selected = this.view.typing.selectedText();
    this.refresh();
    // What the last search left selected would take the place of its pattern, and old words that of one that finds nothing.
    const isSearching = this.#isOpen && this.#from !== undefined && this.place() === this.#left;
    const isFound = this.#current > 0 || isSearching;
    const isWords = !isFound && selected !== '' && selected.length < 200 && !selected.includes('\n');
    this.#isOpen = true;
    this.#asked++;
    this.#replaces = replaces;
    this.#from = undefined;
    this.#told(() => {
      if (isWords) return this.search({ ...this.#query, text: this.asQuery(selected) });
      this.#searched = undefined;
      this.refresh();
      this.#current = 0;
    });
  }

  /** What the frame's find bar shows; searched again when the text has changed. */
  get state(): FindState | undefined {
    if (!this.#isOpen) return undefined;
    this.refresh();
    return {
      query: this.#query,
      matches: this.#matches.length,
      current: this.#current,
      replaces: this.#replaces,
      asked: this.#asked,
      search: query => this.#searchAgain(query),
      step: by => this.step(by),
      replace: text => this.#replaceBy(text, () => this.#replace(text)),
      replaceAll: text => this.#replaceBy(text, () => this.#replaceAll(text)),
      close: () => this.close(),
    };
  }

  /** Goes on with the last search, also while the bar is closed. */
  next(): void {
    this.step(1);
  }

  protected step(by: 1 | -1): void {
    this.inTurn(() => {
      this.refresh();
      this.#told(() => this.#step(by));
    });
  }

  #step(by: 1 | -1): void {
    this.go(this.#current === 0 ? this.#ahead - (by < 0 ? 1 : 0) : this.#current - 1 + by);
    this.#from = undefined;
  }

  /** Whether the person is about to replace what is found. */
  protected get replaces(): boolean {
    return this.#replaces;
  }

  /** Those of the last search; none while nobody searches. */
  protected get matches(): readonly Match[] {
    return this.#isOpen ? this.#matches : [];
  }

  /** A changed text is searched anew. The person is at a match only while it is selected: others may have moved or gone. */
  protected refresh(): void {
    const content = this.content();
    if (content === this.#searched) return;
    this.#searched = content;
    this.#matches = this.find(this.#query);
    this.#current = this.#matches.findIndex(match => this.isShown(match)) + 1;
  }

  protected search(query = this.#query): void {
    this.#query = query;
    this.#searched = undefined;
    this.refresh();
    this.go(this.#ahead);
  }

  get #ahead(): number {
    return Math.max(
      this.#matches.findIndex(match => this.isAhead(match)),
      0,
    );
  }

  /** Another text is searched from where the person was, and not from what the letters so far led to. */
  #searchAgain(query: FindQuery): void {
    this.#query = query;
    this.#searched = undefined;
    this.inTurn(() =>
      this.#told(() => {
        if (this.#from && this.place() === this.#left) this.#from();
        else this.#from = this.wayBack();
        this.search();
        this.#left = this.place();
      }),
    );
    // Whose turn hasn't come yet sees the letter all the same.
    if (!this.#searched) this.view.tellFrame();
  }

  /** From the last match on to the first, and back. */
  protected go(index: number): void {
    const count = this.#matches.length;
    this.#current = count === 0 ? 0 : ((index + count) % count) + 1;
    const match = this.#matches[this.#current - 1];
    if (match) this.show(match);
    this.view.tellFrameSoon();
  }

  protected close(): void {
    this.#isOpen = false;
    this.view.tellFrameSoon();
    this.view.focus();
  }

  /** The bar's field shows a typed letter only once the frame knows it: told later, fast letters get lost. */
  #told(work: () => void): void {
    work();
    this.view.tellFrame();
  }

  #replaceBy(text: string, work: () => void): void {
    const fault = this.faultIn(text);
    if (fault === undefined) this.inTurn(() => this.#told(work));
    else this.view.host.notify(fault);
  }

  /** Leads to the next match first, unless the person is at one. */
  #replace(text: string): void {
    this.refresh();
    const match = this.#matches[this.#current - 1];
    if (!match || !this.isShown(match)) {
      this.go(this.#ahead);
      return;
    }
    this.replaceOne(match, text);
    this.search();
  }

  /** Who only searched to replace goes on where they were. */
  #replaceAll(text: string): void {
    this.refresh();
    if (this.#from && this.place() === this.#left) this.#from();
    this.#from = undefined;
    const count = this.#matches.length === 0 ? 0 : this.replaceEach(this.#matches, text);
    if (count > 0) this.view.host.notify(tr('{count} replaced.', { count }));
  }
}
