// The speaker's notes of a slide as paragraphs that can be translated, and back.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { NotesMark, SlideNotes } from '#pptx/deck-model/notes.ts';
import type { NotesEdit } from '#pptx/edit/notes/write-notes.ts';
import { formatCharacters } from '#pptx/edit/text/runs/line-runs.ts';
import type { TextPlace } from '#text/places/text-places.ts';

export function linesOfNotes({ text, format }: SlideNotes): readonly SlideTextLine[] {
  // Marks count through the whole text, runs by paragraph. In `Now\nSay hello`, 4 becomes
  // paragraph 1 at offset 0, and 7 the same paragraph at offset 3.
  const placeAt = (offset: number): TextPlace => {
    const before = text.slice(0, offset).split('\n');
    return { paragraph: before.length - 1, offset: before.at(-1)!.length };
  };
  const plain = text.split('\n').map((line): SlideTextLine => {
    return { level: 0, text: line, runs: line === '' ? [] : [{ text: line }] };
  });
  // Each mark is applied to the lines that the one before it gave, so looks that overlap build on
  // each other.
  return (format?.marks ?? []).reduce<readonly SlideTextLine[]>(
    (lines, { start, end, ...look }) =>
      formatCharacters(lines, { start: placeAt(start), end: placeAt(end) }, () => look),
    plain,
  );
}

export function notesOfLines(lines: readonly SlideTextLine[]): Pick<NotesEdit, 'text' | 'marks'> {
  const marks: NotesMark[] = [];
  let start = 0;
  for (const { runs } of lines) {
    for (const { text, bold, italic, underline } of runs) {
      const end = start + text.length;
      const look = { ...(bold && { bold }), ...(italic && { italic }), ...(underline && { underline }) };
      // Runs with none of the three looks move the offset on but leave no mark.
      if (Object.keys(look).length > 0) marks.push({ start, end, ...look });
      start = end;
    }
    // The line break that `join` puts between lines takes one character. Without this step, marks
    // would slip by one more with each line.
    start++;
  }
  // Offsets are counted from the runs and the text is taken from the lines, so a line's `text` has
  // to equal its runs joined.
  return { text: lines.map(({ text }) => text).join('\n'), marks };
}
