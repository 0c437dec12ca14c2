// A change of how a run of text looks.
import type { LosslessNode } from '#core/lossless/node.ts';

export interface RunContext {
  readonly prefix: string;
  /** Whether the run's styles turn a switch (such as `b`) on by themselves. */
  readonly inherits: (name: string) => boolean;
  /** Told of each font that text is given. */
  readonly usesFont?: (family: string) => void;
  /** Has older programs pass over what belongs to a namespace. */
  readonly passesOver?: (prefix: string, namespace: string) => void;
}

/** Writes into a run's `rPr`. */
export type RunChange = (properties: LosslessNode, context: RunContext) => void;
