// The work of the office tools, beside the main thread. An engine is loaded when the first job needs it.
import { setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import { encryptPackageWithPassword } from '#core/encryption/encrypted-package.ts';
import type { Revision } from '#pptx/compare/revisions.ts';
import type { WidthTables } from '#pptx/generate/html-slide/layout/width-tables.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { fetchedByDocument } from './fetched-content.ts';
import { changedSlidesOnly, lettersIn, longestAfterEdit, longestText, slidesFrom } from './long-text.ts';
import type {
  AnswerTo,
  CompareJob,
  DescribedEdits,
  DesignJob,
  EditedFile,
  EditJob,
  FetchedJob,
  FinishJob,
  JudgeJob,
  OfficeJob,
  PicturesJob,
  ReadJob,
  SlidePictures,
} from './office-jobs.ts';

/** Fails with a message for the model. */
export async function doJob<Job extends OfficeJob>(job: Job): Promise<AnswerTo<Job>> {
  // Each key must be the `ask` of its job. The cast hides the table from the type checker, so a
  // new kind of job needs its entry here by hand.
  const works = {
    edit,
    read,
    describe,
    design,
    finish,
    fetched,
    judge,
    widths,
    pictures,
    compare,
  } as unknown as Record<string, (job: Job) => Promise<AnswerTo<Job>>>;
  return works[job.ask]!(job);
}

async function edit(job: EditJob): Promise<EditedFile> {
  const { bytes, lines, isMoved } = await edited(job);
  const { openPassword } = job;
  // Only the answer's bytes are encrypted. `fetchedByDocument` below still gets the plain ones,
  // because it reads their zip directory.
  return {
    bytes: openPassword ? await encryptPackageWithPassword(bytes, openPassword) : bytes,
    lines,
    isMoved,
    fetched: fetchedByDocument(bytes, job.bytes),
  };
}

async function fetched({ bytes, before }: FetchedJob): Promise<{ lines: readonly string[] }> {
  // The same search that `edit` makes in its result, here as a job of its own. Without `before`,
  // all that is found is told.
  return { lines: fetchedByDocument(bytes, before) };
}

/** Of each sheet, as long as all of them together don't get too long. */
const cellsToRead = 4000;
/** A search through more would take all memory. */
const cellsToSearch = 500_000;
/** As much of a sheet as an edit answers: of a larger one, what has changed. */
const cellsAfterEdit = 400;

/**
 * Operations after which cells may stand at other addresses. `insert_cells` and
 * `delete_table_lines` match; the pattern is bound at both ends, so a longer name that only
 * contains one of these doesn't.
 */
const movingCells = /^(?:(?:insert|delete)_(?:table_)?(?:lines|cells)|sort_rows|remove_duplicates)$/;

/**
 * Runs the edits in the engine for the kind of file, lets the finishing step work on the result,
 * if the kind has one, and tells what changed. Documents and workbooks return from their own
 * branches; what follows these is for decks. Notes on idle edits come first in `lines`.
 */
async function edited(job: EditJob): Promise<Omit<EditedFile, 'fetched'>> {
  const { by } = job.writer;
  // Charts of documents and slides have a workbook behind them.
  setChartWorkbooks((await import('#xlsx/embedded/chart-workbook.ts')).embeddedWorkbooks);
  if (job.kind === 'docx') {
    const { editDocument } = await import('#docx/editor/edit-document.ts');
    const { changedText } = await import('#docx/output/text/changed-text.ts');
    const { commentsBefore, ...done } = editDocument(job.bytes, job.edits, by);
    // `wasMoved` comes from the edits and `isMoved` below from finishing. If finishing moved text,
    // `changed` no longer fits the places, so the text is read again from the start instead.
    const { bytes, changed, idle, isMoved: wasMoved } = done;
    const { finishedDocument } = await import('./finished-document.ts');
    const whole = await finishedDocument(bytes, job.bytes, job.since);
    const { bytes: finished, document, notes, isMoved } = whole;
    const { commentText } = await import('#docx/output/text/word-text.ts');
    // Where one has gone with its text, others have other ids.
    const hasComments =
      job.edits.some(({ op }) => op.includes('comment')) || document.model.comments.length !== commentsBefore;
    const first = [...idle, ...notes, ...(hasComments ? commentText(document) : [])];
    // The entries of new contents have moved all that follows.
    if (isMoved) return { bytes: finished, isMoved, lines: [...first, ...(await paragraphsOf(finished))] };
    const lines = changedText(document, changed);
    // Estimates by the average length how many lines fit: 200 lines of 40,000 letters under a
    // limit of 10,000 would give 50. With no letters the quotient is NaN or Infinity, which is
    // never less than the number of lines, so nothing is cut.
    const most = Math.floor((lines.length * longestAfterEdit) / lettersIn(lines));
    const told = most < lines.length ? changedText(document, changed, most) : lines;
    return { bytes: finished, isMoved: wasMoved, lines: [...first, ...told] };
  }
  if (job.kind === 'xlsx') {
    const { editWorkbook } = await import('#xlsx/editor/edit-workbook.ts');
    const { nodeMeasurer } = await import('#main/canvas/measurer.ts');
    const { bytes, book, before, idle } = await editWorkbook(
      job.bytes,
      job.edits,
      by,
      nodeMeasurer(),
      job.named,
    );
    // Goes by the operations asked for, not by their outcome, so one that changed nothing counts
    // too.
    const isMoved = job.edits.some(({ op }) => movingCells.test(op));
    return {
      bytes,
      isMoved,
      lines: [...idle, ...(await cellsOf(book, cellsAfterEdit, longestAfterEdit, before))],
    };
  }
  const { editDeck } = await import('#pptx/generate/edit-deck.ts');
  const { deckText } = await import('#pptx/text-view/deck-text.ts');
  const { judgedSlides } = await import('./judged-slides.ts');
  const { finishedDeck } = await import('./finished-deck.ts');
  const idle: string[] = [];
  // The notes arrive through the callback while the edits run, so `idle` is complete only after
  // the await.
  const edited = await editDeck(job.bytes, job.edits, by, note => idle.push(note));
  const { bytes, notes } = await finishedDeck(edited, job.bytes);
  // Compares the finished deck with the file as it came, so changes made by finishing are told as
  // well.
  const { isChanged, isMoved } = await slideChanges(bytes, job.bytes);
  const slides = changedSlidesOnly(deckText(bytes), isChanged);
  return { bytes, isMoved, lines: [...idle, ...slides, ...notes, ...judgedSlides(bytes, job.bytes)] };
}

/**
 * Slides are matched by the path of their part, not by number. If the parts a, b, c become c, a,
 * b, then `isMoved` is true though no slide need have changed; an added or deleted slide makes the
 * lists differ too.
 */
async function slideChanges(now: Uint8Array, before: Uint8Array) {
  const { PptxBuilder } = await import('#pptx/building/pptx-builder.ts');
  const { changedSlides } = await import('./changed-slides.ts');
  const builder = PptxBuilder.fromBuffer(now);
  const paths = builder.getSlidePartPaths();
  const isChanged = changedSlides(builder, before);
  const earlier = PptxBuilder.fromBuffer(before).getSlidePartPaths();
  return {
    // Translates a place in the finished deck, counted from 0, into the part path that
    // `changedSlides` asks for.
    isChanged: (index: number) => isChanged({ partPath: paths[index]! }),
    isMoved: paths.join() !== earlier.join(),
  };
}

/** As many as a model can take in. */
async function paragraphsOf(bytes: Uint8Array, from = 0): Promise<readonly string[]> {
  const { documentText } = await import('#docx/output/text/document-text.ts');
  const lines = documentText(bytes, from);
  const most = Math.floor((lines.length * longestText) / lettersIn(lines));
  // A single paragraph of twice the limit gives a `most` of 0, so at least 1 is asked for.
  return most < lines.length ? documentText(bytes, from, Math.max(1, most)) : lines;
}

/** Of many large sheets each one tells less, so that a model can take in all of them. */
async function cellsOf(
  book: Workbook,
  mostCells: number,
  most: number,
  before?: Workbook,
): Promise<readonly string[]> {
  const { workbookText } = await import('#xlsx/text-view/workbook-text.ts');
  // Halves the cells per sheet until the text fits: 4000, 2000, 1000, 500, 250, 125, 63, 32. Below
  // 50 the text is returned even if it is still too long, which also ends the loop.
  for (let cells = mostCells; ; cells = Math.ceil(cells / 2)) {
    const lines = workbookText(book, cells, before);
    if (lettersIn(lines) <= most || cells < 50) return lines;
  }
}

/**
 * `whole` lifts the limit on letters. Only PDF files use `pages`, only decks use `geometry`, and
 * `from` counts for decks and documents that are not read whole.
 */
async function read(job: ReadJob): Promise<{ lines: readonly string[] }> {
  const { kind, bytes, geometry, from = 0, pages, whole = false } = job;
  if (kind === 'pdf') {
    const { pdfText } = await import('./pdf-text.ts');
    return { lines: await pdfText(bytes, pages, whole ? Infinity : longestText) };
  }
  if (kind === 'pptx') {
    const { deckText } = await import('#pptx/text-view/deck-text.ts');
    const lines = deckText(bytes, geometry);
    return { lines: whole ? lines : slidesFrom(lines, from) };
  }
  if (kind === 'xlsx') {
    const { calculatedWorkbook } = await import('#xlsx/editor/calculated-workbook.ts');
    // With Infinity as the limit the first round of `cellsOf` already fits, so a whole workbook is
    // written once, with up to 500,000 cells of each sheet.
    const [cells, most] = whole ? [cellsToSearch, Infinity] : [cellsToRead, longestText];
    return { lines: await cellsOf(calculatedWorkbook(bytes), cells, most) };
  }
  if (!whole) return { lines: await paragraphsOf(bytes, from) };
  const { documentText } = await import('#docx/output/text/document-text.ts');
  return { lines: documentText(bytes, 0, Infinity) };
}

/**
 * Runs the finishing that `edited` also uses, but without any edits before it.
 */
async function finish({ kind, bytes, before }: FinishJob): Promise<AnswerTo<FinishJob>> {
  if (kind === 'docx') {
    const { finishedDocument } = await import('./finished-document.ts');
    // The document itself can't leave the thread.
    const { document: _, ...finished } = await finishedDocument(bytes, before);
    return finished;
  }
  const { finishedDeck } = await import('./finished-deck.ts');
  return finishedDeck(bytes, before);
}

async function judge({ bytes, known }: JudgeJob): Promise<{ lines: readonly string[] }> {
  const { judgedSlides } = await import('./judged-slides.ts');
  // `known` is spread into the arguments after the file, so an empty one leaves `judgedSlides`
  // with the file alone.
  return { lines: judgedSlides(bytes, ...known) };
}

async function design({ bytes }: DesignJob): Promise<AnswerTo<DesignJob>> {
  const { storedDesign } = await import('#pptx/generate/design/files.ts');
  return { master: storedDesign(bytes) };
}

async function widths(): Promise<WidthTables> {
  const { nodeMeasurer } = await import('#main/canvas/measurer.ts');
  const { slideMeasurer } = await import('#text/paragraphs/slide-measurer.ts');
  const { textMeasure } = await import('#pptx/generate/html-slide/layout/text-measure.ts');
  const { measureWidthTables } = await import('#pptx/generate/html-slide/layout/width-tables.ts');
  // Each measurer wraps the one inside it: the canvas measures for slides, and that in turn for
  // the layout whose tables are made.
  return measureWidthTables(textMeasure(slideMeasurer(nodeMeasurer())));
}

/**
 * Asks all three engines, so this one job loads them all.
 */
async function describe(): Promise<DescribedEdits> {
  const { describedWordEdits } = await import('#docx/editor/run-record.ts');
  const { describedSheetEdits } = await import('#xlsx/edit/records/run-record.ts');
  const { describedDeckEdits } = await import('#pptx/edit/batch/operation-kinds.ts');
  return { docx: describedWordEdits(), xlsx: describedSheetEdits(), pptx: describedDeckEdits() };
}

async function compare({ original, revised }: CompareJob): Promise<readonly Revision[]> {
  const { PptxBuilder } = await import('#pptx/building/pptx-builder.ts');
  const { comparePresentations } = await import('#pptx/compare/compare-decks.ts');
  return comparePresentations(PptxBuilder.fromBuffer(original), PptxBuilder.fromBuffer(revised));
}

async function pictures({ bytes, slides, width }: PicturesJob): Promise<SlidePictures> {
  const { parsePptx } = await import('#pptx/reading/parse-pptx.ts');
  const { DeckScenes } = await import('#render/slides/slide-scenes.ts');
  const { nodeMeasurer } = await import('#main/canvas/measurer.ts');
  const { renderScene } = await import('#main/canvas/render-scene.ts');
  const deck = parsePptx(bytes, { mediaBytes: true });
  const scenes = new DeckScenes(deck, nodeMeasurer());
  const drawn: { index: number; png: Uint8Array }[] = [];
  for (const index of slides) {
    // A number outside the deck is skipped, so there may be fewer pictures than were asked for.
    // Each keeps its index for that reason, and `total` tells how many slides there are.
    if (!deck.slides[index]) continue;
    const scene = await scenes.slide(index);
    // The scale follows from the width: a scene 1280 wide, asked for at 640, is drawn at 0.5, and
    // its height shrinks alike.
    drawn.push({ index, png: await renderScene(scene, width / scene.width) });
  }
  return { total: deck.slides.length, pictures: drawn };
}
