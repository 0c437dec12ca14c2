// Matches patterns in a time that grows with the text and the pattern, never with their combinations: all ways through the
// pattern are followed side by side, one character after the other.
import { compile, type Instruction } from './compile.ts';
import type { RegexNode } from './tree.ts';

/** The work allowed for one text was done before the search came to an end. */
export class RegexBudgetError extends Error {}

const mostSteps = 5_000_000;

/** The texts of the groups, first that of the whole match; nothing for a group that took no part. */
export interface RegexMatch {
  readonly groups: readonly (string | undefined)[];
  /** Where the match begins in the text. */
  readonly index: number;
}

/** A compiled pattern; it never changes. */
export class LinearRegex {
  readonly groups: number;
  readonly #program: readonly Instruction[];

  constructor(tree: RegexNode, groups: number) {
    this.groups = groups;
    this.#program = compile(tree);
  }

  /** All searches of one text share its budget of work. */
  matcher(text: string): RegexMatcher {
    return new RegexMatcher(this.#program, this.groups, text);
  }
}

/** Where a group began or ended on a way through the pattern, after all that was noted earlier. Ways share their notes. */
interface Note {
  readonly slot: number;
  readonly place: number;
  readonly earlier: Note | undefined;
}

/** Ways through the pattern, the preferred ones first: the instruction at which each waits, and its last note. */
interface Ways {
  readonly at: number[];
  readonly notes: Note[];
}

class RegexMatcher {
  readonly #program: readonly Instruction[];
  readonly #text: string;
  readonly #slotCount: number;
  /** By instruction, the last round in which a way reached it: later ones are less preferred. */
  readonly #reached: Int32Array;
  /** Ways that still have to be followed, the next one last. */
  readonly #waiting: Ways = { at: [], notes: [] };
  #round = 0;
  #steps = mostSteps;

  constructor(program: readonly Instruction[], groups: number, text: string) {
    this.#program = program;
    this.#text = text;
    this.#slotCount = (groups + 1) * 2;
    this.#reached = new Int32Array(program.length);
  }

  /** The first match that begins at `from` or later, or nothing. */
  exec(from: number): RegexMatch | undefined {
    let ways: Ways = { at: [], notes: [] };
    let found: Note | undefined;
    this.#round++;
    for (let place = from; ; ) {
      // A match that begins further right is never better than one that was found.
      if (!found) this.#follow(ways, 0, place, { slot: 0, place, earlier: undefined });
      const code = this.#text.codePointAt(place);
      const next = place + (code !== undefined && code > 0xffff ? 2 : 1);
      const following: Ways = { at: [], notes: [] };
      this.#round++;
      for (let index = 0; index < ways.at.length; index++) {
        const instruction = this.#program[ways.at[index]];
        if (instruction.op === 'match') {
          found = { slot: 1, place, earlier: ways.notes[index] };
          break;
        }
        if (instruction.op === 'character' && code !== undefined && instruction.accepts(code)) {
          this.#follow(following, ways.at[index] + 1, next, ways.notes[index]);
        }
      }
      ways = following;
      if (code === undefined || (found && ways.at.length === 0)) break;
      place = next;
    }
    return found && this.#matchOf(found);
  }

  #matchOf(last: Note): RegexMatch {
    const places: (number | undefined)[] = new Array(this.#slotCount).fill(undefined);
    for (let note: Note | undefined = last; note; note = note.earlier) places[note.slot] ??= note.place;
    const groups = Array.from({ length: this.#slotCount / 2 }, (_, group) => {
      const [start, end] = [places[group * 2], places[group * 2 + 1]];
      return start === undefined || end === undefined ? undefined : this.#text.slice(start, end);
    });
    return { groups, index: places[0]! };
  }

  /** Adds all ways that lead on from an instruction without reading a character. */
  #follow(ways: Ways, start: number, place: number, from: Note): void {
    const { at: places, notes } = this.#waiting;
    const wait = (at: number, note: Note) => {
      places.push(at);
      notes.push(note);
    };
    wait(start, from);
    while (places.length > 0) {
      const at = places.pop()!;
      const note = notes.pop()!;
      if (this.#reached[at] === this.#round) continue;
      this.#reached[at] = this.#round;
      if (--this.#steps < 0) throw new RegexBudgetError('The search takes too long');
      const instruction = this.#program[at];
      if (instruction.op === 'split') {
        wait(instruction.second, note);
        wait(instruction.first, note);
      } else if (instruction.op === 'jump') wait(instruction.to, note);
      else if (instruction.op === 'save') {
        wait(at + 1, { slot: instruction.slot, place, earlier: note });
      } else if (instruction.op === 'assertion') {
        if (instruction.holds(this.#before(place), this.#text.codePointAt(place))) wait(at + 1, note);
      } else {
        ways.at.push(at);
        ways.notes.push(note);
      }
    }
  }

  #before(place: number): number | undefined {
    if (place === 0) return undefined;
    const pair = place > 1 ? this.#text.codePointAt(place - 2)! : 0;
    return pair > 0xffff ? pair : this.#text.charCodeAt(place - 1);
  }
}
