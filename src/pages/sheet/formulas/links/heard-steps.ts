// What a workbook heard of those that it reads. An undo leads back to formulas from before that, maybe when the other one is
// closed already and nobody could tell it again.
import type { SourceValues } from '#xlsx/edit/links/source-values.ts';
import { joinedChanges } from '#xlsx/formula/rewrite/place-changes.ts';
import type { ToldChange } from '#xlsx/model/place-changes.ts';

/** What a reader of a workbook needs to go on from one version of it to another. */
export interface SourceStep {
  readonly values: SourceValues;
  /** What happened since the reader followed last, and the change that it knows of afterwards. */
  readonly changes: readonly ToldChange[];
  readonly since?: string;
  readonly asOf: string;
}

interface Heard {
  readonly steps: readonly Omit<SourceStep, 'values'>[];
  readonly last: SourceStep;
}

/** By the part of a link. */
export class HeardSteps {
  readonly #heard = new Map<string, Heard>();

  note(part: string, step: SourceStep): void {
    const { values: _, ...told } = step;
    const steps = this.#heard.get(part)?.steps ?? [];
    this.#heard.set(part, { steps: told.since === told.asOf ? steps : [...steps, told], last: step });
  }

  /** What leads on to the last version that was heard of; nothing where that isn't known, or is it already. */
  stepFrom(part: string, since: string | undefined): SourceStep | undefined {
    const { steps, last } = this.#heard.get(part) ?? { steps: [], last: undefined };
    let changes: readonly ToldChange[] = [];
    let at = since;
    for (let left = steps.length; last && at !== undefined && at !== last.asOf; left--) {
      const next = steps.findLast(step => step.since === at);
      if (!next || left === 0) return undefined;
      changes = joinedChanges(changes, next.changes);
      at = next.asOf;
    }
    return last && since !== undefined && since !== last.asOf ? { ...last, changes, since } : undefined;
  }
}
