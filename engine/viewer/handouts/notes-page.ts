// A slide with its speaker's notes below it.
import type { NotesFormat, NotesMark, SlideNotes } from '#pptx/deck-model/notes.ts';
import type { Scene, SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';
import { emptyPage, type Paper } from './handout-pages.ts';
import { fittedBox, placeScene } from './place-scene.ts';
import { type ColumnParagraph, columnLines, placeLines } from './text-column.ts';

const margin = 54;
/** Long notes are set smaller, until they fit or nobody could read them. */
const sizes = [12, 11, 10, 9, 8, 7, 6];

export function notesPage(
  slide: Scene,
  notes: SlideNotes | undefined,
  paper: Paper,
  measure: TextMeasurer,
): Scene {
  const width = paper.width - 2 * margin;
  const picture = fittedBox(slide, { x: margin, y: margin, width, height: paper.height * 0.42 });
  const top = picture.y + picture.height + 24;
  const room = paper.height - margin - top;
  const set = (size: number) => columnLines(paragraphsOf(notes, size), width, measure);
  const heightOf = (lines: ReturnType<typeof set>) => lines.reduce((sum, line) => sum + line.height, 0);
  const fitting = sizes.find(size => heightOf(set(size)) <= room) ?? sizes.at(-1)!;
  return emptyPage(paper, [...placeScene(slide, picture), ...placeLines(set(fitting), margin, top)]);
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
