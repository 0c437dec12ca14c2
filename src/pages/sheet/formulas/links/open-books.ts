// Workbooks that are open here together: formulas follow the cells that they read in another one, without a step.
import type { OuterBook } from '#pages/sheet/typing/outer-reference.ts';
import { openedLinks, type ReadLink } from '#pages/sheet/worker/session/requests/linked-step.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { followedUntil, followPlaces } from '#xlsx/edit/links/follow-places.ts';
import { leadLink } from '#xlsx/edit/links/link-parts.ts';
import { sourceValues } from '#xlsx/edit/links/source-values.ts';
import { enterLinked, takeValues } from '#xlsx/edit/links/update-links.ts';
import { wantedReferences } from '#xlsx/edit/links/wanted.ts';
import { parseReference } from '#xlsx/formula/language/reference.ts';
import { prefixSheets } from '#xlsx/formula/language/sheet-prefix.ts';
import { changesBetween, textAfter } from '#xlsx/formula/rewrite/place-changes.ts';
import type { ToldChange } from '#xlsx/model/place-changes.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { linkedBooks } from '#xlsx/read/linked-books.ts';
import type { SourceStep } from './heard-steps.ts';
import { linkTo } from './link-to-book.ts';

/** How far formulas have followed the workbook behind a link; nothing before it was first heard of. */
export function knownUntil({ editor, firstFollowed }: SheetSession, number: number): string | undefined {
  const part = linkedBooks(editor.book)[number - 1]?.part ?? '';
  return followedUntil(editor, number) ?? firstFollowed.get(part);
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
export function answerReader(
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
export function homesOfMoved(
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
export function countingSubtotals(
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
export function followSource(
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
  editor.changeLinked(() => {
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
export function followFile({ editor }: SheetSession, number: number, address: string): void {
  const link = linkedBooks(editor.book)[number - 1];
  if (link) editor.changeAlong(() => leadLink(editor, link, address));
}
