// The steps in which a person edits a presentation, and the deck as it is after each of them.
//
// What is easy to foresee, such as typed text or a moved shape, shows at once. Beside that the deck's thread applies
// each step to the stored slides, and its answer replaces the foreseen record: what shows is what a save writes.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import type { DeckChange } from '#pptx/edit/steps/deck-change.ts';
import { withForeseenSlides } from './foreseen-slides.ts';
import { joinedOperations } from './join-operations.ts';
import { mergeChange, withReadSlides } from './merge-change.ts';

export interface EditorHost {
  show(deck: DeckModel): void;
  /** Applies steps behind the first `kept` ones; nothing when those aren't known any more. */
  apply(kept: number, steps: readonly (readonly DeckOperation[])[]): Promise<DeckChange | undefined>;
  /** A step can't be applied, and was taken back. */
  failed(error: unknown): void;
}

export interface EditOptions {
  /** The deck as it will be. Without it only slides come and go at once; the rest shows when the thread has answered. */
  readonly foreseen?: DeckModel;
  /** A step joins the one before it when both have the same name here, such as letters typed one by one. */
  readonly joins?: string;
}

interface Step<Place> {
  readonly name: string;
  readonly joins: string | undefined;
  readonly from: Place;
  to: Place;
  operations: readonly DeckOperation[];
  /** Stands for the deck after this step; another one after each change of the step. */
  state: object;
  after: DeckModel;
  touched: number;
  settled: PromiseWithResolvers<void>;
}

/** Steps that grow with each key wait for a pause before they are applied. */
const pauseMs = 250;
/** Typing that goes on after a longer pause is a step of its own. */
const joinsWithinMs = 4000;

export class DeckEditor<Place> {
  readonly #host: EditorHost;
  #opened: DeckModel;
  #openedState = {};
  #steps: Step<Place>[] = [];
  /** Steps that are in force; those behind were taken back. */
  #count = 0;
  /** Steps that the thread has applied as they stand here. */
  #applied = 0;
  #isApplying = false;
  #wake = () => {};
  #saved: object = this.#openedState;
  #generation = 0;

  constructor(deck: DeckModel, host: EditorHost) {
    this.#opened = deck;
    this.#host = host;
  }

  get deck(): DeckModel {
    return this.#steps[this.#count - 1]?.after ?? this.#opened;
  }

  /** Rises with each edit, undo and redo. */
  get generation(): number {
    return this.#generation;
  }

  /** The deck as it stands, to be compared with another time's. */
  get state(): object {
    return this.#steps[this.#count - 1]?.state ?? this.#openedState;
  }

  get isUnsaved(): boolean {
    return this.state !== this.#saved;
  }

  get undoName(): string | undefined {
    return this.#steps[this.#count - 1]?.name;
  }

  get redoName(): string | undefined {
    return this.#steps[this.#count]?.name;
  }

  /** Settles with the number of steps in force, when the deck's thread has applied all of them. */
  async applied(): Promise<number> {
    this.endStep();
    this.#wake();
    while (this.#applied < this.#count) await this.#steps[this.#applied]!.settled.promise;
    return this.#count;
  }

  /** All edits since the presentation was opened. */
  operations(): readonly DeckOperation[] {
    return this.#steps.slice(0, this.#count).flatMap(step => step.operations);
  }

  saved(state: object): void {
    this.#saved = state;
  }

  /** The slides that weren't read when the deck was opened. */
  complete(whole: DeckModel): void {
    this.#opened = withReadSlides(this.#opened, whole);
    for (const step of this.#steps) step.after = withReadSlides(step.after, whole);
    this.#host.show(this.deck);
  }

  /**
   * Undo and redo lead back to `place`. Settles when the thread has applied the step; never fails, since a step that
   * can't be applied is taken back.
   */
  edit(
    name: string,
    operations: readonly DeckOperation[],
    place: Place,
    options: EditOptions = {},
  ): Promise<void> {
    const { joins, foreseen = withForeseenSlides(this.deck, operations) } = options;
    this.#steps.length = this.#count;
    const now = performance.now();
    const last = this.#steps.at(-1);
    const isJoined = joins !== undefined && last?.joins === joins && now - last.touched < joinsWithinMs;
    const step: Step<Place> = isJoined
      ? last
      : {
          name,
          joins,
          from: place,
          to: place,
          operations: [],
          state: {},
          after: foreseen,
          touched: now,
          settled: Promise.withResolvers(),
        };
    if (isJoined) renew(step);
    else this.#steps.push(step);
    step.operations = joinedOperations(step.operations, operations);
    Object.assign(step, { after: foreseen, state: {}, touched: now });
    this.#count = this.#steps.length;
    this.#applied = Math.min(this.#applied, this.#count - 1);
    this.#moved();
    if (joins === undefined) this.#wake();
    void this.#apply();
    return step.settled.promise;
  }

  /** The next edit begins a step of its own. */
  endStep(): void {
    const last = this.#steps[this.#count - 1];
    if (last) last.touched = Number.NEGATIVE_INFINITY;
  }

  /** Answers where the person was before the step; redo leads to `place`. */
  undo(place: Place): Place | undefined {
    const step = this.#steps[this.#count - 1];
    if (!step) return undefined;
    step.to = place;
    this.endStep();
    this.#count--;
    step.settled.resolve();
    this.#moved();
    return step.from;
  }

  redo(): Place | undefined {
    const step = this.#steps[this.#count];
    if (!step) return undefined;
    renew(step);
    if (this.#count++ < this.#applied) step.settled.resolve();
    this.#moved();
    void this.#apply();
    return step.to;
  }

  #moved(): void {
    this.#generation++;
    this.#host.show(this.deck);
  }

  async #apply(): Promise<void> {
    if (this.#isApplying) return;
    this.#isApplying = true;
    try {
      while (this.#applied < this.#count) await this.#applyNext();
    } finally {
      this.#isApplying = false;
    }
  }

  async #applyNext(): Promise<void> {
    const index = this.#applied;
    const step = this.#steps[index]!;
    await this.#pause(step);
    const { state, operations } = step;
    const isCurrent = () => this.#steps[index] === step && step.state === state && this.#applied === index;
    if (!isCurrent()) return;
    try {
      const earlier = () => this.#steps.slice(0, index).map(each => each.operations);
      const change =
        (await this.#host.apply(index, [operations])) ??
        (await this.#host.apply(0, [...earlier(), operations]));
      // The person may have gone on meanwhile; then the step is applied again as it is now.
      if (!isCurrent() || !change) return;
      step.after = mergeChange(this.#steps[index - 1]?.after ?? this.#opened, change, step.after);
      this.#applied++;
      if (this.#count === index + 1) this.#host.show(step.after);
    } catch (error) {
      if (!isCurrent()) return;
      for (const { settled } of this.#steps.splice(index)) settled.resolve();
      this.#count = Math.min(this.#count, index);
      this.#moved();
      this.#host.failed(error);
      return;
    }
    step.settled.resolve();
  }

  /** Typing goes on letter by letter; nobody needs the slide read anew after each of them. */
  async #pause(step: Step<Place>): Promise<void> {
    if (step.joins === undefined) return;
    for (;;) {
      const rest = step.touched + pauseMs - performance.now();
      if (rest <= 0 || this.#steps[this.#count - 1] !== step) return;
      await new Promise<void>(resume => {
        const timer = setTimeout(resume, rest);
        this.#wake = () => {
          clearTimeout(timer);
          resume();
        };
      });
    }
  }
}

/** The step has to be applied again; who waits for it goes on waiting. */
function renew(step: { settled: PromiseWithResolvers<void> }): void {
  const earlier = step.settled;
  step.settled = Promise.withResolvers();
  void step.settled.promise.then(earlier.resolve);
}
