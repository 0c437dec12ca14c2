// The steps in which a person edits a presentation, and the deck as it is after each of them.
//
// What is easy to foresee, such as typed text or a moved shape, shows at once. Beside that the deck's thread applies
// each step to the stored slides, and its answer replaces the foreseen record: what shows is what a save writes. A step
// that it refuses is taken out alone; those after it are applied without it.
import type { DeckModel } from '#pptx/deck-model/deck.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { type DeckChange, type RefusedStep, refusal } from '#pptx/editor/deck-change.ts';
import { withForeseenSlides } from './foreseen-slides.ts';
import { joinedOperations } from './join-operations.ts';
import { mergeChange, withAnswer, withReadSlides } from './merge-change.ts';
import { withoutStep } from './without-step.ts';

export interface EditorHost {
  show(deck: DeckModel): void;
  /** Applies steps behind the first `kept` ones; nothing when those aren't known any more. */
  apply(
    kept: number,
    steps: readonly (readonly DeckOperation[])[],
  ): Promise<DeckChange | RefusedStep | undefined>;
  /**
   * The steps of these names can't be applied, and were taken out. All others stay. `reasons` are told where people
   * read them.
   */
  tookOut(names: readonly string[], reasons: readonly string[]): void;
  /** Nobody applies steps at present. They stay, and the next edit tries them again. */
  failed(error: unknown): void;
}

export interface EditOptions {
  /** The deck as it will be. Without it only slides come and go at once; the rest shows when the thread has answered. */
  readonly foreseen?: DeckModel;
  /** A step joins the one before it when both have the same name here, such as letters typed one by one. */
  readonly joins?: string;
  /** What else belongs to the step, asked once the thread tells what the edit came to; nothing shows before that is done. */
  readonly completedBy?: Completion;
}

type Completion = (before: DeckModel, after: DeckModel) => readonly DeckOperation[];

/** Where a person was. */
export interface EditPlace {
  readonly slide: number;
  /** Masters and layouts stood in the place of the slides. */
  readonly inMasters?: boolean;
}

interface Step<Place> {
  readonly name: string;
  readonly joins: string | undefined;
  from: Place;
  to: Place;
  operations: readonly DeckOperation[];
  /** Stands for the deck after this step; another one after each change of the step. */
  state: object;
  after: DeckModel;
  /** `after` has all that the step changes. */
  isForeseen: boolean;
  touched: number;
  completedBy: Completion | undefined;
  settled: PromiseWithResolvers<void>;
}

/** Steps that grow with each key wait for a pause before they are applied. */
const pauseMs = 250;
/** Typing that goes on after a longer pause is a step of its own. */
const joinsWithinMs = 2000;

/** Stands for the host of an editor that was closed. */
const nobody: EditorHost = {
  show: () => undefined,
  apply: () => Promise.reject(new Error('The presentation was closed.')),
  tookOut: () => undefined,
  failed: () => undefined,
};

export class DeckEditor<Place extends EditPlace> {
  #host: EditorHost;
  #opened: DeckModel;
  #openedState = {};
  #steps: Step<Place>[] = [];
  /** Steps that are in force; those behind were taken back. */
  #count = 0;
  /** Steps that the thread has applied as they stand here. */
  #applied = 0;
  /** The last step, when the next edit belongs to it. */
  #unfinished: Step<Place> | undefined;
  #isApplying = false;
  /** The last time that steps were to be applied, nobody did. */
  #isAlone = false;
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

  /** The deck without any of the steps. */
  get opened(): DeckModel {
    return this.#opened;
  }

  /** Rises with each edit, undo and redo. */
  get generation(): number {
    return this.#generation;
  }

  /** Whether the deck shows all that was done: some steps are known only when the deck's thread has answered. */
  get isForeseen(): boolean {
    return this.#steps.slice(this.#applied, this.#count).every(step => step.isForeseen);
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

  /** The deck so many steps away: -1 is that before the last one, 1 that after the next to be made again. */
  away(steps: number): { readonly name: string; readonly deck: DeckModel } | undefined {
    const there = this.#count + steps;
    const step = this.#steps[steps < 0 ? there : there - 1];
    return step && { name: step.name, deck: this.#steps[there - 1]?.after ?? this.#opened };
  }

  /** Settles when the deck's thread has applied the steps in force, with their number there. Never fails. */
  async applied(): Promise<number> {
    this.endStep();
    this.#wake();
    if (this.#applied < this.#count) await this.#steps[this.#count - 1]!.settled.promise;
    return Math.min(this.#applied, this.#count);
  }

  /** Settles when the deck shows all that was done, or when nobody is there to tell. */
  async foreseen(): Promise<void> {
    do await this.applied();
    while (!this.isForeseen && !this.#isAlone);
  }

  /** All edits since the presentation was opened. */
  operations(): readonly DeckOperation[] {
    return this.#steps.slice(0, this.#count).flatMap(step => step.operations);
  }

  saved(state: object): void {
    this.#saved = state;
  }

  /** Answers that are still under way reach nobody: another deck may be shown by then. */
  close(): void {
    this.#host = nobody;
    this.#wake();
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
    const isForeseen = options.foreseen !== undefined && this.isForeseen;
    this.#steps.length = this.#count;
    const step = this.#stepToJoin(joins) ?? this.#begin(name, joins, place);
    step.operations = joinedOperations(step.operations, operations);
    step.after = foreseen;
    step.isForeseen = isForeseen;
    step.state = {};
    step.touched = performance.now();
    step.completedBy = options.completedBy;
    this.#count = this.#steps.length;
    this.#applied = Math.min(this.#applied, this.#count - 1);
    this.#moved();
    if (joins === undefined) this.#wake();
    void this.#apply();
    return step.settled.promise;
  }

  /** The last step, when an edit goes on with it. */
  #stepToJoin(joins: string | undefined): Step<Place> | undefined {
    const last = this.#steps.at(-1);
    const isJoined =
      joins !== undefined && last?.joins === joins && performance.now() - last.touched < joinsWithinMs;
    if (!last || !(isJoined || last === this.#unfinished)) return undefined;
    this.#unfinished = undefined;
    renew(last);
    return last;
  }

  #begin(name: string, joins: string | undefined, place: Place): Step<Place> {
    const step: Step<Place> = {
      name,
      joins,
      from: place,
      to: place,
      operations: [],
      state: {},
      after: this.deck,
      isForeseen: true,
      touched: 0,
      completedBy: undefined,
      settled: Promise.withResolvers(),
    };
    this.#steps.push(step);
    return step;
  }

  /** The next edit begins a step of its own. */
  endStep(): void {
    const last = this.#steps[this.#count - 1];
    if (last) last.touched = Number.NEGATIVE_INFINITY;
    this.#unfinished = undefined;
  }

  /** The next edit belongs to the last step, however long that took. */
  keepStepOpen(): void {
    this.#unfinished = this.#steps[this.#count - 1];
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
    const refused: string[] = [];
    const reasons: string[] = [];
    try {
      while (this.#applied < this.#count) refused.push(...(await this.#applyNext(reasons)));
      this.#isAlone = false;
    } catch (error) {
      for (const { settled } of this.#steps) settled.resolve();
      if (!this.#isAlone) this.#host.failed(error);
      this.#isAlone = true;
    } finally {
      this.#isApplying = false;
    }
    if (refused.length > 0) this.#host.tookOut(refused, reasons);
  }

  /** Answers the names of steps that had to be taken out, and adds why. */
  async #applyNext(reasons: string[]): Promise<string[]> {
    const index = this.#applied;
    const step = this.#steps[index]!;
    await this.#pause(step);
    const { state } = step;
    const isCurrent = () => this.#steps[index] === step && step.state === state && this.#applied === index;
    if (!isCurrent()) return [];
    const answer = await this.#answerTo(this.#steps.slice(0, index + 1).map(({ operations }) => operations));
    // The person may have gone on meanwhile; then the step is applied again as it is now.
    if (!isCurrent()) return [];
    if ('refusedAfter' in answer) {
      console.error(`${this.#steps[answer.refusedAfter]!.name}: ${answer.reason}`);
      if (answer.isForPerson) reasons.push(answer.reason);
      return this.#takeOut(answer.refusedAfter);
    }
    const before = this.#steps[index - 1]?.after ?? this.#opened;
    const after = mergeChange(before, answer, step.after);
    const rest = step.completedBy?.(before, after) ?? [];
    step.completedBy = undefined;
    if (rest.length > 0) {
      step.operations = joinedOperations(step.operations, rest);
      return [];
    }
    const shown = this.deck;
    for (const later of this.#steps.slice(index + 1))
      later.after = withAnswer(later.after, step.after, after);
    step.after = after;
    step.isForeseen = true;
    this.#applied++;
    if (this.deck !== shown) this.#host.show(this.deck);
    step.settled.resolve();
    return [];
  }

  /** What the last of these steps comes to. Fails when nobody applies steps at all. */
  async #answerTo(steps: readonly (readonly DeckOperation[])[]): Promise<DeckChange | RefusedStep> {
    const refusedAfter = steps.length - 1;
    try {
      const answer = await this.#host.apply(refusedAfter, steps.slice(-1));
      return answer ?? (await this.#host.apply(0, steps))!;
    } catch {
      // The thread may have died over this step or another presentation. If it can do the steps before, it's asked again.
      await this.#host.apply(0, steps.slice(0, -1));
      return this.#host.apply(0, steps).then(
        answer => answer!,
        error => refusal(refusedAfter, error),
      );
    }
  }

  /** Takes out a step, with those that were all about slides of its making, and answers their names. */
  #takeOut(index: number): string[] {
    const [gone, ...later] = this.#steps.splice(index);
    const before = this.#steps[index - 1]?.after ?? this.#opened;
    const own = withoutStep(before, gone!.after, later);
    const decks = [gone!, ...later].map(({ after }, at) => [after, own[at - 1]?.after ?? before] as const);
    later.forEach((step, at) => {
      renew(step);
      const from = renumbered(step.from, ...decks[at]!);
      const to = renumbered(step.to, ...decks[at + 1]!);
      Object.assign(step, { ...own[at], from, to, state: {} });
    });
    const isLeft = ({ operations }: Step<Place>) => operations.length > 0;
    const wereInForce = later.slice(0, Math.max(0, this.#count - index - 1));
    this.#count = Math.min(this.#count, index) + wereInForce.filter(isLeft).length;
    this.#applied = index;
    this.#steps.push(...later.filter(isLeft));
    const left = [gone!, ...later.filter(step => !isLeft(step))];
    for (const { settled } of left) settled.resolve();
    this.#moved();
    return left.map(({ name }) => name);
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

/** The same slide as it is numbered in another deck. */
function renumbered<Place extends EditPlace>(place: Place, from: DeckModel, to: DeckModel): Place {
  const { partPath } = from.slides[place.slide] ?? {};
  const slide = to.slides.findIndex(each => each.partPath === partPath);
  return place.inMasters || slide < 0 ? place : { ...place, slide };
}
