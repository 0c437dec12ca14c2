// The one check before any tool writes anything.
import { relative, sep } from 'node:path';
import type { AgentToolContext } from '#main/agent/tools/contract/turn.ts';
import { ActionableError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { realTarget } from './project-paths.ts';

export interface WritableOptions {
  /** A folder with all that is in it, on its way to the Trash. */
  readonly recursive?: boolean;
  /** False only asks, for several paths that are written together. */
  readonly claim?: boolean;
  /** How messages name the path; else as the project does. */
  readonly display?: string;
}

type Guarded = Pick<AgentToolContext, 'root' | 'guard' | 'hasUnsavedEdits'>;

/** Settles when the agent may write the path, which its turn then holds. A refused write leaves no trace. */
export async function assertWritable(
  context: Guarded,
  absolute: string,
  { recursive = false, claim = true, display }: WritableOptions = {},
): Promise<void> {
  await context.guard.check(absolute, { recursive, claim: false });
  await refuseUnsavedEdits(context, absolute, display);
  if (claim) await context.guard.check(absolute, { recursive });
}

/** A window holds work that isn't in the file: whoever wrote the file now would set one against the other. */
export async function refuseUnsavedEdits(
  { root, hasUnsavedEdits }: Pick<Guarded, 'root' | 'hasUnsavedEdits'>,
  absolute: string,
  display = relative(root, absolute).split(sep).join('/'),
): Promise<void> {
  if (!(await hasUnsavedEdits(absolute))) return;
  // Windows know the file by its real path.
  const value = await realTarget(absolute);
  throw new ActionableError(
    tr('“{path}” has unsaved changes. Save it, so that the agent can edit it.', { path: display }),
    { label: tr('Save and Continue'), command: 'agent.saveAndContinue', value },
  );
}
