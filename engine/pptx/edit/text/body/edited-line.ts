// The paragraphs that an edit asks for, completed by those that stood there before.
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { isSameValue } from '#drawing/write/characters.ts';
import { plainLookOf } from '#pptx/edit/text/runs/line-runs.ts';
import type { RunLook } from '#pptx/edit/text/runs/run-values.ts';
import { charactersOver } from '#text/reading/characters.ts';
import { retypedLines } from './retype-lines.ts';
import { lineBreak } from './stored-text.ts';

/** A paragraph that an edit asks for; without runs, all that it doesn't say stays as it was there. */
export type EditedLine = Partial<SlideTextLine> & { readonly text: string };

/** The lines with all that they leave unsaid. */
export function completedLines(
  lines: readonly EditedLine[],
  before: readonly SlideTextLine[],
): SlideTextLine[] {
  const isPlain = lines.some(line => line.runs === undefined);
  const retyped = isPlain
    ? retypedLines(
        before,
        lines.map(line => line.text),
      )
    : [];
  return lines.map((line, index) => {
    if (line.runs)
      return { level: 0, ...line, runs: line.runs.map(run => withLook(statedLook(run, line), line)) };
    const model = retyped[index]!;
    const look = characterLookOf(line);
    return { ...model, ...line, runs: model.runs.map(run => ({ ...run, ...look })) };
  });
}

/** A cleared run goes back to what it inherits, also where the file states the same. */
function statedLook({ isCleared, ...run }: SlideTextRun, line: EditedLine): SlideTextRun {
  if (!isCleared) return run;
  const given = Object.entries(plainLookOf(line));
  const same = given.filter(([key, value]) => isSameValue(run[key as keyof typeof run], value));
  return { ...run, ...Object.fromEntries(same.map(([key]) => [key, undefined])) };
}

/** A run that doesn't come from the file takes from its line what it doesn't say itself. */
function withLook(given: SlideTextRun, line: EditedLine): SlideTextRun {
  // No run holds the end of a paragraph.
  const run = /[\r\n]/.test(given.text)
    ? { ...given, text: given.text.replace(/\r\n|\r|\n/g, lineBreak) }
    : given;
  return run._sourceRunIndex === undefined && run.fieldType === undefined && run.equation === undefined
    ? charactersOver(run, characterLookOf(line))
    : run;
}

const notOfCharacters = new Set([
  ...['text', 'runs', 'level', 'own', 'inherited'],
  ...['hyperlink', 'hyperlinkColor', 'hoverHyperlink'],
]);

function characterLookOf(line: EditedLine): RunLook {
  return Object.fromEntries(
    Object.entries(line).filter(([key]) => !key.startsWith('_') && !notOfCharacters.has(key)),
  );
}
