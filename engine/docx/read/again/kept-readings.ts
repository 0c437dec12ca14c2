// Keeps what was read of blocks, rows and stories, so that the next read takes it over where nothing changed.
import type { XmlNode } from '#core/xml/node.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { Diagnostic } from '#types/scene.ts';
import { sameNodes } from './node-keys.ts';
import type { NumberingQuestion, NumberingReplay } from './numbering-replay.ts';
import { type LookUp, type StoryFlow, sameOpenFields, type TracedRead } from './reading-trace.ts';

/** One thing as it was read: what it gave, and all that its reading depended on. */
export interface Reading<T = unknown> {
  readonly node: XmlNode;
  /** What surrounded it. */
  readonly context: string;
  readonly before: StoryFlow;
  readonly after: StoryFlow;
  readonly value: T;
  readonly images: readonly DrawingImage[];
  readonly textBoxes: readonly DrawingTextBox[];
  readonly diagnostics: readonly Diagnostic[];
  readonly lookUps: readonly LookUp[];
  readonly questions: readonly NumberingQuestion[];
  /** What was read inside it and can be taken over by itself: rows, blocks of content controls. */
  readonly inner: Readings;
}

/** Where a reading is found again: a block's key, a row's number, a story's name. */
export type Slot = string | number;

/**
 * The latest reading of each slot. All versions of a document share it: a reading is taken over only after everything
 * that it depended on was compared, so one that another version left there does no harm.
 */
export type Readings = Map<Slot, Reading>;

/** Changes a reading's value to show other list labels; nothing when it has to be read again for that. */
export type Relabel<T> = (
  value: T,
  old: readonly NumberingQuestion[],
  now: readonly NumberingQuestion[],
) => T | undefined;

export class KeptReadings {
  readonly #state: TracedRead;
  readonly #numbering: NumberingReplay;
  #readings: Readings;

  constructor(state: TracedRead, numbering: NumberingReplay, readings: Readings = new Map()) {
    this.#state = state;
    this.#numbering = numbering;
    this.#readings = readings;
  }

  get readings(): Readings {
    return this.#readings;
  }

  /** Forgets blocks that are long gone. */
  prune(live: readonly number[]): void {
    if (this.#readings.size < 2 * live.length + 256) return;
    const kept = new Set(live);
    for (const slot of this.#readings.keys()) {
      if (typeof slot === 'number' && !kept.has(slot)) this.#readings.delete(slot);
    }
  }

  /** A block is gone, and its name won't come back. */
  forget(slot: Slot): void {
    this.#readings.delete(slot);
  }

  /** The value that was read last time, when it would be read the same now. */
  taken<T>(slot: Slot, node: XmlNode, context: string, relabel?: Relabel<T>): T | undefined {
    const last = this.#readings.get(slot) as Reading<T> | undefined;
    const taken = last && this.#take(last, node, context, relabel);
    if (taken !== last && taken !== undefined) this.#readings.set(slot, taken);
    return taken?.value;
  }

  /** The value that `read` gives for an element, or the same object that it gave last time. */
  *read<T>(slot: Slot, node: XmlNode, context: string, read: () => Generator<void, T>): Generator<void, T> {
    const taken = this.taken<T>(slot, node, context);
    if (taken !== undefined) return taken;
    return yield* this.readAnew(slot, node, context, read);
  }

  /** The value that `read` gives, kept for the next read. */
  *readAnew<T>(
    slot: Slot,
    node: XmlNode,
    context: string,
    read: () => Generator<void, T>,
  ): Generator<void, T> {
    const readings = this.#readings;
    const reading = yield* this.#readAnew(node, context, readings.get(slot)?.inner ?? new Map(), read);
    readings.set(slot, reading);
    return reading.value;
  }

  #take<T>(
    last: Reading<T>,
    node: XmlNode,
    context: string,
    relabel: Relabel<T> | undefined,
  ): Reading<T> | undefined {
    const state = this.#state;
    if (last.context !== context || !sameFlow(last.before, state.flow)) return undefined;
    if (!sameNodes(last.node, node)) return undefined;
    if (!last.lookUps.every(each => state.find(each) === each.answer)) return undefined;
    let taken = last;
    let { questions } = last;
    if (questions.length > 0) {
      const asked = this.#numbering.take(questions);
      questions = asked.questions;
      if (questions.some((each, index) => each !== last.questions[index])) {
        const value = relabel?.(last.value, last.questions, questions);
        if (value === undefined) {
          asked.undo();
          return undefined;
        }
        taken = { ...last, value, questions };
      }
    }
    if (last.node !== node) taken = { ...taken, node };
    for (const each of last.images) state.images.push(each);
    for (const each of last.textBoxes) state.textBoxes.push(each);
    for (const each of last.diagnostics) state.diagnostics.push(each);
    for (const each of last.lookUps) state.asked.lookUps.push(each);
    for (const each of questions) state.asked.questions.push(each);
    if (last.after !== last.before) state.flow = last.after;
    return taken;
  }

  *#readAnew<T>(
    node: XmlNode,
    context: string,
    inner: Readings,
    read: () => Generator<void, T>,
  ): Generator<void, Reading<T>> {
    const state = this.#state;
    const { asked: outerAsked, flow: before } = state;
    const outer = this.#readings;
    const [images, boxes, said] = [state.images.length, state.textBoxes.length, state.diagnostics.length];
    const asked = { lookUps: [], questions: [] };
    state.asked = asked;
    this.#readings = inner;
    const value = yield* read();
    state.asked = outerAsked;
    this.#readings = outer;
    // A thousand notes ask the same one after the other.
    for (const each of asked.lookUps)
      if (!isSameQuestion(each, outerAsked.lookUps.at(-1))) outerAsked.lookUps.push(each);
    outerAsked.questions.push(...asked.questions);
    return {
      node,
      context,
      before,
      after: state.flow,
      value,
      images: since(state.images, images),
      textBoxes: since(state.textBoxes, boxes),
      diagnostics: since(state.diagnostics, said),
      lookUps: since(asked.lookUps, 0),
      questions: since(asked.questions, 0),
      inner,
    };
  }
}

const isSameQuestion = (one: LookUp, other: LookUp | undefined): boolean =>
  one.kind === other?.kind &&
  one.key === other.key &&
  one.storyPart === other.storyPart &&
  one.source === other.source &&
  one.answer === other.answer;

const nothing: readonly never[] = Object.freeze([]);

/** The end of a list; blocks without any share one empty list. */
const since = <T>(list: readonly T[], from: number): readonly T[] =>
  list.length === from ? nothing : list.slice(from);

function sameFlow(a: StoryFlow, b: StoryFlow): boolean {
  if (a === b) return true;
  return (
    a.comments.length === b.comments.length &&
    a.comments.every((id, index) => id === b.comments[index]) &&
    sameOpenFields(a.fields, b.fields)
  );
}
