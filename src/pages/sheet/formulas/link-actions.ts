// What the page may ask of the ties to other workbooks. Their files come from the page, since only the main process reads any.
import { readLinkedFile } from '#core/linked-files/linked-file.ts';
import type { OuterBook } from '#pages/sheet/typing/outer-reference.ts';
import { openedLinks, type ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { importedTexts } from '#xlsx/edit/data/imports/imported-texts.ts';
import { removeQueryTable } from '#xlsx/edit/data/imports/query-tables.ts';
import { addressNamed, breakLinks, linkAddressed, removeUnread } from '#xlsx/edit/links/break-links.ts';
import { followedUntil, followPlaces } from '#xlsx/edit/links/follow-places.ts';
import { leadLink } from '#xlsx/edit/links/link-parts.ts';
import { sourceValues } from '#xlsx/edit/links/source-values.ts';
import { unreadAreas } from '#xlsx/edit/links/unread.ts';
import { changeSource, enterLinked, takeValues, updateLinks } from '#xlsx/edit/links/update-links.ts';
import { wantedByAddress, wantedReferences } from '#xlsx/edit/links/wanted.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { calculatedWorkbook } from '#xlsx/editor/calculated-workbook.ts';
import { storedFormula, unlinkedBooks } from '#xlsx/entry/typed-formula.ts';
import { parseReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { changesBetween, textAfter } from '#xlsx/formula/rewrite/place-changes.ts';
import type { ToldChange } from '#xlsx/model/place-changes.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import type { SourceStep } from './heard-steps.ts';
import { linkTo } from './link-to-book.ts';

/** The number of a link, or the address by which formulas name a workbook without one. */
export type LinkKey = number | string;

export interface LinkedFile {
  readonly link: LinkKey;
  readonly target: string;
  /** What formulas read there, such as `Sheet1!A1:B9`. */
  readonly reads: readonly string[];
  /** The last change there that they have followed. */
  readonly asOf?: string;
}

/** How far formulas have followed the workbook behind a link; nothing before it was first heard of. */
export function knownUntil({ editor, firstFollowed }: SheetSession, number: number): string | undefined {
  const part = linkedBooks(editor.book)[number - 1]?.part ?? '';
  return followedUntil(editor, number) ?? firstFollowed.get(part);
}

function linkedFiles(session: SheetSession): readonly LinkedFile[] {
  const { editor } = session;
  const wanted = wantedReferences(editor);
  const told = (texts: Iterable<string> = []) =>
    [...texts].map(text => text.replace(/^'([\p{L}\p{N}_.]+)'!/u, '$1!'));
  const linked = linkedBooks(editor.book).flatMap((book, at): readonly LinkedFile[] => {
    const asOf = knownUntil(session, at + 1);
    const reads = told(wanted.get(at + 1));
    return book ? [{ link: at + 1, target: book.target, reads, ...(asOf !== undefined && { asOf }) }] : [];
  });
  const addressed = [...wantedByAddress(editor)].flatMap(([link, texts]) => {
    const target = addressNamed(link);
    return readLinkedFile(target) ? [{ link, target, reads: told(texts) }] : [];
  });
  return [...linked, ...addressed];
}

/** Call it within a step: a workbook that formulas name by its address gets a link. */
const numberOf = (editor: WorkbookEditor, link: LinkKey): number =>
  typeof link === 'number' ? link : linkAddressed(editor, link);

interface ReadFile {
  readonly link: LinkKey;
  readonly bytes: Uint8Array;
}

const tooMany = () => tr('Formulas read more cells of another workbook than can be kept here.');

/** All at once, as one step. Answers what couldn't be taken over. */
function updateLinkedFiles({ editor }: SheetSession, files: readonly ReadFile[]): readonly string[] {
  const books = files.map(({ link, bytes }) => [link, calculatedWorkbook(bytes)] as const);
  const left = editor.transact(tr('Update Links'), () => {
    const sources = new Map(books.map(([link, book]) => [numberOf(editor, link), book]));
    const tooLarge = updateLinks(editor, sources);
    removeUnread(editor, new Set(sources.keys()));
    return tooLarge;
  });
  return left.size > 0 ? [tooMany()] : [];
}

function leadLinkedFile(
  { editor }: SheetSession,
  { link, bytes, address }: ReadFile & { readonly address: string },
): readonly string[] {
  const source = calculatedWorkbook(bytes);
  const left = editor.transact(tr('Change Source'), () =>
    changeSource(editor, numberOf(editor, link), address, source),
  );
  return left.size > 0 ? [tooMany()] : [];
}

/** Another workbook that a typed formula reads, and what of it isn't known here. */
export interface FileToRead {
  /** As it is typed, or the address of a link that there is. */
  readonly file: string;
  readonly isLinked: boolean;
}

function filesToRead({ book, editor }: SheetSession, text: string): readonly FileToRead[] {
  const typed = text.slice(1);
  const unlinked = unlinkedBooks(typed, book, editor.options);
  if (unlinked.length > 0) return unlinked.map(file => ({ file, isLinked: false }));
  const numbers = new Set<number>();
  try {
    const formula = storedFormula(typed, book, editor.options);
    for (const area of unreadAreas(editor, formula)) numbers.add(area.book);
  } catch (error) {
    // The entry itself will tell what is wrong with it.
    if (!(error instanceof UserFacingError)) throw error;
  }
  const links = linkedBooks(book);
  return [...numbers].flatMap(number => {
    const target = links[number - 1]?.target;
    return target === undefined ? [] : [{ file: target, isLinked: true }];
  });
}

/** Gives the links that had to stay. `texts` are imported ones, by their parts: their cells aren't filled again. */
function breakLinkedFiles(
  { editor }: SheetSession,
  links: readonly LinkKey[],
  texts: readonly string[],
): readonly number[] {
  return editor.transact(tr('Break Links'), () => {
    for (const text of importedTexts(editor.book))
      if (texts.includes(text.part)) removeQueryTable(editor, text);
    return [...breakLinks(editor, new Set(links.map(link => numberOf(editor, link))))];
  });
}

/** What a workbook answers to another one that reads it. */
export interface AnswerToReader extends SourceStep {
  /** What holds once the workbook is closed without a save. */
  readonly ifDropped?: SourceStep;
}

const nameOfPlaces = ({ openedPlaces }: SheetSession, { places }: Workbook): string =>
  places?.id ?? openedPlaces;

/** By what a reader may name the workbook as it is now. */
export function placesNow(session: SheetSession): string {
  const { book, toldPlaces } = session;
  const asOf = nameOfPlaces(session, book);
  toldPlaces.set(asOf, book.places);
  return asOf;
}

/** Nothing when the reader wants too much to keep. A reader that never followed means the cells as they are called now. */
function answerReader(
  session: SheetSession,
  texts: readonly string[],
  since?: string,
): AnswerToReader | undefined {
  const { book, toldPlaces } = session;
  const asOf = placesNow(session);
  const isKnown = since !== undefined && toldPlaces.has(since);
  const changes = isKnown ? changesBetween(toldPlaces.get(since), book.places) : [];
  const now = texts.map(text => changes.reduce(textAfter, text));
  const values = sourceValues(book, now);
  if (!values) return undefined;
  const ifDropped = session.editor.hasUnsavedChanges ? backToFile(session, now) : undefined;
  return { values, changes, asOf, ...(since !== undefined && { since }), ...(ifDropped && { ifDropped }) };
}

function backToFile(session: SheetSession, texts: readonly string[]): SourceStep | undefined {
  const { book, editor } = session;
  const changes = changesBetween(book.places, editor.saved.places);
  const values = sourceValues(
    editor.saved,
    texts.map(text => changes.reduce(textAfter, text)),
  );
  const [since, asOf] = [book, editor.saved].map(each => nameOfPlaces(session, each)) as [string, string];
  return values && { values, changes, since, asOf };
}

const isItself = ({ names }: SheetSession, { filePath, name }: OuterBook): boolean =>
  filePath ? names.path === filePath : names.file === name;

/** The workbooks to which cells went that formulas here read by that link. */
function homesOfMoved(
  session: SheetSession,
  number: number,
  changes: readonly ToldChange[],
): readonly (OuterBook & { readonly sheet: string })[] {
  if (!changes.some(({ kind }) => kind === 'leave')) return [];
  let texts = [...(wantedReferences(session.editor).get(number) ?? [])];
  return changes.flatMap(change => {
    const after = texts.map(text =>
      textAfter(text, change.kind === 'leave' ? { ...change, link: 0 } : change),
    );
    const isRead = change.kind === 'leave' && after.some((text, at) => text !== texts[at]);
    texts = after;
    return isRead && !isItself(session, change.book) ? [{ ...change.book, sheet: change.to.sheet }] : [];
  });
}

/** The name of this workbook, where formulas sum up a list that has just got subtotals there. */
function countingSubtotals(
  { editor, names }: SheetSession,
  number: number,
  changes: readonly ToldChange[],
): string | undefined {
  const added = changes.flatMap(change => (change.kind === 'subtotals' && !change.isUndone ? [change] : []));
  if (added.length === 0) return undefined;
  const counts = [...(wantedReferences(editor).get(number) ?? [])].some(text => {
    const { sheet = '', start, end } = parseReference(changes.reduce(textAfter, text)) ?? {};
    if (!start || !end || start.row === end.row) return false;
    return added.some(({ list, columns }) => {
      const isThere = prefixSheets(sheet)[0]?.toLowerCase() === list.sheet.toLowerCase();
      const isSummed = columns.some(each => each >= (start.column ?? 1) && each <= (end.column ?? each));
      return isThere && isSummed && (start.row ?? 1) <= list.bottom && (end.row ?? list.top) >= list.top;
    });
  });
  return counts ? names.file : undefined;
}

/**
 * What an open workbook holds now comes in without a step: it is there that somebody changed something. `links` are
 * workbooks to which cells went from there.
 */
function followSource(
  session: SheetSession,
  number: number,
  answer: SourceStep,
  links: readonly ReadLink[] = [],
): void {
  const { editor, firstFollowed } = session;
  const { values, changes, since, asOf } = answer;
  const linked = (change: ToldChange): ToldChange => {
    if (change.kind !== 'leave' || isItself(session, change.book)) return change;
    const link = linkTo(editor, change.book, change.to.sheet);
    return link === undefined ? change : { ...change, link };
  };
  // An undo may have led back to formulas that another answer is on its way for.
  if (knownUntil(session, number) !== since) return;
  const part = linkedBooks(editor.book)[number - 1]?.part;
  if (part !== undefined) {
    if (since === undefined) firstFollowed.set(part, asOf);
    session.heardSteps.note(part, { values, changes, asOf, ...(since !== undefined && { since }) });
  }
  if (changes.length > 0)
    editor.changeAlong(() =>
      enterLinked(editor, openedLinks(links), () => followPlaces(editor, number, changes.map(linked), asOf)),
    );
  editor.changeAsOpened(() => {
    followPlaces(editor, number, [], asOf);
    takeValues(editor, number, values);
  });
}

/** Formulas that an undo or a redo brought back go on reading the cells that they meant. */
export function followAgain(session: SheetSession): void {
  for (const [at, book] of linkedBooks(session.editor.book).entries()) {
    const step = book && session.heardSteps.stepFrom(book.part, knownUntil(session, at + 1));
    if (step) followSource(session, at + 1, step);
  }
}

/** The other workbook has a file of its own now, or another one. */
function followFile({ editor }: SheetSession, number: number, address: string): void {
  const link = linkedBooks(editor.book)[number - 1];
  if (link) editor.changeAlong(() => leadLink(editor, link, address));
}

export const linkActions = {
  answerReader,
  homesOfMoved,
  countingSubtotals,
  followSource,
  followFile,
  linkedFiles,
  updateLinkedFiles,
  leadLinkedFile,
  filesToRead,
  breakLinks: breakLinkedFiles,
};
