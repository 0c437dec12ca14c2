// A text with its undo steps. Each edit replaces one piece; typing on makes the last step longer.
import { VersionsBeingSaved } from '#pages/shared/editor/versions-being-saved.ts';

export interface Selection {
  readonly start: number;
  readonly end: number;
}

export interface TextEdit {
  readonly at: number;
  readonly removed: string;
  readonly inserted: string;
}

export interface Replacement {
  readonly selection: Selection;
  readonly inserted: string;
}

/** Where a place of the text lies once others were replaced: it stays at its words. */
export function placeAfter(replacements: readonly Replacement[], place: number): number {
  const moved = replacements.map(({ selection: { start, end }, inserted }) => {
    if (end <= place) return inserted.length - (end - start);
    return start < place ? start - place : 0;
  });
  return moved.reduce((sum, by) => sum + by, place);
}

/** What a view does after undo and redo: the edits in order, and the selection that they leave. */
export interface Replay {
  readonly edits: readonly TextEdit[];
  readonly selection: Selection;
}

interface Step {
  readonly name: string;
  readonly edits: readonly TextEdit[];
  readonly before: Selection;
  /** Names the text that the step led to. */
  readonly version: number;
}

/** A step ends after this pause in typing. */
const pauseMs = 2000;

export class TextHistory {
  #text: string;
  #done: readonly Step[] = [];
  #undone: readonly Step[] = [];
  #savedVersion = 0;
  #lastVersion = 0;
  #lastEditAt = 0;
  #generation: number;
  readonly #handedOver = new VersionsBeingSaved<number>();

  /** A text that replaces another one goes on counting where that one's edits ended. */
  constructor(text: string, generation = 0) {
    this.#text = text;
    this.#generation = generation;
  }

  get text(): string {
    return this.#text;
  }

  /** Rises with each edit, undo and redo. */
  get generation(): number {
    return this.#generation;
  }

  get unsaved(): boolean {
    return this.#version !== this.#savedVersion;
  }

  get undoName(): string | undefined {
    return this.#done.at(-1)?.name;
  }

  get redoName(): string | undefined {
    return this.#undone.at(-1)?.name;
  }

  /** Makes the replacements in the given order, as one step. */
  edit(name: string, replacements: readonly Replacement[], before: Selection, now = performance.now()): void {
    const edits = replacements.map(({ selection: { start, end }, inserted }) => {
      return { at: start, removed: this.#text.slice(start, end), inserted };
    });
    const last = this.#done.at(-1);
    const typedOn = last && now - this.#lastEditAt < pauseMs && continues(last, name, edits);
    const version = ++this.#lastVersion;
    // A step that was saved stays as it is, so that undo can come back to what is on disk.
    if (typedOn && last.version !== this.#savedVersion)
      this.#done = [...this.#done.slice(0, -1), { ...last, edits: [...last.edits, ...edits], version }];
    else this.#done = [...this.#done, { name, edits, before, version }];
    this.#undone = [];
    this.#lastEditAt = now;
    this.#apply(edits);
  }

  /** The text so many steps away, and the name of the step that leads there: -1 is that before the last one. */
  away(count: number): { readonly name: string; readonly text: string } | undefined {
    const steps = (count < 0 ? this.#done.slice(count) : this.#undone.slice(-count)).toReversed();
    const edits = steps.flatMap(step => (count < 0 ? takenBack(step.edits) : step.edits));
    const last = steps.length === Math.abs(count) ? steps.at(-1) : undefined;
    return last && { name: last.name, text: edits.reduce(edited, this.#text) };
  }

  undo(): Replay | undefined {
    const step = this.#done.at(-1);
    if (!step) return undefined;
    this.#done = this.#done.slice(0, -1);
    this.#undone = [...this.#undone, step];
    const edits = takenBack(step.edits);
    this.#apply(edits);
    return { edits, selection: step.before };
  }

  redo(): Replay | undefined {
    const step = this.#undone.at(-1);
    if (!step) return undefined;
    this.#undone = this.#undone.slice(0, -1);
    this.#done = [...this.#done, step];
    this.#apply(step.edits);
    const last = step.edits.at(-1)!;
    const end = last.at + last.inserted.length;
    return { edits: step.edits, selection: { start: end, end } };
  }

  /** The text is about to be saved; `markSaved` takes the generation that this answers. */
  handOver(): number {
    this.#handedOver.handOver(this.#generation, this.#version);
    return this.#generation;
  }

  /** What was handed over then is on disk; edits made since stay unsaved. */
  markSaved(generation: number): void {
    this.#savedVersion = this.#handedOver.saved(generation) ?? this.#savedVersion;
  }

  get #version(): number {
    return this.#done.at(-1)?.version ?? 0;
  }

  #apply(edits: readonly TextEdit[]): void {
    this.#text = edits.reduce(edited, this.#text);
    this.#generation++;
  }
}

const edited = (text: string, { at, removed, inserted }: TextEdit): string =>
  text.slice(0, at) + inserted + text.slice(at + removed.length);

const takenBack = (edits: readonly TextEdit[]): readonly TextEdit[] =>
  edits.toReversed().map(({ at, removed, inserted }) => ({ at, removed: inserted, inserted: removed }));

/** Typing continues typing where it ended, within a line; deleting continues deleting on either side. */
function continues(last: Step, name: string, edits: readonly TextEdit[]): boolean {
  const [edit] = edits;
  const before = last.edits.at(-1)!;
  if (last.name !== name || edits.length !== 1 || edit.inserted.length > 1) return false;
  if (edit.inserted) return !before.inserted.endsWith('\n') && edit.at === before.at + before.inserted.length;
  return before.inserted === '' && (edit.at === before.at || edit.at + edit.removed.length === before.at);
}
