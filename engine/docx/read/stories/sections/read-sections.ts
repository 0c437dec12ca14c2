// The body's sections, each with its page, columns and numbering.
import { attr, attrIfAny, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { DrawnBorder } from '#docx/model/borders.ts';
import type {
  HeaderFooterSet,
  LineGrid,
  LineNumbers,
  NoteOptions,
  PageBorders,
  SectionColumns,
  StoryKind,
  WordSection,
  WordStory,
} from '#docx/model/section.ts';
import { isOff, switchOf, twips, valOf } from '#docx/read/markup.ts';
import { spacedBorder } from '#docx/read/styles/paragraph-properties.ts';
import { columnCount, columnGap, type Report, readPageSettings, sectionGutter } from './page-settings.ts';

/** Where a section ends, and its properties; the last section of a body may have none. */
export interface SectionEnd {
  /**
   * Index just past the section's last block: the next section starts at this same number. Ends of
   * 4 and 9 give blocks 0 to 3 and 4 to 8.
   */
  readonly endBlock: number;
  readonly properties: XmlNode | undefined;
}

export interface SectionHost {
  readonly report: Report;
  /**
   * A gutter at the top takes its room from the page's height, so it is left out when column gaps
   * are checked against the width.
   */
  readonly gutterAtTop: boolean;
  /** The header or footer that a relationship names. */
  readonly story: (relationshipId: string) => WordStory | undefined;
  /** The paragraph styles that number a heading level, 1 to 9. */
  readonly headingStyles: (level: number) => readonly string[];
}

/** Sections in order. A header or footer that a section doesn't name is the one before's. */
export function readSections(ends: readonly SectionEnd[], host: SectionHost): WordSection[] {
  const sections: WordSection[] = [];
  for (const { endBlock, properties } of ends) {
    // The section just pushed gives the start block as well as the headers and footers to inherit,
    // so the ends have to come in document order.
    const before = sections.at(-1);
    sections.push({
      startBlock: before?.endBlock ?? 0,
      endBlock,
      ...sectionProperties(properties, host),
      headers: storySet(properties, 'headerReference', before?.headers, host),
      footers: storySet(properties, 'footerReference', before?.footers, host),
    });
  }
  return sections;
}

/**
 * Inherits by kind: a section that names just a `first` header keeps the `default` and `even` ones
 * from before. Each set already holds what came down to it, so looking one section back is enough.
 */
function storySet(
  properties: XmlNode | undefined,
  name: string,
  inherited: HeaderFooterSet | undefined,
  host: SectionHost,
): HeaderFooterSet {
  const own: { [kind in StoryKind]?: WordStory } = {};
  for (const reference of children(properties, name)) {
    const kind = attr(reference, 'type', 'default');
    const story = host.story(attr(reference, 'id'));
    // A relationship that leads to no story, or an unknown type, leaves the inherited story in
    // place. Of two references of one kind the later wins.
    if (story && (kind === 'default' || kind === 'first' || kind === 'even')) own[kind] = story;
  }
  return { ...inherited, ...own };
}

type OwnProperties = Omit<WordSection, 'startBlock' | 'endBlock' | 'headers' | 'footers'>;

/**
 * The order matters: the gutter is checked against the page's text area, and the column gaps
 * against what the gutter leaves. A 612-point page with 72-point margins has 468 points of width;
 * a side gutter of 36 leaves 432. Optional fields with nothing to say are left out rather than set
 * to undefined.
 */
function sectionProperties(properties: XmlNode | undefined, host: SectionHost): OwnProperties {
  const page = readPageSettings(properties, host.report);
  const gutter = sectionGutter(properties, page, host.gutterAtTop, host.report);
  const cols = child(properties, 'cols');
  const gap = columnGap(cols, page, host.gutterAtTop ? 0 : gutter, host.report);
  const columns = sectionColumns(cols, gap);
  const numbers = child(properties, 'pgNumType');
  const format = attrIfAny(numbers, 'fmt');
  // Tested against undefined below, because 0 is a number that pages can start from. A `chapStyle`
  // of 0, in contrast, adds no chapter.
  const start = numberAttr(numbers, 'start');
  const chapter = numberAttr(numbers, 'chapStyle');
  const align = valOf(properties, 'vAlign');
  const direction = valOf(properties, 'textDirection');
  const borders = pageBorders(child(properties, 'pgBorders'));
  const lines = lineNumbers(child(properties, 'lnNumType'));
  const grid = lineGrid(child(properties, 'docGrid'));
  const footnotes = noteOptions(child(properties, 'footnotePr'));
  const endnotes = noteOptions(child(properties, 'endnotePr'));
  // Values from 1 to 12 are passed on; 0, a missing element and larger values leave the field out.
  const noteColumns = numberAttr(child(properties, 'footnoteColumns'), 'val', 0);
  return {
    page,
    breakType: valOf(properties, 'type') ?? 'nextPage',
    ...(columns && { columns }),
    ...(switchOf(properties, 'bidi') && { bidi: true }),
    ...(borders && { pageBorders: borders }),
    ...(gutter > 0 && { gutter, ...(host.gutterAtTop && { gutterAtTop: true }) }),
    ...(switchOf(properties, 'rtlGutter') && { rtlGutter: true }),
    ...(format && { pageNumberFormat: format }),
    ...(start !== undefined && { pageNumberStart: start }),
    ...(chapter && {
      pageNumberChapter: {
        level: chapter,
        styleIds: host.headingStyles(chapter),
        separator: CHAPTER_SEPARATORS[attr(numbers, 'chapSep', 'hyphen')] ?? '-',
      },
    }),
    ...(switchOf(properties, 'titlePg') && { titlePage: true }),
    ...((align === 'center' || align === 'both' || align === 'bottom') && { verticalAlign: align }),
    ...(direction && direction !== 'lrTb' && { textDirection: direction }),
    ...(lines && { lineNumbers: lines }),
    ...(grid && { grid }),
    ...(footnotes && { footnotes }),
    ...(endnotes && { endnotes }),
    ...(noteColumns > 0 && noteColumns <= 12 && { footnoteColumns: noteColumns }),
    ...(switchOf(properties, 'noEndnote') && { suppressEndnotes: true }),
  };
}

/**
 * A name that isn't here falls back to the hyphen, and so does a missing one.
 */
const CHAPTER_SEPARATORS: Readonly<Record<string, string>> = {
  hyphen: '-',
  period: '.',
  colon: ':',
  emDash: '—',
  enDash: '–',
};

function sectionColumns(cols: XmlNode | undefined, gap: number): SectionColumns | undefined {
  const count = columnCount(cols);
  const separator = attrIfAny(cols, 'sep');
  const own = children(cols, 'col').slice(0, count);
  // Own widths apply when there is a `col` for each column and `equalWidth` is off. With `num` 3
  // and two `col` elements, the three columns are equal and `gap` apart. With three, the last
  // one's space is dropped, as three columns have two gaps.
  const unequal = own.length === count && isOff(attrIfAny(cols, 'equalWidth'));
  // A single column needs no record, even if a `col` gives it a width.
  if (count === 1) return undefined;
  return {
    count,
    gap,
    ...(separator !== undefined && !isOff(separator) && { separator: true }),
    ...(unequal && {
      widths: own.map(column => twips(column, 'w') ?? 0),
      gaps: own.slice(0, -1).map(column => twips(column, 'space') ?? 0),
    }),
  };
}

const SIDES = ['top', 'right', 'bottom', 'left'] as const;

function pageBorders(node: XmlNode | undefined): PageBorders | undefined {
  if (node === undefined) return undefined;
  const borders: { -readonly [side in (typeof SIDES)[number]]?: DrawnBorder } = {};
  for (const side of SIDES) {
    const border = spacedBorder(child(node, side));
    // A border of kind `none` is left out here, while paragraphs keep it: page borders inherit
    // nothing that it would have to cover.
    if (border && border.kind === undefined) borders[side] = border;
  }
  // An element without a drawn side counts as no borders at all, whatever its display or offset
  // says.
  if (Object.keys(borders).length === 0) return undefined;
  const display = attr(node, 'display');
  return {
    offsetFrom: attr(node, 'offsetFrom') === 'page' ? 'page' : 'text',
    ...borders,
    ...((display === 'firstPage' || display === 'notFirstPage') && { display }),
    ...(attr(node, 'zOrder') === 'back' && { behind: true }),
  };
}

function lineNumbers(node: XmlNode | undefined): LineNumbers | undefined {
  // A missing element or count reads as 0, which means no line numbers; a negative count means the
  // same.
  const countBy = numberAttr(node, 'countBy', 0);
  if (countBy <= 0) return undefined;
  const restart = attr(node, 'restart');
  const distance = twips(node, 'distance');
  // An unknown or missing `restart` becomes `newPage`, and a missing `start` becomes 1.
  return {
    countBy,
    start: numberAttr(node, 'start', 1),
    ...(distance !== undefined && { distance }),
    restart: restart === 'newSection' || restart === 'continuous' ? restart : 'newPage',
  };
}

function lineGrid(node: XmlNode | undefined): LineGrid | undefined {
  const type = attr(node, 'type');
  // Without one of these types there is no grid, even if the element gives a pitch.
  if (type !== 'lines' && type !== 'linesAndChars' && type !== 'snapToChars') return undefined;
  const pitch = twips(node, 'linePitch');
  // Stored in 4096ths of a point, with a sign: 2048 gives 0.5 and -4096 gives -1. A result of 0 is
  // left out.
  const space = numberAttr(node, 'charSpace', 0) / 4096;
  return { type, ...(pitch && { linePitch: pitch }), ...(space !== 0 && { characterSpace: space }) };
}

/** How notes are placed and numbered, from a section's or the document's settings. */
export function noteOptions(node: XmlNode | undefined): NoteOptions | undefined {
  if (node === undefined) return undefined;
  const position = valOf(node, 'pos');
  const format = valOf(node, 'numFmt');
  const restart = valOf(node, 'numRestart');
  // A start of 0 is kept. `labelsOf` takes 1 off before it counts, so the first note then gets the
  // number 0.
  const start = numberAttr(child(node, 'numStart'), 'val');
  // Options that aren't given must be absent, not present as undefined: callers spread a section's
  // over the document's, and an undefined `format` would wipe out the one from the settings.
  const options: NoteOptions = {
    ...(position && { position }),
    ...(format && { format }),
    ...(start !== undefined && { start }),
    ...(restart && { restart }),
  };
  // Undefined for an element that holds none of these, which lets a section leave the field out.
  // Spreading it adds nothing, so callers need no check.
  return Object.keys(options).length > 0 ? options : undefined;
}
