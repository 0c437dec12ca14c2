// Lists of edits that a model writes: one that fails names its place, so that the next list can be better.

/** What a model should hear of an edit that left everything as it was: it may have named something that isn't there. */
export const changedNothing = (list: string, index: number, kind: string | undefined): string =>
  `${list}[${index}] (${kind}) changed nothing.`;

/**
 * Calls `run` with each edit in turn. The first failure ends that, and says which edit it was. Gives a line for each edit
 * after which `state` was the same as before.
 */
export function runEdits<Edit extends { readonly op: string }>(
  list: string,
  edits: readonly Edit[],
  run: (edit: Edit) => void,
  state: () => readonly unknown[],
): string[] {
  const idle: string[] = [];
  for (const [index, edit] of edits.entries()) {
    const before = state();
    try {
      run(edit);
    } catch (cause) {
      const message = cause instanceof Error ? cause.message : String(cause);
      throw new Error(`${list}[${index}] (${edit.op}): ${message} — no changes were saved.`, { cause });
    }
    if (state().every((each, at) => each === before[at])) idle.push(changedNothing(list, index, edit.op));
  }
  return idle;
}
