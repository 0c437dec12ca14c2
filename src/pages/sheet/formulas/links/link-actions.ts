// What the page may ask of the ties to other workbooks. Their files come from the page, since only the main process reads any.
import { readLinkedFile } from '#core/linked-files/linked-file.ts';
import { openedLinks, type ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { importedTexts } from '#xlsx/edit/data/imports/imported-texts.ts';
import { removeQueryTable } from '#xlsx/edit/data/imports/query-tables.ts';
import { addressNamed, breakLinks, linkAddressed, removeUnread } from '#xlsx/edit/links/break-links.ts';
import { outgrownLinks, unreadAreas } from '#xlsx/edit/links/unread.ts';
import { changeSource, updateLinks } from '#xlsx/edit/links/update-links.ts';
import { wantedByAddress, wantedReferences } from '#xlsx/edit/links/wanted.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { calculatedWorkbook } from '#xlsx/editor/calculated-workbook.ts';
import { storedFormula, unlinkedBooks } from '#xlsx/entry/typed-formula.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import {
  answerReader,
  countingSubtotals,
  followFile,
  followSource,
  homesOfMoved,
  knownUntil,
} from './open-books.ts';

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
  return filesBehind(book, numbers);
}

function filesBehind(book: Workbook, numbers: ReadonlySet<number>): readonly FileToRead[] {
  const links = linkedBooks(book);
  return [...numbers].flatMap(number => {
    const target = links[number - 1]?.target;
    return target === undefined ? [] : [{ file: target, isLinked: true }];
  });
}

/** What formulas read that were filled, pasted or replaced since the last call: nobody asked for it before. */
function filesOfCopied(session: SheetSession): readonly FileToRead[] {
  const { book, linksRead } = session;
  session.linksRead = book;
  return filesBehind(book, outgrownLinks(linksRead, book));
}

/** Belongs to no step: the formulas are there already. A link may have gone while its file was read. */
function completeLinks(session: SheetSession, links: readonly ReadLink[]): void {
  const { editor, afterwards } = session;
  const targets = linkedBooks(editor.book).map(book => book?.target);
  const sources = new Map(
    openedLinks(links).map(({ address, source }) => [targets.indexOf(address) + 1, source] as const),
  );
  sources.delete(0);
  if (sources.size === 0) return;
  editor.changeAlong(() => updateLinks(editor, sources));
  // Other ways to fill or paste are offered on.
  session.afterwards = afterwards;
  session.options.changed();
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
  filesOfCopied,
  completeLinks,
  breakLinks: breakLinkedFiles,
};
