// Lays the look of a text over another version of it that came without any.
import type { SlideTextLine, SlideTextRun } from '#drawing/model/text.ts';
import { runLookKeys } from '#pptx/edit/text/runs/run-values.ts';
import { commonEnds } from './compare-lines.ts';

/**
 * Paragraphs that say what `texts` say and look as `before` does: characters that stayed keep their look, and new ones
 * take that of the text in whose place or behind which they stand.
 */
export function retypedLines(before: readonly SlideTextLine[], texts: readonly string[]): SlideTextLine[] {
  const room = Math.min(before.length, texts.length);
  let first = 0;
  while (first < room && before[first]!.text === texts[first]) first++;
  let last = 0;
  while (last < room - first && before.at(-1 - last)!.text === texts.at(-1 - last)) last++;
  const old = before.slice(first, before.length - last);
  const next = texts.slice(first, texts.length - last);
  const changed =
    old.length === next.length
      ? next.flatMap((text, index) => retyped([old[index]!], [text]))
      : retyped(old.length > 0 ? old : before.slice(Math.max(first - 1, 0)).slice(0, 1), next);
  return [...before.slice(0, first), ...changed, ...before.slice(before.length - last)];
}

interface Letter {
  readonly line: SlideTextLine;
  /** Missing at the end of a paragraph. */
  readonly run?: SlideTextRun;
}

/** An empty paragraph keeps the look of what will be typed into it. */
function lookOfEmpty(line: SlideTextLine): SlideTextRun {
  const record = line as unknown as Record<string, unknown>;
  const stated = runLookKeys.filter(key => record[key] !== undefined);
  return { ...Object.fromEntries(stated.map(key => [key, record[key]])), text: '' };
}

function retyped(old: readonly SlideTextLine[], texts: readonly string[]): SlideTextLine[] {
  const letters: Letter[] = old.flatMap((line, index) => [
    ...(index > 0 ? [{ line: old[index - 1]! }] : []),
    ...line.runs.flatMap(run => Array.from({ length: run.text.length }, () => ({ line, run }))),
  ]);
  const [before, after] = [old.map(line => line.text).join('\n'), texts.join('\n')];
  const { prefix, suffix } = commonEnds(before, after);
  const letterAt = (offset: number) => {
    if (offset < prefix) return letters[offset];
    const fromEnd = after.length - offset;
    return fromEnd <= suffix ? letters[letters.length - fromEnd] : undefined;
  };
  // What is typed looks like the text that it replaces, else like that before it in its paragraph or after it.
  const replaced = before.length - suffix > prefix ? letters[prefix]?.run : undefined;
  const typed =
    replaced ??
    letters[prefix - 1]?.run ??
    letters[prefix]?.run ??
    old.flatMap(line => line.runs)[0] ??
    (old[0] && lookOfEmpty(old[0]));
  let start = 0;
  return texts.map(text => {
    const model = letterAt(start)?.line ?? letters[Math.min(prefix, letters.length - 1)]?.line ?? old[0];
    const runs: SlideTextRun[] = [];
    const sources: (SlideTextRun | undefined)[] = [];
    let source: SlideTextRun | undefined;
    for (let at = 0; at < text.length; at++) {
      const run = letterAt(start + at)?.run ?? replaced ?? source ?? typed;
      const last = runs.at(-1);
      if (last !== undefined && run === source)
        runs[runs.length - 1] = { ...last, text: last.text + text[at] };
      else {
        runs.push({ ...run, text: text[at]! });
        sources.push(run);
      }
      source = run;
    }
    start += text.length + 1;
    const shown = runs.map((run, at) => (run.text === sources[at]?.text ? run : asTyped(run)));
    return { ...(model ?? { level: 0 }), text, runs: shown };
  });
}

/** A field whose text somebody changed is one no more: it would show its own again. */
function asTyped({ fieldType, ...run }: SlideTextRun): SlideTextRun {
  return run;
}
