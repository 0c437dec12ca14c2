// From the tree of a pattern to instructions that the matcher follows side by side.
import type { Accepts, Holds, RegexNode } from './tree.ts';

/**
 * Places are indexes into the program. An instruction without a place of its own leads on to the
 * next one. The places in splits and jumps can be written later, because forward ones aren't known
 * when the instruction is added.
 */
export type Instruction =
  | { readonly op: 'character'; readonly accepts: Accepts }
  | { readonly op: 'assertion'; readonly holds: Holds }
  /** Notes the place in a slot: where a group begins or ends. */
  | { readonly op: 'save'; readonly slot: number }
  /** Goes on at both places; the first is preferred. */
  | { readonly op: 'split'; first: number; second: number }
  | { readonly op: 'jump'; to: number }
  | { readonly op: 'match' };

export function compile(tree: RegexNode): readonly Instruction[] {
  const program: Instruction[] = [];

  const split = () => {
    // The cast makes the places writable; the caller fills them in on the same object that stands
    // in the program.
    const made = { op: 'split', first: 0, second: 0 } as const as Extract<Instruction, { op: 'split' }>;
    program.push(made);
    return made;
  };

  /** What follows the split is taken rather than skipped, or the other way round. */
  const skippable = (greedy: boolean, write: () => void) => {
    const fork = split();
    const inside = program.length;
    write();
    const behind = program.length;
    fork.first = greedy ? inside : behind;
    fork.second = greedy ? behind : inside;
  };

  // The body is written out once for each required round, then as a loop or as optional copies:
  // a{2,4} becomes two characters and two pairs of split and character. A group inside has the
  // same slots in each copy.
  const writeRepeat = ({ body, min, max, greedy }: Extract<RegexNode, { kind: 'repeat' }>) => {
    for (let count = 0; count < min; count++) write(body);
    if (max === Number.POSITIVE_INFINITY) {
      const start = program.length;
      skippable(greedy, () => {
        write(body);
        // Back to the split, not to the body, so that each round can also be the last.
        program.push({ op: 'jump', to: start });
      });
      return;
    }
    const optional = (left: number) => {
      const forks: { fork: Extract<Instruction, { op: 'split' }>; inside: number }[] = [];
      for (let count = 0; count < left; count++) {
        forks.push({ fork: split(), inside: program.length });
        write(body);
      }
      // Every fork skips to the end of all copies, known only now, and not to the next copy: who
      // leaves out one round leaves out the rest.
      for (const { fork, inside } of forks) {
        fork.first = greedy ? inside : program.length;
        fork.second = greedy ? program.length : inside;
      }
    };
    optional(max - min);
  };

  // Earlier branches are preferred. For a|b the program is 0 split to 1 or 3, 1 a, 2 jump to 4, 3
  // b, and 4 is what follows.
  const writeChoice = (branches: readonly RegexNode[]) => {
    const ends: Extract<Instruction, { op: 'jump' }>[] = [];
    branches.forEach((branch, index) => {
      // The last branch needs neither split nor jump, as it runs straight into what follows.
      if (index === branches.length - 1) {
        write(branch);
        return;
      }
      const fork = split();
      fork.first = program.length;
      write(branch);
      const end = { op: 'jump', to: 0 } as const as Extract<Instruction, { op: 'jump' }>;
      program.push(end);
      ends.push(end);
      fork.second = program.length;
    });
    for (const end of ends) end.to = program.length;
  };

  const write = (node: RegexNode): void => {
    switch (node.kind) {
      case 'character':
        program.push({ op: 'character', accepts: node.accepts });
        return;
      case 'assertion':
        program.push({ op: 'assertion', holds: node.holds });
        return;
      case 'group':
        // Group 1 has the slots 2 and 3; the matcher keeps 0 and 1 for the whole match.
        program.push({ op: 'save', slot: node.number * 2 });
        write(node.body);
        program.push({ op: 'save', slot: node.number * 2 + 1 });
        return;
      case 'sequence':
        node.items.forEach(write);
        return;
      case 'choice':
        writeChoice(node.branches);
        return;
      case 'repeat':
        writeRepeat(node);
    }
  };

  write(tree);
  // Also the target of splits and jumps that lead behind the end of the pattern.
  program.push({ op: 'match' });
  return program;
}
