// References whose bookmark is gone show an error instead of their saved result.
import type { WordTextRun } from '#docx/model/run.ts';

/** The runs with the results of missing references replaced, in bold; all others are the same objects. */
export function resolveMissingReferenceRuns(runs: readonly WordTextRun[]): readonly WordTextRun[] {
  const shown = new Map<number, WordTextRun>();
  for (const run of runs) {
    const { missingReferenceId: id, missingReferencePrimary, missingReferenceResult } = run;
    if (id !== undefined && missingReferencePrimary && missingReferenceResult && !shown.has(id)) {
      shown.set(id, run);
    }
  }
  if (shown.size === 0) return runs;
  return runs.map(run => {
    const primary = run.missingReferenceId === undefined ? undefined : shown.get(run.missingReferenceId);
    if (primary === undefined) return run;
    const text = run === primary ? run.missingReferenceResult! : '';
    return { ...run, text, font: { ...run.font, bold: true } };
  });
}
