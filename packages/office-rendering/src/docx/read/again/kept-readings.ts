// Keeps what was read of blocks, rows and stories, so that the next read takes it over where nothing changed.
import type { XmlNode } from '#core/xml/node.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { LookUp, NumberingQuestion, ReaderState, StoryFlow } from '#docx/read/reader-state.ts';
import type { Diagnostic } from '#types/scene.ts';
import { nodeKey } from './node-keys.ts';
import type { NumberingReplay } from './numbering-replay.ts';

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

/** By address. */
export type Readings = ReadonlyMap<string, Reading>;

const none: Readings = new Map();

/** Changes a reading's value to show other list labels; nothing when it has to be read again for that. */
export type Relabel<T> = (
  value: T,
  old: readonly NumberingQuestion[],
  now: readonly NumberingQuestion[],
) => T | undefined;

export class KeptReadings {
  readonly #state: ReaderState;
  readonly #numbering: NumberingReplay;
  #old: Readings;
  #now = new Map<string, Reading>();

  constructor(state: ReaderState, numbering: NumberingReplay, old: Readings = none) {
    this.#state = state;
    this.#numbering = numbering;
    this.#old = old;
  }

  get readings(): Readings {
    return this.#now;
  }

  /** The value that `read` gives for an element, or the same object that it gave last time. */
  *read<T>(
    address: string,
    node: XmlNode,
    context: string,
    read: () => Generator<void, T>,
    relabel?: Relabel<T>,
  ): Generator<void, T> {
    const last = this.#old.get(address) as Reading<T> | undefined;
    const taken = last && this.#take(last, node, context, relabel);
    if (taken) {
      this.#now.set(address, taken);
      return taken.value;
    }
    const reading = yield* this.#readAnew(address, node, context, last?.inner ?? none, read);
    this.#now.set(address, reading);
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
    if (last.node !== node && nodeKey(last.node) !== nodeKey(node)) return undefined;
    if (!last.lookUps.every(each => state.find(each) === each.answer)) return undefined;
    const { questions, undo } = this.#numbering.take(last.questions);
    let taken = last;
    if (questions.some((each, index) => each !== last.questions[index])) {
      const value = relabel?.(last.value, last.questions, questions);
      if (value === undefined) {
        undo();
        return undefined;
      }
      taken = { ...last, value, questions };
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
    address: string,
    node: XmlNode,
    context: string,
    inner: Readings,
    read: () => Generator<void, T>,
  ): Generator<void, Reading<T>> {
    const state = this.#state;
    const { asked: outerAsked, flow: before } = state;
    const [outerOld, outerNow] = [this.#old, this.#now];
    const [images, boxes, said] = [state.images.length, state.textBoxes.length, state.diagnostics.length];
    const asked = { lookUps: [], questions: [] };
    const now = new Map<string, Reading>();
    state.asked = asked;
    this.#old = inner;
    this.#now = now;
    const outerField = state.nextField;
    state.nextField = firstField(address);
    const value = yield* read();
    state.nextField = outerField;
    state.asked = outerAsked;
    this.#old = outerOld;
    this.#now = outerNow;
    outerAsked.lookUps.push(...asked.lookUps);
    outerAsked.questions.push(...asked.questions);
    return {
      node,
      context,
      before,
      after: state.flow,
      value,
      images: state.images.slice(images),
      textBoxes: state.textBoxes.slice(boxes),
      diagnostics: state.diagnostics.slice(said),
      ...asked,
      inner: now,
    };
  }
}

const FIELDS = 4096;

/** Fields are numbered from a number of their block's own, so that edits elsewhere leave them alone. */
function firstField(address: string): number {
  let hash = 0x811c9dc5;
  for (let at = 0; at < address.length; at++) hash = Math.imul(hash ^ address.charCodeAt(at), 0x01000193);
  return (hash >>> 0) * FIELDS;
}

function sameFlow(a: StoryFlow, b: StoryFlow): boolean {
  if (a === b) return true;
  return (
    a.comments.length === b.comments.length &&
    a.fields.length === b.fields.length &&
    a.comments.every((id, index) => id === b.comments[index]) &&
    a.fields.every((field, index) => {
      const other = b.fields[index]!;
      return field.id === other.id && field.code === other.code && field.separated === other.separated;
    })
  );
}
