// Reads the speaker notes of a slide as text with its formatting beside it.
import {
  attr,
  attrIfAny,
  booleanAttr,
  child,
  children,
  descendants,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';
import type {
  NotesBullet,
  NotesLanguage,
  NotesMark,
  NotesMarkSet,
  NotesPageField,
  SlideNotes,
} from '#pptx/deck-model/notes.ts';
import type { DeckPackage } from '#pptx/reading/package/deck-package.ts';
import { readPlaceholder } from '#pptx/reading/shapes/identity.ts';
import { readShapes, type ShapeSurroundings } from '#pptx/reading/shapes/read-shapes.ts';
import type { MasterLayer } from './layers.ts';

/** The notes of a slide; nothing when it has no notes page. `masterAt` gives the notes master behind it. */
export function readNotes(
  source: DeckPackage,
  slidePath: string,
  masterAt: (path: string) => MasterLayer,
): SlideNotes | undefined {
  const partPath = source.related(slidePath, 'notesSlide');
  const tree = partPath && child(child(source.treeOnce(partPath), 'cSld'), 'spTree');
  if (!partPath || !tree) return undefined;
  // Shapes inside groups are found as well.
  const shapes = descendants(tree, 'sp');
  // The first body placeholder alone supplies the text; the others matter as page fields or as
  // shapes to draw.
  const body = shapes.find(shape => readPlaceholder(shape)?.type === 'body');
  const paragraphs = children(child(body, 'txBody'), 'p');
  const lines = paragraphs.flatMap(readLines);
  const marks = marksOf(lines);
  // One entry per line, as with the end marks, with null where there is none: the index ties it to
  // the line.
  const bullets = lines.map(line => line.bullet);
  const endMarks = lines.map(line => line.endMark);
  const formatted = [...marks, ...bullets, ...endMarks].some(each => each !== null);
  const runs = paragraphs.flatMap(paragraph => descendants(paragraph, 'rPr'));
  // A run that states no language adds an empty string, so beside a run that states one it makes
  // the notes mixed.
  const languages = new Set(runs.map(run => attr(run, 'lang')));
  // One language throughout is still mixed when only some of the runs are `noProof`, because a
  // single flag could not describe them.
  const isMixed =
    languages.size > 1 || new Set(runs.map(run => booleanAttr(run, 'noProof') === true)).size > 1;
  const fields = shapes.flatMap(readPageField);
  const masterPath = source.related(partPath, 'notesMaster');
  // Without a notes master that has a tree, `shapes` is left out: they are read against its styles
  // and placeholders.
  const master = masterPath === undefined ? undefined : masterAt(masterPath);
  return {
    partPath,
    text: lines.map(line => line.text).join('\n'),
    ...(formatted && {
      format: { marks, bullets, lineBreaks: lines.map(line => line.followsBreak), endMarks },
    }),
    ...(languages.size === 1 && [...languages][0] !== '' && { lang: [...languages][0]! }),
    ...(runs.length > 0 && runs.every(run => booleanAttr(run, 'noProof')) && { noProof: true as const }),
    ...(isMixed && { languages: languagesOf(lines) }),
    ...(fields.length > 0 && { fields }),
    ...(master?.root && { shapes: readShapes(tree, notesSurroundings(master, partPath)) }),
  };
}

/** Notes pages number their placeholders in another way than their master: the kind alone tells which belong together. */
const notesSurroundings = (master: MasterLayer, path: string): ShapeSurroundings => ({
  ...master.surroundings,
  context: { ...master.context, path },
  // A `body` with index 1 finds the first `body` of the master, whatever index that has.
  below: ({ type }) => master.placeholders.find(({ info }) => info.type === type),
});

interface NotesRun {
  /**
   * In UTF-16 units, as strings count them; the offsets of marks and languages are sums of these.
   */
  readonly length: number;
  readonly marks: NotesMarkSet;
  readonly lang: string;
  readonly noProof: boolean;
}

interface NotesLine {
  readonly text: string;
  /**
   * False on the first line of a paragraph, true on one that a `br` began.
   */
  readonly followsBreak: boolean;
  readonly runs: readonly NotesRun[];
  readonly bullet: NotesBullet | null;
  /**
   * The formatting of the paragraph's end, on its last line only; null when that has no marks.
   */
  readonly endMark: NotesMarkSet | null;
}

/** The lines of one paragraph: its line breaks begin new ones. */
function readLines(paragraph: XmlNode): NotesLine[] {
  // One line is there from the start, so an empty paragraph still takes up a line of the text.
  const lines: { text: string; runs: NotesRun[] }[] = [{ text: '', runs: [] }];
  for (const node of paragraph.children) {
    // A run, a break and a run give two lines; a break at the end leaves an empty last one.
    if (node.name === 'br') lines.push({ text: '', runs: [] });
    if (node.name !== 'r' && node.name !== 'fld') continue;
    const text = textContent(child(node, 't'));
    const line = lines.at(-1)!;
    line.text += text;
    const properties = child(node, 'rPr');
    line.runs.push({
      length: text.length,
      marks: marksIn(properties),
      lang: attr(properties, 'lang'),
      noProof: booleanAttr(properties, 'noProof') === true,
    });
  }
  const endMark = marksIn(child(paragraph, 'endParaRPr'));
  return lines.map((line, index) => ({
    ...line,
    followsBreak: index > 0,
    bullet: index === 0 ? readBullet(child(paragraph, 'pPr')) : null,
    endMark: index === lines.length - 1 && Object.keys(endMark).length > 0 ? endMark : null,
  }));
}

/**
 * Only marks that are on get a key, so an object without keys means plain text; `readLines` and
 * `marksOf` count keys for that reason.
 */
function marksIn(properties: XmlNode | undefined): NotesMarkSet {
  const underline = attrIfAny(properties, 'u');
  return {
    ...(booleanAttr(properties, 'b') && { bold: true as const }),
    ...(booleanAttr(properties, 'i') && { italic: true as const }),
    ...(underline !== undefined && underline !== 'none' && { underline: true as const }),
  };
}

/**
 * A bullet character goes before numbering. Null means that the paragraph states neither of the
 * two.
 */
function readBullet(properties: XmlNode | undefined): NotesBullet | null {
  const char = attr(child(properties, 'buChar'), 'char');
  if (char !== '') return { char };
  const number = child(properties, 'buAutoNum');
  if (number === undefined) return null;
  const startAt = numberAttr(number, 'startAt');
  return { autoNum: attr(number, 'type', 'arabicPeriod'), ...(startAt !== undefined && { startAt }) };
}

/** Stretches in one language; each ends with its line. */
function languagesOf(lines: readonly NotesLine[]): NotesLanguage[] {
  const found: NotesLanguage[] = [];
  // Offset into the text as `readNotes` joins it, with one line feed between lines.
  let at = 0;
  for (const { runs } of lines) {
    for (const { length, lang, noProof } of runs) {
      const [start, end] = [at, at + length];
      // Has to move before the check below, since runs without a stretch take up room in the text
      // too.
      at = end;
      if (length === 0 || (!lang && !noProof)) continue;
      const last = found.at(-1);
      // A stretch grows only when the next run starts right at its end. Across lines the line feed
      // lies between: one that ends at 15 and one that starts at 16 stay apart. `Boolean` is
      // needed because stretches leave `noProof` out when it is off.
      if (last?.end === start && last.lang === lang && Boolean(last.noProof) === noProof)
        found[found.length - 1] = { ...last, end };
      else found.push({ start, end, lang, ...(noProof && { noProof: true as const }) });
    }
    // The line feed after the line. Without this step, each later line would be one place too
    // early.
    at++;
  }
  return found;
}

/** The formatted stretches of the whole text; neighbors that look alike are one. */
function marksOf(lines: readonly NotesLine[]): NotesMark[] {
  const marks: NotesMark[] = [];
  let at = 0;
  for (const line of lines) {
    for (const run of line.runs) {
      const end = at + run.length;
      const last = marks.at(-1);
      const same = last && sameMarks(last, run.marks) && (last.end === at || last.end === at - 1);
      if (run.length > 0 && Object.keys(run.marks).length > 0) {
        if (last && same) marks[marks.length - 1] = { ...last, end };
        else marks.push({ start: at, end, ...run.marks });
      }
      at = end;
    }
    // Counts the line feed here too, so marks and languages use the same offsets.
    at++;
  }
  return marks;
}

/**
 * A missing mark equals a missing mark. `one` may be a whole stretch, whose start and end play no
 * part.
 */
function sameMarks(one: NotesMarkSet, other: NotesMarkSet): boolean {
  return one.bold === other.bold && one.italic === other.italic && one.underline === other.underline;
}

const pageFields = new Set(['hdr', 'ftr', 'dt', 'sldNum']);

/** What a notes page or handout shows in its corners, from one of its shapes. */
export function readPageField(shape: XmlNode): NotesPageField[] {
  const type = readPlaceholder(shape)?.type;
  // The empty list makes `flatMap` in `readNotes` pass over shapes that are no page field.
  if (type === undefined || !pageFields.has(type)) return [];
  const body = child(shape, 'txBody');
  // Joined without separators, even between paragraphs. Text of spaces alone is left out of the
  // result; other text keeps its spaces.
  const text = descendants(body, 't').map(textContent).join('');
  const field = descendants(body, 'fld')[0];
  const lang = attr(child(field, 'rPr'), 'lang');
  return [
    {
      type,
      ...(text.trim() !== '' && { text }),
      ...(field && { field: attr(field, 'type') }),
      ...(lang && { lang }),
    },
  ];
}
