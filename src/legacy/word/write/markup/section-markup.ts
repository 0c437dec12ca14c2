// Pages and columns of a section, in the markup of today.
import { numberFormat } from '#legacy/word/read/number-formats.ts';
import type { NoteFormats, Section } from '#legacy/word/read/properties/section-properties.ts';
import { around, attributes, borderXml, listed, switched, valued } from './markup.ts';

/**
 * Turns the properties of a section into `w:sectPr`: page size and margins, borders, columns, and
 * the numbering of lines, pages and notes. `sectionXml` puts the pieces together, and the helpers
 * each return one finished string from the section alone, so they share no state. The old file
 * states choices as number codes, and the lists here are indexed by those codes, so the order of
 * their entries must not change.
 */
const kinds = ['continuous', 'nextColumn', 'nextPage', 'evenPage', 'oddPage'];
const CHAPTER_SEPARATORS = ['hyphen', 'period', 'colon', 'emDash', 'enDash'];
/**
 * There is no fallback here: a code above 2 gives `undefined` as the value of `numRestart`.
 */
const restarts = ['continuous', 'eachSect', 'eachPage'];
/**
 * Code 0 gives `undefined`, as does a code above 3, and then `docGrid` is left out altogether.
 */
const grids = [undefined, 'linesAndChars', 'lines', 'snapToChars'];
/**
 * Codes 0 and 2 have no entry, so they name no direction.
 */
const flows: Readonly<Record<number, string>> = { 1: 'tbRl', 3: 'btLr', 4: 'lrTbV', 5: 'tbRlV' };

/** How pages are numbered; nothing when the section says nothing of it. */
function pageNumbers(section: Section): string {
  const { pageFormat, pageRestart, pageStart, chapterLevel, chapterSeparator } = section;
  // Levels from 1 to 9 count; with 0 or 10, both the chapter's style and its separator are left
  // out.
  const hasChapter = chapterLevel >= 1 && chapterLevel <= 9;
  // Spreading `false` adds no key, so a restart at 5 with format 0 and no chapter passes on just
  // `start`. A start without `pageRestart` is ignored.
  return listed('pgNumType', {
    ...(pageFormat !== 0 && { fmt: numberFormat(pageFormat) }),
    ...(pageRestart && { start: pageStart }),
    ...(hasChapter && {
      chapStyle: chapterLevel,
      chapSep: CHAPTER_SEPARATORS[chapterSeparator] ?? 'hyphen',
    }),
  });
}

function columns(section: Section): string {
  const { columns: num, columnSpace, columnWidths, areColumnsEqual, hasLineBetween } = section;
  // With fewer than two columns the spacing isn't written either.
  if (num < 2) return '';
  // At most `num` widths are taken. When none are known, `own` is empty and the columns are
  // written as equal ones, whatever the flag says.
  const own = areColumnsEqual
    ? ''
    : columnWidths
        .slice(0, num)
        .map(({ width, space }) => listed('col', { w: width, space }))
        .join('');
  const head = attributes({
    num,
    ...(hasLineBetween && { sep: true }),
    space: columnSpace,
    ...(own && { equalWidth: false }),
  });
  return own ? `<w:cols${head}>${own}</w:cols>` : `<w:cols${head}/>`;
}

function lineNumbers({ lineNumbers: countBy, lineStart, lineDistance, lineRestart }: Section): string {
  if (countBy === 0) return '';
  // The start and the distance are passed on when above 0, the restart in every case: an unknown
  // code becomes `newPage`.
  return listed('lnNumType', {
    countBy,
    ...(lineStart > 0 && { start: lineStart }),
    ...(lineDistance > 0 && { distance: lineDistance }),
    restart: ['newPage', 'newSection', 'continuous'][lineRestart] ?? 'newPage',
  });
}

function pageBorders({ borders, borderPlace }: Section): string {
  if (!borders) return '';
  // `borderPlace` packs three values: bits 0 to 2 name the pages, bits 3 and 4 the depth, bits 5
  // to 7 what the distance is measured from. So 41 (binary 00101001) gives 1, 1 and 1:
  // `firstPage`, `back` and `page`.
  const display = ['allPages', 'firstPage', 'notFirstPage'][borderPlace & 7] ?? 'allPages';
  const offsetFrom = ((borderPlace >> 5) & 7) === 1 ? 'page' : 'text';
  const zOrder = ((borderPlace >> 3) & 3) === 1 ? 'back' : 'front';
  const edges = (['top', 'left', 'bottom', 'right'] as const)
    .map(side => borderXml(side, borders[side]))
    .join('');
  return `<w:pgBorders${attributes({ zOrder, display, offsetFrom })}>${edges}</w:pgBorders>`;
}

/** Places of notes that aren't the usual ones, by their codes. */
const footnotePlaces: Readonly<Record<number, string>> = { 1: 'pageBottom', 2: 'beneathText' };
const endnotePlaces: Readonly<Record<number, string>> = { 0: 'sectEnd', 3: 'docEnd' };

/**
 * How footnotes and endnotes are numbered, each in an element of its own: all that is stated. The document's settings
 * name the lines above notes there, too.
 */
export function noteNumbering(formats: NoteFormats, lines = { footnote: '', endnote: '' }): string {
  const { footnotePlace, footnoteFormat, footnoteStart, footnoteRestart } = formats;
  const { endnotePlace, endnoteFormat, endnoteStart, endnoteRestart } = formats;
  // Format and restart may be 0, a valid code, so they are compared with `undefined`. A start
  // below 1 is raised to 1.
  const numbering = (format?: number, start?: number, restart?: number) =>
    valued('numFmt', format === undefined ? undefined : numberFormat(format)) +
    valued('numStart', start === undefined ? undefined : Math.max(1, start)) +
    valued('numRestart', restart === undefined ? undefined : restarts[restart]);
  return [
    around(
      'footnotePr',
      valued('pos', footnotePlaces[footnotePlace ?? -1]) +
        numbering(footnoteFormat, footnoteStart, footnoteRestart) +
        lines.footnote,
    ),
    around(
      'endnotePr',
      valued('pos', endnotePlaces[endnotePlace ?? -1]) +
        numbering(endnoteFormat, endnoteStart, endnoteRestart) +
        lines.endnote,
    ),
  ].join('');
}

/** `references` are those to headers and footers. The first section's kind says nothing when it is the usual one. */
export function sectionXml(section: Section, references: string, isFirst: boolean): string {
  // An unknown code counts as `nextPage`, and so is left out for the first section, too.
  const kind = kinds[section.bkc] ?? 'nextPage';
  const { width: w, height: h, landscape, gridLine, gridLetter } = section;
  const { top, right, bottom, left, header, footer, gutter } = section;
  const grid = grids[section.grid];
  // The schema of `w:sectPr` is a sequence: references to headers and footers come first,
  // `docGrid` near the end. A new element has to go in at its own place.
  return around(
    'sectPr',
    [
      references,
      noteNumbering(section.noteFormats),
      isFirst && kind === 'nextPage' ? '' : valued('type', kind),
      listed('pgSz', { w, h, ...(landscape && { orient: 'landscape' }) }),
      listed('pgMar', { top, right, bottom, left, header, footer, gutter }),
      section.paperFirst || section.paperOther
        ? listed('paperSrc', { first: section.paperFirst, other: section.paperOther })
        : '',
      pageBorders(section),
      lineNumbers(section),
      pageNumbers(section),
      columns(section),
      section.isUnprotected ? valued('formProt', 0) : '',
      section.vAlign === 0 ? '' : valued('vAlign', ['top', 'center', 'both', 'bottom'][section.vAlign]),
      section.titlePage ? switched('titlePg', true) : '',
      valued('textDirection', flows[section.textFlow]),
      section.bidi ? switched('bidi', true) : '',
      section.rtlGutter ? switched('rtlGutter', true) : '',
      grid
        ? listed('docGrid', {
            type: grid,
            linePitch: gridLine,
            ...(gridLetter !== 0 && { charSpace: gridLetter }),
          })
        : '',
    ].join(''),
  );
}
