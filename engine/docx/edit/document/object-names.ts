// What stands in a text for an object, where the text is told to a model: "[note 1]", "[picture]".
import { OBJECT_CHARACTER, type WordTextRun } from '#docx/model/run.ts';
import { linearText } from '#math/input/linear-text.ts';

function nameOf(run: WordTextRun | undefined): string {
  if (run?.noteReference) return `note ${run.display ?? ''}`.trim();
  if (run?.break) return `${run.break} break`;
  if (run?.math) return `equation: ${linearText(run.math.node)}`;
  return run?.inlineImage?.dataUri ? 'picture' : 'object';
}

/** In the order of their signs (`OBJECT_CHARACTER`) in the paragraph's text. */
export const objectNames = (runs: readonly WordTextRun[] = []): readonly string[] =>
  runs.filter(run => run.text === OBJECT_CHARACTER).map(run => `[${nameOf(run)}]`);
