// The steps that a document's editor doesn't know: those from another window, and what the agent did.
import type { OpenedDocument } from '#shared/documents/documents.ts';

export type StepDirection = 'undo' | 'redo';

/** What the editor can take back and make again by itself. */
export interface OwnSteps {
  readonly undo: boolean;
  readonly redo: boolean;
  readonly unsaved: boolean;
  /** As the view tells it. */
  readonly sealed?: boolean | undefined;
}

/**
 * They follow where the editor has come back to what it was opened with. A save in between makes that unsaved work, in
 * which case there is a step to make again.
 */
export function offeredSteps(
  steps: NonNullable<OpenedDocument['steps']>,
  { undo, redo, unsaved, sealed = unsaved && !redo }: OwnSteps,
): readonly StepDirection[] {
  if (undo || sealed) return [];
  return (['undo', 'redo'] as const).filter(direction => steps[direction] && !(direction === 'redo' && redo));
}
