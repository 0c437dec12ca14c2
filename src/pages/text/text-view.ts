// The editor of text files: one text in an element of the page, which this view alone changes.
import type {
  DocumentView,
  DocumentViewFactory,
  DocumentViewState,
  ViewHost,
} from '#pages/shared/document-view.ts';
import { followOffset } from '#pages/shared/editor/follow-text.ts';
import { refusesEdits } from '#pages/shared/editor/read-only.ts';
import { emptyQuery, type FindQuery, type FindState, findAll } from '#pages/shared/find/find-state.ts';
import { Store } from '#pages/shared/store.ts';
import type { OpenedDocument, SavePayload, SteppedDocument } from '#shared/documents/documents.ts';
import { tr } from '#types/tr.ts';
import { textCommands, textRibbon } from './text-commands.ts';
import { readStoredText, type StoredText, storedBytes } from './text-encoding.ts';
import { placeAfter, type Replacement, type Selection, TextHistory } from './text-history.ts';
import { TextSurface } from './text-surface.ts';

export const openText: DocumentViewFactory = async (document, host) => new TextView(document, host);

/**
 * Keyed by the input type that the surface reports; a type that isn't listed counts as deleting.
 * Line breaks share the name of typing because the history lengthens a step only under the same
 * name.
 */
const stepNames: Readonly<Record<string, string>> = {
  insertText: tr('Typing'),
  insertLineBreak: tr('Typing'),
  insertParagraph: tr('Typing'),
  insertFromPaste: tr('Paste'),
  insertFromDrop: tr('Move'),
  deleteByCut: tr('Cut'),
};

const countAfterMs = 300;

/**
 * Keeps a `TextHistory` and a `TextSurface` in step. An edit goes into the history first and then,
 * with the same offsets, into the surface; undo and redo take the edits that the history returns.
 * Afterwards `#changed` colors the matches anew and publishes a new state.
 */
export class TextView implements DocumentView {
  readonly #host: ViewHost;
  readonly #surface: TextSurface;
  readonly #store: Store<DocumentViewState>;
  #history: TextHistory;
  #stored: StoredText;
  #readOnly: boolean;
  #zoom = 1;
  #wraps = true;
  #find: FindState | undefined;
  /** Where the person was when the search began, until they go from match to match. */
  #from: number | undefined;
  /**
   * Counted for the whole text, and behind it while a timer in `#counting` runs.
   */
  #words = 0;
  #counting: ReturnType<typeof setTimeout> | undefined;

  constructor(document: OpenedDocument, host: ViewHost) {
    this.#host = host;
    this.#readOnly = document.readOnly === true;
    this.#stored = readStoredText(document.bytes ?? new Uint8Array());
    this.#history = new TextHistory(this.#stored.text);
    this.#surface = new TextSurface(document.name, {
      replace: (kind, selection, inserted) =>
        this.replace(stepNames[kind] ?? tr('Deleting'), selection, inserted),
      undo: () => this.undo(),
      redo: () => this.redo(),
      selected: () => this.#changed(),
    });
    this.#surface.readOnly = this.#readOnly;
    this.#surface.show(this.#history.text);
    this.#words = countWords(this.text);
    // Comes last, because `#newState` reads the history, the surface and the word count.
    this.#store = new Store(this.#newState());
  }

  readonly state = () => this.#store.state();
  readonly subscribe = (changed: () => void) => this.#store.subscribe(changed);

  mount(host: HTMLElement): void {
    host.append(this.#surface.element);
  }

  focus(): void {
    this.#surface.focus();
  }

  shown(visible: boolean): void {
    // The highlights belong to the whole page, so a view that is hidden has to give them up.
    this.#surface.mark(visible && this.#find ? this.#matches() : [], this.#find);
  }

  setZoom(zoom: number): void {
    this.#zoom = zoom;
    this.#surface.setZoom(zoom);
    this.#changed();
  }

  async save(): Promise<SavePayload> {
    // Must come before the handover: text still being composed enters the history only when the
    // composition ends, and would otherwise be missing from the saved bytes.
    this.#surface.endComposition();
    // Nothing is awaited between this and the reading of the text in `copy`, so the generation
    // handed over is the one in the payload.
    this.#history.handOver();
    return this.copy();
  }

  /**
   * Hands nothing over, so a copy alone doesn't make the text count as saved.
   */
  async copy(): Promise<SavePayload> {
    const bytes = storedBytes(this.#history.text, this.#stored.form);
    return { editGeneration: this.#history.generation, bytes };
  }

  async away(steps: number): Promise<SteppedDocument | undefined> {
    const there = this.#history.away(steps);
    if (!there) return undefined;
    const bytes = storedBytes(there.text, this.#stored.form);
    // The generation is that of the present text, not of the step, since looking at a step changes
    // nothing in the history.
    return { step: there.name, editGeneration: this.#history.generation, bytes };
  }

  saved(editGeneration: number, { readOnly = false }: OpenedDocument): void {
    this.#history.markSaved(editGeneration);
    this.#readOnly = readOnly;
    this.#surface.readOnly = readOnly;
    this.#changed();
  }

  async reloading(document: OpenedDocument): Promise<() => void> {
    // The old text stays until the returned function is called; edits made up to then still count
    // for where the caret goes.
    return () => this.#showAnew(document);
  }

  #showAnew(document: OpenedDocument): void {
    const before = this.#history.text;
    this.#stored = readStoredText(document.bytes ?? new Uint8Array());
    // The undo steps end here, but the generation goes on rising. Starting again at 0 could repeat
    // a published number, and `#changed` would then see no new text to count.
    this.#history = new TextHistory(this.#stored.text, this.#history.generation + 1);
    const { text } = this.#history;
    this.#surface.showAnew(text, offset => followOffset(before, text, offset));
    this.#changed();
  }

  close(): void {
    // Otherwise a count still waiting would publish a state after the view has closed.
    clearTimeout(this.#counting);
    this.#surface.remove();
  }

  get readOnly(): boolean {
    return this.#readOnly;
  }

  get wraps(): boolean {
    return this.#wraps;
  }

  /** The names of the steps that can be taken back and done again. */
  get steps(): Pick<TextHistory, 'undoName' | 'redoName'> {
    return this.#history;
  }

  get text(): string {
    return this.#history.text;
  }

  selection(): Selection {
    return this.#surface.selection();
  }

  select(selection: Selection): void {
    this.#surface.select(selection);
  }

  /** One undo step with this name; the caret stands after what was inserted. */
  replace(name: string, selection: Selection, inserted: string): void {
    const end = selection.start + inserted.length;
    this.#edit(name, [{ selection, inserted }], { start: end, end });
  }

  undo(): void {
    this.#replay(this.#history.undo());
  }

  redo(): void {
    this.#replay(this.#history.redo());
  }

  toggleWrap(): void {
    this.#wraps = !this.#wraps;
    this.#surface.setWrap(this.#wraps);
    this.#changed();
  }

  /** To the next match; where nobody searches, the find bar asks for what. */
  findNext(): void {
    if (this.#find) this.#find.step(1);
    else this.openFind(false);
  }

  /** Starts with the selected words, as people expect. */
  openFind(replaces: boolean): void {
    const { start, end } = this.selection();
    // Kept while a search is already open, so that asking for the bar again doesn't move the
    // starting place to a match.
    if (!this.#find) this.#from = start;
    const selected = this.text.slice(start, end);
    // A selection over several lines isn't taken as the query; the former query stays, or an empty
    // one.
    const text = selected && !selected.includes('\n') ? selected : (this.#find?.query.text ?? '');
    this.#search({ ...(this.#find?.query ?? emptyQuery), text }, replaces);
  }

  #edit(name: string, replacements: readonly Replacement[], after: Selection): void {
    if (refusesEdits(this.#readOnly, this.#host)) return;
    // Runs before the surface changes, because the selection read here is the one that undo
    // restores. With several replacements the last place in the text must come first: the history
    // cuts out all removed pieces from the old text, yet applies the edits one after another.
    this.#history.edit(name, replacements, this.#surface.selection());
    for (const { selection, inserted } of replacements)
      this.#surface.replace(selection.start, selection.end - selection.start, inserted);
    this.#surface.select(after);
    this.#changed();
  }

  #replay(replay: ReturnType<TextHistory['undo']>): void {
    if (!replay) return;
    for (const { at, removed, inserted } of replay.edits) this.#surface.replace(at, removed.length, inserted);
    this.#surface.select(replay.selection);
    this.#changed();
  }

  #matches(): readonly Selection[] {
    // Without a search the empty query finds nothing.
    const query = this.#find?.query ?? emptyQuery;
    return findAll(this.text, query).map(start => ({ start, end: start + query.text.length }));
  }

  #search(query: FindQuery, replaces: boolean, from = this.selection().start): void {
    const matches = findAll(this.text, query);
    const next = matches.findIndex(start => start >= from);
    // Counts from 1, and 0 means no match. With matches at 0 and 8, a start at 5 gives the second;
    // a start at 9 finds none behind it, so -1 becomes 0 and the search wraps to the first.
    this.#setFind(query, replaces, matches, matches.length === 0 ? 0 : Math.max(next, 0) + 1);
  }

  /**
   * Each call builds a new `FindState` whose functions hold on to this query, these matches and
   * this current one. Moving on therefore means calling it again with another number.
   */
  #setFind(query: FindQuery, replaces: boolean, matches: readonly number[], current: number): void {
    const chosen = matches[current - 1];
    const selection = { start: chosen, end: chosen + query.text.length };
    // Wraps at both ends. With three matches, one step on from the third is (2 + 1 + 3) % 3 + 1 =
    // 1, and one step back from the first is (0 - 1 + 3) % 3 + 1 = 3.
    const step = (by: number) =>
      this.#setFind(query, replaces, matches, ((current - 1 + by + matches.length) % matches.length) + 1);
    // What was found before the text changed may stand elsewhere.
    const searched = this.text;
    // After a change the old offsets are useless, so the work is dropped and a new search from the
    // caret takes its place.
    const unlessChanged = (work: () => void) =>
      this.text === searched ? work() : this.#search(query, replaces);
    this.#find = {
      query,
      replaces,
      matches: matches.length,
      current,
      // Starts at the current match, so a query that grows by a letter stays there as long as it
      // still fits.
      search: changed => this.#search(changed, replaces, chosen ?? this.selection().start),
      step: by => {
        this.#from = undefined;
        unlessChanged(() => step(by));
      },
      replace: replacement =>
        unlessChanged(() => {
          this.#from = undefined;
          this.replace(tr('Replace'), selection, replacement);
          // Goes on behind the inserted text, so a replacement that contains the query isn't
          // chosen next, unless the search wraps round to it.
          this.#search(query, replaces, chosen + replacement.length);
        }),
      replaceAll: replacement => {
        // Searched afresh, so an edit in between does no harm. Going from the end backwards keeps
        // the offsets of the matches before it right.
        const all = this.#matches()
          .toReversed()
          .map(match => ({ selection: match, inserted: replacement }));
        const { start, end } = this.selection();
        // A selection equal to the current match was most likely set by the search, so the place
        // where the search began is used instead, if it is still known.
        const isAtMatch = start === selection.start && end === selection.end;
        const place = isAtMatch ? (this.#from ?? start) : start;
        const moved = placeAfter(all, place);
        const caret = { start: moved, end: moved };
        // Undo comes back to it.
        this.select({ start: place, end: place });
        this.#edit(tr('Replace All'), all, caret);
        this.#host.notify(tr('{count} replaced.', { count: all.length }));
        this.#search(query, replaces);
        // What is found in the new text isn't meant by the next letter.
        this.select(caret);
      },
      close: () => {
        this.#find = undefined;
        this.#surface.mark([], undefined);
        this.#changed();
        this.focus();
      },
    };
    // Before `#changed`, so that the published line and column are those of the match.
    if (chosen !== undefined) this.#surface.select(selection);
    this.#changed();
  }

  /** Long texts take a while to count, so it waits for a pause in typing. */
  #countSoon(): void {
    clearTimeout(this.#counting);
    this.#counting = setTimeout(() => {
      this.#words = countWords(this.text);
      // Set directly: the text is the same, and only the word count is new.
      this.#store.set(this.#newState());
    }, countAfterMs);
  }

  #changed(): void {
    // Compares with the state published last, so it has to run before the store is set. A mere
    // move of the caret leaves the generation alone and starts no count.
    if (this.#history.generation !== this.#store.state().editGeneration) this.#countSoon();
    this.#surface.mark(this.#find ? this.#matches() : [], this.#find);
    this.#store.set(this.#newState());
  }

  #newState(): DocumentViewState {
    const { unsaved, generation } = this.#history;
    const { start } = this.#surface.selection();
    const line = lineAt(this.text, start);
    return {
      commands: textCommands(this),
      ribbon: textRibbon,
      status: [
        { id: 'place', text: tr('Line {line}, column {column}', line) },
        { id: 'words', text: wordCount(this.#words, this.text, this.#surface.selection()) },
        { id: 'encoding', text: this.#stored.form.encoding.toUpperCase() },
      ],
      zoom: this.#zoom,
      editGeneration: generation,
      unsaved,
      panes: [],
      ...(this.#find && { find: this.#find }),
    };
  }
}

/** Up to the next blank, as documents count: a time or an address is one word. */
const countWords = (text: string) => text.match(/[\p{L}\p{N}]\S*/gu)?.length ?? 0;

/**
 * Selected words are counted at once, while the total may still be the older one.
 */
function wordCount(count: number, text: string, { start, end }: Selection): string {
  if (end > start)
    return tr('{selected} of {count} words', { selected: countWords(text.slice(start, end)), count });
  return count === 1 ? tr('1 word') : tr('{count} words', { count });
}

function lineAt(text: string, place: number): { readonly line: number; readonly column: number } {
  let line = 1;
  let start = 0;
  for (let end = text.indexOf('\n'); end >= 0 && end < place; end = text.indexOf('\n', start)) {
    line++;
    start = end + 1;
  }
  return { line, column: place - start + 1 };
}
