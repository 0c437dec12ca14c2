// Captions, and the tables that are made of headings, captions and marks.
import { isCaret, ordered, type WordPosition } from '#docx/edit/document/positions.ts';
import type { WordEditRecord } from '#docx/edit/records/edit-kinds.ts';
import { bookmarkNames } from '#docx/edit/references/bookmarks.ts';
import { captionHeight } from '#docx/edit/references/captions/insert-caption.ts';
import { listsCaptions } from '#docx/edit/references/contents/contents-entries.ts';
import {
  type ContentsTable,
  contentsIn,
  setTableCode,
} from '#docx/edit/references/contents/find-contents.ts';
import { authorityCategories, categoryNames } from '#docx/edit/references/contents/marked-entries.ts';
import { refreshPages } from '#docx/edit/references/contents/refresh-pages.ts';
import { leaderOf, setLeader } from '#docx/edit/references/contents/table-leader.ts';
import { insertTable, updateContents, updateMarked } from '#docx/edit/references/contents/update-contents.ts';
import { type CaptionNumbering, captionsOf, labelOf } from '#docx/edit/references/listed/captions.ts';
import { chapterAt } from '#docx/edit/references/listed/chapters.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { OBJECT_CHARACTER } from '#docx/model/run.ts';
import { argument, fieldTokens, hasSwitch, otherSwitches } from '#docx/read/fields/field-code.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField, FormValues } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { editable } from '#pages/word/commands/command-list.ts';
import { openContents, pageLeaders, usualContents } from '#pages/word/dialogs/contents-dialog.ts';
import { ownPlace } from '#pages/word/objects/place-in-text.ts';
import { selectingNew } from '#pages/word/objects/put-objects.ts';
import { writeInShape } from '#pages/word/objects/write-in-shape.ts';
import type { WordWriting } from '#pages/word/word-writing.ts';
import { tr } from '#types/tr.ts';
import { fieldValues } from './field-values.ts';

/** A longer table moves the text behind it to other pages, so their numbers come last. All is one step. */
export function updateTables(view: WordWriting, name: string): void {
  // The same name that addTable uses, so when it calls this function the updates fall into its
  // step.
  const step = { joins: 'contents' };
  // A function and not a value: each pass lays out the pages anew and so sees what the pass before
  // it has moved.
  const pageOf = () => fieldValues(view).pageOf;
  // If the entries could not be updated, the two passes behind this one are left out as well.
  if (!view.editOnce(name, updateContents(pageOf()), step)) return;
  view.editOnce(name, refreshPages(pageOf()), step);
  view.editOnce(name, updateMarked(pageOf()), step);
}

/** The table at the caret that is like one with this code. */
function likeTableAt(view: WordWriting, code: string): ContentsTable | undefined {
  // Compares the first word of the code without regard to case, and whether the table lists
  // captions. The second part is needed because a table of contents and a table of figures both
  // begin with TOC, and one must not replace the other.
  const kindOf = (each: string) => `${/^\s*\w+/.exec(each)?.[0].trim().toUpperCase()} ${listsCaptions(each)}`;
  return contentsIn(view.session.document, view.selection).find(table => kindOf(table.code) === kindOf(code));
}

/**
 * Tables that fields' codes describe, with their entries: new ones below each other, or one in the place of that at the
 * caret.
 */
export function addTable(
  view: WordWriting,
  name: string,
  codes: readonly string[],
  insert: WordCommand = insertTable(...codes),
  finish?: WordCommand,
): void {
  view.session.closeStep();
  // Only a single code can take the place of a table that is there. Several codes are always
  // inserted as new tables.
  const known = codes.length === 1 ? likeTableAt(view, codes[0]!) : undefined;
  view.editOnce(name, known ? setTableCode(known, codes[0]!) : insert, { joins: 'contents' });
  updateTables(view, name);
  // Runs when the table and its entries are in place, and still within the same step.
  if (finish) view.editOnce(name, finish, { joins: 'contents' });
  view.session.closeStep();
  // After several tables the selection shrinks to a caret at its focus, so that what is typed next
  // does not replace them.
  if (codes.length > 1) view.select({ ...view.selection, anchor: view.selection.focus });
}

const text = (id: string, label: string, value = ''): FormField => ({
  id,
  label,
  kind: 'text',
  value,
  optional: true,
});
const on = (id: string, label: string, value = true): FormField => ({ id, label, kind: 'switch', value });
/**
 * Without a value the first choice is the chosen one, so the list must not be empty.
 */
const choice = (
  id: string,
  label: string,
  list: readonly (readonly [value: string, label: string])[],
  value = list[0]![0],
): FormField => ({
  id,
  label,
  kind: 'choice',
  value,
  choices: list.map(([value, shown]) => ({ value, label: shown })),
});

/** Those that are usual, and those of the document. */
function labels({ session: { document } }: WordWriting): readonly (readonly [string, string])[] {
  const usual = [tr('Figure'), tr('Table'), tr('Equation')];
  // The set drops labels that are there twice and keeps the order, so the usual ones come first
  // and the result is never empty. Others read its first entry without a check.
  const all = new Set([...usual, ...captionsOf(document).map(({ label }) => label)]);
  return [...all].map(label => [label, label] as const);
}

const numberings = [
  ['ARABIC', '1, 2, 3'],
  ['alphabetic', 'a, b, c'],
  ['ALPHABETIC', 'A, B, C'],
  ['roman', 'i, ii, iii'],
  ['ROMAN', 'I, II, III'],
] as const;

/**
 * The separator in use is added so that the form can show it. With “/” there are six choices, the
 * last shown as 1/1; with “-” the set leaves five.
 */
const separators = (used: string) =>
  [...new Set(['-', '.', ':', '—', '–', used])].map(each => [each, `1${each}1`] as const);

/** The labels with the number that a caption gets here, when it is numbered as the last one is. */
function comingCaptions(
  view: WordWriting,
  numbering: CaptionNumbering | undefined,
): readonly (readonly [string, string])[] {
  const { objects, selection, session } = view;
  // A selected object counts from the paragraph it belongs to, which need not be the one with the
  // caret.
  const here = objects.place?.paragraph ?? selection.focus.paragraph;
  const { chapter: level, separator = '-' } = numbering ?? {};
  // Captions are counted within a chapter only if the last caption was numbered that way;
  // otherwise, or if no chapter is found, counting starts at paragraph 0.
  const chapter = level === undefined ? undefined : chapterAt(session.document, here, level);
  const from = chapter?.from ?? 0;
  const before = captionsOf(session.document).filter(
    ({ paragraph }) => paragraph < here && paragraph >= from,
  );
  return labels(view).map(([label]) => {
    // Each label counts for itself. If chapter 2 starts at paragraph 40, the caret is in 60 and
    // figures have captions in 12, 45 and 52, the last two count and the next is Figure 2-3.
    // Without chapters all three count and it is Figure 4.
    const number = before.filter(each => each.label === label).length + 1;
    return [label, `${label} ${chapter ? chapter.number + separator : ''}${number}`];
  });
}

/** Between a picture and the caption below it, in points. */
const captionGap = 4;

/** The caption of what stands beside the text stands there, too, and text keeps as far from it. */
function boxBeside(view: WordWriting, isAbove: boolean): object | undefined {
  const object = view.objects.shown;
  // An inline object moves with its line, so its caption is an ordinary paragraph and needs no
  // box.
  if (!object || object.inline) return undefined;
  const { x, y } = ownPlace(view, object);
  const { width, height } = object.frame;
  const { wrap } = object.model;
  // An object at y 100 with a height of 50 gets its box at 154 when the caption is below. Above,
  // the box ends where the object begins, but it never starts higher than 0. Of the two spreads
  // for wrap the later one wins: an object behind the text gets a box with no wrapping, whatever
  // its own says.
  return {
    box: {
      x,
      y: isAbove ? Math.max(0, y - captionHeight) : y + height + captionGap,
      width,
      ...(wrap === 'topAndBottom' && { wrap }),
      ...((object.behindText || !wrap || wrap === 'none') && { wrap: 'none' }),
    },
  };
}

/** Of the object that is selected, also where the selection is one of text and holds nothing else. */
function objectPlace({
  objects,
  selection,
  session,
}: WordWriting): Pick<WordPosition, 'paragraph'> | undefined {
  const { start, end } = ordered(selection);
  const text = session.document.paragraph(start.paragraph)?.text.slice(start.offset, end.offset);
  // The paragraphs are compared too, because the slice takes both offsets from the first one and
  // means nothing if the selection ends in another.
  const isOne = start.paragraph === end.paragraph && text === OBJECT_CHARACTER;
  return objects.place ?? (isOne ? start : undefined);
}

/** Tables have their captions above them, all else below. A new one is numbered as the last one is. */
function openCaption(view: WordWriting): void {
  const last = captionsOf(view.session.document).at(-1)?.numbering;
  // Serves twice: as what the form shows at first, and as what stands in for values that the form
  // does not hand over.
  const before = {
    format: last?.format ?? 'ARABIC',
    chapters: last?.chapter !== undefined,
    chapter: last?.chapter ?? 1,
    separator: last?.separator ?? '-',
  };
  const counts = ({ chapters = before.chapters }: FormValues) => chapters === true;
  const table = tr('Table');
  const place = objectPlace(view);
  // A selected object goes before the table around it, so a picture in a cell is not offered the
  // label for tables.
  const isTable = !place && tableAt(view.session.document, view.selection.focus.paragraph) !== undefined;
  const below = ['below', tr('Below selected item')] as const;
  const above = ['above', tr('Above selected item')] as const;
  const [usual = ''] = isTable ? [table] : labels(view)[0]!;
  // There are two fields for the position because the first choice is the one preset: above for
  // tables, below for all else. Their conditions exclude each other, so one of them shows at a
  // time.
  const fields: readonly FormField[] = [
    choice('label', tr('Label'), [...comingCaptions(view, last), ['', tr('New Label')]], usual),
    { ...text('own', tr('New label')), when: ({ label }) => label === '' },
    { ...text('text', tr('Caption')), isWide: true },
    { ...choice('position', tr('Position'), [below, above]), when: ({ label }) => label !== table },
    { ...choice('ofTable', tr('Position'), [above, below]), when: ({ label }) => label === table },
    on('withoutLabel', tr('Exclude label from caption'), false),
    choice('format', tr('Numbering'), numberings, before.format),
    on('chapters', tr('Include chapter number'), before.chapters),
    {
      id: 'chapter',
      label: tr('Chapter starts with heading'),
      kind: 'number',
      value: before.chapter,
      least: 1,
      most: 9,
      when: counts,
    },
    {
      ...choice(
        'separator',
        tr('Between chapter and number'),
        separators(before.separator),
        before.separator,
      ),
      when: counts,
    },
  ];
  openForm(view, tr('Caption'), [{ fields }], values => {
    const { label = usual, own = '', withoutLabel } = values;
    const { format, chapters, chapter, separator } = { ...before, ...values };
    // The choice for a new label has an empty value, so the name typed beside it is taken. One of
    // spaces alone is refused.
    const name = String(label || own).trim();
    if (name === '') {
      view.host.notify(tr('Type a name for the label.'));
      return;
    }
    // Goes by the final name and not by the field that was shown. Whoever types the word for Table
    // as a new label gets it above, unless the field for tables holds something else.
    const position = name === table ? (values.ofTable ?? 'above') : (values.position ?? 'below');
    const beside = boxBeside(view, position === 'above');
    // Chapter and separator are left out altogether when chapters are switched off. A level of 2.4
    // is rounded to 2, as headings have whole levels.
    const record: WordEditRecord = {
      op: 'insert_caption',
      ...(place && { paragraph: place.paragraph, inCell: name !== table }),
      label: name,
      text: String(values.text ?? ''),
      above: position === 'above',
      withoutLabel: withoutLabel === true,
      format: String(format),
      ...(chapters === true && { chapter: Math.round(Number(chapter)), separator: String(separator) }),
      ...beside,
    };
    // Whoever types on does so in the caption.
    if (beside) {
      // The new box has to be the selected object before writing in it can begin, so the order of
      // these two calls matters.
      selectingNew(view, () => view.apply(record));
      writeInShape(view);
    } else {
      view.apply(record);
      view.objects.drop();
    }
  });
}

/** The switches that all such tables share. */
const shared = (pages: boolean, links: boolean): string => `${links ? ' \\h' : ''} \\z${pages ? '' : ' \\n'}`;

/** What leads to the pages, as the table at the caret has it. */
const leaderField = (view: WordWriting, known: ContentsTable | undefined): FormField => ({
  id: 'leader',
  label: tr('Between entry and page'),
  kind: 'choice',
  value: known ? leaderOf(view.session.document, known) : 'dot',
  choices: pageLeaders,
});

/**
 * Without a leader among the values there is no command, and addTable then leaves out its last
 * edit.
 */
const ledBy = ({ leader }: FormValues): WordCommand | undefined =>
  leader === undefined ? undefined : setLeader(String(leader));

function openFigures(view: WordWriting): void {
  // This code is only a pattern for the kind of table and is never inserted.
  const known = likeTableAt(view, 'TOC \\c');
  const { code } = known ?? { code: 'TOC \\h \\z \\c' };
  const has = (name: string) => hasSwitch(fieldTokens(code), name);
  const [first] = labels(view)[0]!;
  const before = {
    label: labelOf(argument(code, 'c') ?? argument(code, 'a') ?? first),
    number: !has('a'),
    pages: !has('n'),
    links: has('h'),
  };
  const fields: readonly FormField[] = [
    choice('label', tr('Caption label'), labels(view), before.label),
    on('number', tr('Include label and number'), before.number),
    on('pages', tr('Show page numbers'), before.pages),
    { ...leaderField(view, known), when: ({ pages = before.pages }) => pages === true },
    on('links', tr('Use hyperlinks'), before.links),
  ];
  openForm(view, tr('Table of Figures'), [{ fields }], changed => {
    const { label, number, pages, links } = { ...before, ...changed };
    // Keeps switches of the old code that the form does not know. The letters are those written
    // anew in the next line, which would otherwise stand there twice.
    const others = known ? otherSwitches(code, 'achnz') : '';
    // For Figure with everything switched on this gives TOC \h \z \c "Figure". Without pages and
    // links it is TOC \z \n \c "Figure", and without label and number \a takes the place of \c.
    const table = `TOC${shared(pages === true, links === true)} \\${number ? 'c' : 'a'} "${label}"${others}`;
    // Passing undefined lets addTable build its usual insertion from the code.
    addTable(view, tr('Table of Figures'), [table], undefined, ledBy(changed));
  });
}

/**
 * Quotes and backslashes within the text get a backslash, or they would end the argument or be
 * read as the start of a switch.
 */
const quoted = (value: unknown): string => `"${String(value).replace(/["\\]/g, '\\$&')}"`;
const looks = (values: Readonly<Record<string, unknown>>): string =>
  `${values.bold ? ' \\b' : ''}${values.italic ? ' \\i' : ''}`;

function openMarkIndex(view: WordWriting): void {
  // Such a name stands for the pages over which its text goes.
  const ranges = bookmarkNames(view.session.document);
  // Runs of white space, line ends included, become one space, so “Blue   whale ” is offered as
  // “Blue whale”.
  const selected = isCaret(view.selection) ? '' : view.typing.selectedText().replace(/\s+/g, ' ').trim();
  const fields: readonly FormField[] = [
    { id: 'main', label: tr('Main entry'), kind: 'text', value: selected },
    text('sub', tr('Subentry')),
    text('cross', tr('Cross-reference, such as “See …”')),
    on('bold', tr('Page number in bold'), false),
    on('italic', tr('Page number in italics'), false),
    ...(ranges.length > 0
      ? [choice('range', tr('Pages'), [['', tr('This page')], ...ranges.map(name => [name, name] as const)])]
      : []),
    ...(selected === '' ? [] : [on('all', tr('Mark it in every paragraph'), false)]),
  ];
  openForm(view, tr('Mark Index Entry'), [{ fields }], values => {
    const { main = selected, sub = '', cross = '', range = '', all = false } = values;
    // A colon parts the main entry from the subentry, so colons within them are escaped. “Ratio
    // 2:1” with “use” becomes Ratio 2\:1:use, and quoting then doubles the backslash. An empty
    // subentry is dropped and leaves no colon behind.
    const parts = [main, sub].filter(Boolean).map(each => String(each).replaceAll(':', '\\:'));
    const see = cross ? ` \\t ${quoted(cross)}` : '';
    const pages = range ? ` \\r ${range}` : '';
    // Marking everywhere looks for the text that was selected when the form opened, even if the
    // main entry has been changed since.
    view.apply({
      op: 'mark_entry',
      code: `XE ${quoted(parts.join(':'))}${see}${pages}${looks(values)}`,
      ...(all && { everywhere: selected }),
    });
  });
}

function openIndex(view: WordWriting): void {
  const known = likeTableAt(view, 'INDEX');
  const { code } = known ?? { code: 'INDEX \\h "A" \\c "2"' };
  const has = (name: string) => hasSwitch(fieldTokens(code), name);
  const before = {
    type: has('r') ? 'runIn' : 'indented',
    letters: has('h'),
    right: argument(code, 'e')?.includes('\t') === true,
    columns: Number(argument(code, 'c') ?? 1),
  };
  const isIndented = ({ type = before.type }: FormValues) => type === 'indented';
  const fields: readonly FormField[] = [
    choice(
      'type',
      tr('Subentries'),
      [
        ['indented', tr('Below their main entry')],
        ['runIn', tr('Behind it in one paragraph')],
      ],
      before.type,
    ),
    on('letters', tr('Headings by letter'), before.letters),
    { ...on('right', tr('Right align page numbers'), before.right), when: isIndented },
    {
      ...leaderField(view, known),
      when: values => isIndented(values) && (values.right ?? before.right) === true,
    },
    { id: 'columns', label: tr('Columns'), kind: 'number', value: before.columns, least: 1, most: 4 },
  ];
  openForm(view, tr('Index'), [{ fields }], changed => {
    const { type, letters, right, columns } = { ...before, ...changed };
    // Entries that run on in one paragraph have no right edge to align to, so the switch counts
    // only for the indented type, even if it is still on.
    const isRight = right && type === 'indented';
    // An untouched form for a new index gives INDEX \h "A" \c "2" again. A heading pattern that
    // the old code has is kept while headings stay on.
    const parts = [
      'INDEX',
      ...(letters ? [`\\h ${quoted(argument(code, 'h') ?? 'A')}`] : []),
      ...(type === 'runIn' ? ['\\r'] : []),
      ...(isRight ? ['\\e "\t"'] : []),
      `\\c "${Math.round(Number(columns))}"`,
    ];
    // The old \e goes only if it held the tab or the tab replaces it. A table with \e ", "
    // therefore keeps its separator until numbers are aligned to the right.
    const others = otherSwitches(code, isRight || before.right ? 'hrec' : 'hrc');
    addTable(view, tr('Index'), [parts.join(' ') + others], undefined, ledBy(changed));
  });
}

/**
 * Categories are counted from 1 in field codes, while the list of names starts at 0.
 */
const categories = categoryNames.map((name, at) => [String(at + 1), name] as const);

function openMarkCitation(view: WordWriting): void {
  const selected = isCaret(view.selection) ? '' : view.typing.selectedText().replace(/\s+/g, ' ').trim();
  const fields: readonly FormField[] = [
    text('long', tr('Long citation'), selected),
    text('short', tr('Short citation'), selected),
    choice('category', tr('Category'), categories),
  ];
  openForm(
    view,
    tr('Mark Citation'),
    [{ fields }],
    ({ long = selected, short = selected, category = '1' }) => {
      if (!long && !short) {
        view.host.notify(tr('Type the citation.'));
        return;
      }
      const whole = long ? `\\l ${quoted(long)} ` : '';
      // A missing short form is filled from the long one: “Clean Air Act” alone gives TA \l "Clean
      // Air Act" \s "Clean Air Act" \c 1. If only the short form is typed, \l is left out.
      view.apply({ op: 'mark_entry', code: `TA ${whole}\\s ${quoted(short || long)} \\c ${category}` });
    },
  );
}

function openAuthorities(view: WordWriting): void {
  const known = likeTableAt(view, 'TOA');
  const { code } = known ?? { code: 'TOA \\h \\p' };
  const before = { category: argument(code, 'c') ?? '', passim: hasSwitch(fieldTokens(code), 'p') };
  // One that is there lists what it says.
  const all = known && before.category ? [] : [['', tr('All')] as const];
  const fields: readonly FormField[] = [
    choice('category', tr('Category'), [...all, ...categories], before.category),
    on('passim', tr('Use passim'), before.passim),
    leaderField(view, known),
  ];
  openForm(view, tr('Table of Authorities'), [{ fields }], changed => {
    const { category, passim } = { ...before, ...changed };
    const used = authorityCategories(view.session.document).map(String);
    // A new table for all categories becomes one table for each category that has marks: with
    // marks in 1 and 3 there are two codes, with \c "1" and \c "3". With no marks, category 1
    // stands in. A table that is there and names no category stays a single one without \c, since
    // addTable replaces only when it gets one code.
    const asked = category ? [String(category)] : known ? [''] : used.length > 0 ? used : ['1'];
    const codes = asked.map(each =>
      ['TOA \\h', ...(each ? [`\\c "${each}"`] : []), ...(passim ? ['\\p'] : [])].join(' '),
    );
    const others = known ? otherSwitches(code, 'hcp') : '';
    addTable(
      view,
      tr('Table of Authorities'),
      codes.map(each => each + others),
      undefined,
      ledBy(changed),
    );
  });
}

const opens = (id: string, label: string, open: (view: WordWriting) => void, icon?: string) => ({
  id,
  label,
  icon,
  run: ({ view }: { readonly view: WordWriting }) => open(view),
});

/** Page numbers alone, for tables whose entries somebody has written over. */
export const pageNumberCommands = commandTable(
  (view: WordWriting) =>
    contentsIn(view.session.document, view.selection).some(({ kind }) => kind === 'TOC')
      ? editable(view)
      : undefined,
  [
    {
      id: 'contents.pages',
      label: tr('Update Page Numbers'),
      // Runs the second pass of updateTables alone, so the text of the entries is left as somebody
      // wrote it.
      run: ({ view }) =>
        void view.editOnce(tr('Update Page Numbers'), refreshPages(fieldValues(view).pageOf)),
    },
  ],
  { menus: { text: ['contents.pages'] } },
);

/** Also in the menu of a picture. */
export const captionCommands = commandTable(
  editable,
  [opens('caption.insert', tr('Insert Caption…'), openCaption, 'ImageAltText')],
  { menus: { object: ['caption.insert'] } },
);

/**
 * The commands that insert a table and find one of their kind at the caret open with its settings
 * and then change it, so they serve for editing too.
 */
export const tableOfCommands = commandTable(editable, [
  opens('caption.table', tr('Table of Figures…'), openFigures, 'ImageMultiple'),
  opens('contents.custom', tr('Custom Contents…'), view =>
    openContents(view, likeTableAt(view, usualContents), (code, leader) =>
      addTable(view, tr('Table of Contents'), [code], undefined, leader ? setLeader(leader) : undefined),
    ),
  ),
  { ...opens('index.mark', tr('Mark Entry…'), openMarkIndex, 'BookmarkAdd'), shortcut: 'Alt+Shift+X' },
  opens('index.insert', tr('Insert Index…'), openIndex, 'TextSortAscending'),
  opens('authorities.mark', tr('Mark Citation…'), openMarkCitation, 'Gavel'),
  opens('authorities.insert', tr('Table of Authorities…'), openAuthorities),
]);
