// Lists of edits that a model writes: one that fails names its place, so that the next list can be better.

/** Calls `run` with each edit in turn. The first failure ends that, and says which edit it was. */
export function runEdits<Edit extends { readonly op: string }>(
  list: string,
  edits: readonly Edit[],
  run: (edit: Edit) => void,
): void {
  for (const [index, edit] of edits.entries()) {
    try {
      run(edit);
    } catch (cause) {
      const message = cause instanceof Error ? cause.message : String(cause);
      throw new Error(`${list}[${index}] (${edit.op}): ${message} — no changes were saved.`, { cause });
    }
  }
}
