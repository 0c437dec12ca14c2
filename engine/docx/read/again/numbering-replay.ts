// Answers numbering questions of a read after an edit. As long as the questions are those of the last read, its
// answers hold and no list is counted; the counters are brought up only where the lists really changed.
import type { WordFont } from '#docx/read/fonts/word-font.ts';
import {
  type NumberingResolver,
  type NumberingState,
  type ResolvedListNumber,
  sameNumbering,
} from '#docx/read/numbering/lists/resolver.ts';

export interface NumberingQuestion {
  readonly numId: string;
  readonly level: number;
  readonly font: WordFont;
  readonly answer: ResolvedListNumber | undefined;
}

/** What a read leaves for the next one. */
export interface NumberingHistory {
  /** Every question of the read, in order. */
  readonly questions: readonly NumberingQuestion[];
  /** The counters after the first `at` questions. */
  readonly snapshot?: { readonly at: number; readonly state: NumberingState };
  /** From this question on, answers may be those of before an edit. */
  readonly behind?: number;
  readonly root: unknown;
}

export class NumberingReplay {
  readonly questions: NumberingQuestion[] = [];
  readonly #resolver: NumberingResolver;
  readonly #last: readonly NumberingQuestion[];
  #snapshot: NumberingHistory['snapshot'];
  /** The next question of the last read, while this one asks the same. */
  #at = 0;
  #inStep: boolean;
  /** How many of this read's questions the resolver has counted. */
  #counted = 0;
  /** Where the last read's answers can't be trusted any more. */
  #lastBehind: number;
  #behind: number | undefined;
  /** Whether the next questions may keep their old answers, though lists before them changed. */
  #mayLag = false;
  /** Where the last read's questions were left, and the counters there. */
  #left: { readonly at: number; readonly state: NumberingState } | undefined;

  constructor(resolver: NumberingResolver, last?: NumberingHistory) {
    const sameLists = last !== undefined && last.root === resolver.lists?.root;
    this.#resolver = resolver;
    this.#last = sameLists ? last.questions : [];
    this.#snapshot = sameLists ? last.snapshot : undefined;
    this.#inStep = sameLists;
    this.#lastBehind = (sameLists && last.behind) || Number.POSITIVE_INFINITY;
  }

  /** Lets what was read last time keep its labels from here on; a later read brings them up. */
  lag(): void {
    this.#mayLag = !this.#inStep;
  }

  history(): NumberingHistory {
    return {
      questions: this.questions,
      ...(this.#snapshot && { snapshot: this.#snapshot }),
      ...(this.#behind !== undefined && { behind: this.#behind }),
      root: this.#resolver.lists?.root,
    };
  }

  /** A paragraph that is being read asks for its label. */
  ask(numId: string, level: number, font: WordFont): NumberingQuestion {
    const expected = this.#last[this.#at];
    if (this.#isInStep() && expected?.numId === numId && expected.level === level && expected.font === font) {
      this.#at++;
      this.questions.push(expected);
      return expected;
    }
    this.#leaveStep();
    return this.#askLive(numId, level, font);
  }

  #askLive(numId: string, level: number, font: WordFont): NumberingQuestion {
    const question = { numId, level, font, answer: this.#resolver.resolve(numId, level, font) };
    this.questions.push(question);
    this.#counted = this.questions.length;
    return question;
  }

  /**
   * The questions of something that needn't be read again. Gives them back, or with new answers where lists before
   * it changed. `undo` takes the counting back when the new answers ask for a new reading after all.
   */
  take(asked: readonly NumberingQuestion[]): {
    readonly questions: readonly NumberingQuestion[];
    readonly undo: () => void;
  } {
    const kept = { questions: asked, undo: () => {} };
    if (asked.length === 0) return kept;
    if (this.#isInStep() && this.#askedLastAt(this.#at, asked)) return this.#keep(asked);
    this.#leaveStep();
    if (this.#mayLag && this.#fallBehind(asked)) return this.#keep(asked);
    const at = this.#left ? this.#last.indexOf(asked[0]!, this.#left.at) : -1;
    if (this.#askedLastAt(at, asked) && at < this.#lastBehind && this.#isBackInStep(at)) {
      this.#at = at;
      this.#inStep = true;
      return this.#keep(asked);
    }
    const state = this.#resolver.state();
    const before = this.questions.length;
    const answered = asked.map(each => {
      const question = this.#askLive(each.numId, each.level, each.font);
      if (!sameNumbering(question.answer, each.answer)) return question;
      this.questions[this.questions.length - 1] = each;
      return each;
    });
    const undo = () => {
      this.#resolver.restore(state);
      this.questions.length = before;
      this.#counted = before;
    };
    return { questions: answered, undo };
  }

  /** A table of an earlier version may begin with a question of the last read, and go on with others. */
  #askedLastAt(at: number, asked: readonly NumberingQuestion[]): boolean {
    return at >= 0 && asked.every((question, index) => this.#last[at + index] === question);
  }

  #isInStep(): boolean {
    if (this.#inStep && this.#at >= this.#lastBehind) this.#leaveStep();
    return this.#inStep;
  }

  /** Goes on with the last read's answers at some of its questions, whatever the lists have counted since. */
  #fallBehind(asked: readonly NumberingQuestion[]): boolean {
    this.#mayLag = false;
    const at = this.#last.indexOf(asked[0]!);
    if (!this.#askedLastAt(at, asked)) return false;
    this.#behind ??= this.questions.length;
    this.#snapshot = { at: this.questions.length, state: this.#resolver.state() };
    this.#at = at;
    this.#inStep = true;
    this.#lastBehind = Number.POSITIVE_INFINITY;
    return true;
  }

  #keep(asked: readonly NumberingQuestion[]) {
    const before = this.questions.length;
    for (const each of asked) this.questions.push(each);
    this.#at += asked.length;
    const undo = () => {
      this.questions.length = before;
      this.#at -= asked.length;
    };
    return { questions: asked, undo };
  }

  /** Brings the counters to where this read stands. */
  #leaveStep(): void {
    if (!this.#inStep) return;
    this.#inStep = false;
    const held = this.#snapshot;
    if (
      this.#counted === 0 &&
      held &&
      held.at <= this.questions.length &&
      this.#resolver.restore(held.state)
    ) {
      this.#counted = held.at;
    }
    for (const { numId, level, font } of this.questions.slice(this.#counted)) {
      this.#resolver.resolve(numId, level, font);
    }
    this.#counted = this.questions.length;
    const state = this.#resolver.state();
    this.#snapshot = { at: this.#counted, state };
    this.#left = { at: this.#at, state };
  }

  /** Whether the changes made no difference for what was asked from `at` on; asked once for each change. */
  #isBackInStep(at: number): boolean {
    const left = this.#left;
    this.#left = undefined;
    if (left === undefined || at < left.at) return false;
    const now = this.#resolver.state();
    this.#resolver.restore(left.state);
    for (const { numId, level, font } of this.#last.slice(left.at, at)) {
      this.#resolver.resolve(numId, level, font);
    }
    const then = this.#resolver.state();
    this.#resolver.restore(now);
    return this.#resolver.alikeButUncounted(now, then);
  }
}
