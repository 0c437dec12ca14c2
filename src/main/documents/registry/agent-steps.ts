// What the agent wrote into an open document is a step that its window can take back, whatever its editor knows.

import { tr } from '#types/tr.ts';
import { undoBudget } from '#types/undo-budget.ts';
import type { CarriedStep, CarriedSteps, DocumentRecord } from './document-record.ts';

/** The document as it was before a reload. */
type Before = Pick<DocumentRecord, 'bytes' | 'revision' | 'isOthersContent' | 'carried'>;

/**
 * The steps for the revision that a reload gives. All that one turn of the agent writes is a step together, unless
 * the person saved something in between.
 */
export function withAgentStep(before: Before, turn: string | undefined): CarriedSteps {
  const { bytes, isOthersContent, carried } = before;
  const revision = before.revision + 1;
  const known = carried?.revision === before.revision ? carried.undo : [];
  const goesOn = turn !== undefined && known[0]?.agent?.turn === turn && isOthersContent === true;
  const step = { name: tr('Agent’s Edits'), content: bytes, agent: { turn, revision } };
  return { revision, undo: goesOn ? known : withinBudget([step, ...known]), redo: [] };
}

/** Each step is a document of its own. Of a larger one that takes so long that the agent's edit would show late. */
const largestWithSteps = 8 * 2 ** 20;

/** Whether the window's own steps can go on behind the agent's. */
export const canKeepSteps = ({ carried, revision, bytes }: DocumentRecord): boolean =>
  carried?.revision === revision && bytes.length <= largestWithSteps;

/** With what was done in the window before the agent's step that began with the revision. */
export function withStepsBefore(
  carried: CarriedSteps,
  revision: number,
  steps: readonly CarriedStep[],
): CarriedSteps {
  const at = carried.undo.findIndex(({ agent }) => agent?.revision === revision);
  return at < 0 ? carried : { ...carried, undo: withinBudget(carried.undo.toSpliced(at + 1, 0, ...steps)) };
}

/** As many steps as there is memory for; the newest one always stays. */
export function withinBudget(steps: readonly CarriedStep[]): readonly CarriedStep[] {
  let room = undoBudget().word.bytes;
  const end = steps.findIndex(({ content }, at) => {
    room -= content.length;
    return at > 0 && room < 0;
  });
  return end < 0 ? steps : steps.slice(0, end);
}
