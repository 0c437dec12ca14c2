// Writes the entries of a table of contents anew, from the headings as they are now.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import { escapeText } from '#core/xml/entities.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { NodePosition, NodeSelection, WordPosition } from '#docx/edit/document/positions.ts';
import { textBody } from '#docx/edit/document/text-body.ts';
import { styleLook, stylesOf } from '#docx/edit/format/inherited-look.ts';
import { Bookmarks } from '#docx/edit/references/bookmarks.ts';
import { bibliographyEntries, bibliographyHangs } from '#docx/edit/references/citations/citations.ts';
import { behindBreaks } from '#docx/edit/references/results/behind-breaks.ts';
import { putSection } from '#docx/edit/sections/breaks.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { ensureStyle } from '#docx/edit/styles/ensure-style.ts';
import { textWidthAt } from '#docx/edit/tables/grid/text-width.ts';
import { markBlockInserted } from '#docx/edit/tables/tracking/tracked-parts.ts';
import { paragraphText } from '#docx/edit/text/inline-items.ts';
import { textNodes } from '#docx/edit/text/run-text.ts';
import { argument, fieldTokens, hasSwitch } from '#docx/read/fields/field-code.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { type ContentsEntry, contentsEntries, listsCaptions } from './contents-entries.ts';
import { dropEntryMarks } from './entry-marks.ts';
import { type ContentsTable, contentsTables, contentsToUpdate } from './find-contents.ts';
import { unnumberedLevels } from './heading-levels.ts';
import { columnsOf, columnWidth, tableSections } from './index-columns.ts';
import { authorityLines, indexLines, type MarkedLine, type PageOf } from './marked-entries.ts';
import { placeTable } from './place-table.ts';
import { holdsText, isInsertion, placeIn, replaces } from './text-beside.ts';

/** The tables that the selection touches, or all of them where it touches none. */
export const updateContents =
  (pageOf: PageOf): WordCommand =>
  edit =>
    rewriteAll(edit, contentsToUpdate(edit.document, edit.selection), pageOf);

/** The same for those whose page numbers are plain text, once the tables have moved what they list. */
export const updateMarked =
  (pageOf: PageOf): WordCommand =>
  edit => {
    const tables = contentsToUpdate(edit.document, edit.selection).filter(({ kind }) => kind !== 'TOC');
    return rewriteAll(edit, tables, pageOf);
  };

/** Bibliographies alone, such as for another style. */
export const updateBibliographies: WordCommand = edit => {
  const tables = contentsTables(edit.document).filter(({ kind }) => kind === 'BIBLIOGRAPHY');
  return rewriteAll(edit, tables, () => undefined);
};

/** Whether bibliographies say what an update would write: nobody has put a word of theirs in. */
export function areBibliographiesAsWritten(document: WordEditingDocument): boolean {
  const text = textBody(document);
  const tables = contentsTables(text).filter(({ kind }) => kind === 'BIBLIOGRAPHY');
  return (
    tables.length > 0 &&
    tables.every(table => {
      const lines = markedLines(text, table, () => undefined);
      const written = lines.map(({ pieces }) => pieces.map(piece => piece.text).join(''));
      const own = text.paragraphs.slice(table.first, table.last + 1).map(paragraph => paragraph.text);
      const expected = written.length > 0 ? written : [emptyTexts.BIBLIOGRAPHY];
      return own.filter(line => line !== '').join('\n') === expected.join('\n');
    })
  );
}

/** What was selected stays so, however long the tables in it have become. */
function rewriteAll(
  edit: WordEdit,
  tables: readonly ContentsTable[],
  pageOf: PageOf,
): NodeSelection | undefined {
  if (tables.length === 0) return undefined;
  // Headings get their names first: some stand beside the ends of tables, which are written anew.
  const headings = new Map(
    tables
      .filter(({ kind }) => kind === 'TOC')
      .toReversed()
      .map(table => [table, headingsOf(edit, table, tables)] as const),
  );
  const lines = new Map<ContentsTable, readonly LosslessNode[]>();
  const parted = new Map<LosslessNode, LosslessNode>();
  const sections = new Map<LosslessNode, LosslessNode>();
  // From the last one on, so that the others keep their places.
  for (const table of outermost(tables).toReversed())
    lines.set(table, rewrite(edit, table, headings.get(table) ?? [], pageOf, parted, sections));
  const follow = ({ paragraph, offset }: WordPosition): NodePosition => {
    const { node } = edit.document.paragraph(paragraph)!;
    const table = [...lines.keys()].findLast(({ first, last }) => first <= paragraph && paragraph <= last);
    if (!table) return { paragraph: edit.current(node), offset };
    const own = lines.get(table)!;
    const line =
      paragraph === table.last ? own.at(-1)! : own[Math.min(paragraph - table.first, own.length - 1)]!;
    return { paragraph: line, offset: Math.min(offset, paragraphText(line).length) };
  };
  return { anchor: follow(edit.selection.anchor), focus: follow(edit.selection.focus) };
}

/** What stands within another table goes with its old text. */
const outermost = (tables: readonly ContentsTable[]): readonly ContentsTable[] =>
  tables.filter(table => !tables.some(({ first, last }) => first < table.first && table.last < last));

interface NamedHeading extends ContentsEntry {
  readonly bookmark?: string;
}

/** What a table of contents lists, each with the name that leads there; nothing of what other tables replace. */
function headingsOf(
  edit: WordEdit,
  table: ContentsTable,
  tables: readonly ContentsTable[],
): readonly NamedHeading[] {
  const { document } = edit;
  const text = textBody(document);
  const bookmarks = new Bookmarks(edit, text);
  const isGone = ({ paragraph }: ContentsEntry) =>
    text === document && tables.some(other => other !== table && replaces(document, other, paragraph));
  const headings = contentsEntries(text, listed(document, table))
    .filter(entry => !isGone(entry))
    .map(entry => {
      const bookmark = bookmarks.at(entry.paragraph);
      return { ...entry, ...(bookmark && { bookmark }) };
    });
  dropEntryMarks(edit, table, new Set(headings.flatMap(({ bookmark }) => bookmark ?? [])));
  return headings;
}

/**
 * Answers the paragraphs that stand in the table's place now. A table may begin in the paragraph in which another one ends:
 * `parted` has what is left of such paragraphs for the tables before.
 */
function rewrite(
  edit: WordEdit,
  table: ContentsTable,
  headings: readonly NamedHeading[],
  pageOf: PageOf,
  parted: Map<LosslessNode, LosslessNode>,
  sections: Map<LosslessNode, LosslessNode>,
): readonly LosslessNode[] {
  const { document, prefix } = edit;
  const stored = document.paragraphs.slice(table.first, table.last + 1).map(({ node }) => node);
  const paragraphs = stored.map(node => parted.get(node) ?? edit.current(node));
  const [start, end] = [paragraphs[0]!, paragraphs.at(-1)!].map(withMarksApart) as [
    LosslessNode,
    LosslessNode,
  ];
  const [begin, separate] = [placeIn(start, table.begin), placeIn(start, table.separate)];
  const isPlain = document.parentOf(table.last) === document.parentOf(table.first);
  if (!isPlain || begin < 0 || separate < 0 || placeIn(end, table.end) < 0)
    throw new UserFacingError(tr('This table of contents is stored in a way that can’t be updated.'));
  const opening = together(start.children.slice(begin, separate + 1));
  const looks = new EntryLooks(edit, paragraphs, columnsOf(table), table.first);
  const entries =
    table.kind === 'TOC'
      ? contents(edit, table, headings, pageOf, looks)
      : marked(edit, table, pageOf, looks);
  if (entries.length === 0) entries.push(create(`${prefix}:p`, {}, [emptyNote(prefix, table)]));
  const { before, own } = tableSections(edit, table, paragraphs.slice(0, -1), sections);
  if (own) putSection(propertiesOf(entries.at(-1)!, prefix), own);
  if (before) entries.unshift(create(`${prefix}:p`));
  const text = entries[0]!;
  if (before) putSection(propertiesOf(text, prefix), before);
  const behindProperties = first(text, 'pPr') ? 1 : 0;
  opened(text).children.splice(behindProperties, 0, ...opening);
  const insertion = start.children[begin]!;
  // Whoever rejects a table that was put in gets rid of its entries, too.
  if (isInsertion(insertion)) {
    const [author = '', date] = [attribute(insertion, 'author'), attribute(insertion, 'date')];
    for (const entry of entries) markBlockInserted(edit, entry, { author, ...(date && { date }) });
  }
  const written = edit.open(document.pathOf(table.first).slice(0, -1));
  const placeOf = (node: LosslessNode) =>
    written.children.indexOf(written.children.includes(node) ? node : edit.current(node));
  const [from, to] = [placeOf(paragraphs[0]!), placeOf(paragraphs.at(-1)!)];
  const above = textBefore(start, begin);
  if (above[0]) parted.set(stored[0]!, above[0]);
  const last = closing(end, placeIn(end, table.end), prefix);
  // The record of a table in one paragraph goes on in two.
  if (paragraphs.length === 1)
    for (const record of elements(last, 'ins'))
      setAttribute(record, attributeName(record, 'id')!, edit.nextId());
  const lines = [...above, ...entries, last];
  written.children.splice(from, to - from + 1, ...lines);
  return lines;
}

function propertiesOf(paragraph: LosslessNode, prefix: string): LosslessNode {
  const known = first(paragraph, 'pPr');
  if (known) return known;
  const properties = create(`${prefix}:pPr`);
  opened(paragraph).children.unshift(properties);
  return properties;
}

/** What somebody has put in while changes are tracked, each run in a record of its own: so a field's marks can be parted. */
const withMarksApart = (paragraph: LosslessNode): LosslessNode =>
  paragraph.children.some(each => isInsertion(each) && walk(each, 'fldChar').length > 0)
    ? {
        ...paragraph,
        children: paragraph.children.flatMap((each): readonly (LosslessNode | string)[] =>
          isInsertion(each) ? elements(each).map(run => ({ ...each, children: [run] })) : [each],
        ),
      }
    : paragraph;

/** Copies in which neighboring runs of one record share it again. */
function together(nodes: readonly (LosslessNode | string)[]): LosslessNode[] {
  const joined: LosslessNode[] = [];
  for (const each of nodes) {
    if (typeof each === 'string') continue;
    const last = joined.at(-1);
    const copy = cloneTree(each);
    if (last && isInsertion(last) && isInsertion(copy) && last.open === copy.open)
      last.children.push(...copy.children);
    else joined.push(copy);
  }
  return joined;
}

/** A table in a text box or a header lists what stands in the text, and has no place there itself. */
const listed = (document: WordEditingDocument, table: ContentsTable): ContentsTable =>
  textBody(document) === document ? table : { ...table, first: -1, last: -1 };

function contents(
  edit: WordEdit,
  table: ContentsTable,
  headings: readonly NamedHeading[],
  pageOf: PageOf,
  looks: EntryLooks,
): LosslessNode[] {
  const text = textBody(edit.document);
  for (const { level, label = '' } of headings) looks.makeRoom(styleFor(level), label);
  return headings.map(entry => {
    const page = pageOf(entry.paragraph, behindBreaks(text, entry.paragraph), text);
    return entryOf(edit, table, entry, page ?? '', looks);
  });
}

function marked(edit: WordEdit, table: ContentsTable, pageOf: PageOf, looks: EntryLooks): LosslessNode[] {
  const { document, prefix } = edit;
  const hangs = table.kind === 'BIBLIOGRAPHY' && bibliographyHangs(document);
  return markedLines(document, table, pageOf).map(({ style, pieces }) => {
    const runs = pieces.map(({ text, bold, italic }) => {
      const look = [...(bold ? ['b', 'bCs'] : []), ...(italic ? ['i', 'iCs'] : [])];
      const properties = look.map(each => create(`${prefix}:${each}`));
      return create(`${prefix}:r`, {}, [
        ...(look.length > 0 ? [create(`${prefix}:rPr`, {}, properties)] : []),
        ...textNodes(prefix, text),
      ]);
    });
    const hasPage = style === 'TableofAuthorities' || /\t\d/.test(pieces.map(({ text }) => text).join(''));
    const properties = looks.of(style, hasPage);
    if (hangs && !first(properties, 'ind'))
      setProperty(properties, `${prefix}:ind`, { [`${prefix}:left`]: 720, [`${prefix}:hanging`]: 720 });
    return create(`${prefix}:p`, {}, [properties, ...runs]);
  });
}

/** What an index, a table of authorities or a bibliography says. */
export function markedLines(
  document: WordEditingDocument,
  { kind, code }: ContentsTable,
  pageOf: PageOf,
): readonly MarkedLine[] {
  if (kind === 'BIBLIOGRAPHY')
    return bibliographyEntries(document, code).map(pieces => ({ style: 'Bibliography', pieces }));
  const collect = kind === 'INDEX' ? indexLines : authorityLines;
  const text = textBody(document);
  const pageIn: PageOf = (paragraph, offset) => pageOf(paragraph, offset, text);
  return collect(text, code, pageIn, document.model.defaultLanguage);
}

const emptyTexts: Readonly<Record<ContentsTable['kind'], string>> = {
  TOC: tr('No headings were found.'),
  INDEX: tr('No index entries found.'),
  TOA: tr('No table of authorities entries found.'),
  BIBLIOGRAPHY: tr('There are no sources in the current document.'),
};

const emptyNote = (prefix: string, { kind, code }: ContentsTable) =>
  create(
    `${prefix}:r`,
    {},
    textNodes(
      prefix,
      kind === 'TOC' && listsCaptions(code) ? tr('No captions were found.') : emptyTexts[kind],
    ),
  );

/** What stands in front of the table, in the same paragraph, stays in one of its own: text, or the end of another table. */
function textBefore(start: LosslessNode, begin: number): LosslessNode[] {
  const before = start.children.slice(0, begin);
  const stays = (each: LosslessNode | string) =>
    typeof each !== 'string' && (holdsText(each) || walk(each, 'fldChar').length > 0);
  return before.some(stays) ? [{ ...start, children: before }] : [];
}

/** The field ends in a paragraph of its own, with the text that stood behind it. */
function closing(end: LosslessNode, at: number, prefix: string): LosslessNode {
  const behind = together(end.children.slice(at));
  const isAlone = !end.children.slice(0, at).some(each => typeof each !== 'string' && holdsText(each));
  const stored = first(end, 'pPr');
  const section = first(stored, 'sectPr');
  const kept = isAlone || !section ? isAlone && stored : create(`${prefix}:pPr`, {}, [section]);
  return create(`${prefix}:p`, {}, [...(kept ? [cloneTree(kept)] : []), ...behind]);
}

/** A section ends once, not with each entry that looks like its last paragraph. */
function withoutSection(properties: LosslessNode): LosslessNode {
  const copy = cloneTree(properties);
  removeChildren(copy, 'sectPr');
  return copy;
}

const styleFor = (level: number) => (level === 0 ? 'TableofFigures' : `TOC${level}`);

/** About as wide as a figure of an entry's number, in twips; stops stand at multiples of the usual indent. */
const figureWidth = 120;
/** No number is narrower: it may be in small letters, and have full stops. */
const narrowFigure = 70;
const usualStep = 220;

/** Entries look as those of their level did; new levels have the styles that are meant for them. */
class EntryLooks {
  readonly #edit: WordEdit;
  readonly #properties = new Map<string, LosslessNode>();
  /** The stops between numbers and texts; entries without a number have none. */
  readonly #numberStops = new Map<string, readonly LosslessNode[]>();
  readonly #lengths = new Map<string, number[]>();
  readonly #width: number;

  constructor(edit: WordEdit, paragraphs: readonly LosslessNode[], columns: number, at: number) {
    this.#edit = edit;
    const width = textWidthAt(edit.document, at);
    this.#width = Math.round(columnWidth(width, columns) * 20);
    for (const paragraph of paragraphs) {
      const properties = first(paragraph, 'pPr');
      const style = attribute(first(properties, 'pStyle'), 'val');
      if (!properties || !style) continue;
      if (!this.#properties.has(style)) this.#properties.set(style, withoutSection(properties));
      const isNumbered = paragraphText(paragraph).split('\t').length > 2;
      const stops = elements(first(properties, 'tabs') ?? properties, 'tab').filter(isNumberStop);
      if (isNumbered && stops.length > 0 && !this.#numberStops.has(style))
        this.#numberStops.set(style, stops);
    }
  }

  /** A number that an entry of this style has. */
  makeRoom(builtIn: string, number: string): void {
    if (number !== '') this.#lengths.set(builtIn, [...(this.#lengths.get(builtIn) ?? []), number.length]);
  }

  /** The texts of all stand behind the longest number; one that is far longer, such as "Appendix A", moves its own. */
  #roomFor(builtIn: string, number: string): number {
    const lengths = (this.#lengths.get(builtIn) ?? []).toSorted((one, other) => one - other);
    const usual = lengths[Math.floor(lengths.length / 2)] ?? 0;
    const isUsual = (length: number) => length <= 2 * usual + 2;
    return isUsual(number.length) ? (lengths.findLast(isUsual) ?? 0) : number.length;
  }

  /** `builtIn` is the usual id of the style. A page number stands at the right. */
  of(builtIn: string, hasPage = true, number = ''): LosslessNode {
    const { prefix } = this.#edit;
    const style = ensureStyle(this.#edit, builtIn) ?? builtIn;
    const known = this.#properties.get(style);
    const properties = known ? cloneTree(known) : create(`${prefix}:pPr`);
    setProperty(properties, `${prefix}:pStyle`, { [`${prefix}:val`]: style });
    const own = elements(first(properties, 'tabs') ?? create('none'), 'tab').filter(
      tab => !isNumberStop(tab),
    );
    // The text may have another width now; what leads there stays. Programs differ by half a point.
    const edge = own.findLast(tab => attribute(tab, 'val') === 'right');
    if (edge && hasPage && Math.abs(Number(attribute(edge, 'pos')) - this.#width) > 10)
      setAttribute(edge, attributeName(edge, 'pos') ?? `${prefix}:pos`, String(this.#width));
    const page = { [`${prefix}:val`]: 'right', [`${prefix}:leader`]: 'dot', [`${prefix}:pos`]: this.#width };
    const stops = [
      ...(number !== '' ? this.#stopsOf(style, builtIn, number) : []),
      ...(own.length > 0 || !hasPage ? own : [create(`${prefix}:tab`, page)]),
    ];
    if (stops.length > 0) opened(ensure(properties, `${prefix}:tabs`)).children = stops;
    else removeChildren(properties, 'tabs');
    return properties;
  }

  #stopsOf(style: string, builtIn: string, number: string): readonly LosslessNode[] {
    const { document, prefix } = this.#edit;
    const { left, tabs } = styleLook(stylesOf(document.model), style).style;
    const level = Number(/\d$/.exec(builtIn)?.[0] ?? 1);
    const from = left * 20 || (level - 1) * usualStep;
    const longest = this.#roomFor(builtIn, number);
    // Behind a number that reaches beyond its stop, the text would go to that of the page.
    const isBeyond = (stop: number) => stop < from + longest * narrowFigure;
    const known = this.#numberStops.get(style);
    if (known && !known.every(tab => isBeyond(Number(attribute(tab, 'pos'))))) return known.map(cloneTree);
    const own = tabs.filter(({ alignment }) => alignment === 'left');
    if (own.length > 0 && !own.every(({ position }) => isBeyond(position * 20))) return [];
    const room = Math.max(longest * figureWidth, 2 * usualStep - 60);
    const position = Math.ceil((from + room) / usualStep) * usualStep;
    return [create(`${prefix}:tab`, { [`${prefix}:val`]: 'left', [`${prefix}:pos`]: position })];
  }
}

const isNumberStop = (tab: LosslessNode): boolean => /^(?:left|start|num)$/.test(attribute(tab, 'val') ?? '');

function entryOf(
  edit: WordEdit,
  { code }: ContentsTable,
  heading: NamedHeading,
  page: string,
  looks: EntryLooks,
): LosslessNode {
  const { prefix } = edit;
  const args = fieldTokens(code);
  const name = (local: string) => `${prefix}:${local}`;
  const run = (...children: LosslessNode[]) => create(name('r'), {}, children);
  const mark = (type: string) => run(create(name('fldChar'), { [name('fldCharType')]: type }));
  const { bookmark } = heading;
  const instruction = (target: string) =>
    create(name('instrText'), { 'xml:space': 'preserve' }, [escapeText(` PAGEREF ${target} \\h `)]);
  const label = heading.label ? [run(...textNodes(prefix, `${heading.label}\t`))] : [];
  const shown = run(...textNodes(prefix, page));
  const number = bookmark
    ? [mark('begin'), run(instruction(bookmark)), mark('separate'), shown, mark('end')]
    : [shown];
  const separator = argument(code, 'p') ?? '\t';
  const between = textNodes(prefix, separator + (heading.before ?? '')).map(each => run(each));
  const content = [
    ...label,
    ...heading.pieces.map(({ text, look, equation }) => {
      if (equation) return cloneTree(equation);
      const properties = look.length > 0 ? [create(name('rPr'), {}, look.map(cloneTree))] : [];
      return run(...properties, ...textNodes(prefix, text));
    }),
    ...(unnumberedLevels(code)(heading.level) ? [] : [...between, ...number]),
  ];
  const link = (anchor: string) =>
    create(name('hyperlink'), { [name('anchor')]: anchor, [name('history')]: 1 }, content);
  return create(name('p'), {}, [
    looks.of(styleFor(heading.level), true, heading.label),
    ...(bookmark && hasSwitch(args, 'h') ? [link(bookmark)] : content),
  ]);
}

/** The field of a table without entries, in a paragraph of its own. */
export function emptyTable(instruction: string, prefix: string): LosslessNode {
  const run = (child: LosslessNode) => create(`${prefix}:r`, {}, [child]);
  const mark = (type: string) => run(create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type }));
  const code = create(`${prefix}:instrText`, { 'xml:space': 'preserve' }, [escapeText(` ${instruction} `)]);
  return create(`${prefix}:p`, {}, [mark('begin'), run(code), mark('separate'), mark('end')]);
}

/** Tables that fields' codes describe, at the caret; their entries come with an update. */
export const insertTable =
  (...instructions: readonly string[]): WordCommand =>
  edit => {
    const tables = instructions.map(each => emptyTable(each, edit.prefix));
    placeTable(edit, ...tables);
    const [anchor, focus] = [tables[0]!, tables.at(-1)!].map(paragraph => ({ paragraph, offset: 0 }));
    return { anchor: anchor!, focus: focus! };
  };

/** A table with entries of the first three levels. */
export const insertContents: WordCommand = insertTable('TOC \\o "1-3" \\h \\z \\u');
