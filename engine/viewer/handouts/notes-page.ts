// A slide with its speaker's notes below it, which go on on further pages where they are long.
import type { NotesFormat, NotesMark, SlideNotes } from '#pptx/deck-model/notes.ts';
import type { Scene, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emptyPage, type Paper } from './handout-pages.ts';
import { fittedBox, placeScene } from './place-scene.ts';
import { type ColumnParagraph, columnLines, linesByPage, placeLines } from './text-column.ts';

const margin = 54;
/** Notes that are a little too long are set smaller, as far as people can read them standing. */
const sizes = [12, 11, 10];

/** A page on which the picture of the slide is still missing. */
export type NotesPage = (slide: Scene) => Scene;

/** At least one page, the first with the slide. `slide` has the form that the slide's picture will have. */
export function notesPages(
  slide: Pick<Scene, 'width' | 'height'>,
  notes: SlideNotes | undefined,
  paper: Paper,
  measure: TextMeasurer,
): readonly NotesPage[] {
  const width = paper.width - 2 * margin;
  const picture = fittedBox(slide, { x: margin, y: margin, width, height: paper.height * 0.42 });
  const top = picture.y + picture.height + 24;
  const room = paper.height - margin;
  const set = (size: number) =>
    linesByPage(columnLines(paragraphsOf(notes, size), width, measure), room - margin, room - top);
  const fitting = sizes.find(size => set(size).length === 1) ?? sizes[0]!;
  return set(fitting).map(
    (lines, index): NotesPage =>
      index === 0
        ? scene => emptyPage(paper, [...placeScene(scene, picture), ...placeLines(lines, margin, top)])
        : () => emptyPage(paper, placeLines(lines, margin, margin)),
  );
}

function paragraphsOf(notes: SlideNotes | undefined, size: number): ColumnParagraph[] {
  const { text = '', format } = notes ?? {};
  let start = 0;
  return text.split('\n').map((line, index) => {
    const runs = runsOf(line, start, format?.marks ?? [], size);
    start += line.length + 1;
    const bullet = bulletOf(format, index);
    const font = fontOf(size, []);
    return {
      runs: bullet ? [{ text: `${bullet} `, font }, ...runs] : runs,
      indent: bullet ? size : 0,
      spaceBefore: index === 0 ? 0 : size * 0.3,
    };
  });
}

function bulletOf(format: NotesFormat | undefined, index: number): string | undefined {
  const bullet = format?.bullets[index];
  if (!bullet) return undefined;
  return 'char' in bullet ? bullet.char : '•';
}

function runsOf(line: string, start: number, marks: readonly NotesMark[], size: number) {
  const end = start + line.length;
  const near = marks.filter(mark => mark.start < end && mark.end > start);
  const cuts = near.flatMap(mark => [Math.max(mark.start, start), Math.min(mark.end, end)]);
  const places = [...new Set([start, ...cuts, end])].sort((a, b) => a - b);
  if (places.length === 1) return [{ text: '', font: fontOf(size, []) }];
  return places.slice(0, -1).map((from, index) => ({
    text: line.slice(from - start, places[index + 1]! - start),
    font: fontOf(
      size,
      near.filter(mark => mark.start <= from && mark.end > from),
    ),
  }));
}

const fontOf = (size: number, marks: readonly NotesMark[]): SceneFont => ({
  family: 'Calibri',
  size,
  color: '#000000',
  ...(marks.some(mark => mark.bold) && { bold: true }),
  ...(marks.some(mark => mark.italic) && { italic: true }),
  ...(marks.some(mark => mark.underline) && { underline: true }),
});
