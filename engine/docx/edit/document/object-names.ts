// What stands in a text for an object, where the text is told to a model: "[note 1]", "[picture]", "[x]" for a ticked box.
import { OBJECT_CHARACTER, type WordTextRun } from '#docx/model/run.ts';
import { linearText } from '#math/input/linear-text.ts';

function nameOf(run: WordTextRun | undefined): string {
  if (run?.noteReference) return `note ${run.display ?? ''}`.trim();
  if (run?.break) return `${run.break} break`;
  if (run?.formCheckbox) return run.formCheckbox.checked ? 'x' : ' ';
  if (run?.math) return `equation: ${linearText(run.math.node)}`;
  return run?.inlineImage?.dataUri ? 'picture' : (run?.display ?? 'object');
}

/** In the order of their signs (`OBJECT_CHARACTER`) in the paragraph's text. */
export const objectNames = (runs: readonly WordTextRun[] = []): readonly string[] =>
  runs.filter(run => run.text === OBJECT_CHARACTER).map(run => `[${nameOf(run)}]`);

export interface ToldText {
  readonly text: string;
  /** Where a place in `text` lies in the paragraph. */
  offsetOf(at: number): number;
}

/** A paragraph's text with the names of its objects in the place of their signs. */
export function toldText(text: string, runs: readonly WordTextRun[] | undefined): ToldText {
  const names = objectNames(runs);
  const pieces = text.split(OBJECT_CHARACTER);
  const told = pieces.map((piece, at) => (at === 0 ? piece : (names[at - 1] ?? '[object]') + piece)).join('');
  const offsetOf = (place: number): number => {
    let [offset, rest] = [0, place];
    for (const [at, { length }] of pieces.entries()) {
      if (rest <= length) return offset + rest;
      const name = (names[at] ?? '[object]').length;
      offset += length + 1;
      rest -= length + name;
      if (rest <= 0) return offset;
    }
    return text.length;
  };
  return { text: told, offsetOf };
}
