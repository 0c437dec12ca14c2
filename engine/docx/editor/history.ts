// The steps that can be taken back. Each keeps the document before it, which shares all that the step left alone.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordSelection } from '#docx/edit/document/positions.ts';

export interface SessionState {
  readonly document: WordEditingDocument;
  readonly selection: WordSelection;
  /** While another story is open: how the text was left. */
  readonly bodySelection?: WordSelection;
}

interface Step {
  readonly name: string;
  readonly before: SessionState;
  readonly after: SessionState;
  /** Steps with the same text become one when they follow each other at once. */
  readonly joins?: string;
}

export interface HistoryBudget {
  readonly steps: number;
  /** What the lists of all kept versions may take together; the text that they share isn't counted. */
  readonly bytes?: number;
}

/** Each version lists its paragraphs and blocks anew, in half a dozen lists. */
const bytesOf = ({ before }: Step) => before.document.paragraphCount * 48;

/** A step ends after this pause in typing. */
const pauseMs = 2000;

export class WordHistory {
  readonly #budget: HistoryBudget;
  #done: readonly Step[] = [];
  #undone: readonly Step[] = [];
  #lastEditAt = 0;
  #isClosed = true;

  constructor(budget: HistoryBudget) {
    this.#budget = budget;
  }

  get undoName(): string | undefined {
    return this.#done.at(-1)?.name;
  }

  get redoName(): string | undefined {
    return this.#undone.at(-1)?.name;
  }

  /** What was selected after each step, the last one first. */
  get places(): readonly SessionState[] {
    return this.#done.map(({ after }) => after).toReversed();
  }

  /** What the step so many steps away leads to: -1 is the last one taken back, 1 the next one made again. */
  away(steps: number): { readonly name: string; readonly state: SessionState } | undefined {
    const step = steps < 0 ? this.#done.at(steps) : this.#undone.at(-steps);
    return step && { name: step.name, state: steps < 0 ? step.before : step.after };
  }

  /** `joins` names what the step may become one with: typing goes on with typing where it left off. */
  push(name: string, before: SessionState, after: SessionState, joins?: string, now = Date.now()): void {
    const last = this.#done.at(-1);
    const goesOn =
      !this.#isClosed && joins !== undefined && last?.joins === joins && now - this.#lastEditAt < pauseMs;
    if (goesOn) this.#done = [...this.#done.slice(0, -1), { ...last, after }];
    else {
      this.#done = this.#bounded([...this.#done, { name, before, after, ...(joins && { joins }) }]);
    }
    this.#undone = [];
    this.#lastEditAt = now;
    this.#isClosed = false;
  }

  /** Makes one of the last two steps. */
  join(): void {
    const [first, last] = this.#done.slice(-2);
    if (first && last) this.#done = [...this.#done.slice(0, -2), { ...last, before: first.before }];
  }

  /** Without the oldest steps, as far as they are over the budget. */
  #bounded(steps: readonly Step[]): readonly Step[] {
    const { steps: most, bytes = Number.POSITIVE_INFINITY } = this.#budget;
    let left = bytes;
    const first = steps.findLastIndex((step, at) => {
      left -= bytesOf(step);
      return at < steps.length - 1 && (left < 0 || steps.length - at > most);
    });
    return steps.slice(first + 1);
  }

  /** The next edit begins a step of its own: after a click, a save, or an undo. */
  close(): void {
    this.#isClosed = true;
  }

  clear(): void {
    this.#done = [];
    this.#undone = [];
  }

  undo(): SessionState | undefined {
    const step = this.#done.at(-1);
    if (!step) return undefined;
    this.#done = this.#done.slice(0, -1);
    this.#undone = [...this.#undone, step];
    this.close();
    return step.before;
  }

  /** As `undo`, for a step that was never meant to last: it can't be done again. */
  drop(): SessionState | undefined {
    const undone = this.#undone;
    const before = this.undo();
    this.#undone = undone;
    return before;
  }

  redo(): SessionState | undefined {
    const step = this.#undone.at(-1);
    if (!step) return undefined;
    this.#undone = this.#undone.slice(0, -1);
    this.#done = [...this.#done, step];
    this.close();
    return step.after;
  }
}
