// Finish & Merge: which recipients, what the letters ask about them, and where the letters go.
import { kestro } from '#bridge/kestro.ts';
import { inSlices, unhurriedTurn } from '#core/bytes/slices.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { textBody } from '#docx/edit/document/text-body.ts';
import { envelopeSizes } from '#docx/edit/merge/label-sheets.ts';
import type { Answers } from '#docx/edit/merge/letters/merged-text.ts';
import { missingColumns } from '#docx/edit/merge/letters/missing-columns.ts';
import { namesPictures, picturesNamed, putNamedPictures } from '#docx/edit/merge/letters/named-pictures.ts';
import { holdsLabels, Letters } from '#docx/edit/merge/merge-document.ts';
import { withMergeSettings } from '#docx/edit/merge/merge-settings.ts';
import { type Question, questionsFor } from '#docx/edit/merge/questions.ts';
import { MergeCursor } from '#docx/edit/merge/recipients.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { WordEdit } from '#docx/edit/session/word-edit.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { DocumentOutput } from '#pages/output/document-output.ts';
import { withProgress } from '#pages/output/with-progress.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { namedPictures } from '#pages/shared/pictures/picked-pictures.ts';
import { printedModel } from '#pages/word/output/printed-document.ts';
import { readModel } from '#pages/word/view/read-model.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';
import { missingPictures } from './preview-pictures.ts';

/**
 * Where the letters end up. The value travels unchanged from openFinish through askAndWrite to
 * write, and only there does it matter: 'printer' leads to the print dialog, 'document' to a new
 * file that is opened.
 */
export type LettersGo = 'document' | 'printer';

/** Asks for the records, and writes their letters. */
export async function openFinish(view: WordRooms, to: LettersGo): Promise<void> {
  const { merge } = view;
  const missing = missingColumns(view.session.document.model, await merge.freshList());
  // Read after freshList, which may have put other records in place. A count taken earlier could
  // belong to the list as it was before.
  const { length } = merge.records;
  // The two ends of a range, counted from 1 as people count. They show only while 'some' is
  // chosen.
  const number = (id: 'from' | 'to', label: string, value: number): FormField => ({
    id,
    label,
    kind: 'number',
    value,
    least: 1,
    most: length,
    when: ({ which }) => which === 'some',
  });
  // The fact at the end stands there once or not at all: slice(0, 1) leaves one element however
  // many columns are missing, and its value names them all.
  const fields: readonly FormField[] = [
    {
      id: 'which',
      label: tr('Merge records'),
      kind: 'choice',
      value: 'all',
      choices: [
        { value: 'all', label: tr('All') },
        { value: 'current', label: tr('Current record') },
        { value: 'some', label: tr('From … to …') },
      ],
    },
    number('from', tr('From'), 1),
    number('to', tr('To'), length),
    ...missing.slice(0, 1).map(
      (): FormField => ({
        id: 'missing',
        label: tr('Not in the list: these fields show their names'),
        kind: 'fact',
        value: missing.map(column => `«${column}»`).join(', '),
        isWide: true,
      }),
    ),
  ];
  const title = to === 'printer' ? tr('Merge to Printer') : tr('Merge to New Document');
  openForm(view, title, [{ fields }], ({ which = 'all', from = 1, to: last = length }) => {
    // Each pair goes to slice, so the start counts from 0 and the end is left out. From 3 to 5
    // becomes [2, 5] and takes the places 2, 3 and 4; with shown at 4, the current record is [4,
    // 5].
    const range = {
      all: [0, length],
      current: [merge.shown, merge.shown + 1],
      some: [Number(from) - 1, Number(last)],
    }[String(which) as 'all' | 'current' | 'some'];
    return askAndWrite(view, merge.records.slice(...range), to);
  });
}

/** What the letters ask comes first, so that nobody waits between two answers. */
async function askAndWrite(
  view: WordRooms,
  records: readonly number[],
  to: LettersGo,
  given: readonly Answers[] = [],
): Promise<void> {
  // needList and not freshList: the records are row numbers of the list that openFinish has read.
  // Reading the file again between two answers could give those numbers to other people.
  const list = await view.merge.needList();
  const answers = [...given];
  // The number of answers is also the place of the next record, so each pass must add exactly one
  // map, stop the loop or leave the method.
  while (answers.length < records.length) {
    const questions = questionsFor(textBody(view.session.document), list, records[answers.length]!);
    if (!questions) {
      // An empty map holds the place of this record. Without it, all later answers would move to
      // the wrong recipient.
      answers.push(new Map());
      continue;
    }
    // Letters that ask nothing about one recipient ask nothing about any.
    if (questions.length === 0) break;
    // Answers that hold for all letters are taken over from the first record that gave them. If
    // one question is asked once and another each time, the form of record 1 shows both and that
    // of record 2 only the second.
    const known = new Map(
      questions.flatMap(({ code, isAskedOnce }) => {
        const answer = isAskedOnce ? answers.find(said => said.has(code))?.get(code) : undefined;
        return answer === undefined ? [] : [[code, answer] as const];
      }),
    );
    const open = questions.filter(({ code }) => !known.has(code));
    if (open.length > 0) {
      const title = tr('Record {at} of {count}', { at: answers.length + 1, count: records.length });
      // The form answers later, through its callback, which starts this method again with one more
      // map. That is why the loop is left here and not continued.
      ask(view, open, title, said =>
        askAndWrite(view, records, to, [...answers, new Map([...known, ...said])]),
      );
      return;
    }
    answers.push(known);
  }
  // There may be fewer answers than records, or none, when the loop ended early; writeLetters
  // fills such gaps with empty maps.
  await write(view, records, answers, to);
}

function ask(
  view: WordRooms,
  questions: readonly Question[],
  title: string,
  take: (answers: Answers) => Promise<void>,
): void {
  // The fields are named by the place of their question, "0", "1" and so on. The callback below
  // uses the same places to get back to the codes.
  const fields = questions.map(
    ({ prompt, usual }, at): FormField => ({
      id: String(at),
      label: prompt || tr('Text'),
      kind: 'text',
      value: usual,
      optional: true,
    }),
  );
  // The usual text stands in only for a value that is absent. An empty string counts as an answer,
  // since ?? lets it through.
  openForm(view, title, [{ fields }], said =>
    take(new Map(questions.map(({ code, usual }, at) => [code, String(said[String(at)] ?? usual)]))),
  );
}

async function write(
  view: WordRooms,
  records: readonly number[],
  answers: readonly Answers[],
  to: LettersGo,
): Promise<void> {
  const written = await writeLetters(view, records, answers);
  // Nothing is opened or printed when the person ended the writing.
  if (!written) return;
  const letters = await withPictures(view, written);
  if (to === 'printer') return print(view, letters);
  await kestro().request(IPC.openMade, {
    name: `${nameOfAll(view)}.docx`,
    bytes: letters,
    beside: view.filePath,
  });
}

/**
 * The first match wins: a directory is called that even if its text holds labels, and the paper is
 * compared only when there are none.
 */
function nameOfAll(view: WordRooms): string {
  if (view.merge.kind === 'directory') return tr('Directory');
  if (holdsLabels(textBody(view.session.document).paragraphs.map(({ node }) => node)))
    return tr('Labels ¦to stick on');
  return isEnvelope(view) ? tr('Envelopes') : tr('Letters');
}

/** Where a letter follows the envelope, its paper is the last. */
function isEnvelope({ session: { document } }: WordRooms): boolean {
  const paper = document.model.sections?.at(-1)?.page;
  // Envelope sizes are in twips, the paper in points, 20 twips to a point. 12240 twips make 612
  // points and match a paper wider than 611 and narrower than 613. Without a page the points are
  // 0, which fits no size of 20 twips or more.
  const isNear = (twips: number, points = 0) => Math.abs(twips / 20 - points) < 1;
  return envelopeSizes.some(
    ({ width, height }) => isNear(width, paper?.width) && isNear(height, paper?.height),
  );
}

/** The letters as a file of their own; nothing when the person ended it. */
async function writeLetters(
  view: WordRooms,
  records: readonly number[],
  answers: readonly Answers[],
): Promise<Uint8Array | undefined> {
  // Whoever is in a note or a header means the letter all the same.
  const document = textBody(view.session.document);
  const cursor = new MergeCursor(await view.merge.needList(), records);
  // The letters are written in an edit of its own. Its result goes to packageForSave and not to
  // the session, so the open document keeps its text.
  const edit = new WordEdit(document, caretAt(0, 0));
  const letters = new Letters(edit, cursor, {
    isList: view.merge.kind === 'directory',
    ...(answers.length > 0 && { answers: position => answers[position] ?? new Map() }),
  });
  const label = tr('Writing {count} letters…', { count: records.length });
  const show: Parameters<typeof withProgress>[0] = dialog => view.openDialog(dialog);
  return withProgress(show, label, async (tell, signal) => {
    /** Writing the file is the last part of it. */
    const shown = async () => {
      // The letters fill the first four fifths of the bar: 50 of 200 give 0.2. The rest is left
      // for the file.
      tell((0.8 * cursor.position) / records.length);
      await unhurriedTurn();
    };
    try {
      await inSlices(() => letters.writeNext(), { signal, yield: shown, budgetMs: 50 });
      letters.finish();
      // The made file is no merge document itself: its settings go, as they do in MailMerge.end.
      withMergeSettings(undefined)(edit);
      // Nobody looks at the letters here, so they aren't read.
      const written = packageForSave(edit.finish()!, document.model.part, document.package);
      await shown();
      const bytes = await written.toBytesViewAsync();
      // Making the bytes isn't given the signal, so an end that came meanwhile is noticed only
      // here.
      return signal.aborted ? undefined : bytes;
    } catch (error) {
      // After an end, an error counts as part of it. Any other goes on to the caller.
      if (signal.aborted) return undefined;
      throw error;
    }
  });
}

/** Each recipient's own, where the letters name their files. Whoever takes only some learns how many are missing. */
async function withPictures(view: WordRooms, letters: Uint8Array): Promise<Uint8Array> {
  // Asked of the document and not of the letters, so that letters without pictures needn't be read
  // back.
  const isAsked = textBody(view.session.document).paragraphs.some(({ node }) => namesPictures(node));
  if (!isAsked) return letters;
  const read = await readModel({ bytes: letters });
  // A session apart from that of the window: the pictures are put into the letters alone.
  const session = new WordEditorSession(read);
  const named = picturesNamed(session.document);
  const pictures = await namedPictures(view.docId, named);
  // Told before the return below, so that it is also heard when no picture was found at all. With
  // 10 named and 7 found, 3 of 10 are missing.
  if (pictures.size < named.length)
    view.host.notify(missingPictures(named.length - pictures.size, named.length));
  if (pictures.size === 0) return letters;
  session.run(tr('Pictures'), putNamedPictures(pictures));
  return packageForSave(session.document.package, read.part, read.package).toBytesViewAsync();
}

/** The letters are looked at before they go to the printer, as any document. */
async function print(view: WordRooms, letters: Uint8Array): Promise<void> {
  const model = await readModel({ bytes: letters });
  // The type is written out because output is used within its own initialiser, by the callback
  // that opens its dialog.
  const output: DocumentOutput = new DocumentOutput({
    document: () => ({ docId: view.docId, name: tr('Letters') }),
    pages: async () => printedModel(model),
    host: view.host,
    changed: () => view.openDialog(output.dialog),
  });
  await output.open('print');
}
