// Types, deletes, splits, joins and formats at random, and holds what is stored then against what was asked for.
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { runLookKeys } from '#pptx/edit/text/runs/run-values.ts';

const isText = ({ fieldType, equation }: SlideTextRun) => fieldType === undefined && equation === undefined;
const withRuns = (line: SlideTextLine, runs: readonly SlideTextRun[]): SlideTextLine => ({
  ...line,
  runs,
  text: runs.map(run => run.text).join(''),
});

/** The lines after one edit somewhere in them. */
export function editedAtRandom(
  lines: readonly SlideTextLine[],
  random: (below: number) => number,
): readonly SlideTextLine[] {
  const index = random(lines.length);
  const line = lines[index]!;
  const at = random(line.runs.length + 1);
  const run = line.runs[at];
  const changed = (next: SlideTextRun) => lines.with(index, withRuns(line, line.runs.with(at, next)));
  const place = random((run?.text.length ?? 0) + 1);
  switch (random(6)) {
    case 0:
      return lines.toSpliced(
        index,
        1,
        withRuns(line, line.runs.slice(0, at)),
        withRuns(line, line.runs.slice(at)),
      );
    case 1: {
      const next = lines[index + 1];
      return next ? lines.toSpliced(index, 2, withRuns(line, [...line.runs, ...next.runs])) : lines;
    }
    case 2:
      return lines.length > 1 ? lines.toSpliced(index, 1) : lines;
    case 3:
      if (!run || !isText(run)) return lines;
      return changed({ ...run, text: `${run.text.slice(0, place)}<é>${run.text.slice(place)}` });
    case 4:
      if (!run || !isText(run)) return lines;
      return changed({ ...run, text: run.text.slice(0, place) + run.text.slice(place + 2) });
    default:
      return run && isText(run) ? changed({ ...run, bold: !run.bold, fontSize: 10 + place }) : lines;
  }
}

/** The text with the look of each character; a break inside a paragraph has none of its own. */
export function shownText(lines: readonly SlideTextLine[], withLooks: boolean): string {
  const lookOf = (run: SlideTextRun) =>
    JSON.stringify(runLookKeys.filter(key => run[key] !== undefined).map(key => [key, run[key]]));
  return lines
    .map(line =>
      line.runs
        .flatMap(run =>
          [...run.text].map(letter => (withLooks && letter !== '\v' ? letter + lookOf(run) : letter)),
        )
        .join(''),
    )
    .join('\n');
}
